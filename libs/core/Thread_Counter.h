#pragma once

#include <atomic>
#include <vector>

#include "core/World.h"

namespace velmora {

// A count that the threads of the world add to without waiting for each other: each has a slot on a cache line of its
// own. The world is configured before.
class Thread_Counter {
 public:
  void add(int thread, int amount = 1) { slots_[thread].count.fetch_add(amount, std::memory_order_relaxed); }

  // The total of all slots; may be asked while others count.
  int thread_safe_sum() const {
    int total = 0;
    for (const Slot& slot : slots_) total += slot.count.load(std::memory_order_relaxed);
    return total;
  }

 private:
  struct alignas(64) Slot {
    std::atomic<int> count{0};
  };
  std::vector<Slot> slots_ = std::vector<Slot>(World::Instance().num_threads() + 1);
};

}  // namespace velmora
