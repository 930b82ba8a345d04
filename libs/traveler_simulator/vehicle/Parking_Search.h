#pragma once

#include "core/Model.h"

namespace velmora {

// Whether the car needs a space where the trip ends: not at home or outside the region, and not where the driver only
// drops somebody off or charges.
bool needs_space(const Movement_Plan& plan, const Traveller& driver);

// Whether a household's car that has just entered a link has to look for a space from there: on the last links of its
// route, if no space is kept for it and there are facilities to try.
bool _check_need_to_park(const Vehicle& vehicle, const Traveller& driver);

// Tries the facilities of the locations on the car's link, and on the very last link also the kerbs around. With a
// space the plan leads to that facility, which the driver then knows; the car has yet to be routed there. A search that
// ends without one is recorded. One search at a time.
void reserve_parking_nearby(Vehicle& vehicle, Traveller& driver);

}  // namespace velmora
