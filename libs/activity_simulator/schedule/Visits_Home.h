// The one rule for going home between two activities. Whoever asks gives the seconds of the trips there and back, by
// the modes and times that are known at that point of the planning.
#pragma once

#include "core/Model.h"

namespace velmora {

// A shorter stay isn't worth the trips.
float shortest_stay_at_home(float to_home, float from_home);

// Whether there is time for the trips and that stay.
bool has_time_to_go_home(const Activity_Plan& earlier, const Activity_Plan& later, float to_home, float from_home);

}  // namespace velmora
