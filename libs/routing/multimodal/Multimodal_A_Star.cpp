#include "routing/multimodal/Multimodal_A_Star.h"

#include <algorithm>
#include <cstddef>
#include <span>

#include "routing/Graph_Pool.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Evaluator.h"
#include "routing/multimodal/Trip_Ends.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"

namespace velmora {
namespace {

// The lower the cost limit, the fewer stops can be a trip's first, and the closer the lower bound is to the truth. A
// path within a lower limit is the answer under a higher one too, so these are tried first.
constexpr float trial_cost_limits[] = {10800, 16200, 24300, no_route};

Leg_Mode leg_mode(Way way, std::int32_t seq) {
  if (way == Way::transit) return Leg_Mode::transit;
  if (way == Way::road) return Leg_Mode::car;
  if (way == Way::walk) return Leg_Mode::walk;
  if (seq == seq_on_docked_vehicle) return Leg_Mode::docked;
  return seq == seq_on_dockless_vehicle ? Leg_Mode::dockless : Leg_Mode::bike;
}

// A boarding fare shows from the first link of its ride on, a zone fare from the last.
void add_fares(std::span<Multimodal_Path_Element> path, Fare_Ledger& ledger) {
  const auto stays_for = [path](std::size_t i) {
    return i > 0 && i < path.size() && path[i].trip == path[i - 1].trip && path[i].seq == path[i - 1].seq + 1;
  };
  Fare_Ledger::Entry latest = Fare_Ledger::no_entry;
  float paid = 0;
  for (std::size_t i = 0; i < path.size(); ++i) {
    Multimodal_Path_Element& element = path[i];
    if (element.trip && !stays_for(i)) {
      const Fare_Ledger::Boarding boarding = ledger.price(latest, *element.trip, *element.link);
      latest = ledger.add(boarding);
      paid += boarding.fare;
    }
    if (element.trip && !stays_for(i + 1)) paid += ledger.alighting_fare(latest, *element.link);
    element.out.monetary_cost += paid;
  }
}

// Whether the destination lies behind the origin on its link, and the other direction leads there.
bool faces_away(const Candidate& origin, const Multimodal_Query& query) {
  const auto leads_there = [&](const Candidate& start) {
    const Candidate* const beside = destination_beside(start, query);
    return beside && !leads_backwards(start, *beside);
  };
  return destination_beside(origin, query) && !leads_there(origin) && std::ranges::any_of(query.origins, leads_there);
}

Estimate::Kind kind_of_estimate(const Graph_Pool& graphs, const Multimodal_Query& query) {
  if (query.exhaustive) return Estimate::Kind::none;
  // The zone tables count on transit, and say nothing about a trip without.
  const bool rides = Mode_Rules::for_routes(query.mode).lines != Mode_Rules::Lines::none;
  return rides && graphs.tree_results._zone_heuristic_costs ? Estimate::Kind::tables : Estimate::Kind::lower_bound;
}

}  // namespace

Multimodal_A_Star::Multimodal_A_Star(const Graph_Pool& graphs)
    : graphs_(graphs), graph_(*graphs.multimodal_graph), labels_(graph_), estimate_(graphs) {}

const Multimodal_Path& Multimodal_A_Star::search(const Routable_Agent& agent, const Multimodal_Query& query) {
  path_.elements.clear();
  path_.travel_time = no_route;
  path_.scans = 0;
  Routing_Data data = data_for(agent, query);
  resolve_destinations(query);
  resolve_origins(query, data);
  if (origins_.empty() || destinations_.empty()) return path_;

  const Estimate::Kind kind = kind_of_estimate(graphs_, query);
  search_with(kind, data);
  // The zone tables are no lower bound: they may lead a search past the best route, and past the only one.
  if (kind == Estimate::Kind::tables && !path_.found()) search_with(Estimate::Kind::lower_bound, data);
  return path_;
}

void Multimodal_A_Star::search_with(Estimate::Kind kind, Routing_Data data) {
  const float cost_limit = data.cost_threshold;
  for (const float trial : trial_cost_limits) {
    if (kind == Estimate::Kind::lower_bound) data.cost_threshold = std::min(trial, cost_limit);
    estimate_.aim(kind, data, origins_, destinations_);
    data.od_travel_time_estimate = time_by_car(data);
    if (search_within_limits(data) || data.cost_threshold == cost_limit) return;
  }
}

Routing_Data Multimodal_A_Star::data_for(const Routable_Agent& agent, const Multimodal_Query& query) const {
  Routing_Data data(the_routing_parameters(), agent, query.mode, query.departure);
  if (query.unbounded) data.lift_limits();
  if (query.exhaustive) data.scan_threshold = no_route;
  data.look_at_roads(graphs_, agent, /*history_only=*/false);
  return data;
}

void Multimodal_A_Star::resolve_destinations(const Multimodal_Query& query) {
  destinations_.clear();
  for (const Candidate& destination : query.destinations) {
    const Edge edge = graph_.links().edge_of(destination.link);
    if (edge == no_edge) continue;
    Multimodal_Edge part = graph_.edge(edge);
    part.travel_time = time_to_cover(part, destination);
    part.length = destination.distance;
    destinations_.push_back({edge, part});
  }
}

// Half of the way along each first link is not held against the traveller's limits.
void Multimodal_A_Star::resolve_origins(const Multimodal_Query& query, Routing_Data& data) {
  origins_.clear();
  origin_labels_.clear();
  const Evaluator evaluator(graph_, data, labels_, destinations_);
  for (const Candidate& origin : query.origins) {
    const Edge edge = graph_.links().edge_of(origin.link);
    if (edge == no_edge || faces_away(origin, query)) continue;
    const Candidate* const beside = destination_beside(origin, query);
    const float seconds = time_to_cover(graph_.edge(edge), beside ? way_between(origin, *beside) : origin);
    Multimodal_Label& label = origin_labels_.emplace_back(evaluator.origin_label(edge, seconds));
    label.rank = static_cast<std::uint32_t>(origins_.size());
    origins_.push_back(edge);
    data.walk_time_threshold += 0.5f * label.path.walk_time;
    data.bike_time_threshold += 0.5f * label.path.bike_time;
    if (query.zero_origin) label.path = {.tnc_count = label.path.tnc_count, .tnc_wait_time = label.path.tnc_wait_time};
  }
}

float Multimodal_A_Star::time_by_car(const Routing_Data& data) {
  const Edge origin = origins_.back();
  if (!the_scenario().do_skimming) return estimate_._estimated_cost_between(origin);
  return the_network().Get_TTime_impl<Link>(graph_.links().link(origin),
                                            graph_.links().link(destinations_.front().edge), Vehicle_Type_Keys::SOV,
                                            data.start_time + graph_.edge(origin).travel_time);
}

void Multimodal_A_Star::label_origins() {
  for (std::size_t i = 0; i < origins_.size(); ++i) {
    const Multimodal_Label& label = origin_labels_[i];
    if (!labels_.improves(origins_[i], label.path.cost, no_edge, label.rank)) continue;
    const float estimate = estimate_.after(origins_[i], label.path.cost);
    if (estimate < unreached) labels_.reach(origins_[i], label, estimate);
  }
}

// Several links lead into each node, and mostly only the first of them gets the traveller anywhere new. The others
// are no scans: they would use up the limit on trips that are merely long.
bool Multimodal_A_Star::search_within_limits(const Routing_Data& data) {
  const Multimodal_Labels::Scope scope(labels_);
  label_origins();
  Evaluator evaluator(graph_, data, labels_, destinations_, &estimate_);
  path_.scans = 0;
  while (const auto next = labels_.settle_next()) {
    if (next->cost > data.cost_threshold) break;
    if (static_cast<float>(path_.scans + 1) >= data.scan_threshold) return true;
    const bool arrived = std::ranges::find(destinations_, next->edge, &Destination::edge) != destinations_.end();
    if (arrived && labels_[next->edge].seq != seq_on_docked_vehicle) {
      build_path(data, next->edge);
      return true;
    }
    if (evaluator.Visit_Multimodal_Neighbors(next->edge)) ++path_.scans;
  }
  return false;
}

void Multimodal_A_Star::build_path(const Routing_Data& data, Edge last) {
  auto& elements = path_.elements;
  for (Edge edge = last; edge != no_edge; edge = labels_[edge].parent) {
    const Multimodal_Label& label = labels_[edge];
    elements.push_back({.link = graph_.links().link(edge),
                        .trip = label.trip,
                        .seq = label.seq,
                        .leg_mode = leg_mode(graph_.edge(edge).way, label.seq),
                        .arr_time = data.start_time + label.path.time,
                        .est_cost = estimate_.after(edge, label.path.cost),
                        .out = label.path});
  }
  std::ranges::reverse(elements);
  add_fares(elements, labels_.fares());
  path_.travel_time = elements[elements.size() > 1 ? elements.size() - 2 : 0].out.time;
}

}  // namespace velmora
