#include "core/engine/Workers.h"

#include <utility>

#include "core/World.h"

namespace velmora {

Workers::Workers(int count, std::function<void()> work) : work_(std::move(work)), stepping_count_(count) {
  try {
    for (int index = 0; index < count; ++index) threads_.emplace_back(&Workers::Simulation_Loop, this, index);
  } catch (...) {
    join();
    throw;
  }
  wait_until_all_done();
}

Workers::~Workers() { join(); }

void Workers::step() {
  {
    std::lock_guard lock(mutex_);
    stepping_count_ = static_cast<int>(threads_.size());
    ++steps_begun_;
  }
  gate_.notify_all();
  wait_until_all_done();
}

void Workers::Simulation_Loop(int thread_index) {
  __thread_id = thread_index;
  for (std::uint64_t steps_done = 0;; ++steps_done) {
    {
      std::unique_lock lock(mutex_);
      if (--stepping_count_ == 0) all_done_.notify_one();
      gate_.wait(lock, [&] { return leaving_ || steps_begun_ > steps_done; });
      if (leaving_) return;
    }
    work_();
  }
}

void Workers::wait_until_all_done() {
  std::unique_lock lock(mutex_);
  all_done_.wait(lock, [&] { return stepping_count_ == 0; });
}

void Workers::join() {
  {
    std::lock_guard lock(mutex_);
    leaving_ = true;
  }
  gate_.notify_all();
  for (std::thread& thread : threads_) thread.join();
}

}  // namespace velmora
