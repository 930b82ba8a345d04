#include "routing/Graph_Pool.h"

#include "scenario_manager/Scenario.h"

namespace velmora {

Graph_Pool::Graph_Pool_Implementation(const Network& network, const Scenario& scenario)
    : road_links(connect_road_links(network)), static_graph(road_links) {
  if (scenario.time_dependent_routing) time_dependent_graph.emplace(static_graph, network, scenario);
}

}  // namespace velmora
