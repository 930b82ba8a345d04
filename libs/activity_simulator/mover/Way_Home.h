#pragma once

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// How a person gets home from an activity as it ends. For the person's turn.
struct Way_Home {
  Vehicle_Type_Keys mode;
  float seconds;
};

// By the mode with which the person left home if that gets there within a day, else by another, else by FAIL_MODE. Who
// drove to transit rides back to the car; for those who can't the mode is `without_car`.
Way_Home find_way_home(Person& person, const Activity_Plan& activity, Vehicle_Type_Keys without_car);

// The mode of a trip home that is in the schedule already.
Vehicle_Type_Keys mode_of_return(Person& person, const Activity_Plan& activity);

}  // namespace velmora
