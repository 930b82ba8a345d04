#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "core/Revision.h"
#include "core/engine/Block_Layout.h"

namespace velmora {

class Object_Block;

// The blocks that are due at one revision, which the workers take from it chunk by chunk.
class Pass {
 public:
  // Between two steps: empties it, gives it its blocks, and cuts them into about so many chunks, or more if these would
  // hold more blocks than `longest`.
  void begin(Revision now);
  void add(Object_Block* block, Revision* next_revision) { due_.push_back({block, next_revision}); }
  void cut(std::size_t chunks, std::size_t longest);

  std::size_t size() const { return due_.size(); }

  // How many passes there have been, and the share of the last one's blocks that is taken. For any thread.
  std::uint64_t number() const { return number_.load(std::memory_order_relaxed); }
  double share_taken() const;

  // Steps the next chunk that nobody has taken, and notes when each of its blocks is due next. Returns the number of
  // blocks, 0 when none is left. For any worker.
  std::size_t step_chunk();

 private:
  struct Due_Block {
    Object_Block* block;
    Revision* next_revision;  // its entry in the manager's agenda
  };

  void prefetch_ahead_of(std::size_t index) const;

  Revision now_;
  std::vector<Due_Block> due_;
  std::size_t chunk_size_ = 1;
  alignas(__cache_line_size) std::atomic<std::size_t> first_untaken_ = 0;
  std::atomic<std::size_t> size_ = 0;  // of `due_`, for other threads
  std::atomic<std::uint64_t> number_ = 0;
};

}  // namespace velmora
