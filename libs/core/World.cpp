/*
 * Takes the world from checked settings through one run to its end. `Initialize` creates the
 * workers, `Start_Turning` sets them going, and `turn` then alternates between the engine's
 * `Step`, which does what is due, and its `Update`, which gives the next revision. Stops and
 * failures are recorded in flags, which `turn` reads after each step. The workers are destroyed
 * when a run ends, so each run needs an `Initialize` before it.
 */
#include "core/World.h"

#include <pthread.h>

#include <algorithm>
#include <exception>
#include <mutex>
#include <stdexcept>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Registry.h"
#include "core/Sub_Iterations.h"
#include "core/engine/Simulation_Engine.h"
#include "core/engine/Step_Gate.h"
#include "core/engine/Workers.h"

namespace velmora {
namespace {

template <class Action>
void for_each_manager(Action action) {
  if (!__all_components) return;
  for (const auto& [id, manager] : *__all_components) action(*manager);
}

// The agent then sees the traffic of the later time, and takes it for that of the earlier one.
void warn_of_earlier_iteration(Revision from, Revision to) {
  Log::warnStream() << "The clock goes back from " << to_string(from) << " to " << to_string(to)
                    << ", for which an agent has loaded an event. Load none before the present iteration.";
}

}  // namespace

// The first value below its least ends the check: 0 passes for `num_threads`, but not for
// `num_iterations`. `diagnostics_interval` has no row, as 0 or less just means no entries.
void Simulation_Configuration::Check_Configuration() const {
  const struct {
    const char* name;
    int value;
    int least;
  } rules[] = {
      {"num_threads", num_threads, 0},
      {"pre_allocation_amount", pre_allocation_amount, 0},
      {"num_iterations", num_iterations, 1},
      {"execution_blocks_per_thread", execution_blocks_per_thread, 1},
      {"execution_objects_per_block", execution_objects_per_block, 1},
      {"max_execution_objects_per_block", max_execution_objects_per_block, 1},
      {"max_free_blocks", max_free_blocks, 1},
      {"num_free_blocks_buffer", num_free_blocks_buffer, 1},
  };
  for (const auto& rule : rules)
    if (rule.value < rule.least) THROW_FATAL_ERROR(rule.name << " not configured");
}

World::World() = default;
World::~World() = default;

// The world and the engine are never destroyed, because static owners may free their objects at any point of the
// process's exit. Only the workers are ended then.
World& World::Instance() {
  static World* const world = new World;
  static const struct At_Exit {
    ~At_Exit() {
      if (!world->running_) world->Terminate();
    }
  } at_exit;
  // A forked process has none of the threads, and so nothing to join.
  [[maybe_unused]] static const int in_forks =
      pthread_atfork(nullptr, nullptr, [] { static_cast<void>(world->workers_.release()); });
  return *world;
}

Simulation_Engine& World::simulation_engine() {
  static auto* const engine = new Simulation_Engine;
  return *engine;
}

void World::Initialize_Simulation(const Simulation_Configuration& settings) {
  // Checked before anything is torn down; the check in `Initialize` would come too late to keep
  // the world's objects.
  settings.Check_Configuration();
  Terminate_Simulation();
  Initialize(settings);
  for_each_manager([](Component_Manager_Base& manager) { manager.Initialize(); });
}

void World::Initialize(const Simulation_Configuration& settings) {
  settings.Check_Configuration();
  // This also clears the stop and failure flags of the last run, which would otherwise end the
  // next one after its first step.
  Terminate();
  settings_ = settings;
  num_iterations_ = settings.num_iterations;
  simulation_engine().Initialize(settings.diagnostics_interval);
  __thread_id = settings.num_threads;
  revision_ = Revision(0, 0);
  end_iteration_ = no_end;
  // The workers come last, since their callbacks rely on what is set above. With 0 threads
  // `workers_` stays null, and `Start_Turning` refuses to run.
  if (settings.num_threads > 0)
    workers_ = std::make_unique<Workers>(
        settings.num_threads, [this] { report_failure_of([this] { turn(); }); },
        [this] { report_failure_of([] { simulation_engine().Help(); }); },
        [this] {
          simulation_engine().watch();
          while_turning();
        });
}

void World::Start_Turning(std::filesystem::path output_directory) {
  // The exchange tests and claims in one step, so of two callers only one gets through. It stands
  // outside the `try`, or the refused caller would stop the other's run.
  if (running_.exchange(true)) THROW_FATAL_ERROR("Simulation Has Already Started!");
  try {
    if (!workers_) THROW_FATAL_ERROR("The world has no workers: initialise it with num_threads above 0 for each run");
    output_directory_ = std::move(output_directory);
    workers_->run();
    if (worker_exception_) throw std::runtime_error("There was an exception on a worker thread - aborting simulation");
  } catch (...) {
    Stop_Turning();
    throw;
  }
  Log::noticeStream() << "Stop_Turning finished at iteration " << to_string(revision()) << "/"
                      << static_cast<std::uint32_t>(num_iterations());
  Stop_Turning();
}

// Holds `step_gate` except during a step at the host sub-iteration, and for a moment after any
// other step if someone waits for it. The gate is held again before `revision_` changes.
void World::turn() {
  Simulation_Engine& engine = simulation_engine();
  std::unique_lock alone(step_gate);
  revision_ = engine.Update(output_directory_);
  Revision last;
  bool has_gone_back = false;
  do {
    last = revision();
    const bool admits_others = sub_iteration() == sub_iteration::host;
    if (admits_others) alone.unlock();
    engine.Step(revision(), *workers_);
    if (!admits_others && step_gate.is_awaited()) alone.unlock();
    if (!alone) alone.lock();
    // Leaving before `Update` keeps `revision_` at the failed step and `end_iteration_` at
    // `no_end`, so `reached_iteration` gives the iteration that failed.
    if (worker_exception_) return;
    revision_ = engine.Update(output_directory_);
    if (!stop_requested_ && iteration() < last.iteration && !std::exchange(has_gone_back, true))
      warn_of_earlier_iteration(last, revision());
  } while (!stop_requested_ && iteration() < static_cast<std::uint32_t>(num_iterations()));
  // By now `revision_` is that of the next event. With a limit of 100 and that event at 250, the
  // run ended at 100. Stopped during iteration 40 it ended at 40, though the limit was lowered to
  // 39.
  end_iteration_ = stop_requested_ ? last.iteration : num_iterations();
}

// An exception that left a thread's function would end the process. `Throw_Exception` is called
// inside the handlers because it stores the exception being handled.
template <class Work>
void World::report_failure_of(Work work) {
  try {
    work();
  } catch (const std::exception& error) {
    Log::errorStream() << "Worker " << __thread_id << " failed at " << to_string(revision()) << ": " << error.what();
    Throw_Exception();
  } catch (...) {
    Log::errorStream() << "Worker " << __thread_id << " failed at " << to_string(revision());
    Throw_Exception();
  }
}

void World::Stop_Turning() {
  // The flag falls last, so that no other thread can initialise or start the world while its
  // workers are ending.
  workers_.reset();
  running_ = false;
}

void World::Stop_Mid_Simulation() {
  Log::noticeStream() << "Stop Mid Simulation called at iteration " << to_string(revision());
  if (!running_) THROW_FATAL_ERROR("Can't stop, simulation is not running");
  // At iteration 7 the limit becomes 6; at 0 the maximum keeps the unsigned subtraction from
  // wrapping.
  num_iterations_ = static_cast<int>(std::max(iteration(), 1u) - 1);
  // The limit alone wouldn't do: the next revision may be an earlier one.
  stop_requested_ = true;
}

void World::Update_Num_Iterations(int num_iterations) {
  if (running_) THROW_FATAL_ERROR("Don't try to change the number of iterations while simulation is running");
  num_iterations_ = num_iterations;
}

void World::Throw_Exception() {
  // Only the first failure gets past the exchange, so later ones don't overwrite it.
  if (!worker_exception_.exchange(true)) worker_failure_ = std::current_exception();
}

void World::Terminate() {
  if (running_) THROW_FATAL_ERROR("Can't initialise or terminate the world while the simulation is running");
  workers_.reset();
  stop_requested_ = false;
  worker_exception_ = false;
  worker_failure_ = nullptr;
}

void World::Terminate_Simulation() {
  Terminate();
  // Destructors may still free and schedule objects of any type, so they all run before any manager is reset.
  for_each_manager([](Component_Manager_Base& manager) { manager.Free_World_Objects(); });
  simulation_engine().Terminate();
  for_each_manager([](Component_Manager_Base& manager) { manager.Terminate(); });
}

}  // namespace velmora
