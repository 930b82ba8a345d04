// The words that all graphs and searches share.
#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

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

// Starts to load the values of four edges from `first` on: as many as leave an ordinary junction.
template <class Value>
[[gnu::always_inline]] inline void prefetch_four(const std::vector<Value>& by_edge, Edge first) {
  constexpr std::size_t cache_line = 64, bytes = 4 * sizeof(Value);
  // As a number, because the address may lie beyond the array: a prefetch never faults.
  const auto start = reinterpret_cast<std::uintptr_t>(by_edge.data() + first);
  for (std::size_t offset = 0; offset < bytes; offset += cache_line)
    __builtin_prefetch(reinterpret_cast<const void*>(start + offset));
  __builtin_prefetch(reinterpret_cast<const void*>(start + bytes - 1));
}

}  // namespace velmora
