#pragma once

#include <atomic>
#include <cstdint>
#include <exception>
#include <filesystem>
#include <functional>
#include <memory>

#include "core/Revision.h"

namespace velmora {

class Simulation_Engine;
class Workers;

// The settings with which a world is initialised.
struct Simulation_Configuration {
  // A fatal error for the first setting that can't be used.
  void Check_Configuration() const;

  int num_threads;  // workers; with 0 the world can't turn
  int pre_allocation_amount;
  int num_iterations;               // the run ends when it reaches this iteration
  int execution_blocks_per_thread;  // in about how many chunks a worker takes its share of a type's blocks
  int execution_objects_per_block;
  int max_execution_objects_per_block;  // for those who size a type's blocks anew
  int max_free_blocks;                  // with more empty blocks of a type than this, a thread releases some,
  int num_free_blocks_buffer;           // down to this many
  int diagnostics_interval;             // iterations between the entries of "core.diagnostics"; none unless above 0
};

// Selects the running thread's copy of per-thread state, of which there are `num_threads` + 1. The workers have 0 to
// `num_threads` - 1, the thread that initialised the world has `num_threads`, and any other thread has 0.
inline constinit thread_local int __thread_id = 0;

// The one world of the process. Its workers run all that is due at the current revision, then one of them alone moves
// on to the next revision at which anything is due.
//
// Initialising or terminating the world cancels every event, and frees the objects that were handed to the world. All
// other objects stay valid until their owners free them (see Allocation.h).
class __attribute__((visibility("default"))) World {
 public:
  static World& Instance();
  static Simulation_Engine& simulation_engine();

  // Starts afresh, whatever came before: `Terminate_Simulation`, `Initialize`, then every manager's `Initialize`.
  // Unusable settings and a running world are fatal errors that change nothing.
  void Initialize_Simulation(const Simulation_Configuration& settings);
  // Takes the settings, goes to revision (0,0) and starts the workers.
  void Initialize(const Simulation_Configuration& settings);

  // Runs the world under the calling thread's control until it reaches the iteration limit or is stopped, and throws
  // if a worker failed. Core diagnostics go to `output_directory`. The workers end with the run, so a fatal error
  // unless the world was initialised with workers since.
  void Start_Turning(std::filesystem::path output_directory);
  // Whether it can start turning. Not in a process that was forked since it was initialised.
  bool has_workers() const { return workers_ != nullptr; }
  // Ends the run after the current step; for any thread. A fatal error if the world isn't running.
  void Stop_Mid_Simulation();
  // Whether the run ends after the current step, because it was stopped or has failed. Agents whose work takes long,
  // and can be left undone, ask before they begin.
  bool is_stopping() const { return stop_requested_ || worker_exception_; }
  // What the thread that called `Start_Turning` does again and again meanwhile: a host may look for signals here, and
  // stop the run. Never null; it may not throw.
  std::function<void()> while_turning = [] {};
  // Sets the iteration limit. A fatal error while the world is running.
  void Update_Num_Iterations(int num_iterations);
  // Makes `Start_Turning` throw after the current step. A worker calls it when an exception escapes a callback.
  void Throw_Exception();
  // The first such exception of the last run; null if there was none.
  std::exception_ptr worker_failure() const { return worker_failure_; }

  // Ends the workers. A fatal error while the world is running.
  void Terminate();
  // `Terminate`, then that of the engine and of every manager.
  void Terminate_Simulation();

  Revision revision() const { return revision_; }
  std::uint32_t iteration() const { return revision().iteration; }
  std::uint32_t sub_iteration() const { return revision().sub_iteration; }
  // The iteration that the run has reached. Once it is over, `iteration` is that of the event that would have come
  // next, perhaps hours later.
  std::uint32_t reached_iteration() const { return end_iteration_ == no_end ? iteration() : end_iteration_.load(); }
  bool is_running() const { return running_; }
  const std::filesystem::path& output_directory() const { return output_directory_; }

  int num_iterations() const { return num_iterations_; }
  int num_threads() const { return settings_.num_threads; }
  int execution_blocks_per_thread() const { return settings_.execution_blocks_per_thread; }
  int execution_objects_per_block() const { return settings_.execution_objects_per_block; }
  int max_execution_objects_per_block() const { return settings_.max_execution_objects_per_block; }
  int max_free_blocks() const { return settings_.max_free_blocks; }
  int num_free_blocks_buffer() const { return settings_.num_free_blocks_buffer; }

 private:
  static constexpr std::uint32_t no_end = __revision_omega.iteration;

  World();
  ~World();

  template <class Work>
  void report_failure_of(Work work);
  void turn();
  void Stop_Turning();

  Simulation_Configuration settings_ = {1, 0, 0, 0, 0, -1, -1, 0, 0};
  std::filesystem::path output_directory_;
  std::unique_ptr<Workers> workers_;
  std::atomic<Revision> revision_ = __revision_free;
  std::atomic<std::uint32_t> end_iteration_ = no_end;  // of a run that is over
  std::atomic<int> num_iterations_ = 0;
  std::atomic<bool> running_ = false;
  std::atomic<bool> stop_requested_ = false;
  std::atomic<bool> worker_exception_ = false;
  std::exception_ptr worker_failure_;  // written by the worker that sets the flag
};

}  // namespace velmora
