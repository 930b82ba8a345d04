/*
 * Builds and repairs a tree of minima over a row of revisions. `assign` builds all levels, `set`
 * repairs the path above one position, and `settle` repairs the nodes above all positions that
 * were due.
 */
#include "core/engine/Agenda.h"

#include <algorithm>
#include <span>
#include <utility>

namespace velmora {

void Agenda::assign(std::vector<Revision> revisions) {
  levels_.clear();
  levels_.push_back(std::move(revisions));
  do {
    // Rounds up: 20 revisions make 3 groups, filled up to 24 entries. An empty row still gets one
    // group, and so a root.
    const std::size_t groups = std::max<std::size_t>((levels_.back().size() + fan_out - 1) / fan_out, 1);
    levels_.back().resize(groups * fan_out, __revision_omega);
    levels_.emplace_back(groups);
    for (std::size_t node = 0; node < groups; ++node) levels_.back()[node] = earliest_child(levels_.size() - 1, node);
  } while (levels_.back().size() > 1);
}

void Agenda::set(std::size_t position, Revision revision) {
  if (position >= levels_.front().size()) {
    std::vector<Revision> revisions = levels_.front();
    revisions.resize(2 * position, __revision_omega);
    assign(std::move(revisions));
  }
  entry(position) = revision;
  for (std::size_t level = 1, node = position / fan_out; level < levels_.size(); ++level, node /= fan_out) {
    const Revision least = earliest_child(level, node);
    // A node whose minimum stays the same changes nothing above it.
    if (std::exchange(levels_[level][node], least) == least) break;
  }
}

// The nodes above a position that was due are just those that still hold `now`.
void Agenda::settle(std::size_t level, std::size_t node, Revision now) {
  // Entries below level 1 may have changed already, so they aren't compared with `now`, only read
  // again for the minimum.
  if (level > 1)
    for (std::size_t child = node * fan_out; child < (node + 1) * fan_out; ++child)
      if (levels_[level - 1][child] == now) settle(level - 1, child, now);
  levels_[level][node] = earliest_child(level, node);
}

Revision Agenda::earliest_child(std::size_t level, std::size_t node) const {
  return std::ranges::min(std::span(levels_[level - 1]).subspan(node * fan_out, fan_out));
}

}  // namespace velmora
