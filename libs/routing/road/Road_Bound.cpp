/*
 * Folds many destinations into one target row by keeping each column's maximum, so a single lookup
 * bounds the way to the nearest.
 */
#include "routing/road/Road_Bound.h"

#include <algorithm>

namespace velmora {

Road_Bound::Aimed_Table::Aimed_Table(Table landmarks, std::span<const Edge> destinations)
    : table(std::move(landmarks)), target((*table)[destinations.front()]) {
  for (const Edge destination : destinations.subspan(1))
    std::ranges::transform(target.columns, (*table)[destination].columns, target.columns.begin(), std::ranges::max);
}

}  // namespace velmora
