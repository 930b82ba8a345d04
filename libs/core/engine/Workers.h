#pragma once

#include <atomic>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace velmora {

// The world's worker threads. Most passes are over before a sleeping thread could wake, so worker 0 leads: it goes from
// pass to pass, and the others sleep until they are called to one that is worth it. Meanwhile the controlling thread
// watches, and calls them to a pass in which the leader is held up.
class Workers {
 public:
  // Starts `count` workers, each with its `__thread_id`. `lead` is the whole run, `help` another worker's share of the
  // open pass, and `watch` what the controlling thread does again and again meanwhile. None may throw.
  // A fatal error if the system has no more threads.
  Workers(int count, std::function<void()> lead, std::function<void()> help, std::function<void()> watch);
  // Ends and joins the workers. Not during `run`.
  ~Workers();

  // Has the leader lead, and returns when it is done. Once.
  void run();

  // For the leader: others may help from `open_pass` on, are called by `call`, and have all left after `close_pass`.
  void open_pass();
  void call(std::size_t helpers);
  void close_pass();

 private:
  using Pass_Number = std::uint64_t;
  static constexpr Pass_Number no_pass = 0;

  void Simulation_Loop(int thread_index);
  void lead_when_told();
  void help_when_called();
  void call_to(Pass_Number pass, std::size_t helpers);
  // Waking a thread takes longer than many a pass, so each that wakes up wakes two more.
  void wake_two(std::unique_lock<std::mutex> lock);
  void join();

  const std::function<void()> lead_;
  const std::function<void()> help_;
  const std::function<void()> watch_;
  const std::size_t helper_count_;
  std::vector<std::thread> threads_;

  // Whoever goes to sleep says so and then looks once more; whoever wakes it acts and then looks for sleepers.
  Pass_Number passes_ = 0;
  alignas(64) std::atomic<Pass_Number> open_ = no_pass;
  std::atomic<int> helping_ = 0;
  std::atomic<bool> leader_sleeps_ = false;
  alignas(64) std::atomic<Pass_Number> called_to_ = no_pass;
  std::atomic<std::size_t> sleepers_ = 0;

  std::mutex mutex_;  // guards all below
  std::condition_variable helpers_gate_;
  std::condition_variable leaders_gate_;
  std::condition_variable all_done_;
  std::size_t still_to_wake_ = 0;
  bool started_ = false;
  bool done_ = false;
  bool leaving_ = false;
};

}  // namespace velmora
