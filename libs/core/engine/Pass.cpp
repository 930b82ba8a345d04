#include "core/engine/Pass.h"

#include <algorithm>

#include "core/engine/Object_Block.h"

namespace velmora {

void Pass::begin(Revision now) {
  now_ = now;
  due_.clear();
}

void Pass::cut(std::size_t chunks, std::size_t longest) {
  chunk_size_ = std::max<std::size_t>(std::min(due_.size() / chunks, longest), 1);
  first_untaken_.store(0, std::memory_order_relaxed);
  size_.store(due_.size(), std::memory_order_relaxed);
  number_.fetch_add(1, std::memory_order_relaxed);
}

double Pass::share_taken() const {
  const std::size_t taken = first_untaken_.load(std::memory_order_relaxed);
  const std::size_t all = size_.load(std::memory_order_relaxed);
  return taken < all ? static_cast<double>(taken) / static_cast<double>(all) : 1;
}

std::size_t Pass::step_chunk() {
  const std::size_t first = first_untaken_.fetch_add(chunk_size_, std::memory_order_relaxed);
  if (first >= due_.size()) return 0;
  const std::size_t end = std::min(first + chunk_size_, due_.size());
  for (std::size_t index = first; index < end; ++index) {
    prefetch_ahead_of(index);
    Object_Block& block = *due_[index].block;
    block.Step(now_);
    *due_[index].next_revision = block.next_revision();
  }
  return end - first;
}

// Where few objects of a block are due, its step is mostly waiting for memory: first for the header, then for what the
// header points to. So both are fetched some blocks ahead.
void Pass::prefetch_ahead_of(std::size_t index) const {
  constexpr std::size_t distance = 4;
  if (index + 2 * distance < due_.size()) {
    const auto* header = reinterpret_cast<const std::byte*>(due_[index + 2 * distance].block);
    __builtin_prefetch(header);
    __builtin_prefetch(header + __cache_line_size);
  }
  if (index + distance < due_.size()) due_[index + distance].block->prefetch();
}

}  // namespace velmora
