#pragma once

#include "core/Model.h"

namespace velmora {

class Charging_Network;

// Stores what "GENERATE_EVCS" has built by the end of a run: a row for each station that is new or has grown, with all
// its plugs.
void record_generated_stations(const Charging_Network& stations);

}  // namespace velmora
