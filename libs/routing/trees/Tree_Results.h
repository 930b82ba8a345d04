#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "routing/trees/Arrival_Graph.h"
#include "routing/trees/Zone_Costs.h"

namespace velmora {

// A link that can be reached on foot, with the metres from the start of the first link to the end of this one.
struct Walkable_Link {
  Link* link;
  float distance;
};

// What the tree routers of a running world leave behind. A table is empty unless its trees are scheduled.
struct Tree_Results {
  // By the origin link's internal id, and counted from its start; `unreached` where no tree found anything.
  std::vector<float> _walk_to_transit_cost;   // metres to the end of the nearest walkway that touches transit
  std::vector<float> _drive_to_parking_cost;  // seconds to the end of the nearest road with parking for transit
  std::vector<std::vector<Walkable_Link>> _walkable_links;  // nearer than "walkThreshold", in the network's order

  // Weighted seconds without a car and without waiting, and what the trees that find them grow on.
  std::optional<Zone_Costs> _zone_heuristic_costs;
  std::optional<Arrival_Graph> arrival_graph;

  // By the code of the origin and that of a link which it leads to.
  template <class Value>
  using By_Link_Pair = std::unordered_map<int, std::unordered_map<int, Value>>;
  By_Link_Pair<float> _link_to_link_times;  // seconds from the end of the one to the end of the other
  By_Link_Pair<int> _link_to_link_parents;  // the code of the link before the last
  Spin_Lock link_to_link_lock = 0;          // guards both
};

}  // namespace velmora
