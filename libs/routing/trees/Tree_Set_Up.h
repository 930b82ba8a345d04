#pragma once

#include "core/Model.h"

namespace velmora {

// Marks the walkways at transit stops, gives the network the tree routers that the scenario and the routing-model file
// ask for, due a second from now, and makes room in `graphs` for their results. In a world without workers no tree
// could ever grow, so there it does nothing.
void schedule_tree_routers(Network& network, Graph_Pool& graphs);

}  // namespace velmora
