#pragma once

#include "city/City.h"

namespace city {

// A city without transit, where persons can plan and live through a whole day, and leave records. A host brings them.
City city_for_persons(const Grid& grid);

// Gives a city with transit its persons, trips, choice models and charging stations, and has a run write its records.
void add_travellers(City& city);

// A city with all that a day needs, as the demo runs it: `size` nodes a side, from midnight to midnight.
City city_with_a_day(int size = 16);
// The same from 7:00 to 9:00, with its rain and its accident in that time.
City city_with_a_morning(int size);

}  // namespace city
