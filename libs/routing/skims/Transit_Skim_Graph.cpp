#include "routing/skims/Transit_Skim_Graph.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <utility>

#include "core/Huge_Pages.h"
#include "routing/multimodal/Growing_Tree.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"

namespace velmora {
namespace {

using Driving = Mode_Rules::Driving;

bool may_ride(const Multimodal_Edge& edge, const Mode_Rules& rules) {
  return edge.hop != no_hop && rules.rides(edge.type);
}

// From anything but a road.
bool may_enter(const Multimodal_Edge& edge, const Link& link, const Mode_Rules& rules) {
  if (edge.way != Way::road || edge.restricted_lane) return false;
  if (rules.driving == Driving::from_transit) return link._has_parking;
  return rules.driving == Driving::hailed && _Evaluate_FMLM_Availability(link);
}

// The links on which a trip to the location may end by car, and those on which it may on foot.
std::vector<const Link*> last_roads(const Activity_Location& location, const Mode_Rules& rules) {
  std::vector<const Link*> roads;
  for (const Link* road : location._destination_links())
    if (rules.driving == Driving::from_transit ||
        (rules.driving == Driving::hailed && _Evaluate_FMLM_Availability(*road)))
      roads.push_back(road);
  return roads;
}
std::span<Link* const> last_walkways(const Activity_Location& location, const Mode_Rules& rules) {
  return rules.driving == Driving::from_transit ? std::span<Link* const>() : location._destination_walk_links();
}

// Lets a road know where it leads, if that is to a few neighbours, as nearly everywhere.
void pack_turns(Transit_Skim_Graph::Skim_Link& road, std::span<const Transit_Skim_Graph::Vertex> next) {
  constexpr std::size_t most = 5;
  if (next.size() > most) return;
  const Transit_Skim_Graph::Vertex first = next.empty() ? 0 : std::ranges::min(next);
  std::uint32_t packed = 1;
  for (std::size_t i = next.size(); i-- > 0; packed = packed << 3 | (next[i] - first))
    if (next[i] - first >= 8) return;
  road.first_next = first;
  road.next_roads = static_cast<std::uint16_t>(packed);
}

}  // namespace

// What nodes offer apart from walkways.
struct Transit_Skim_Graph::Offers {
  Offers(const Multimodal_Graph& graph, const Mode_Rules& rules)
      : transit(graph.node_count() + 1), roads(graph.node_count() + 1) {
    for (const Edge edge : graph.links().edges()) {
      const Multimodal_Edge& record = graph.edge(edge);
      if (may_ride(record, rules)) transit[record.from] = transit[record.to] = true;
      if (may_enter(record, *graph.links().link(edge), rules)) roads[record.from] = true;
    }
  }

  bool nothing_at(Node node) const { return !transit[node] && !roads[node]; }

