#pragma once

#include <array>
#include <cstddef>

#include "routing/Link_Graph.h"

namespace velmora {

// The least costs between every edge and a few on the rim of the network, the landmarks. By the triangle inequality no
// way from one edge to another is cheaper than the difference of their rows in any column.
class Landmark_Table {
 public:
  static constexpr std::size_t landmarks = 16;

  // The cost from the end of an edge to each landmark, and that from each landmark with a minus sign; `unreached`
  // where there is no way.
  struct alignas(64) Row {
    std::array<float, 2 * landmarks> columns;
  };

  // Along a turn no column falls by as much as the turn costs. The margin is wide enough for the rounding of sums below
  // this many seconds.
  static constexpr float exact_below = 1 << 15;

  // `costs` are the least seconds for each turn and the edge after it. Uses all cores.
  Landmark_Table(const Link_Graph& links, const By_Turn<float>& costs);

  const Row& operator[](Edge edge) const { return rows_[edge]; }
  [[gnu::always_inline]] void prefetch(Edge first) const { prefetch_four(rows_, first); }

 private:
  By_Edge<Row> rows_;
};

}  // namespace velmora
