// The question and the answer of a one-to-all tree over the roads.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "core/Model.h"

namespace velmora {

struct Road_Tree_Query {
  std::span<Link* const> origins;               // those that are no roads are skipped
  const std::vector<Link*>* targets = nullptr;  // the links to report; null for all
  bool with_parents = false;
  float limit = 0;  // metres; the first link that ends further away ends the search. None unless above 0
};

// The fastest ways from the origins. Links that the search didn't reach are left out.
struct Road_Tree {
  // From the start of an origin to the end of `link`.
  struct Entry {
    const Link* link;
    float time;           // seconds
    float monetary_cost;  // dollars of tolls
    float distance;       // metres
  };

  std::vector<Entry> entries;            // in the network's order
  std::unordered_map<int, int> parents;  // by link code, the code of the link before; for targets and others alike
};

}  // namespace velmora
