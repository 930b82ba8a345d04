#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "database_schema/Column_Rules.h"
#include "database_schema/demand/Population.h"

namespace velmora {
namespace io {

// An activity that a person carried out.
#pragma db object
struct Activity {
#pragma db id auto
  int id{};
  int seq_num{};
  int location_id{};
  double start_time{};
  double duration{};
  std::string mode{};
  std::string type{};
#pragma db not_null
  std::shared_ptr<Person> person{};
  std::int64_t trip{};
  int origin_id{};
};

// An activity as it was planned. Its table has all the columns, and no link to that of `Activity`.
#pragma db object
struct Planned_Activity : Activity {
  int status{};
  int plan_time{};
};

// The totals of a plan, and one of its legs.
#pragma db object
struct Plan {
#pragma db id auto
  std::uint64_t plan{};
  double depart{};
  double arrive{};
  double activity{};
  double walk{};
  double drive{};
  double transit{};
  double wait{};
  double other{};
  double length{};
  double cost{};
  int impedance{};
  int leg_mode{};
  int leg_type{};
  int leg_id{};
  double leg_time{};
  double leg_length{};
  double leg_cost{};
  int leg_imp{};
};

// Where a traveller was at one time.
#pragma db object
struct Traveler {
#pragma db id auto
  std::uint64_t traveler{};
  int hhold{};
  int person{};
  int tour{};
  int trip{};
  int mode{};
  double time{};
  double distance{};
  double speed{};
  int link{};
  int dir{};
  int lane{};
  double offset{};
  int route{};
};

}  // namespace io
}  // namespace velmora
