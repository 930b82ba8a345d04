#pragma once

#include "core/Model.h"

namespace Vehicle_Components::Implementations {

// For a household's car that has just entered a link. On the last links of its route it tries the facilities that serve
// the locations there, and on the very last also the kerbs and lots around. True if it has reserved a space, and now
// drives to that facility's link. A search that ends without a space is recorded.
bool _check_need_to_park(Vehicle& vehicle, Traveller& driver);

}  // namespace Vehicle_Components::Implementations
