#pragma once

#include <cstdint>

#include "core/Model.h"
#include "core/Prefetch.h"
#include "routing/Link_Graph.h"
#include "traffic_simulator/Toll_Schedule.h"

namespace velmora {

// What a search needs to price a road link, in half a cache line.
struct alignas(32) Road_Edge {
  float travel_time;      // seconds
  float length;           // metres
  float stopping_factor;  // how likely a stop at its end is
  Tolls tolls;
  std::uint64_t use_code;
};
static_assert(sizeof(Road_Edge) == 32);

// The road links of a network with the turn movements between them, each link's in its own order.
Link_Graph connect_road_links(const Network& network);

// The turn between two road links that this movement is.
Turn turn_of(const Link_Graph& roads, const Turn_Movement& movement);

// The current costs of the roads. A copy has costs of its own over the same links.
class Road_Graph {
 public:
  // Takes the costs from the links. Turns have no penalties until traffic publishes them: see
  // `Routable_Network::_update_edge_turn_cost`. `links` has to outlive the graph.
  explicit Road_Graph(const Link_Graph& links);

  const Link_Graph& links() const { return *links_; }
  const Road_Edge& edge(Edge edge) const { return edges_[edge]; }
  float turn_penalty(Turn turn) const { return turn_penalties_[turn]; }
  const By_Turn<float>& turn_penalties() const { return turn_penalties_; }

  // Starts to load what a step from this edge reads.
  [[gnu::always_inline]] void prefetch_successors(Edge edge) const {
    links_->prefetch_successors(edge);
    prefetch(turn_penalties_.data() + number(*links_->turns(edge).begin()));
    prefetch_four(edges_, links_->lowest_head(edge));
  }

  // Sets an edge's travel time and tolls, and the penalty of its `turn_index`th turn if it has that many.
  // No search may run meanwhile.
  void update(Edge edge, float travel_time, const Tolls& tolls, std::uint32_t turn_index, float turn_penalty);

 private:
  const Link_Graph* links_;
  By_Edge<Road_Edge> edges_;
  By_Turn<float> turn_penalties_;
};

}  // namespace velmora
