#pragma once

#include <cstdint>

#include "traffic_simulator/Link_Types.h"

namespace velmora {

// What a traveller brings to a search. Its cost is in seconds: travel time, turn penalties, money at the value of
// time, and the stopping penalty.
struct Routable_Agent_Implementation {
  float value_of_time = 18;           // dollars an hour
  float cost_per_mile = 0;            // dollars
  float gap = 1;                      // how far the traveller's last trip was from its plan; see `Travel_Time_Blend`
  float stopping_penalty_weight = 0;  // seconds for a certain stop at the end of a link
  std::uint64_t use_mask = Link_Components::Types::general_purpose_use;  // of links, by their `use_code`
  bool connected = false;  // a connected vehicle weighs current and historical times by parameters of its own
};

using Routable_Agent = Routable_Agent_Implementation;

// Who drives the road routes that a host asks for.
constexpr Routable_Agent host_agent(float value_of_time) {
  return {.value_of_time = value_of_time, .cost_per_mile = 0.18f, .gap = 0};
}

}  // namespace velmora
