#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "routing/Search_State.h"
#include "routing/multimodal/Fare_Ledger.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/multimodal/Multimodal_Path.h"
#include "routing/multimodal/Walked_Nodes.h"

namespace velmora {

// The cheapest known way to the end of an edge.
struct Multimodal_Label {
  Path_Measures path;
  const Transit_Vehicle_Trip* trip = nullptr;  // that is ridden over the edge; null on foot, also between two rides
  std::int32_t seq = seq_by_own_means;
  Edge parent = no_edge;
  std::uint32_t rank = 0;  // the edge's place among the successors of its parent, or among the origins
};

// One thread's labels for the multimodal graph: one for each edge that a search has reached. A label is final once
// its edge has left the open set. Nothing is allocated once it is warm.
class Multimodal_Labels {
 public:
  // One search: when it ends, by an exception too, no edge has a label.
  class Scope {
   public:
    explicit Scope(Multimodal_Labels& labels);

   private:
    Search_State::Scope scope_;
  };

  explicit Multimodal_Labels(const Multimodal_Graph& graph);

  // The label of an edge that has been reached. It stays where it is until the search ends.
  const Multimodal_Label& operator[](Edge edge) const { return labels_[slots_[edge]]; }
  bool is_reached(Edge edge) const { return state_.open_cost(edge) < unreached; }
  bool is_closed(Edge edge) const { return state_.is_closed(edge); }
  // That of an edge that is not closed; `unreached` if it has no label.
  float open_cost(Edge edge) const { return state_.open_cost(edge); }

  // Whether an edge is to take the way at `cost` that is the `rank`th out of `parent`. Of two ways that cost the same,
  // that one wins which a search without estimate finds first, so that an estimate changes no route.
  bool improves(Edge edge, float cost, Edge parent, std::uint32_t rank) const {
    const float known = state_.open_cost(edge);
    return cost < known || (cost == known && known < unreached && comes_first(parent, rank, (*this)[edge]));
  }
  // Gives an edge a label that `improves` on its own, and queues it by the label's cost plus `estimate`.
  void reach(Edge edge, const Multimodal_Label& label, float estimate) {
    place(edge, label);
    queue(edge, estimate);
  }
  // The same in two steps: the copy of `label` may be changed where it stays, until it is queued.
  Multimodal_Label& place(Edge edge, const Multimodal_Label& label);
  void queue(Edge edge, float estimate);
  // Closes and returns the open edge that comes first; nothing when none is open.
  std::optional<Search_State::Settled> settle_next() { return state_.settle_next(); }

  // Starts to load the costs of a few edges from `first` on.
  void prefetch(Edge first) const { state_.prefetch_labels(first); }

  Walked_Nodes& walked_nodes() { return walked_nodes_; }
  Fare_Ledger& fares() { return fares_; }
  // The costs and the open set alone, for a search that needs no more.
  Search_State& state() { return state_; }

 private:
  bool comes_first(Edge parent, std::uint32_t rank, const Multimodal_Label& rival) const;

  Search_State state_;
  By_Edge<std::uint32_t> slots_;  // valid where the edge is reached
  std::vector<Multimodal_Label> labels_;
  Walked_Nodes walked_nodes_;
  Fare_Ledger fares_;
};

}  // namespace velmora
