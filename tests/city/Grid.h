#pragma once

#include <algorithm>

namespace city {

// The street plan: a square of nodes, x to the east and y to the north, and the ids of what stands on it.
struct Grid {
  int size = 6;              // nodes along a side
  int zone_size = 3;         // nodes along the side of a zone
  int location_spacing = 1;  // a location stands at every so many nodes; a divisor of `zone_size`
  bool uneven = false;       // streets wind by up to a fifth, so that hardly any two routes cost the same

  static constexpr double block = 200;  // m between nodes

  // 500,000 directed links, 1,500,000 turns and 2,000 zones.
  static constexpr Grid region() { return {.size = 354, .zone_size = 8, .location_spacing = 2, .uneven = true}; }

  constexpr bool contains(int x, int y) const { return std::min(x, y) >= 0 && std::max(x, y) < size; }
  constexpr int node(int x, int y) const { return 1 + y * size + x; }
  constexpr int location(int x, int y) const { return node(x, y); }
  constexpr int zones_per_side() const { return (size + zone_size - 1) / zone_size; }
  constexpr int zone(int x, int y) const { return 1 + y / zone_size * zones_per_side() + x / zone_size; }

  // Link ids of the streets that lead east and north from a node.
  constexpr int east_street(int x, int y) const { return 2 * node(x, y) - 1; }
  constexpr int north_street(int x, int y) const { return 2 * node(x, y); }
  // The street of the location at a node: the one to the east, or to the west where the city ends.
  constexpr int street_of_location(int x, int y) const { return east_street(std::min(x, size - 2), y); }

  // Link codes of the directed links that leave a node.
  constexpr int eastward(int x, int y) const { return 2 * east_street(x, y); }
  constexpr int westward(int x, int y) const { return 2 * east_street(x - 1, y) + 1; }
  constexpr int northward(int x, int y) const { return 2 * north_street(x, y); }
  constexpr int southward(int x, int y) const { return 2 * north_street(x, y - 1) + 1; }
};

}  // namespace city
