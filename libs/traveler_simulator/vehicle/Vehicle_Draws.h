#pragma once

#include <cstdint>

#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

enum class Vehicle_Draw { realtime_information, path_sample, path_by_gap };

// Uniform in [0, 1). It depends on the seed and on these arguments, and so not on the worker that asks.
inline double draw(Vehicle_Draw what, std::int32_t vehicle_id, std::int64_t occasion = 0) {
  constexpr std::uint64_t apart_from_other_agents = 0x76656869636C65;
  return keyed_random(the_scenario().seed, apart_from_other_agents, what, vehicle_id, occasion);
}

}  // namespace velmora
