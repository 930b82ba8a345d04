#include "routing/Open_Set.h"

#include <algorithm>
#include <bit>
#include <cstddef>
#include <iterator>
#include <numeric>
#include <utility>

namespace velmora {

Open_Set::Open_Set(std::size_t expected) {
  ready_.reserve(expected);
  beyond_window_.reserve(expected);
  scratch_.reserve(expected);
  nodes_.reserve(expected / Node::room);
  clear();
}

void Open_Set::clear() {
  size_ = 0;
  window_start_ = -std::numeric_limits<float>::infinity();
  next_bucket_ = bucket_count;
  free_node_ = no_node;
  ready_.clear();
  beyond_window_.clear();
  nodes_.clear();
  buckets_.fill({});
}

// Most entries leave soon. But a search that is led well queues thousands at nearly the same key.
void Open_Set::insert_ready(Entry entry) {
  constexpr std::ptrdiff_t soon = 16;
  const auto first = ready_.end() - std::min(std::ssize(ready_), soon);
  auto place = ready_.end();
  while (place != first && place[-1].key <= entry.key) --place;
  if (place == first)
    place = std::partition_point(ready_.begin(), first, [&](const Entry& later) { return later.key > entry.key; });
  ready_.insert(place, entry);
}

void Open_Set::add_node(Bucket& bucket) {
  if (free_node_ == no_node) {
    free_node_ = static_cast<std::uint32_t>(nodes_.size());
    nodes_.emplace_back().next = no_node;
  }
  const std::uint32_t node = free_node_;
  free_node_ = std::exchange(nodes_[node].next, bucket.newest);
  bucket = {node, Node::room};
}

void Open_Set::refill() {
  while (ready_.empty()) {
    if (next_bucket_ == bucket_count)
      move_window();
    else if (const std::uint32_t bucket = next_bucket_++; buckets_[bucket].newest != no_node)
      sort_into_ready(bucket);
  }
}

// The window is used up: lets it start at the lowest key that is left.
void Open_Set::move_window() {
  window_start_ = std::ranges::min(beyond_window_, {}, &Entry::key).key;
  next_bucket_ = 0;
  std::swap(scratch_, beyond_window_);
  beyond_window_.clear();
  for (const Entry& entry : scratch_) place(entry);
}

// The newest entry of a bucket is its first, and stays so among equal keys: the last in `ready_` leaves first.
void Open_Set::sort_into_ready(std::uint32_t bucket) {
  const auto [newest, left] = std::exchange(buckets_[bucket], {});
  std::uint32_t oldest = newest;
  for (std::uint32_t node = newest, first = left; node != no_node; node = nodes_[node].next, first = 0) {
    ready_.insert(ready_.end(), nodes_[node].entries.begin() + first, nodes_[node].entries.end());
    oldest = node;
  }
  nodes_[oldest].next = std::exchange(free_node_, newest);

  constexpr std::size_t few = 8;
  if (ready_.size() > few) sort_by_slices(bucket);
  for (auto next = ready_.begin() + 1; next != ready_.end(); ++next) {
    if (next[-1].key >= next->key) continue;
    const Entry entry = *next;
    auto place = next;
    for (; place != ready_.begin() && place[-1].key < entry.key; --place) *place = place[-1];
    *place = entry;
  }
}

// Counts the entries of a full bucket into slices of it, after which hardly any is out of order. To sort such close
// keys by comparison alone is slow, as the processor can't predict how one turns out.
void Open_Set::sort_by_slices(std::uint32_t bucket) {
  constexpr std::size_t most_slices = 1024;
  const auto slices = static_cast<std::uint32_t>(std::min(std::bit_ceil(2 * ready_.size()), most_slices));
  const auto slice_from_top = [&](const Entry& entry) {
    return slices - 1 - static_cast<std::uint32_t>((position_of(entry.key) - bucket) * slices);
  };
  std::array<std::uint32_t, most_slices> places;
  std::fill_n(places.begin(), slices, 0);
  for (const Entry& entry : ready_) ++places[slice_from_top(entry)];
  std::exclusive_scan(places.begin(), places.begin() + slices, places.begin(), 0u);
  std::swap(scratch_, ready_);
  ready_.resize(scratch_.size());
  for (const Entry& entry : scratch_) ready_[places[slice_from_top(entry)]++] = entry;
}

}  // namespace velmora
