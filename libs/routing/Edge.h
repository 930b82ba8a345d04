// The words that all graphs and searches share.
#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <ranges>
#include <vector>

#include "core/Prefetch.h"

namespace velmora {

// A directed link as a vertex of one graph: its index in that graph's arrays.
enum class Edge : std::uint32_t {};
// A connection from an edge to one that may follow it: its index in that graph's arrays.
enum class Turn : std::uint32_t {};

inline constexpr Edge no_edge{std::numeric_limits<std::uint32_t>::max()};

constexpr std::uint32_t number(Edge edge) { return static_cast<std::uint32_t>(edge); }
constexpr std::uint32_t number(Turn turn) { return static_cast<std::uint32_t>(turn); }

// The edges or turns from `first` until before `end`.
template <class Index>
constexpr auto indexes(Index first, Index end) {
  return std::views::iota(number(first), number(end)) | std::views::transform([](std::uint32_t i) { return Index{i}; });
}

// An array that only an edge, or only a turn, can index.
template <class Index, class Value>
struct Indexed : std::vector<Value> {
  using std::vector<Value>::vector;

  Value& operator[](Index index) { return this->data()[number(index)]; }
  const Value& operator[](Index index) const { return this->data()[number(index)]; }
};

template <class Value>
using By_Edge = Indexed<Edge, Value>;
template <class Value>
using By_Turn = Indexed<Turn, Value>;

// The cost of an edge that a search hasn't reached. Sums may exceed it: compare with `>=`.
inline constexpr float unreached = std::numeric_limits<float>::max() / 2;
// What a path request answers when there is no path.
inline constexpr float no_route = std::numeric_limits<float>::max();

// Starts to load the values of four edges from `first` on: as many as leave an ordinary junction.
template <class Value>
[[gnu::always_inline]] inline void prefetch_four(const By_Edge<Value>& by_edge, Edge first) {
  constexpr std::size_t cache_line = 64, bytes = 4 * sizeof(Value);
  // As a number, because the address may lie beyond the array: a prefetch never faults.
  const auto start = reinterpret_cast<std::uintptr_t>(by_edge.data() + number(first));
  for (std::size_t offset = 0; offset < bytes; offset += cache_line)
    prefetch(reinterpret_cast<const void*>(start + offset));
  prefetch(reinterpret_cast<const void*>(start + bytes - 1));
}

}  // namespace velmora
