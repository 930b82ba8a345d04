#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <vector>

#include "routing/Edge.h"

namespace velmora {

// The queue of a search. Entries leave by ascending key, and those of equal key in the order in which they entered:
// callers compare whole routes, so this order is part of the answer.
//
// Any keys will do, also falling ones. It is fastest for the keys of a search, which creep upwards: they are spread
// over a window of buckets so narrow that most hold one entry, and hardly any two keys are ever compared.
class Open_Set {
 public:
  struct Entry {
    float key;
    Edge edge;
    float cost;  // carried along for the caller
  };

  // Has room for `expected` entries at a time; it grows beyond that, and never shrinks.
  explicit Open_Set(std::size_t expected = 0);

  bool empty() const { return size_ == 0; }
  void push(const Entry& entry);
  // Takes the first entry out. The set must not be empty.
  Entry pop();
  void clear();

 private:
  static constexpr std::uint32_t bucket_count = 1 << 16;
  static constexpr float buckets_per_unit = 128;
  static constexpr std::uint32_t word_bits = 64;
  static constexpr std::uint32_t word_count = bucket_count / word_bits;
  static constexpr std::uint32_t no_node = std::numeric_limits<std::uint32_t>::max();

  // A bucket is a sorted ring of nodes, known by its last node, whose `next` is the first.
  struct Node {
    Entry entry;
    std::uint32_t next;
  };

  float bucket_of(float key) const { return (key - window_start_) * buckets_per_unit; }
  std::uint32_t take_node();
  void insert(const Entry& entry, float position);
  void move_window();

  std::size_t size_ = 0;
  float window_start_ = -std::numeric_limits<float>::infinity();  // lower keys share the first bucket
  std::uint32_t first_word_ = word_count;                         // no bucket before this word is occupied
  std::uint32_t free_node_ = no_node;
  std::vector<Node> nodes_;
  std::vector<std::uint32_t> last_node_;  // by bucket; valid where it is occupied
  std::vector<Entry> beyond_window_;      // in order of entry
  // A bit a bucket. The extra word stays set, and ends the scan for an occupied bucket.
  std::array<std::uint64_t, word_count + 1> occupied_;
};

inline void Open_Set::push(const Entry& entry) {
  const float position = bucket_of(entry.key);
  if (position >= bucket_count) [[unlikely]]
    beyond_window_.push_back(entry);
  else
    insert(entry, position);
  ++size_;
}

inline Open_Set::Entry Open_Set::pop() {
  while (occupied_[first_word_] == 0) ++first_word_;
  if (first_word_ == word_count) [[unlikely]]
    move_window();

  std::uint64_t& word = occupied_[first_word_];
  const std::uint32_t last = last_node_[first_word_ * word_bits + std::countr_zero(word)];
  const std::uint32_t first = nodes_[last].next;
  nodes_[last].next = nodes_[first].next;
  word &= word - (first == last);  // clears the lowest bit when the bucket is now empty
  nodes_[first].next = free_node_;
  free_node_ = first;
  --size_;
  return nodes_[first].entry;
}

inline std::uint32_t Open_Set::take_node() {
  if (free_node_ == no_node) [[unlikely]] {
    nodes_.emplace_back();
    return static_cast<std::uint32_t>(nodes_.size() - 1);
  }
  const std::uint32_t node = free_node_;
  free_node_ = nodes_[node].next;
  return node;
}

inline void Open_Set::insert(const Entry& entry, float position) {
  const std::uint32_t bucket = position > 0 ? static_cast<std::uint32_t>(position) : 0;
  const std::uint32_t word = bucket / word_bits;
  const std::uint64_t bit = std::uint64_t{1} << (bucket % word_bits);
  const std::uint32_t node = take_node();
  std::uint32_t& last = last_node_[bucket];

  if (!(occupied_[word] & bit)) {
    occupied_[word] |= bit;
    first_word_ = word < first_word_ ? word : first_word_;
    nodes_[node] = {entry, node};
    last = node;
    return;
  }
  std::uint32_t before = last;
  if (entry.key < nodes_[last].entry.key) {
    while (nodes_[nodes_[before].next].entry.key <= entry.key) before = nodes_[before].next;
  } else {
    last = node;
  }
  nodes_[node] = {entry, nodes_[before].next};
  nodes_[before].next = node;
}

}  // namespace velmora
