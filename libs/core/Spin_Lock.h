#pragma once

#include <unistd.h>

#include <atomic>

namespace velmora {

// A lock word, 0 while it is free. For sections of a few instructions; not re-entrant.
using Spin_Lock = std::atomic<unsigned int>;

// Holds a spin lock until the end of the scope.
class ScopedLock {
 public:
  explicit ScopedLock(Spin_Lock& word) : lock(&word) {
    while (lock->exchange(1) != 0) usleep(0);
  }
  ScopedLock(const ScopedLock&) = delete;
  ScopedLock& operator=(const ScopedLock&) = delete;
  ~ScopedLock() { lock->store(0, std::memory_order_release); }

 private:
  Spin_Lock* lock;
};

}  // namespace velmora
