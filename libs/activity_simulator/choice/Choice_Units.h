// The conversions that the choice models share, in the order of operations that their thresholds rely on.
#pragma once

#include "core/Model.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {

inline constexpr float seconds_per_minute = 60;
inline constexpr float minutes_per_hour = 60;
inline constexpr float seconds_per_hour = 3600;

constexpr float kilometres_of_miles(float miles) { return miles * 25146 / 15625; }
constexpr float acres_of(float square_metres) { return square_metres * 78125 / 316160672.0f; }
constexpr float square_feet_of(float square_metres) { return square_metres * 1562500 / 145161; }

// What the choosers assume of an activity whose start isn't planned yet: nine in the morning.
inline float assumed_start_time() { return first_time_at(the_scenario(), 9 * seconds_per_hour); }

}  // namespace velmora
