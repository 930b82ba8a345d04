#pragma once

#include <cstddef>
#include <memory>

namespace velmora {

// Where the blocks of one queue come from. As a rule each has an allocation of its own. But a type that start-up makes
// by the hundred thousand gets its blocks side by side in huge pages, which are much quicker to fault in and to walk.
// Such a region goes only with its last block, so a running world, whose objects come and go, starts none.
class Block_Memory {
 public:
  // `bytes`, a whole number of cache lines, at the start of a line; for one thread at a time.
  void* take(std::size_t bytes);
  // Releases what was taken; for any thread, and also when the source is gone.
  static void give_back(void* block);

 private:
  using Region = std::shared_ptr<std::byte>;

  void start_region(std::size_t bytes, std::size_t alignment);

  Region region_;
  std::byte* next_ = nullptr;
  std::size_t room_ = 0;
  std::size_t taken_ = 0;
};

}  // namespace velmora
