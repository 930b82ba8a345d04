// What a ride to or from transit in a hailed car takes, as a multimodal search expects it in the global network.
#pragma once

#include "core/Model.h"

namespace velmora {

// Dollars for a stretch of a ride, with the base fare if the ride starts with it.
float hailed_fare(float metres, float seconds, bool pick_up);

// The seconds until a vehicle that is hailed at `time` comes to the zone in which the link starts; 0 outside all zones.
float hailed_wait(const Link& link, float time);

}  // namespace velmora
