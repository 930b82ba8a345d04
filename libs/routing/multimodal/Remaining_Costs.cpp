/*
 * Grows two shortest-path trees on demand to bound what the rest of a trip costs. `aim` fixes the
 * rules and weights and seeds both trees, so it has to run before `after`. `after` maps an edge to
 * a vertex and extends the backward tree until that vertex is settled or the budget is spent, with
 * `expand` as the step from vertex to vertex. When that tree passes a boarding, `ride` asks the
 * forward tree from the origins whether it could be the trip's first, which decides on the
 * transfer penalty.
 */
#include "routing/multimodal/Remaining_Costs.h"

#include <algorithm>

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"

namespace velmora {
namespace {

using Cycling = Mode_Rules::Cycling;
using Driving = Mode_Rules::Driving;

constexpr Way ways_without_timetable[] = {Way::road, Way::bike, Way::walk};

// The bound stays this far below the sums that it comes from: rounding never lifts it above the true cost, and an edge
// leaves the open set only after all edges from which it could get a label of the same cost.
constexpr float margin = 0.998f;

}  // namespace

// The order matters: `set_weights` reads `rules_` and `hails_`, and the limit of the access tree
// reads the weights. Thresholds are read here as well, so limits that are lifted later don't reach
// these trees.
void Remaining_Costs::aim(const Routing_Data& data, std::span<const Edge> origins,
                          std::span<const Destination> destinations) {
  data_ = &data;
  destinations_ = destinations;
  rules_ = Mode_Rules::for_routes(data.mode);
  hails_ = rules_.driving == Driving::hailed && the_scenario().use_tnc_system;
  set_weights(origins);

  const auto cost_of_longest = [this](Way way, float limit) { return weight(way) * std::clamp(limit, 0.0f, no_route); };
  // Without a car, access costs at most the longest walk plus the longest ride by bicycle: 1200 s
  // at weight 2 and 900 s at weight 1 give 3300, which the margin widens to about 3307.
  const float longest_access = weight(Way::road) > 0 ? no_route
                                                     : cost_of_longest(Way::walk, data.walk_time_threshold) +
                                                           cost_of_longest(Way::bike, data.bike_time_threshold);
  access_.restart(nodes_, longest_access / margin);
  for (const Edge origin : origins) access_.offer(graph_.edge(origin).to, 0);

  // Vertices are numbered in three blocks. With 100 nodes and 40 hops, 0 to 99 are on foot, 100 to
  // 199 in a vehicle and 200 to 239 on board.
  remaining_.restart(2 * nodes_ + graph_.hops().size(), data.cost_threshold / margin);
  for (const Destination& destination : destinations) arrive_by(destination.part);
}

// A part of a road counts as nothing: an earlier run may have seen it faster than it is now.
void Remaining_Costs::arrive_by(const Multimodal_Edge& part) {
  // The hop's end is the goal itself, so nothing remains there.
  if (part.hop != no_hop)
    remaining_.offer(on_board(part.hop), 0);
  else if (part.way != Way::transit && weight(part.way) > 0)
    step_from(part.from, part.to, part.way, part.way == Way::road ? 0 : weight(part.way) * part.travel_time);
}

float Remaining_Costs::after(Edge edge, float budget) {
  if (std::ranges::find(destinations_, edge, &Destination::edge) != destinations_.end()) return 0;
  // The budget is widened because the result is scaled down: for a budget of 998 the tree is
  // searched up to 1000, which is returned as 998. `unreached` is passed on unscaled, or callers
  // would take it for a cost.
  const float cost = remaining_.cost_within(at_end_of(graph_.edge(edge)), budget / margin,
                                            [this](Vertex vertex, float remaining) { expand(vertex, remaining); });
  return cost >= unreached ? unreached : cost * margin;
}

Remaining_Costs::Vertex Remaining_Costs::at_end_of(const Multimodal_Edge& edge) const {
  // A hop of a type that the mode doesn't ride falls through to the vertex on foot.
  if (edge.hop != no_hop && rules_.rides(edge.type)) return on_board(edge.hop);
  return needs_vehicle(edge.way) ? in_vehicle(edge.to) : on_foot(edge.to);
}

void Remaining_Costs::set_weights(std::span<const Edge> origins) {
  const auto is_road = [this](Edge edge) { return graph_.edge(edge).way == Way::road; };
  // Unless cars can be hailed, one has to be there from the start, so roads count only if some
  // origin is a road.
  const bool drives = rules_.driving != Driving::never && (hails_ || std::ranges::any_of(origins, is_road));
  const float car_weight = rules_.driving == Driving::hailed ? data_->tnc_weight : data_->car_weight;
  weights_ = {drives ? car_weight : 0, rules_.cycling == Cycling::never ? 0 : data_->bike_weight,
              rules_.walking == Mode_Rules::Walking::never ? 0 : data_->walk_weight};
}

bool Remaining_Costs::needs_vehicle(Way way) const {
  // A bicycle that needs no dock shares the vertices on foot, since it may be left anywhere.
  return way == Way::road ? weight(way) > 0 : way == Way::bike && rules_.cycling == Cycling::docked;
}

void Remaining_Costs::expand(Vertex vertex, float remaining) {
  // The blocks are tested from the highest down, as each test only checks a lower end.
  if (vertex >= on_board(0)) return ride(vertex - on_board(0), remaining);
  if (vertex >= in_vehicle(0))
    return step_into(vertex - in_vehicle(0), needs_vehicle(Way::road) ? Way::road : Way::bike, remaining);

  const Node node = vertex;
  step_into(node, Way::walk, remaining);
  if (!needs_vehicle(Way::bike)) step_into(node, Way::bike, remaining);
  // On foot here may mean just out of a vehicle: a car at any node, a docked bicycle only at a
  // dock.
  if (needs_vehicle(Way::road) || (needs_vehicle(Way::bike) && graph_.is_dock(node)))
    remaining_.offer(in_vehicle(node), remaining);
  if (rules_.lines == Mode_Rules::Lines::none) return;
  // Getting off is free, so the end of the hop has the same cost left and is settled at once
  // instead of queued.
  for (const std::uint32_t hop : graph_.hops_into(node))
    if (remaining_.settle(on_board(hop), remaining)) ride(hop, remaining);
}

void Remaining_Costs::step_into(Node node, Way way, float remaining) {
  // Zero means that the mode doesn't go this way; without the return, its arcs would be free.
  if (weight(way) == 0) return;
  for (const auto [start, time] : graph_.arcs_into(node, way))
    step_from(start, node, way, remaining + weight(way) * time);
}

void Remaining_Costs::step_from(Node start, Node end, Way way, float remaining) {
  if (!needs_vehicle(way)) return remaining_.offer(on_foot(start), remaining);
  remaining_.offer(in_vehicle(start), remaining);
  // The step may also begin on foot: on a bikeway that ends at a dock, or on a road where cars can
  // be hailed. Otherwise the vehicle must have been brought along.
  if (way == Way::bike ? graph_.is_dock(end) : hails_) remaining_.offer(on_foot(start), remaining);
}

void Remaining_Costs::ride(std::uint32_t hop, float remaining) {
  const Transit_Hop& ridden = graph_.hops()[hop];
  if (!rules_.rides(ridden.type)) return;
  const float ivt_weight = data_->ivt_weight_on(ridden.type);
  // Staying on board takes `least_stay` alone, so this comes before `least_ride` is added. Hop
  // `hop - 1` has to be the one before it on the same line.
  if (ridden.stop > 0) remaining_.offer(on_board(hop - 1), remaining + ivt_weight * ridden.least_stay);
  remaining += ivt_weight * ridden.least_ride;
  remaining_.offer(on_foot(ridden.from),
                   remaining + (may_board_first(ridden, remaining) ? 0 : data_->transfer_penalty));
}

// The access tree ignores docks and where cars are picked up, so it can only reach too much. That
// merely omits a penalty and keeps the bound low.
bool Remaining_Costs::may_board_first(const Transit_Hop& hop, float remaining) {
  if (rules_.driving == Driving::to_transit &&
      !rules_.boards_first(hop.type, graph_.links().link(hop.edge)->_has_parking))
    return false;
  const auto go_on = [this](Node node, float cost) {
    for (const Way way : ways_without_timetable) {
      if (weight(way) == 0) continue;
      for (const auto [end, time] : graph_.arcs_from(node, way)) access_.offer(end, cost + weight(way) * time);
    }
  };
  // Access may use what the cost limit leaves: with a limit of 7200 and 5000 still to pay, about
  // 2214.
  return access_.cost_within(hop.from, data_->cost_threshold / margin - remaining, go_on) < unreached;
}

}  // namespace velmora
