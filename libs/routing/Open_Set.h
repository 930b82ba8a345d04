#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "routing/Edge.h"

namespace velmora {

// The queue of a search. Entries leave by ascending key, and those of equal key in the order in which they entered:
// callers compare whole routes, so this order is part of the answer.
//
// Any keys will do, also falling ones. It is fastest for the keys of a search, which creep upwards: they drop into a
// window of narrow buckets without a comparison, and a bucket is sorted only when its turn has come.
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

  [[gnu::always_inline]] void push(Entry entry) {
    place(entry);
    ++size_;
  }

  // Takes the first entry out. The set must not be empty.
  Entry pop() {
    if (ready_.empty()) [[unlikely]]
      refill();
    const Entry entry = ready_.back();
    ready_.pop_back();
    --size_;
    return entry;
  }

  // Some of the entries that leave next, as far as is known now, with the very next one last.
  std::span<const Entry> upcoming() const { return ready_; }

  void clear();

 private:
  static constexpr std::uint32_t bucket_count = 1024;
  static constexpr float buckets_per_unit = 1;
  static constexpr std::uint32_t no_node = std::numeric_limits<std::uint32_t>::max();

  // A bucket is a list of nodes, the newest first, each of them a cache line. All but the newest are full.
  struct alignas(64) Node {
    static constexpr std::uint32_t room = 5;
    std::array<Entry, room> entries;
    std::uint32_t next;
  };
  struct Bucket {
    std::uint32_t newest = no_node;
    std::uint32_t left = 0;  // room in the newest
  };

  float position_of(float key) const { return (key - window_start_) * buckets_per_unit; }
  void place(Entry entry);
  void insert_ready(Entry entry);
  void add_node(Bucket& bucket);
  void refill();
  void move_window();
  void sort_into_ready(std::uint32_t bucket);
  void sort_by_slices(std::uint32_t bucket);

  std::size_t size_ = 0;
  float window_start_;
  std::uint32_t next_bucket_;  // what belongs before it is in `ready_`
  std::uint32_t free_node_;
  std::vector<Entry> ready_;          // sorted; the next to leave is the last
  std::vector<Entry> beyond_window_;  // in order of entry
  std::vector<Entry> scratch_;
  std::vector<Node> nodes_;
  std::array<Bucket, bucket_count> buckets_;
};

[[gnu::always_inline]] inline void Open_Set::place(Entry entry) {
  const float position = position_of(entry.key);
  if (position >= bucket_count) [[unlikely]] {
    beyond_window_.push_back(entry);
  } else if (position >= static_cast<float>(next_bucket_)) [[likely]] {
    Bucket& bucket = buckets_[static_cast<std::uint32_t>(position)];
    if (bucket.left == 0) add_node(bucket);
    nodes_[bucket.newest].entries[--bucket.left] = entry;
  } else {
    insert_ready(entry);
  }
}

}  // namespace velmora
