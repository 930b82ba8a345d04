/*
 * Hands out preliminary numbers from one shared counter and notes moment and owner in the calling
 * thread's own list. Settling merges the lists, sorts them and fills the table that leads from
 * preliminary to final numbers.
 */
#include "io/Serial_Numbers.h"

#include <algorithm>
#include <utility>

#include "core/Revision.h"
#include "core/Spin_Lock.h"
#include "core/World.h"

namespace velmora::io {

// On cache lines of its own, so that threads don't slow each other down.
struct alignas(64) Serial_Numbers::Draws {
  struct Draw {
    Revision moment;
    std::int64_t who;
    int preliminary;
  };

  Spin_Lock lock = 0;
  std::vector<Draw> unsettled;
};

Serial_Numbers::Serial_Numbers(std::size_t threads) : draws_(threads) {}
Serial_Numbers::~Serial_Numbers() = default;

int Serial_Numbers::draw(std::int64_t who) {
  Draws& draws = draws_.at(__thread_id);
  const int preliminary = drawn_++;
  const ScopedLock guard(draws.lock);
  draws.unsettled.push_back({World::Instance().revision(), who, preliminary});
  return preliminary;
}

void Serial_Numbers::settle() {
  std::vector<Draws::Draw> order;
  for (Draws& draws : draws_) {
    const ScopedLock guard(draws.lock);
    order.insert(order.end(), draws.unsettled.begin(), draws.unsettled.end());
    draws.unsettled.clear();
  }
  std::ranges::stable_sort(order, {}, [](const Draws::Draw& draw) { return std::pair(draw.moment, draw.who); });
  // Read after the lists are emptied, so the size exceeds every preliminary number collected, even
  // if other threads draw meanwhile.
  numbers_.resize(drawn_);
  // Drawn as 0 at moment 7 and 1 at moment 5, they become 1 and 0; the next `settle` goes on from
  // 2.
  for (const Draws::Draw& draw : order) numbers_[draw.preliminary] = settled_++;
}

}  // namespace velmora::io
