#include "routing/road/Road_Bound.h"

#include <algorithm>

namespace velmora {

Road_Bound::Aimed_Table::Aimed_Table(const Landmark_Table& landmarks, std::span<const Edge> destinations)
    : table(&landmarks), target(landmarks[destinations.front()]) {
  for (const Edge destination : destinations.subspan(1))
    std::ranges::transform(target.columns, landmarks[destination].columns, target.columns.begin(), std::ranges::max);
}

}  // namespace velmora
