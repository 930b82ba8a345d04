#pragma once

#include <cmath>
#include <span>

#include "routing/Link_Graph.h"

namespace velmora {

// The heuristic of a search: seconds from one position to the destinations at 89 feet a second. Several destinations
// count with their mean distance, none as 0.
inline float _estimated_cost_between(Link_Graph::Position from, std::span<const Link_Graph::Position> destinations) {
  constexpr float feet_per_second = 89;
  const auto distance_to = [from](Link_Graph::Position to) {
    const float dx = from.x - to.x;
    const float dy = from.y - to.y;
    return std::sqrt(dx * dx + dy * dy);
  };
  if (destinations.empty()) return 0;
  float mean = distance_to(destinations.front());
  float count = 1;
  for (const Link_Graph::Position to : destinations.subspan(1)) mean += (distance_to(to) - mean) / ++count;
  return mean / feet_per_second;
}

}  // namespace velmora
