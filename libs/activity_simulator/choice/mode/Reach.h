// How far people go by modes that need neither a timetable nor a driver.
#pragma once

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/skims/LOS_Value.h"

namespace velmora {

// The metres of a way on foot or by bicycle, which is more direct than the one by road.
float distance_without_car(const Auto_LOS& road);

bool are_there_escooters(const Zone& from, const Zone& to);

// E-scooters are ridden along the roads.
bool is_too_far_to_ride(const Auto_LOS& road);

// Whether people go from one zone to the other on foot or by e-scooter, if that is the mode. Other modes lead
// everywhere.
bool is_in_reach(Vehicle_Type_Keys mode, const Zone& from, const Zone& to, float time);

// The metres beyond which nobody walks to any transit.
float longest_walk_to_transit();

}  // namespace velmora
