/*
 * Leads a thread to the network it may search in, using its thread id as an index into the global
 * network's list.
 */
#include "routing/Router.h"

#include <cstddef>

#include "core/Fatal_Error.h"
#include "core/World.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "traffic_simulator/Network.h"

namespace velmora {

void Router::_Standard_Routing_Input_Sanity_Checks() const {
  const Network* network = MasterType_IntegratedModel::network;
  if (!network) THROW_FATAL_ERROR("Network is undefined.");
  if (network->_routable_networks.empty()) THROW_FATAL_ERROR("_routable_networks is undefined.");
  // With 4 networks, ids 0 to 3 pass. A negative id becomes huge in the cast and fails too.
  if (!_use_first_routable_network && static_cast<std::size_t>(__thread_id) >= network->_routable_networks.size())
    THROW_FATAL_ERROR("_routable_networks is not large enough.");
}

Routable_Network& routable_network() {
  const auto& networks = the_network()._routable_networks;
  const auto own = static_cast<std::size_t>(__thread_id);
  // `front()` needs a list that is not empty, so the networks must have been built before.
  return own < networks.size() ? *networks[own] : networks.front()->_graph_pool().network_for_guests();
}

}  // namespace velmora
