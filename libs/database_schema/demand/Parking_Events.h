#pragma once

#include <memory>

#include "database_schema/Column_Rules.h"
#include "database_schema/demand/Population.h"
#include "database_schema/demand/Vehicles.h"

namespace velmora {
namespace io {

// A stay of a vehicle at a parking facility. An id of -1 was never set.
#pragma db object
struct Parking_Records {
#pragma db id auto
  int id{};
  int Parking_ID = -1;
  int Location_ID = -1;
  int Link_ID = -1;
  std::shared_ptr<Vehicle> vehicle{};
  std::shared_ptr<Person> person{};
  int Time_In{};
  int Time_Out{};
  int Is_TNC_Vehicle{};
  float Cost{};
  int Choice_ID{};
  bool Escooter_Borrowed{};
#pragma db index member(id)
};

// One alternative of a parking choice, with the chooser's attributes.
#pragma db object
struct Parking_Choice_Records {
#pragma db id auto
  int id{};
  int choice_id{};
  std::shared_ptr<Person> person{};
  int choice_event_time{};
  int is_depart_pk{};
  float act_dur_hr{};
  int female{};
  int hhsize{};
  float ln_hhinc{};
  int urgent{};
  int age_above_60{};
  float ln_dest_empdens{};
  float ln_dest_popdens{};
  int destination{};
  int type{};
  float distance_to_G{};
  float parking_fee{};
  int chosen{};
  int garage_id{};
  int reserved_or_not{};
  int num_garage_choices{};
  int garage_choices_existed{};
  int can_use_escooter{};
#pragma db index member(id)
};

}  // namespace io
}  // namespace velmora
