#pragma once

#include "city/City.h"

namespace city {

// A city with all that a day needs, as the demo runs it: `size` nodes a side, from midnight to midnight.
City city_with_a_day(int size = 16);

}  // namespace city
