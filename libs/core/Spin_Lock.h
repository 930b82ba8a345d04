#pragma once

#include <unistd.h>

#include <atomic>

namespace velmora {

// A lock word, 0 while it is free. For sections of a few instructions; not re-entrant.
using Spin_Lock = std::atomic<unsigned int>;

// Eases a loop that waits for another thread.
inline void pause_briefly() {
#ifdef __x86_64__
  __builtin_ia32_pause();
#endif
}

// Holds a spin lock until the end of the scope.
class ScopedLock {
 public:
  explicit ScopedLock(Spin_Lock& word) : lock(&word) {
    while (lock->exchange(1, std::memory_order_acquire) != 0) wait_until_free();
  }
  ScopedLock(const ScopedLock&) = delete;
  ScopedLock& operator=(const ScopedLock&) = delete;
  ~ScopedLock() { lock->store(0, std::memory_order_release); }

 private:
  // Even the shortest sleep takes far longer than most holders need.
  [[gnu::cold]] void wait_until_free() const {
    constexpr int looks_awake = 400;
    for (int look = 0; look < looks_awake; ++look) {
      if (lock->load(std::memory_order_relaxed) == 0) return;
      pause_briefly();
    }
    usleep(0);
  }

  Spin_Lock* lock;
};

}  // namespace velmora
