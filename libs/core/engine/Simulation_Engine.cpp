/*
 * Drives the managers from one revision to the next. An update admits newly activated managers and
 * finds the earliest revision; a step then gathers the blocks due at it into one pass, has the
 * leader and perhaps some helpers take them chunk by chunk, and lets the managers settle their
 * agendas. The time that the leader measures for a block decides how long the chunks are and how
 * many helpers are called in later passes.
 */
#include "core/engine/Simulation_Engine.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <utility>

#include "core/World.h"
#include "core/engine/Scheduled_Component_Manager.h"
#include "core/engine/Workers.h"

namespace velmora {

void Simulation_Engine::Initialize(int diagnostics_interval) {
  at_start_ = true;
  task_ = "";
  watched_work_.reset();
  // An estimate of 0 calls no helpers, so the first pass of each kind is measured by the leader
  // before any are.
  nanoseconds_a_block_ = {};
  if (diagnostics_interval > 0) diagnostics_interval_ = diagnostics_interval;
  diagnosed_iterations_.clear();
}

void Simulation_Engine::Terminate() {
  for (Managers* list : {&pending_managers_, &active_execution_managers_, &active_event_managers_, &due_managers_})
    list->clear();
}

void Simulation_Engine::Activate_Type(Scheduled_Component_Manager_Base* manager) {
  ScopedLock lock(activation_lock_);
  pending_managers_.push_back(manager);
}

void Simulation_Engine::Step(Revision now, Workers& workers) {
  begin_pass(now);
  try {
    if (pass_.size() > 1 && World::Instance().num_threads() > 1)
      lead_pass(nanoseconds_a_block(now), workers);
    else
      Help();
  } catch (...) {
    // The pass is closed before the agendas are settled, because workers write into agenda entries
    // until they have left. A block whose step threw keeps its old entry.
    workers.close_pass();
    end_pass();
    throw;
  }
  end_pass();
}

void Simulation_Engine::Help() {
  while (pass_.step_chunk() > 0) {
  }
}

void Simulation_Engine::watch() {
  const std::uint64_t pass = pass_.number();
  // A pass seen for the first time gets a new `Long_Work`; a share is reported only if the same
  // pass is still the latest at the next call.
  if (std::exchange(watched_pass_, pass) != pass || !watched_work_)
    watched_work_.emplace(task_.load(std::memory_order_relaxed));
  else
    watched_work_->has_done(pass_.share_taken());
}

Revision Simulation_Engine::Update(const std::filesystem::path& diagnostics_directory) {
  admit_pending_managers();
  Revision next = std::exchange(at_start_, false) ? Revision(0, 0) : __revision_omega;
  for (const Managers* managers : {&active_execution_managers_, &active_event_managers_}) {
    for (auto* manager : *managers) {
      manager->Update();
      next = std::min(next, manager->next_revision());
    }
  }
  Collect_Core_Diagnostics(Time_Step(next.iteration), diagnostics_directory);
  return next;
}

void Simulation_Engine::begin_pass(Revision now) {
  due_managers_.clear();
  for (const Managers* managers : {&active_execution_managers_, &active_event_managers_})
    for (auto* manager : *managers)
      if (manager->next_revision() == now) due_managers_.push_back(manager);
  task_.store(due_managers_.empty() ? "" : due_managers_.front()->task, std::memory_order_relaxed);
  pass_.begin(now);
  for (auto* manager : due_managers_) manager->Begin_Pass(pass_);
  // Slow blocks are taken one by one, or all would wait for whoever has the last chunk.
  constexpr float longest_chunk = 20'000;  // nanoseconds
  const World& world = World::Instance();
  // With 4 threads, 10 blocks per thread and 1000 blocks due, a chunk has 25 blocks; at 2000
  // nanoseconds a block, the limit cuts that to 10.
  pass_.cut(std::size_t{1} * world.num_threads() * world.execution_blocks_per_thread(),
            static_cast<std::size_t>(longest_chunk / std::max(nanoseconds_a_block(now), 1.0f)));
}

float& Simulation_Engine::nanoseconds_a_block(Revision now) {
  // Sub-iterations 2 and 130 share an entry.
  return nanoseconds_a_block_[now.sub_iteration % nanoseconds_a_block_.size()];
}

void Simulation_Engine::lead_pass(float& nanoseconds_a_block, Workers& workers) {
  constexpr float nanoseconds_a_helper = 50'000;  // less work than that is done before the helper is awake
  constexpr float weight_of_this_pass = 0.25f;

  workers.open_pass();
  // 100 blocks of 2000 nanoseconds make 4 helpers. The leader takes blocks too, so more than
  // `size() - 1` would find nothing.
  const auto helpers = static_cast<std::size_t>(nanoseconds_a_block * pass_.size() / nanoseconds_a_helper);
  if (helpers > 0) workers.call(std::min(helpers, pass_.size() - 1));

  const auto start = std::chrono::steady_clock::now();
  std::size_t blocks = 0;
  while (const std::size_t stepped = pass_.step_chunk()) blocks += stepped;
  const std::chrono::duration<float, std::nano> taken = std::chrono::steady_clock::now() - start;
  if (blocks > 0) {
    // On a busy machine a pass may just have waited for the processor, which says nothing of the next.
    const float believed = std::min(taken.count() / blocks, 4 * nanoseconds_a_block + 10'000);
    // From an estimate of 1000, a measured 50,000 counts as 14,000 and raises it to 4250. The
    // constant in the cap lets an estimate of 0 grow.
    nanoseconds_a_block += weight_of_this_pass * (believed - nanoseconds_a_block);
  }
  workers.close_pass();
}

void Simulation_Engine::end_pass() {
  for (auto* manager : due_managers_) manager->End_Pass();
}

void Simulation_Engine::admit_pending_managers() {
  // Managers activated during a step wait in the pending list, so the lists that the leader goes
  // through change only here, between steps.
  ScopedLock lock(activation_lock_);
  for (auto* manager : pending_managers_) {
    const bool for_events = manager->Component_Manager_Type() == EVENT_MANAGER;
    (for_events ? active_event_managers_ : active_execution_managers_).push_back(manager);
  }
  pending_managers_.clear();
}

void Simulation_Engine::Collect_Core_Diagnostics(Time_Step iteration, const std::filesystem::path& directory) {
  if (diagnostics_interval_ == 0 || iteration % diagnostics_interval_ != 0) return;
  // Several updates can fall in one iteration, one for each sub-iteration; only the first is
  // written.
  if (!diagnosed_iterations_.insert(iteration).second) return;
  std::ofstream file(directory / "core.diagnostics", std::ios::app);
  file << "iteration: Step(" << iteration << ") component_types: " << active_execution_managers_.size() << '\n';
  for (const auto* manager : active_execution_managers_) file << *manager << '\n';
}

}  // namespace velmora