  std::vector<bool> transit;
  std::vector<bool> roads;  // that one may get onto there
};

Transit_Skim_Graph::Transit_Skim_Graph(const Multimodal_Graph& graph, Vehicle_Type_Keys mode, Locations locations,
                                       float longest_walk)
    : rules_(Mode_Rules::for_skims(mode)) {
  const Offers offers(graph, rules_);
  add_exits(graph, offers, locations);
  if (rules_.driving != Driving::never) add_roads(graph, offers);
  add_endings(graph, locations);
  const bool ends_on_foot = rules_.driving == Driving::never || rules_.driving == Driving::to_transit;
  mark_destinations(ends_on_foot ? walks_from_transit(longest_walk) : std::vector<bool>(links_.size(), true));
}

auto Transit_Skim_Graph::vertex_of(Edge edge) const -> Vertex {
  const auto roads = edges_.begin() + first_road_;
  for (const auto& [first, end] : {std::pair(edges_.begin(), roads), {roads, edges_.end()}})
    if (const auto found = std::lower_bound(first, end, edge); found != end && *found == edge)
      return static_cast<Vertex>(found - edges_.begin());
  return no_vertex;
}

void Transit_Skim_Graph::add_exits(const Multimodal_Graph& graph, const Offers& offers, Locations locations) {
  std::vector<bool> is_end(graph.links().edge_count());
  for (const Activity_Location* location : locations)
    for (const Link* walkway : location->_destination_walk_links())
      is_end[number(graph.links().edge_of(walkway))] = true;
  const auto nodes = static_cast<Node>(graph.node_count());
  const auto edges_from = [&](Node node) { return indexes(graph.first_leaving(node), graph.first_leaving(node + 1)); };
  // A walkway to a place from which one can but come back, and later than those who never went.
  const auto is_dead_end = [&](Edge edge) {
    const auto& [from, to] = std::pair(graph.edge(edge).from, graph.edge(edge).to);
    return !is_end[number(edge)] && offers.nothing_at(from) && offers.nothing_at(to) &&
           std::ranges::all_of(edges_from(to), [&](Edge next) {
             return graph.edge(next).way != Way::walk || (graph.edge(next).to == from && !is_end[number(next)]);
           });
  };

  reserve_huge(links_, graph.links().edge_count() + graph.links().edge_count() / 2);
  reserve_huge(exits_, nodes + 1);
  std::vector<Edge> leaving;
  for (Node node = 0; node < nodes; ++node) {
    leaving.clear();
    for (const Edge edge : edges_from(node))
      if (may_ride(graph.edge(edge), rules_) || (graph.edge(edge).way == Way::walk && !is_dead_end(edge)))
        leaving.push_back(edge);
    align(leaving.size());
    const auto first = static_cast<Vertex>(links_.size());
    exits_.push_back({first, first + static_cast<Vertex>(leaving.size())});
    for (const Edge edge : leaving) {
      const Multimodal_Edge& record = graph.edge(edge);
      const bool rides = may_ride(record, rules_);
      links_.push_back(
          {.time = record.travel_time,
           .to = record.to,
           .hop = rides ? record.hop : no_hop,
           .way = record.way,
           .is_first_ride = rides && rules_.boards_first(record.type, graph.links().link(edge)->_has_parking),
           .meets_transit = offers.transit[record.to],
           .meets_roads = offers.roads[record.to]});
      edges_.push_back(edge);
    }
  }
  align(links_in_line);
  first_road_ = static_cast<Vertex>(links_.size());
  exits_.push_back({first_road_, first_road_});
}

void Transit_Skim_Graph::align(std::size_t count) {
  const std::size_t used = links_.size() % links_in_line;
  if (used == 0 || count == 0 || used + (count - 1) % links_in_line < links_in_line) return;
  links_.resize(links_.size() + links_in_line - used);
  edges_.resize(links_.size(), edges_.back());
}

void Transit_Skim_Graph::add_roads(const Multimodal_Graph& graph, const Offers& offers) {
  const auto nowhere = static_cast<Node>(graph.node_count());
  std::vector<Vertex> vertices(graph.links().edge_count(), no_vertex);
  std::vector<Vertex> to_enter;
  Node from = nowhere;
  for (const Edge edge : graph.links().edges()) {
    const Multimodal_Edge& record = graph.edge(edge);
    if (record.way != Way::road) continue;
    if (record.from != from) {
      from = record.from;
      const auto same = indexes(edge, graph.first_leaving(from + 1));
      align(static_cast<std::size_t>(
          std::ranges::count_if(same, [&](Edge next) { return graph.edge(next).way == Way::road; })));
      tolls_.resize(links_.size() - first_road_);
    }
    vertices[number(edge)] = static_cast<Vertex>(links_.size());
    if (may_enter(record, *graph.links().link(edge), rules_)) to_enter.push_back(vertices[number(edge)]);
    const Node to = record.restricted_lane ? nowhere : record.to;
    links_.push_back(
        {.time = record.travel_time, .to = to, .hop = no_hop, .way = Way::road, .meets_transit = offers.transit[to]});
    edges_.push_back(edge);
    tolls_.push_back(record.toll);
  }
  if (std::ranges::count(tolls_, 0.0f) == std::ssize(tolls_)) tolls_.clear();
  entries_ = Grouped<Vertex>::sorted_from(
      nowhere, to_enter, [&](Vertex road) { return graph.edge(edges_[road]).from; }, std::identity());
  add_turns(graph, vertices);
}

void Transit_Skim_Graph::add_turns(const Multimodal_Graph& graph, std::span<const Vertex> vertices) {
  roads_from_.resize(node_count());
  std::vector<bool> counted(links_.size());
  turns_.reserve(links_.size() - first_road_, graph.links().turn_count());
  for (Vertex road = first_road_; road < links_.size(); ++road) {
    turns_.add();
    for (const Turn turn : graph.links().turns(edges_[road])) {
      const Vertex next = vertices[number(graph.links().head(turn))];
      turns_.append(next);
      if (!counted[next]) ++roads_from_[graph.edge(edges_[next]).from];
      counted[next] = true;
    }
    pack_turns(links_[road], turns_.group(road - first_road_));
  }
  // All restricted lanes lead to the last node, but each on to roads of its own: these never count as all reached.
  roads_from_.back() = std::numeric_limits<std::uint32_t>::max();
}

void Transit_Skim_Graph::add_endings(const Multimodal_Graph& graph, Locations locations) {
  const auto add_all = [&](Grouped<Ending>& endings, const auto& links) {
    endings.add();
    for (const Link* link : links)
      if (const Vertex vertex = vertex_of(graph.links().edge_of(link)); vertex != no_vertex)
        endings.append({vertex, link->zone_index});
  };
  for (const Activity_Location* location : locations) {
    add_all(endings_by_car_, last_roads(*location, rules_));
    add_all(endings_on_foot_, last_walkways(*location, rules_));
  }
}

// Whether a passenger who gets off may walk to the end of a link. The margin covers what rounding does to a sum.
std::vector<bool> Transit_Skim_Graph::walks_from_transit(float longest_walk) const {
  const float limit = 1.001f * longest_walk;
  Growing_Tree walks;
  walks.restart(node_count(), limit);
  for (const Skim_Link& link : links_)
    if (link.way == Way::transit) walks.offer(link.to, 0);
  const auto walk_on = [&](Node node, float seconds) {
    for (const Vertex exit : exits(node))
      if (links_[exit].way == Way::walk) walks.offer(links_[exit].to, seconds + links_[exit].time);
  };
  std::vector<bool> is_near(links_.size());
  for (Node node = 0; node < node_count(); ++node)
    for (const Vertex exit : exits(node))
      is_near[exit] = walks.cost_within(node, limit, walk_on) + links_[exit].time <= limit;
  return is_near;
}

void Transit_Skim_Graph::mark_destinations(const std::vector<bool>& is_near) {
  for (const Grouped<Ending>* endings : {&endings_by_car_, &endings_on_foot_})
    for (std::uint32_t location = 0; location < endings->size(); ++location)
      if (std::ranges::any_of(endings->group(location), [&](const Ending& end) { return is_near[end.vertex]; }))
        for (const Ending& end : endings->group(location)) links_[end.vertex].is_destination = true;
  for (Vertex vertex = 0; vertex < links_.size(); ++vertex)
    if (links_[vertex].is_destination) destinations_.push_back(vertex);
}

}  // namespace velmora
