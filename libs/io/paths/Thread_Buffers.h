#pragma once

#include <cstddef>
#include <vector>

namespace velmora::h5 {

// The rows of one table while they are collected, with a slot for each thread.
template <class Record>
class Thread_Buffers {
 public:
  explicit Thread_Buffers(std::size_t slots) : slots_(slots) {}

  std::size_t slots() const { return slots_.size(); }
  std::vector<Record>& operator[](std::size_t slot) { return slots_[slot].records; }
  const std::vector<Record>& operator[](std::size_t slot) const { return slots_[slot].records; }

  std::size_t size() const {
    std::size_t rows = 0;
    for (const Slot& slot : slots_) rows += slot.records.size();
    return rows;
  }
  bool empty() const { return size() == 0; }

  // Takes the rows out of `later`, behind those that are here.
  void append(Thread_Buffers& later) {
    for (std::size_t slot = 0; slot < slots(); ++slot) {
      std::vector<Record>& records = slots_[slot].records;
      std::vector<Record>& more = later.slots_[slot].records;
      if (records.empty())
        records.swap(more);
      else
        records.insert(records.end(), more.begin(), more.end());
    }
    later.clear();
  }

  // Gives the storage back too: the next batch may be far smaller.
  void clear() {
    for (Slot& slot : slots_) slot = {};
  }

 private:
  // A cache line for each, so that threads don't slow each other down.
  struct alignas(64) Slot {
    std::vector<Record> records;
  };

  std::vector<Slot> slots_;
};

}  // namespace velmora::h5
