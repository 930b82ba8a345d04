#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <filesystem>
#include <optional>
#include <set>
#include <vector>

#include "core/Long_Work.h"
#include "core/Revision.h"
#include "core/Spin_Lock.h"
#include "core/engine/Pass.h"

namespace velmora {

class Scheduled_Component_Manager_Base;
class Workers;

// Knows which managers have objects, and which of them are due. That is settled between two steps, so all workers
// agree on it; what is requested for the current revision during a step leads to a further step at that revision.
class Simulation_Engine {
 public:
  // Makes (0,0) the next revision. An interval above 0 switches the diagnostics on; any other leaves them as they are.
  void Initialize(int diagnostics_interval);
  // Forgets all managers.
  void Terminate();

  // Takes a manager into service with the next update; for any thread.
  void Activate_Type(Scheduled_Component_Manager_Base* manager);

  // Returns the earliest revision at which anything is due, and appends to "core.diagnostics" in the directory when
  // it is time. For the leader, between steps.
  Revision Update(const std::filesystem::path& diagnostics_directory);
  // Runs all that is due at `now`, first the execution types, then the event types. For the leader, who calls on the
  // other workers where that pays; they have all left when it returns or throws.
  void Step(Revision now, Workers& workers);
  // Another worker's share of that step.
  void Help();
  // Says how far a step is that takes long. For the controlling thread, again and again.
  void watch();

 private:
  using Managers = std::vector<Scheduled_Component_Manager_Base*>;

  void begin_pass(Revision now);
  // What a block's step has lately taken the leader, by the low bits of the sub-iteration.
  float& nanoseconds_a_block(Revision now);
  void lead_pass(float& nanoseconds_a_block, Workers& workers);
  void end_pass();
  void admit_pending_managers();
  void Collect_Core_Diagnostics(Time_Step iteration, const std::filesystem::path& directory);

  Spin_Lock activation_lock_ = 0;
  Managers pending_managers_;
  Managers active_execution_managers_;
  Managers active_event_managers_;
  Managers due_managers_;
  bool at_start_ = false;

  Pass pass_;
  std::atomic<const char*> task_ = "";  // what the step is about
  std::uint64_t watched_pass_ = 0;
  std::optional<Long_Work> watched_work_;
  std::array<float, 128> nanoseconds_a_block_ = {};

  std::uint32_t diagnostics_interval_ = 0;
  std::set<Time_Step> diagnosed_iterations_;
};

}  // namespace velmora
