#pragma once

#include <atomic>
#include <cstddef>
#include <vector>

namespace Scenario_Components {

// A count that threads add to without waiting for each other: each has a slot on a cache line of its own.
class Thread_Counter {
 public:
  // Starts anew with this many slots of zero. Nobody may count meanwhile.
  void reset(std::size_t slots) { slots_ = std::vector<Slot>(slots); }

  std::size_t size() const { return slots_.size(); }

  void add(int thread, int amount = 1) { slots_[thread].count.fetch_add(amount, std::memory_order_relaxed); }

  // The total of all slots; may be asked while others count.
  int sum() const {
    int total = 0;
    for (const Slot& slot : slots_) total += slot.count.load(std::memory_order_relaxed);
    return total;
  }

 private:
  struct alignas(64) Slot {
    std::atomic<int> count{0};
  };
  std::vector<Slot> slots_;
};

}  // namespace Scenario_Components
