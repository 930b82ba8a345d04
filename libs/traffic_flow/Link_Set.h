/*
 * Keeps one bit per link in 64-bit atomic words, so that threads can mark links without a lock.
 * The relaxed operations order nothing but the bits themselves.
 */
#pragma once

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace velmora {

// Some of a district's links, by their positions in it. Any thread may insert; the rest is for one at a time.
class Link_Set {
 public:
  Link_Set() = default;
  // Rounds up: 64 links take one word, 65 take two.
  explicit Link_Set(std::size_t links) : words_((links + bits - 1) / bits) {}

  void insert(std::size_t position) {
    std::atomic<std::uint64_t>& word = words_[position / bits];
    const std::uint64_t bit = std::uint64_t{1} << position % bits;
    // Position 70 is bit 6 of word 1. Loading first spares a write to a shared word when the bit
    // is already set.
    if (!(word.load(std::memory_order_relaxed) & bit)) word.fetch_or(bit, std::memory_order_relaxed);
  }

  void insert(const Link_Set& other) {
    // Both sets must be made for the same number of links.
    for (std::size_t i = 0; i < words_.size(); ++i)
      if (const std::uint64_t word = other.words_[i].load(std::memory_order_relaxed))
        words_[i].fetch_or(word, std::memory_order_relaxed);
  }

  bool empty() const {
    return std::ranges::all_of(words_, [](const auto& word) { return word.load(std::memory_order_relaxed) == 0; });
  }

  void clear() {
    for (auto& word : words_) word.store(0, std::memory_order_relaxed);
  }

  // In rising order.
  template <class Visit>
  void for_each(Visit visit) const {
    // Each word is read once, and `word & (word - 1)` drops its lowest bit.
    for (std::size_t i = 0; i < words_.size(); ++i)
      for (std::uint64_t word = words_[i].load(std::memory_order_relaxed); word != 0; word &= word - 1)
        visit(i * bits + std::countr_zero(word));
  }

 private:
  static constexpr std::size_t bits = 64;

  std::vector<std::atomic<std::uint64_t>> words_;
};

}  // namespace velmora
