#pragma once

#include <cstddef>
#include <vector>

#include "routing/Edge.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/multimodal/Multimodal_Path.h"

namespace velmora {

// The nodes from which a search has tried every walkway. Several links lead into each node, and mostly only the first
// to be settled gets anybody further.
class Walked_Nodes {
 public:
  explicit Walked_Nodes(std::size_t node_count) : arrivals_(node_count) { touched_.reserve(node_count); }

  void clear() {
    for (const Node node : touched_) arrivals_[node] = {};
    touched_.clear();
  }

  // The walkways are being tried from the end of this path.
  void add(Node node, const Path_Measures& path) {
    Arrival& best = arrivals_[node];
    if (path.cost >= best.cost) return;
    if (best.cost >= unreached) touched_.push_back(node);
    best = {path.cost, path.walk_time};
  }

  // Whether they offer nothing to whoever comes now: at a higher cost, and having walked no less. Each of them has a
  // cheaper label already, or was out of reach before.
  bool is_late(Node node, const Path_Measures& path) const {
    return path.cost > arrivals_[node].cost && path.walk_time >= arrivals_[node].walk_time;
  }

 private:
  struct Arrival {
    float cost = unreached;
    float walk_time = 0;
  };

  std::vector<Arrival> arrivals_;  // by node
  std::vector<Node> touched_;
};

}  // namespace velmora
