#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace velmora {

// A position in the plane, in metres.
struct Point {
  float x = 0;
  float y = 0;
};

// Finds the nearest of a set of numbered points. Any number of threads may ask at once, while none changes it.
class Point_Index {
 public:
  struct Entry {
    Point point;
    std::int32_t number;
  };

  Point_Index() : Point_Index(std::span<const Entry>()) {}
  explicit Point_Index(std::span<const Entry> entries);
  Point_Index(Point_Index&&) noexcept;
  ~Point_Index();

  void insert(Entry entry);
  // Takes out the entry with this point and number, if it is there.
  void remove(Entry entry);

  std::size_t size() const;

  // The numbers of the `count` points nearest to `point` (all, if there are fewer), nearest first, and of those at the
  // same distance the lowest first.
  std::vector<std::int32_t> nearest(Point point, std::size_t count) const;

 private:
  struct Tree;
  std::unique_ptr<Tree> tree_;
};

// The straight-line distance, computed in double precision.
double distance(Point a, Point b);

}  // namespace velmora
