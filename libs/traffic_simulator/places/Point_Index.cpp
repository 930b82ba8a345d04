/*
 * Wraps a Boost R-tree so that users of the header don't need Boost. Searches return the numbers
 * stored with the points, in an order that doesn't depend on how the tree was filled.
 */
#include "traffic_simulator/places/Point_Index.h"

#include <algorithm>
#include <boost/geometry/algorithms/comparable_distance.hpp>
#include <boost/geometry/algorithms/covered_by.hpp>
#include <boost/geometry/algorithms/equals.hpp>
#include <boost/geometry/geometries/point.hpp>
#include <boost/geometry/index/rtree.hpp>
#include <boost/geometry/strategies/strategies.hpp>
#include <cmath>
#include <iterator>
#include <utility>

namespace velmora {
namespace {

namespace geometry = boost::geometry;
using Tree_Point = geometry::model::point<float, 2, geometry::cs::cartesian>;
using Tree_Value = std::pair<Tree_Point, std::int32_t>;

}  // namespace

// A struct of its own rather than an alias, because the header declares Tree as a nested struct.
// Nodes hold at most 16 elements and, apart from the root, at least 4.
struct Point_Index::Tree : geometry::index::rtree<Tree_Value, geometry::index::quadratic<16, 4>> {
  using rtree::rtree;
};

Point_Index::Point_Index(std::span<const Entry> entries) {
  std::vector<Tree_Value> values;
  values.reserve(entries.size());
  for (const auto& [point, number] : entries) values.emplace_back(Tree_Point(point.x, point.y), number);
  // Built from the whole range, the tree is packed in one pass.
  tree_ = std::make_unique<Tree>(values.begin(), values.end());
}

// This and the destructor are defined here because the unique_ptr needs the complete Tree to
// delete it. A moved-from index has no tree and must not be searched or changed.
Point_Index::Point_Index(Point_Index&&) noexcept = default;
Point_Index::~Point_Index() = default;

void Point_Index::insert(Entry entry) { tree_->insert(Tree_Value({entry.point.x, entry.point.y}, entry.number)); }

void Point_Index::remove(Entry entry) { tree_->remove(Tree_Value({entry.point.x, entry.point.y}, entry.number)); }

std::size_t Point_Index::size() const { return tree_->size(); }

// Which of several points at the same distance the tree finds depends on the order of insertion. So the search widens
// until it has seen all points that may tie for the last place.
std::vector<std::int32_t> Point_Index::nearest(Point point, std::size_t count) const {
  const Tree_Point centre(point.x, point.y);
  // The comparable distance leaves out the square root, which doesn't alter the order.
  const auto distance_of = [&](const Tree_Value& value) { return geometry::comparable_distance(centre, value.first); };
  const std::size_t wanted = std::min(count, tree_->size());
  // Without this return, `wanted - 1` below would wrap around.
  if (wanted == 0) return {};

  std::vector<Tree_Value> found;
  // Starts with one more than wanted, as a tie for the last place shows only beyond it. For 3 of
  // 100 points it looks at 4, then 16, 64 and finally all 100, stopping as soon as the third is
  // strictly nearer than the last one found. Points not yet seen are no nearer than that last one,
  // so they can't tie.
  for (std::size_t looked_at = wanted + 1;; looked_at *= 4) {
    found.clear();
    tree_->query(geometry::index::nearest(centre, static_cast<unsigned>(std::min(looked_at, tree_->size()))),
                 std::back_inserter(found));
    std::ranges::sort(found, {}, [&](const Tree_Value& value) { return std::pair(distance_of(value), value.second); });
    if (found.size() == tree_->size() || distance_of(found[wanted - 1]) < distance_of(found.back())) break;
  }

  std::vector<std::int32_t> numbers(wanted);
  std::ranges::transform(found.begin(), found.begin() + static_cast<std::ptrdiff_t>(wanted), numbers.begin(),
                         &Tree_Value::second);
  return numbers;
}

// Widening before the subtraction avoids rounding the difference to float.
double distance(Point a, Point b) { return std::hypot(double{a.x} - b.x, double{a.y} - b.y); }

}  // namespace velmora
