// The one rule for going home between two activities. Whoever asks gives the seconds of the trips there and back, by
// the modes and times that are known at that point of the planning.
#pragma once

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// The mode by which a person comes home from a tour that goes on: that by which it left home, or rode on after a walk,
// since the way back may be too far to walk.
Vehicle_Type_Keys mode_of_tour(Vehicle_Type_Keys so_far, Vehicle_Type_Keys onward);

// A shorter stay isn't worth the trips.
float shortest_stay_at_home(float to_home, float from_home);

// Whether there is time for the trips and that stay.
bool has_time_to_go_home(const Activity_Plan& earlier, const Activity_Plan& later, float to_home, float from_home);

}  // namespace velmora
