// How the traffic makes whole vehicles of fractions.
#pragma once

#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

// A smaller fraction of a vehicle isn't rounded up to a whole one.
inline constexpr double negligible_fraction = 0.005;

// More vehicles than any queue holds. An int can count them.
inline constexpr float most_vehicles = 1e9f;

enum class Traffic_Draw { loading = 0x7F10, transfer };

// A uniform number in [0, 1) that depends on the seed, the purpose and the keys alone: a place and an interval.
template <class... Keys>
double draw(Traffic_Draw purpose, Keys... keys) {
  return keyed_random(the_scenario().seed, purpose, keys...);
}

}  // namespace velmora
