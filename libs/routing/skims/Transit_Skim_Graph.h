#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <ranges>
#include <span>
#include <vector>

#include "core/Grouped.h"
#include "core/Huge_Pages.h"
#include "core/Model.h"
#include "core/Prefetch.h"
#include "routing/multimodal/Mode_Rules.h"
#include "routing/multimodal/Multimodal_Graph.h"

namespace velmora {

// The multimodal graph as the skims of one transit mode need it: without what can't change any of their values, in flat
// arrays that all threads share. Its links are vertices: first the walkways and transit links, in the order of the
// nodes that they leave, then the roads.
class Transit_Skim_Graph {
 public:
  using Vertex = std::uint32_t;
  static constexpr Vertex no_vertex = std::numeric_limits<Vertex>::max();
  // The links that leave a node share a cache line if they are no more than that.
  static constexpr std::size_t links_in_line = 4;

  struct Skim_Link {
    float time = 0;  // seconds; on a transit link the timetable counts instead
    Node to = 0;     // no link leaves the node to which a restricted lane leads: it is left by turns only
    union {
      std::uint32_t hop = no_hop;  // of a transit link: its index among those of the multimodal graph
      Vertex first_next;           // of a road: the lowest to which it leads
    };
    Way way = Way::walk;
    bool is_first_ride : 1 = false;   // a trip may start its first ride here
    bool is_destination : 1 = false;  // a trip may end on it
    bool meets_transit : 1 = false;   // at its end
    bool meets_roads : 1 = false;     // at its end, for those who come by anything but a road
    // Of a road: where it leads, in order, as distances from `first_next` of three bits each, the first lowest, below a
    // final 1; 0 if that doesn't fit.
    std::uint16_t next_roads = 0;
  };

  // A link on which a trip to a location may end.
  struct Ending {
    Vertex vertex;
    std::int32_t zone;  // in which it starts
  };

  using Locations = std::span<Activity_Location* const>;

  // For trips between these locations by people who walk for `longest_walk` seconds at the most.
  Transit_Skim_Graph(const Multimodal_Graph& graph, Vehicle_Type_Keys mode, Locations locations, float longest_walk);

  std::size_t vertex_count() const { return links_.size(); }
  std::size_t node_count() const { return exits_.size(); }
  std::span<const Vertex> destinations() const { return destinations_; }

  const Mode_Rules& rules() const { return rules_; }
  const Skim_Link& link(Vertex vertex) const { return links_[vertex]; }
  Edge edge(Vertex vertex) const { return edges_[vertex]; }
  // `no_vertex` for an edge that the mode doesn't need.
  Vertex vertex_of(Edge edge) const;

  // The walkways and transit links that leave a node, in the network's order.
  auto exits(Node node) const { return std::views::iota(exits_[node].first, exits_[node].end); }
  // The roads that one may get onto there from anything but a road.
  std::span<const Vertex> roads_to_enter(Node node) const { return entries_.group(node); }
  // Where the turns from a road lead, turn by turn as in the multimodal graph.
  template <class Use>
  void for_each_road_after(Vertex road, Use use) const {
    const Skim_Link& link = links_[road];
    if (link.next_roads == 0)
      for (const Vertex next : turns_.group(road - first_road_)) use(next);
    else
      for (std::uint32_t left = link.next_roads; left != 1; left >>= 3) use(link.first_next + (left & 7));
  }
  float toll(Vertex road) const { return tolls_.empty() ? 0 : tolls_[road - first_road_]; }
  // How many roads leave a node by turns.
  std::uint32_t roads_from(Node node) const { return roads_from_.empty() ? 0 : roads_from_[node]; }

  // Start to load what a search will want to know of a link or a node.
  void prefetch_link(Vertex vertex) const { velmora::prefetch(links_.data() + vertex); }
  void prefetch_node(Node node) const { velmora::prefetch(exits_.data() + node); }

  // By the position of a location among those: the first link that is reached at all counts.
  std::span<const Ending> endings_by_car(std::uint32_t location) const { return endings_by_car_.group(location); }
  std::span<const Ending> endings_on_foot(std::uint32_t location) const { return endings_on_foot_.group(location); }

 private:
  struct Offers;
  struct Exits {
    Vertex first;
    Vertex end;
  };

  // Adds links that nobody takes where `count` more would else lie on a line more than they fill.
  void align(std::size_t count);
  void add_exits(const Multimodal_Graph& graph, const Offers& offers, Locations locations);
  void add_roads(const Multimodal_Graph& graph, const Offers& offers);
  // `vertices` holds those of the roads, by edge.
  void add_turns(const Multimodal_Graph& graph, std::span<const Vertex> vertices);
  void add_endings(const Multimodal_Graph& graph, Locations locations);
  std::vector<bool> walks_from_transit(float longest_walk) const;
  // `is_near` says by vertex to where a trip may lead at all.
  void mark_destinations(const std::vector<bool>& is_near);

  Mode_Rules rules_;
  Lined_Vector<Skim_Link> links_;  // by vertex; four fill a cache line
  std::vector<Edge> edges_;        // by vertex; they rise among the exits, and among the roads
  std::vector<Exits> exits_;       // by node, and none for those on a restricted lane
  Vertex first_road_ = 0;
  std::vector<float> tolls_;  // by road; empty if all are free
  std::vector<std::uint32_t> roads_from_;
  Grouped<Vertex> turns_;
  Grouped<Vertex> entries_;
  Grouped<Ending> endings_by_car_;
  Grouped<Ending> endings_on_foot_;
  std::vector<Vertex> destinations_;
};

}  // namespace velmora
