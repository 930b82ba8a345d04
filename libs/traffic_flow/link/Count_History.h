#pragma once

#include <algorithm>
#include <span>

namespace velmora {

// A cumulative count as it stood at the ends of the last few intervals. It is only told of intervals that change it.
class Count_History {
 public:
  Count_History() = default;
  // `ring` is zeroed, and has a slot for each interval that is remembered.
  explicit Count_History(std::span<int> ring) : ring_(ring.data()), size_(static_cast<int>(ring.size())) {}

  int latest() const { return latest_; }
  int size() const { return size_; }  // how many intervals it remembers
  std::span<const int> ring() const { return {ring_, ring_ + size_}; }

  // The count at the end of an interval that is at most the ring's size before the last recorded one; 0 before the run.
  int at(int interval) const { return interval >= since_ ? latest_ : interval < 0 ? 0 : ring_[interval % size_]; }

  void record(int interval, int count) {
    if (count == latest_) return;
    const int first = std::max(since_, interval - size_);
    for (int past = first, slot = first % size_; past < interval; ++past, slot = slot + 1 < size_ ? slot + 1 : 0)
      ring_[slot] = latest_;
    latest_ = count;
    since_ = interval;
  }

 private:
  int* ring_ = nullptr;
  int size_ = 0;
  int latest_ = 0;
  int since_ = 0;  // the interval from whose end on it is `latest_`
};

}  // namespace velmora
