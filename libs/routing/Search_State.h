#pragma once

#include <cstddef>
#include <limits>
#include <memory>
#include <optional>
#include <span>

#include "routing/Edge.h"
#include "routing/Open_Set.h"

namespace velmora {

// What every label-setting search keeps for the edges of one graph: cost, time, parent and the open set. It is used
// again and again by one thread, and allocates nothing once warm. A search with further labels keeps them in an array
// of its own beside this one, and writes them whenever it calls `reach`.
//
//   const Search_State::Scope scope(state);
//   state.reach(origin, {cost, time, no_edge}, cost + heuristic(origin));
//   while (const auto from = state.settle_next())
//     for (const Turn turn : graph.turns(from->edge))
//       if (state.improves(graph.head(turn), from->cost + step(turn))) state.reach(...);
class Search_State {
 public:
  struct Label {
    float cost = unreached;
    float time = 0;  // seconds from the departure to the end of the edge
    Edge parent = no_edge;
  };

  // An edge that has left the open set, with the cost and the estimate at which it did.
  struct Settled {
    Edge edge;
    float cost;
    float estimate;
  };

  // One search: when it ends, by an exception too, the state is as new.
  class Scope {
   public:
    explicit Scope(Search_State& state) : state_(state) {}
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
    ~Scope() { state_.reset(); }

   private:
    Search_State& state_;
  };

  explicit Search_State(std::size_t edge_count);

  // Whether the edge is neither closed nor known at this cost or less.
  bool improves(Edge edge, float cost) const { return cost < labels_[edge].cost; }
  // Labels an edge for which `improves` holds, and queues it behind all edges of the same estimate.
  void reach(Edge edge, const Label& label, float estimate);
  // Labels such an edge without queueing it: nothing better follows from there.
  void note(Edge edge, const Label& label);
  // Gives an open edge another label of the same cost. It keeps its place in the queue.
  void redirect(Edge edge, const Label& label) { labels_[edge] = label; }
  // Closes and returns the open edge of the lowest estimate; nothing when none is open.
  std::optional<Settled> settle_next();
  // Bars an edge for the rest of the search.
  void close(Edge edge);

  bool is_closed(Edge edge) const { return labels_[edge].cost == closed; }
  // The cost of an edge that is not closed: `unreached` or its label. Closed ones gave theirs to `settle_next`.
  float open_cost(Edge edge) const { return labels_[edge].cost; }
  float time(Edge edge) const { return labels_[edge].time; }
  Edge parent(Edge edge) const { return labels_[edge].parent; }
  // The edges that were reached or closed, each once, in the order in which that first happened.
  std::span<const Edge> touched() const { return {touched_.get(), touched_count_}; }

  // An edge that is likely to be settled soon enough to load its data now, or `no_edge`.
  Edge upcoming(std::size_t lead = 4) const {
    const auto entries = open_.upcoming();
    return entries.size() < lead ? no_edge : entries[entries.size() - lead].edge;
  }
  [[gnu::always_inline]] void prefetch_labels(Edge first) const { prefetch_four(labels_, first); }

 private:
  // No cost improves on it, so that one comparison serves for "closed" and "no cheaper".
  static constexpr float closed = -std::numeric_limits<float>::infinity();

  void touch(Edge edge);
  void reset();

  By_Edge<Label> labels_;
  std::unique_ptr<Edge[]> touched_;  // room for every edge and one more
  std::size_t touched_count_ = 0;
  Open_Set open_;
};

inline void Search_State::touch(Edge edge) {
  touched_[touched_count_] = edge;
  touched_count_ += labels_[edge].cost >= unreached;
}

inline void Search_State::note(Edge edge, const Label& label) {
  touch(edge);
  labels_[edge] = label;
}

[[gnu::always_inline]] inline void Search_State::reach(Edge edge, const Label& label, float estimate) {
  touch(edge);
  labels_[edge] = label;
  open_.push({estimate, edge, label.cost});
}

[[gnu::always_inline]] inline std::optional<Search_State::Settled> Search_State::settle_next() {
  while (!open_.empty()) {
    const Open_Set::Entry entry = open_.pop();
    // A label that was lowered or closed has left an entry behind, which no longer carries its cost.
    if (labels_[entry.edge].cost != entry.cost) continue;
    labels_[entry.edge].cost = closed;
    return Settled{entry.edge, entry.cost, entry.key};
  }
  return std::nullopt;
}

inline void Search_State::close(Edge edge) {
  touch(edge);
  labels_[edge].cost = closed;
}

}  // namespace velmora
