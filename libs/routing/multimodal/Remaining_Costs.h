#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "routing/multimodal/Growing_Tree.h"
#include "routing/multimodal/Mode_Rules.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/multimodal/Routing_Data.h"

namespace velmora {

// A destination edge, with length and travel time cut down to the part that the traveller covers.
struct Destination {
  Edge edge;
  Multimodal_Edge part;
};

// A lower bound on what the rest of a trip costs from the end of an edge on: the cheapest way to a destination for a
// traveller who never waits, has no limits, may take any turn and pays the plain transfer penalty for each boarding
// that can't be the trip's first. It is found backwards from the destinations, only as far as it is asked for, in
// memory that grows with the nodes.
//
// A search keeps one label an edge, and which one that is decides how the trip may go on. So the bound depends on the
// edge alone, and no move lowers it by as much as the move costs: then every edge gets the very label that it gets in
// a search without estimate.
class Remaining_Costs {
 public:
  explicit Remaining_Costs(const Multimodal_Graph& graph) : graph_(graph) {}

  // Starts anew for a search from the ends of `origins`. `data` and `destinations` have to last as long as it does.
  void aim(const Routing_Data& data, std::span<const Edge> origins, std::span<const Destination> destinations);

  // The bound for an edge; `unreached` if it is above `budget`.
  float after(Edge edge, float budget);

 private:
  // A traveller is at a node, at a node in a car or on a bicycle that needs a dock, or on board at the end of a hop.
  using Vertex = Growing_Tree::Vertex;
  Vertex on_foot(Node node) const { return node; }
  Vertex in_vehicle(Node node) const { return nodes_ + node; }
  Vertex on_board(std::uint32_t hop) const { return 2 * nodes_ + hop; }
  Vertex at_end_of(const Multimodal_Edge& edge) const;

  void set_weights(std::span<const Edge> origins);
  float weight(Way way) const { return weights_[static_cast<std::size_t>(way)]; }
  bool needs_vehicle(Way way) const;

  // Backwards: each takes the cost that remains after a step, and offers it to wherever the step may start.
  void arrive_by(const Multimodal_Edge& part);
  void expand(Vertex vertex, float remaining);
  void step_into(Node node, Way way, float remaining);
  void step_from(Node start, Node end, Way way, float remaining);
  void ride(std::uint32_t hop, float remaining);

  // Whether a trip within the cost limit may board here first, with `remaining` still to pay.
  bool may_board_first(const Transit_Hop& hop, float remaining);

  const Multimodal_Graph& graph_;
  const std::uint32_t nodes_ = static_cast<std::uint32_t>(graph_.node_count());
  const Routing_Data* data_ = nullptr;
  std::span<const Destination> destinations_;
  Mode_Rules rules_;
  bool hails_ = false;                 // some road may offer a pick-up
  std::array<float, 3> weights_ = {};  // of a second on a road, bikeway and walkway; 0 where the mode doesn't go
  Growing_Tree remaining_;             // by vertex, from the destinations
  Growing_Tree access_;                // by node, from the origins without transit
};

}  // namespace velmora
