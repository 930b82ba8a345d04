// What a ride to or from transit in a hailed car takes, as a multimodal search expects it in the global network.
#pragma once

#include "core/Model.h"
#include "routing/multimodal/Routing_Data.h"

namespace velmora {

struct Hailed_Stretch {
  float metres;
  float seconds;
  // Only if the ride starts with it:
  const Link* hailed_from = nullptr;  // to whose zone the car comes
  float elapsed = 0;                  // seconds since the trip began
  int vehicles = 1;                   // of the trip, with this one
};

struct Hailed_Price {
  float money;        // dollars
  float wait = 0;     // seconds until the car comes
  float penalty = 0;  // of a change from another vehicle
  float cost = 0;     // weighted seconds of all but the money
};

Hailed_Price price_of(const Hailed_Stretch& stretch, const Routing_Data& data);

}  // namespace velmora
