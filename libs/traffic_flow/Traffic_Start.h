#pragma once

#include "core/Model.h"

namespace velmora {

// Gives the roads, turns and intersections their `traffic`, which the network owns, and schedules the districts that
// move it and the controls. For a world with workers, once the network has its routable networks.
void start_traffic(Network& network);

}  // namespace velmora
