// How much weather and accidents take from a road.
#pragma once

#include "core/Model.h"

namespace velmora {

// Factors on the capacity of a lane and on the free-flow speed.
struct Weather_Effect {
  float capacity = 1;
  float speed = 1;
};

// On a road whose own free-flow speed is this many mph.
Weather_Effect weather_effect(const Weather_Network_Event& weather, float base_free_flow_speed);

// The lanes that stay open, and the factor on the capacity of each.
struct Accident_Effect {
  int lanes;
  float capacity = 1;
};

// One lane stays open for a trickle where all are closed.
Accident_Effect accident_effect(int lanes, int lanes_closed);

}  // namespace velmora
