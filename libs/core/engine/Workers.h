#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace velmora {

// The world's worker threads. They sleep at a gate, which the controlling thread opens once for each step.
class Workers {
 public:
  // Returns when `count` workers wait at the gate, each with its `__thread_id`. `work` must not throw.
  Workers(int count, std::function<void()> work);
  // Ends and joins the workers. Not during a step.
  ~Workers();

  // Has every worker do the work once, and returns when all have finished.
  void step();

 private:
  void Simulation_Loop(int thread_index);
  void wait_until_all_done();
  void join();

  std::function<void()> work_;
  std::vector<std::thread> threads_;

  std::mutex mutex_;  // guards all below
  std::condition_variable gate_;
  std::condition_variable all_done_;
  std::uint64_t steps_begun_ = 0;
  int stepping_count_;  // workers that haven't finished the step, or their start
  bool leaving_ = false;
};

}  // namespace velmora
