#pragma once

#include "city/City.h"

namespace city {

// Gives the input demand database trips without a person: cars and a few trucks all day, and a morning peak towards the
// middle of the city that is more than its streets carry.
void add_vehicle_trips(City& city);

}  // namespace city
