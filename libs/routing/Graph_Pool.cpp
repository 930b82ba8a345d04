/*
 * Builds the road graphs that the scenario asks for and, on demand, one network for guests.
 * Members are initialized in the order of their declaration, and each relies on those before it:
 * links, static graph, history, bounds. The multimodal graph follows in the constructor's body, as
 * it needs the largest saving from the finished bounds.
 */
#include "routing/Graph_Pool.h"

#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

std::optional<Time_Dependent_Graph> with_history(const Road_Graph& roads, const Network& network,
                                                 const Scenario& scenario) {
  if (!scenario.time_dependent_routing) return std::nullopt;
  return std::make_optional<Time_Dependent_Graph>(roads, network, scenario);
}

}  // namespace

// Without time-dependent routing, the bounds are given a saving of 0 for every turn.
Graph_Pool::Graph_Pool_Implementation(const Network& network, const Scenario& scenario)
    : road_links(connect_road_links(network)),
      static_graph(road_links),
      time_dependent_graph(with_history(static_graph, network, scenario)),
      road_bounds(static_graph,
                  time_dependent_graph ? time_dependent_graph->savings() : By_Turn<float>(road_links.turn_count()),
                  price_of_distance(host_agent(the_routing_parameters().VOT_sov))) {
  if (scenario.enroute_switching_use_cv_info) connected_graph.emplace(static_graph);
  if (scenario.multimodal_routing)
    multimodal_graph.emplace(network, road_links, the_routing_parameters(), road_bounds.largest_saving());
}

// Defined here because deleting the `Routable_Network` takes its complete type.
Graph_Pool::~Graph_Pool_Implementation() = default;

// This takes no lock of its own: two threads that both came first would each build a network, so a
// caller has to hold `Between_Steps`.
Routable_Network& Graph_Pool::network_for_guests() {
  if (!network_for_guests_) network_for_guests_ = std::make_unique<Routable_Network>(*this, current_graph());
  return *network_for_guests_;
}

}  // namespace velmora
