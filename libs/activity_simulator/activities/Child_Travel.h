// How children travel who are too young to go alone.
#pragma once

#include "core/Model.h"

namespace velmora {

// If the plan's person needs an escort for the trip, gives a free member of the household a pick-up and a drop-off, or
// else gives the plan a mode that the child can use alone. False if there is neither. For the person's turn.
bool arrange_travel_of_child(Activity_Plan& plan);

// Whether the plan's trip leads to school, or home from there.
bool is_trip_to_or_from_school(const Activity_Plan& plan);

// When, in seconds, the next pick-up of this generator's person is planned. It is always still to come.
float _Set_Pickup_Plan_Time(const Activity_Generator& generator);

}  // namespace velmora
