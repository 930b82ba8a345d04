#pragma once

#include <vector>

#include "database_schema/demand/Activities.h"
#include "database_schema/demand/Population.h"
#include "database_schema/demand/Vehicles.h"

namespace velmora {

// A person and the activities that the person wants to do; of those without an hour the most important first. An
// activity needs only its "type". If its "location_id", "start_time" (seconds of the day), "duration" or "mode" is
// empty, 0 or less, the person chooses one, at "plan_time" (seconds of the run) or as the run starts. HOME and WORK AT
// HOME take place at home, wherever the plan says. A work or school location of 0 or less means none.
struct Member_Records {
  io::Person person;
  std::vector<io::Planned_Activity> activities = {};
};

// The rows that describe a household. Their references to each other are not read, and need not be set.
struct Household_Records {
  io::Household household;
  std::vector<Member_Records> members = {};
  std::vector<io::Vehicle> vehicles = {};
};

}  // namespace velmora

using velmora::Household_Records;
