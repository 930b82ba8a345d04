#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <thread>

namespace velmora {

// Held by the leader of the workers during a step, and by any other thread while it looks at the world. Who gives it
// back can't take it again before a thread that waits for it.
class Step_Gate {
 public:
  void lock() {
    ++waiting_;
    const std::lock_guard first_in_line(line_);
    inside_.lock();
    --waiting_;
  }
  void unlock() { inside_.unlock(); }
  // Without a place in line, which a thread that is stopped in the middle of `lock` would never leave.
  bool try_lock_for(std::chrono::seconds patience) {
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!inside_.try_lock()) {
      if (std::chrono::steady_clock::now() > end) return false;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
  }

  // For the holder.
  bool is_awaited() const { return waiting_.load(std::memory_order_relaxed) > 0; }

 private:
  std::atomic<int> waiting_ = 0;
  std::mutex line_;
  std::mutex inside_;
};

inline constinit Step_Gate step_gate;

// Whether the calling thread is a worker, or holds the gate.
inline constinit thread_local bool may_look_at_world = false;

// Holds the gate, unless the calling thread may look at the world already.
class Gate_Guard {
 public:
  Gate_Guard() : has_locked_(!may_look_at_world) {
    if (!has_locked_) return;
    step_gate.lock();
    may_look_at_world = true;
  }
  Gate_Guard(const Gate_Guard&) = delete;
  Gate_Guard& operator=(const Gate_Guard&) = delete;
  ~Gate_Guard() {
    if (!has_locked_) return;
    may_look_at_world = false;
    step_gate.unlock();
  }

  bool has_locked() const { return has_locked_; }

 private:
  const bool has_locked_;
};

}  // namespace velmora
