/*
 * Maps vehicles' charging sessions and service stops to tables without a primary key. Rows can be
 * added and queried, but ODB can't load, update or erase one by id, and persisting the same visit
 * twice gives two rows. The station indexes aren't unique, so a station may have many visits.
 */
#pragma once

#include <memory>
#include <string>

#include "database_schema/Column_Rules.h"
#include "database_schema/demand/Population.h"
#include "database_schema/demand/Vehicles.h"

namespace velmora {
namespace io {

// A charging session of an electric vehicle.
#pragma db object no_id
struct EV_Charging {
#pragma db null
  // The column accepts NULL, a state that a plain int can't hold.
  int Station_ID{};
  int Location{};
  std::string Charging_Fleet_Type{};
  std::string Charging_Station_Type{};
  int Has_Residential_Charging{};
  std::shared_ptr<Vehicle> vehicle{};
  std::shared_ptr<Person> person{};
  float Input_Power{};
  int Time_In{};
  int Time_Start{};
  int Time_Out{};
  float Energy_In_Wh{};
  float Energy_Out_Wh{};
  float Battery_In{};
  float Battery_Out{};
  float Charged_Money{};
  float Miles_In{};
  float Miles_Out{};
  int Is_Negative_Battery{};
#pragma db index member(Station_ID)
};

// A service stop of a ride-hailing vehicle.
#pragma db object no_id
struct TNC_Servicing {
#pragma db null
  int Station_ID{};
  float Latitude{};
  float Longitude{};
  std::shared_ptr<Vehicle> vehicle{};
  int Time_In{};
  int Time_Out{};
  std::string Location_Type{};
  int Is_TNC_Vehicle{};
  int Is_Cleaning_Only{};
  int Is_Artificial_Move{};
  int Time_Start{};
#pragma db index member(Station_ID)
};

}  // namespace io
}  // namespace velmora
