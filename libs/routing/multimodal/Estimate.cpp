#include "routing/multimodal/Estimate.h"

#include "routing/Graph_Pool.h"
#include "routing/Straight_Line.h"

namespace velmora {

Estimate::Estimate(const Graph_Pool& graphs) : graphs_(graphs), lower_bound_(*graphs.multimodal_graph) {}

void Estimate::aim(Kind kind, const Routing_Data& data, std::span<const Edge> origins,
                   std::span<const Destination> destinations) {
  kind_ = kind;
  cost_limit_ = data.cost_threshold;
  destination_edges_.clear();
  destination_positions_.clear();
  for (const Destination& destination : destinations) {
    destination_edges_.push_back(destination.edge);
    destination_positions_.push_back(graphs_.multimodal_graph->links().position(destination.edge));
  }
  if (kind == Kind::tables) zone_costs_.assign(graphs_.tree_results._zone_heuristic_costs->zone_count(), std::nullopt);
  if (kind == Kind::lower_bound || kind == Kind::tables) lower_bound_.aim(data, origins, destinations);
}

float Estimate::after(Edge edge, float cost) {
  if (kind_ == Kind::none) return 0;
  const float stated = _estimated_cost_between(edge);
  return stated < unreached || kind_ == Kind::straight_line ? stated : lower_bound_.after(edge, cost_limit_ - cost);
}

float Estimate::_estimated_cost_between(Edge edge) {
  if (kind_ != Kind::straight_line) return kind_ == Kind::tables ? from_tables(edge) : unreached;
  return velmora::_estimated_cost_between(graphs_.multimodal_graph->links().position(edge), destination_positions_);
}

float Estimate::from_tables(Edge edge) {
  const int zone = graphs_.multimodal_graph->edge(edge).zone_index;
  if (zone < 0) return unreached;
  std::optional<float>& cost = zone_costs_[zone];
  if (!cost) cost = graphs_.tree_results._zone_heuristic_costs->mean_cost(zone, destination_edges_).value_or(unreached);
  return *cost;
}

}  // namespace velmora
