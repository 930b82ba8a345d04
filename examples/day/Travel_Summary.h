// How people and vehicles travelled, as the demand database of a run that has ended tells it. Without trips there they
// print nothing.
#pragma once

namespace day {

// A line for each mode of persons, of trips without a person, of freight and of ride-hailing cars.
void print_trips_by_mode();

// How many of all these arrived, and why the others didn't.
void print_how_trips_ended();

// What the members of one household planned and did. It is one that shows much: a car, and a child who is brought.
void print_day_of_a_household();

}  // namespace day
