// The network's own event, which measures and reports each simulation interval and ends the traffic after the last.
#pragma once

#include "core/Model.h"

namespace velmora {

// Gives a network whose traffic state and routable networks exist its measures, and schedules its event.
void start_measures(Network& network);

// Ends the trips of the vehicles that are still on the roads or wait to start, and completes the network's outputs
// unless the last interval has done so. For after the world has stopped, wherever that was.
void end_traffic(Network& network);

}  // namespace velmora
