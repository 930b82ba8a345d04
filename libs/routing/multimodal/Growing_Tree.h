#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "routing/Open_Set.h"

namespace velmora {

// The least costs from some seeds to the vertices of a graph, worked out only as far as they are asked for.
class Growing_Tree {
 public:
  using Vertex = std::uint32_t;

  // Forgets all costs. From now on, those above `limit` count as `unreached`.
  void restart(std::size_t vertex_count, float limit) {
    for (const Vertex vertex : touched_) costs_[vertex] = unreached;
    costs_.resize(vertex_count, unreached);
    touched_.clear();
    open_.clear();
    radius_ = 0;
    limit_ = limit;
  }

  // Makes a way to a vertex known: that of a seed, or one that `expand` has found.
  void offer(Vertex vertex, float cost) {
    if (cost <= limit_ && settle(vertex, cost)) open_.push({cost, Edge{vertex}, cost});
  }

  // The same while another vertex is expanded, for a neighbour to which one gets from it for nothing: its cost is
  // final. False if it was as low before, else the caller has to expand it as well.
  bool settle(Vertex vertex, float cost) {
    if (!(cost < costs_[vertex])) return false;
    if (costs_[vertex] >= unreached) touched_.push_back(vertex);
    costs_[vertex] = cost;
    return true;
  }

  // The cost of a vertex if it is at most `bound`, else `unreached`. `expand(vertex, cost)` offers the neighbours of a
  // vertex whose cost is final.
  template <class Expand>
  float cost_within(Vertex vertex, float bound, Expand expand) {
    while (radius_ < costs_[vertex] && radius_ <= bound && !open_.empty()) {
      const Open_Set::Entry entry = open_.pop();
      radius_ = entry.cost;
      if (const Vertex next = number(entry.edge); entry.cost == costs_[next]) expand(next, entry.cost);
    }
    return costs_[vertex] <= bound ? costs_[vertex] : unreached;
  }

 private:
  std::vector<float> costs_;
  std::vector<Vertex> touched_;
  Open_Set open_;
  float radius_ = 0;  // costs up to it are final
  float limit_ = 0;
};

}  // namespace velmora
