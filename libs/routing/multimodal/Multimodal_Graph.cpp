/*
 * Flattens a network of linked objects into arrays indexed by edge, node, turn and hop, which
 * searches then read without changing them. Links become edge records, turn movements become turns
 * with their history records, and the timetables of the patterns shrink to the least times per
 * hop. From these come the weighted costs for the one-to-all trees and the arcs and hops grouped
 * by node, on which lower bounds are found.
 */
#include "routing/multimodal/Multimodal_Graph.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "routing/road/Road_Graph.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"
#include "transit_agencies_operations/Transit_Pattern.h"

namespace velmora {
namespace {

namespace Types = Link_Components::Types;

// The range check has to come first: whatever is no road, transit or walkway counts as a bikeway
// in the last line.
Way way_of(Types::Link_Type_Keys type) {
  if (type > Types::MONORAIL) THROW_FATAL_ERROR("Link type must match either drive, walk, bike, or transit!");
  if (Types::is_road(type)) return Way::road;
  if (Types::is_transit(type)) return Way::transit;
  return type == Types::WALK ? Way::walk : Way::bike;
}

// The least seconds, over all trips, from `start_of(trip)` to the arrival at the stop after `stop`; at least 1.
template <class Start_Of>
float least_time_to_next_stop(const Timetable& timetable, std::size_t stop, Start_Of start_of) {
  // The link at position `stop` leads to stop `stop + 1`, so the timetable needs one more stop
  // than the pattern has links.
  const std::span<const int> arrivals = timetable.arrivals_at(stop + 1);
  int least = std::numeric_limits<int>::max();
  for (std::size_t trip = 0; trip < arrivals.size(); ++trip) least = std::min(least, arrivals[trip] - start_of(trip));
  // Arrivals of 100 and 200 after starts of 100 and 150 give a least of 0, which becomes 1.
  // Without trips the largest integer would remain, so `add_hops` leaves out such patterns.
  return static_cast<float>(std::max(least, 1));
}

Transit_Hop make_hop(const Transit_Pattern& pattern, std::uint32_t stop, Edge edge, const Multimodal_Edge& record) {
  const Timetable& times = pattern._timetable;
  const auto departure = [&](std::size_t trip) { return times.departures_at(stop)[trip]; };
  // A ride takes at least a second, whatever the timetable says.
  const auto arrival = [&](std::size_t trip) {
    const int scheduled = times.arrivals_at(stop)[trip];
    // If a trip leaves the previous stop at 600 and is due here at 600, it counts as arriving at
    // 601; with the next arrival at 700, its stay is 99 seconds. The first stop has no earlier
    // departure to compare with.
    return stop == 0 ? scheduled : std::max(scheduled, times.departures_at(stop - 1)[trip] + 1);
  };
  return {.pattern = &pattern,
          .stop = stop,
          .edge = edge,
          .from = record.from,
          .type = record.type,
          .least_ride = least_time_to_next_stop(times, stop, departure),
          .least_stay = least_time_to_next_stop(times, stop, arrival)};
}

// Takes the arrivals as scheduled, without the extra second that `make_hop` may add, and includes
// the time at the stop.
float least_time_between_arrivals(const Transit_Hop& hop) {
  const Timetable& times = hop.pattern->_timetable;
  return least_time_to_next_stop(times, hop.stop, [&](std::size_t trip) { return times.arrivals_at(hop.stop)[trip]; });
}

// Most trips use no roads: what they do use lies together.
std::vector<Link*> with_roads_last(std::vector<Link*> links) {
  // Stable, so that the network's order survives within both halves, since searches break ties by
  // it. The list is a copy; the network's own stays as it is.
  std::ranges::stable_partition(links, [](const Link* link) { return !link->is_road(); });
  return links;
}

}  // namespace

// The order of the steps matters: hops copy the node numbers that `add_edges` settles, the
// heuristic costs read the hops, and the grouping needs both nodes and hops.
Multimodal_Graph::Multimodal_Graph(const Network& network, const Link_Graph& roads,
                                   const Routing_Parameters& parameters, float largest_saving)
    : links_(with_roads_last(network._links_container)) {
  Log::info("Constructing multi-modal routable network...");
  const std::size_t nodes = add_edges(network);
  add_turns(network, roads);
  add_hops(network);
  add_heuristic_costs(parameters);
  group_by_node(nodes, largest_saving);
}

float Multimodal_Graph::_walk_cost(Edge edge) const {
  const Multimodal_Edge& record = edges_[edge];
  return record.way == Way::walk || record.way == Way::bike ? record.length : unreached;
}

float Multimodal_Graph::_drive_cost(Edge edge) const {
  return edges_[edge].way == Way::road ? links_.link(edge)->link_fftt : unreached;
}

// Returns the number of nodes. They are numbered as the edges meet them, so neighbours lie together in memory too.
std::size_t Multimodal_Graph::add_edges(const Network& network) {
  edges_.resize(links_.edge_count());
  for (const Link* link : network._links_container) {
    // Both ends hold the intersections' own ids for now, and are renumbered below. `add_hops`
    // fills in the hop.
    edges_[links_.edge_of(link)] = {.travel_time = link->travel_time,
                                    .length = link->length,
                                    .toll = link->toll_auto,
                                    .from = static_cast<Node>(link->upstream_intersection->internal_id),
                                    .to = static_cast<Node>(link->downstream_intersection->internal_id),
                                    .hop = no_hop,
                                    .zone_index = link->zone_index,
                                    .type = link->link_type,
                                    .way = way_of(link->link_type),
                                    .has_dock = link->regular_docks > 0 || link->charging_docks > 0,
                                    .restricted_lane = link->general_purpose_link != nullptr};
  }

  constexpr Node unnumbered = std::numeric_limits<Node>::max();
  std::vector<Node> numbers(network._intersections_container.size() + network._intersections_without_roads.size(),
                            unnumbered);
  Node count = 0;
  // All upstream ends are numbered before any downstream end, which `group_by_node` relies on.
  // Edges 7 to 3 and 3 to 9 give 7 the number 0 and 3 the number 1, then 9 the number 2, and so
  // become 0 to 1 and 1 to 2.
  for (Node Multimodal_Edge::*end : {&Multimodal_Edge::from, &Multimodal_Edge::to}) {
    for (Multimodal_Edge& edge : edges_) {
      Node& number = numbers[edge.*end];
      if (number == unnumbered) number = count++;
      edge.*end = number;
    }
  }
  return count;
}

void Multimodal_Graph::add_turns(const Network& network, const Link_Graph& roads) {
  turn_records_.reserve(network._turn_movements_container.size());
  links_.connect(network._turn_movements_container.size(), [&](const Link& link, auto add) {
    for (const Turn_Movement* movement : link.outbound_turn_movements) {
      add(*movement->outbound_link);
      // One record is pushed for each turn added, in the same order, so that a turn's number also
      // finds its record. The value is the turn's number in the road graph.
      turn_records_.push_back(number(turn_of(roads, *movement)));
    }
  });
}

void Multimodal_Graph::add_hops(const Network& network) {
  for (const Transit_Pattern* pattern : network._transit_patterns_container) {
    if (pattern->_trips.empty()) continue;
    // The hops of a pattern are stored in a row, even for a link listed twice, so the hop before
    // any but the first is the previous link's.
    for (std::uint32_t stop = 0; stop < pattern->_pattern_links.size(); ++stop) {
      // A pattern that lists a link twice is boarded at the position that the link itself names.
      const Link* link = pattern->_pattern_links[stop];
      const Edge edge = links_.edge_of(link);
      if (link->index_along_pattern == static_cast<int>(stop))
        edges_[edge].hop = static_cast<std::uint32_t>(hops_.size());
      hops_.push_back(make_hop(*pattern, stop, edge, edges_[edge]));
    }
  }
}

void Multimodal_Graph::add_heuristic_costs(const Routing_Parameters& parameters) {
  constexpr float fastest_transit = 22.352f;  // 50 mph
  const auto cost = [&](const Multimodal_Edge& edge) {
    if (edge.way == Way::road) return unreached;
    if (edge.way == Way::walk) return edge.travel_time * parameters._walkWeight;
    if (edge.way == Way::bike) return edge.travel_time * parameters._bikeWeight;
    if (edge.hop == no_hop) return unreached;  // whatever the weight
    const float scheduled = least_time_between_arrivals(hops_[edge.hop]);
    // The slower of the two times counts: 2235.2 metres take 100 seconds at the top speed, so a
    // scheduled 60 is raised to 100 before weighting.
    return std::max(edge.length / fastest_transit, scheduled) * parameters._ivtWeight;
  };
  heuristic_costs_.resize(edges_.size());
  std::ranges::transform(edges_, heuristic_costs_.begin(), cost);
}

void Multimodal_Graph::group_by_node(std::size_t nodes, float largest_saving) {
  std::vector<Edge> chosen;
  chosen.reserve(edges_.size());
  const auto from = [this](Edge edge) { return edges_[edge].from; };
  const auto to = [this](Edge edge) { return edges_[edge].to; };

  // The nodes are numbered in the order of the edges that leave them; those that none leaves come last.
  first_leaving_.assign(nodes + 1, static_cast<Edge>(edges_.size()));
  joining_ways_.reserve(edges_.size());
  ways_from_.resize(nodes);
  for (const Edge edge : links_.edges()) {
    const Multimodal_Edge& record = edges_[edge];
    // With edges 0 to 2 leaving node 0, edges 3 and 4 leaving node 1 and none leaving node 2, this
    // gives 0, 3, 5, 5. A node's edges end where the next one's begin, so node 2 has an empty
    // range.
    first_leaving_[record.from] = std::min(first_leaving_[record.from], edge);
    // A zero here hides a restricted lane from both `for_each_successor` at a node and
    // `ways_from_`.
    joining_ways_.push_back(static_cast<std::uint8_t>(record.restricted_lane ? 0 : only(record.way)));
    ways_from_[record.from] |= joining_ways_.back();
  }

  for (const Way way : {Way::road, Way::bike, Way::walk}) {
    chosen.clear();
    for (const Edge edge : links_.edges())
      if (edges_[edge].way == way) chosen.push_back(edge);
    // Keeps road times a lower bound even if a turn saves time: with a saving of 10, a link of 30
    // seconds counts as 20 and one of 8 as 0.
    const float saving = way == Way::road ? largest_saving : 0;
    const auto arc_towards = [&](auto end) {
      // `end` is captured by value because the parameter is gone once `arc_towards` returns.
      return [&, end](Edge edge) { return Arc{end(edge), std::max(0.0f, edges_[edge].travel_time - saving)}; };
    };
    outbound_[index(way)] = Grouped<Arc>::sorted_from(nodes, chosen, from, arc_towards(to));
    // The same edges seen from their downstream ends, with arcs that point back upstream.
    inbound_[index(way)] = Grouped<Arc>::sorted_from(nodes, chosen, to, arc_towards(from));
  }

  // Groups hop numbers by the node their link leads to, so that lines can be followed backwards.
  inbound_hops_ = Grouped<std::uint32_t>::sorted_from(
      nodes, std::views::iota(std::uint32_t{0}, static_cast<std::uint32_t>(hops_.size())),
      [&](std::uint32_t hop) { return to(hops_[hop].edge); }, std::identity());
  // Sized for all nodes even without docks, as `node_count` reads this size.
  docks_.resize(nodes);
  for (const Multimodal_Edge& edge : edges_)
    if (edge.has_dock) docks_[edge.to] = true;
}

}  // namespace velmora
