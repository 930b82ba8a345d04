// The words that all graphs and searches share.
#pragma once

#include <cstdint>
#include <limits>

namespace velmora {

// A directed link as a vertex of one graph: its index in that graph's arrays.
using Edge = std::uint32_t;
// A connection from an edge to one that may follow it: its index in that graph's arrays.
using Turn = std::uint32_t;

inline constexpr Edge no_edge = std::numeric_limits<Edge>::max();

// The cost of an edge that a search hasn't reached. Sums may exceed it: compare with `>=`.
inline constexpr float unreached = std::numeric_limits<float>::max() / 2;
// What a path request answers when there is no path.
inline constexpr float no_route = std::numeric_limits<float>::max();

}  // namespace velmora
