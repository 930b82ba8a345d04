#pragma once

#include <cstddef>
#include <vector>

#include "core/Revision.h"

namespace velmora {

// The revisions of a row of positions, under a tree of their minima: finding what is due costs what is due, however
// long the row is. For one thread at a time, but see `entry`.
class Agenda {
 public:
  // Starts anew with these revisions.
  void assign(std::vector<Revision> revisions);
  // The row grows to hold the position; new positions are never due.
  void set(std::size_t position, Revision revision);

  Revision earliest() const { return levels_.back().front(); }

  // Calls `visit` with each position that is due at the earliest revision, in their order.
  template <class Visit>
  void for_each_due(Visit visit) const {
    visit_due(levels_.size() - 1, 0, earliest(), visit);
  }

  // A position's revision. Those that are due may be changed through it, by several threads, if `settle` follows.
  Revision& entry(std::size_t position) { return levels_.front()[position]; }
  void settle() { settle(levels_.size() - 1, 0, earliest()); }

 private:
  static constexpr std::size_t fan_out = 8;  // a cache line of revisions

  template <class Visit>
  void visit_due(std::size_t level, std::size_t node, Revision now, Visit& visit) const {
    const Revision* const children = &levels_[level - 1][node * fan_out];
    for (std::size_t child = 0; child < fan_out; ++child) {
      if (children[child] != now) continue;
      if (level == 1)
        visit(node * fan_out + child);
      else
        visit_due(level - 1, node * fan_out + child, now, visit);
    }
  }
  void settle(std::size_t level, std::size_t node, Revision now);
  Revision earliest_child(std::size_t level, std::size_t node) const;

  // From the positions up to the root; below the root, each level is filled up to whole groups.
  std::vector<std::vector<Revision>> levels_ = {std::vector(fan_out, __revision_omega), {__revision_omega}};
};

}  // namespace velmora
