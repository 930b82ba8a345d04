#include "routing/Graph_Pool.h"

#include <algorithm>

#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

// The most seconds by which a turn and its link were faster in the earlier run than the link is now.
float largest_saving(const std::optional<Time_Dependent_Graph>& graph) {
  float saving = 0;
  if (graph)
    for (const float penalty : graph->_turn_moe_data().values) saving = std::max(saving, -penalty);
  return saving;
}

}  // namespace

Graph_Pool::Graph_Pool_Implementation(const Network& network, const Scenario& scenario)
    : road_links(connect_road_links(network)), static_graph(road_links) {
  if (scenario.time_dependent_routing) time_dependent_graph.emplace(static_graph, network, scenario);
  if (scenario.enroute_switching_use_cv_info) connected_graph.emplace(static_graph);
  if (scenario.multimodal_routing)
    multimodal_graph.emplace(network, Routable_Network::parameters(), largest_saving(time_dependent_graph));
}

}  // namespace velmora
