#pragma once

namespace day {

// With "use_tnc_system", one operator with so many cars, spread evenly over the locations. Every other car has a driver
// on a shift, and with "EV_charging" every fourth is electric.
void add_ride_hailing_cars(int count);

// What became of its requests, from the demand database that the run has written.
void print_hailed_rides();

}  // namespace day
