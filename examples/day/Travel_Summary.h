// How people travelled, as the demand database of a run that has ended tells it. Without persons' trips they print
// nothing.
#pragma once

namespace day {

// A line for each mode, with the trips that were not simulated to their end.
void print_trips_by_mode();

// What the members of one household planned and did. It is one that shows much: a car, and a child who is brought.
void print_day_of_a_household();

}  // namespace day
