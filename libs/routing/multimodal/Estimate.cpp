/*
 * Supplies the search with its guess of the cost still to come. Once `aim` has fixed the kind,
 * limit and destinations, `after` asks the zone tables first and turns to the lower bound, which
 * gets only the budget still left, when they are silent.
 */
#include "routing/multimodal/Estimate.h"

#include "routing/Graph_Pool.h"

namespace velmora {

Estimate::Estimate(const Graph_Pool& graphs) : graphs_(graphs), lower_bound_(*graphs.multimodal_graph) {}

void Estimate::aim(Kind kind, const Routing_Data& data, std::span<const Edge> origins,
                   std::span<const Destination> destinations) {
  kind_ = kind;
  cost_limit_ = data.cost_threshold;
  destination_edges_.clear();
  for (const Destination& destination : destinations) destination_edges_.push_back(destination.edge);
  if (kind == Kind::tables) zone_costs_.assign(graphs_.tree_results._zone_heuristic_costs->zone_count(), std::nullopt);
  if (kind == Kind::lower_bound || kind == Kind::tables) lower_bound_.aim(data, origins, destinations);
}

float Estimate::after(Edge edge, float cost) {
  if (kind_ == Kind::none) return 0;
  const float stated = _estimated_cost_between(edge);
  return stated < unreached ? stated : lower_bound_.after(edge, cost_limit_ - cost);
}

float Estimate::_estimated_cost_between(Edge edge) {
  if (kind_ != Kind::tables) return unreached;
  const int zone = graphs_.multimodal_graph->edge(edge).zone_index;
  if (zone < 0) return unreached;
  std::optional<float>& cost = zone_costs_[zone];
  // An empty entry means the zone was not asked yet; `unreached` means it was asked in vain, so
  // neither answer is looked up twice in one search.
  if (!cost) cost = graphs_.tree_results._zone_heuristic_costs->mean_cost(zone, destination_edges_).value_or(unreached);
  return *cost;
}

}  // namespace velmora
