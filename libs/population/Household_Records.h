#pragma once

#include <vector>

#include "database_schema/demand/Activities.h"
#include "database_schema/demand/Population.h"
#include "database_schema/demand/Vehicles.h"

namespace velmora {

// A person, and what the person means to do in the order of importance. Of an activity only "type" is needed. What is
// empty, 0 or less in "location_id", "start_time" (seconds of the day), "duration" and "mode" is chosen, at "plan_time"
// (seconds of the run) or as the run starts. A work or school location of 0 or less is none.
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
