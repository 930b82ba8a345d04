#pragma once

#include <cstddef>
#include <cstring>
#include <memory>
#include <span>
#include <utility>

#include "routing/road/Landmark_Table.h"

namespace velmora {

// A lower bound on the seconds that a trip costs from the end of an edge to the end of the nearest destination. No turn
// lowers it by as much as the turn costs. It is `unreached` or more where no way leads there.
class Road_Bound {
 public:
  // 0 everywhere.
  Road_Bound() = default;

  using Table = std::shared_ptr<const Landmark_Table>;

  // From one table, or from a mixture of two in which the second has this share.
  Road_Bound(Table table, std::span<const Edge> destinations) : first_(std::move(table), destinations) {}
  Road_Bound(Table first, Table second, float share, std::span<const Edge> destinations)
      : first_(std::move(first), destinations), second_(std::move(second), destinations), share_(share) {}

  // From this estimate on, rounding may break the promise.
  float exact_below() const { return first_.table ? Landmark_Table::exact_below : unreached; }

  [[gnu::always_inline]] float operator()(Edge edge) const {
    if (!first_.table) return 0;
    const float first = first_.after(edge);
    return second_.table && first < unreached ? first + share_ * (second_.after(edge) - first) : first;
  }

  // Starts to load what the bounds of four edges read.
  [[gnu::always_inline]] void prefetch(Edge first) const {
    if (first_.table) first_.table->prefetch(first);
    if (second_.table) second_.table->prefetch(first);
  }

 private:
  // One table, with the highest value that any destination has in each column.
  struct Aimed_Table {
    Aimed_Table() = default;
    Aimed_Table(Table landmarks, std::span<const Edge> destinations);

    float after(Edge edge) const;

    Table table;
    Landmark_Table::Row target = {};
  };

  Aimed_Table first_;
  Aimed_Table second_;
  float share_ = 0;
};

// Four columns at a time: a compiler may not reorder a maximum of floats by itself.
[[gnu::always_inline]] inline float Road_Bound::Aimed_Table::after(Edge edge) const {
  using Four = float __attribute__((vector_size(4 * sizeof(float))));
  const auto four_of = [](const Landmark_Table::Row& row, std::size_t first) {
    Four values;
    std::memcpy(&values, &row.columns[first], sizeof values);
    return values;
  };
  const auto larger = [](auto a, auto b) { return a > b ? a : b; };

  const Landmark_Table::Row& row = (*table)[edge];
  Four most = {};
#pragma GCC unroll 8
  for (std::size_t first = 0; first < row.columns.size(); first += 4)
    most = larger(most, four_of(row, first) - four_of(target, first));
  return larger(larger(most[0], most[1]), larger(most[2], most[3]));
}

}  // namespace velmora
