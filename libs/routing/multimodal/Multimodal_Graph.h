#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "core/Grouped.h"
#include "core/Model.h"
#include "core/Prefetch.h"
#include "routing/Link_Graph.h"
#include "routing/Routing_Parameters.h"
#include "traffic_simulator/Link_Types.h"

namespace velmora {

// A road node, stop or dock: its index in the multimodal graph's arrays.
using Node = std::uint32_t;

// The kinds of link. The first three are used under one's own steam, at any time.
enum class Way : std::uint8_t { road, bike, walk, transit };

// Some of the kinds, with a bit for each.
using Ways = unsigned;
constexpr Ways only(Way way) { return 1u << static_cast<unsigned>(way); }
inline constexpr Ways all_ways = ~0u;

inline constexpr std::uint32_t no_hop = std::numeric_limits<std::uint32_t>::max();
inline constexpr Turn no_turn{std::numeric_limits<std::uint32_t>::max()};

// What a search needs to price a link of any kind.
struct Multimodal_Edge {
  // The seconds for so many metres at the link's pace. One without length has no pace, and takes its time.
  float time_for(float distance) const { return length > 0 ? travel_time * distance / length : travel_time; }

  float travel_time;  // seconds; on a transit link the timetable counts instead
  float length;       // metres
  float toll;         // dollars
  Node from;
  Node to;
  std::uint32_t hop;  // `no_hop` unless it is a transit link on which trips run
  int zone_index;     // the link's
  Link_Components::Types::Link_Type_Keys type;
  Way way;
  bool has_dock;         // a bikeway that ends at a dock
  bool restricted_lane;  // entered and left by turns only
};

// A transit link with the least times of its pattern's trips, in seconds.
struct Transit_Hop {
  const Transit_Pattern* pattern;
  std::uint32_t stop;  // its position in the pattern; if above 0, the hop before it is the pattern's previous link
  Edge edge;
  Node from;  // the edge's, and its type: whoever follows a line backwards needs no more of it
  Link_Components::Types::Link_Type_Keys type;
  float least_ride;  // from the departure to the next arrival
  float least_stay;  // for a passenger who is on board already, so with the time at the stop
};

// Every link of a network as an edge, in flat arrays that all threads share and that never change. Only turns between
// roads are stored: all other connections follow from the node at which two links meet.
class Multimodal_Graph {
 public:
  // A road, bikeway or walkway as seen from one of its ends.
  struct Arc {
    Node other_end;
    float least_time;  // seconds
  };

  // For a network whose links have their costs. A turn from an earlier run saves at most `largest_saving` seconds.
  Multimodal_Graph(const Network& network, const Link_Graph& roads, const Routing_Parameters& parameters,
                   float largest_saving);

  // The edges with their links and positions, and the turns between roads.
  const Link_Graph& links() const { return links_; }
  const Multimodal_Edge& edge(Edge edge) const { return edges_[edge]; }

  // Calls `visit(Edge next, Turn turn)` for each edge of these ways that may follow: first the roads, by their turns
  // from a road and else with `no_turn`, then the other links that leave the downstream node, in the network's order.
  // Searches break ties by this order.
  template <class Visit>
  void for_each_successor(Edge edge, Ways ways, Visit&& visit) const {
    const Multimodal_Edge& current = edges_[edge];
    const auto visit_leaving = [&](Ways wanted) {
      for (const Edge next : indexes(first_leaving_[current.to], first_leaving_[current.to + 1]))
        if (wanted & joining_ways_[next]) visit(next, no_turn);
    };
    if (ways & only(Way::road)) {
      if (current.way == Way::road)
        for (const Turn turn : links_.turns(edge)) visit(links_.head(turn), turn);
      else
        visit_leaving(only(Way::road));
    }
    if (!current.restricted_lane) visit_leaving(ways & ~only(Way::road));
  }

  // The ways on which one may leave a node from any link but a road.
  Ways ways_from(Node node) const { return ways_from_[node]; }
  // The edges that leave a node follow each other from this one on, roads last.
  Edge first_leaving(Node node) const { return first_leaving_[node]; }
  // Starts to load the data of a few edges from `first` on.
  void prefetch(Edge first) const {
    prefetch_four(edges_, first);
    velmora::prefetch(joining_ways_.data() + number(first));
  }

  // A turn's record in the history of an earlier run.
  std::uint32_t turn_record(Turn turn) const { return turn_records_[turn]; }

  // What the one-to-all trees add for an edge; `unreached` or more where they can't go.
  // Seconds on a walkway, bikeway or transit link at the weight of that kind of travel.
  float _heuristic_cost(Edge edge) const { return heuristic_costs_[edge]; }
  // Metres of a walkway or bikeway.
  float _walk_cost(Edge edge) const;
  // Seconds on a road at free flow.
  float _drive_cost(Edge edge) const;

  // The same network between its nodes, without turns and timetables, on which lower bounds are found.
  std::size_t node_count() const { return docks_.size(); }
  bool is_dock(Node node) const { return docks_[node]; }
  std::span<const Arc> arcs_from(Node node, Way way) const { return outbound_[index(way)].group(node); }
  std::span<const Arc> arcs_into(Node node, Way way) const { return inbound_[index(way)].group(node); }
  std::span<const Transit_Hop> hops() const { return hops_; }
  std::span<const std::uint32_t> hops_into(Node node) const { return inbound_hops_.group(node); }

 private:
  static constexpr std::size_t index(Way way) { return static_cast<std::size_t>(way); }

  std::size_t add_edges(const Network& network);
  void add_turns(const Network& network, const Link_Graph& roads);
  void add_hops(const Network& network);
  void add_heuristic_costs(const Routing_Parameters& parameters);
  void group_by_node(std::size_t nodes, float largest_saving);

  Link_Graph links_;
  By_Edge<Multimodal_Edge> edges_;
  By_Turn<std::uint32_t> turn_records_;
  By_Edge<float> heuristic_costs_;
  std::vector<Transit_Hop> hops_;
  std::vector<bool> docks_;
  std::vector<Edge> first_leaving_;     // by node, and the end of the last one's
  By_Edge<std::uint8_t> joining_ways_;  // the edge's own `Ways`; none for a restricted lane, onto which only turns lead
  std::vector<std::uint8_t> ways_from_;
  std::array<Grouped<Arc>, 3> outbound_;
  std::array<Grouped<Arc>, 3> inbound_;
  Grouped<std::uint32_t> inbound_hops_;
};

}  // namespace velmora
