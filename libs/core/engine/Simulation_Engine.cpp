#include "core/engine/Simulation_Engine.h"

#include <algorithm>
#include <fstream>
#include <utility>

#include "core/engine/Scheduled_Component_Manager.h"

namespace velmora {

void Simulation_Engine::Initialize(int diagnostics_interval) {
  at_start_ = true;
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

void Simulation_Engine::Step(Revision now) {
  for (auto* manager : due_managers_) manager->Step(now);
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

void Simulation_Engine::Begin_Step(Revision now) {
  due_managers_.clear();
  for (const Managers* managers : {&active_execution_managers_, &active_event_managers_})
    for (auto* manager : *managers)
      if (manager->next_revision() == now) due_managers_.push_back(manager);
  for (auto* manager : due_managers_) manager->Begin_Pass();
}

void Simulation_Engine::admit_pending_managers() {
  ScopedLock lock(activation_lock_);
  for (auto* manager : pending_managers_) {
    const bool for_events = manager->Component_Manager_Type() == EVENT_MANAGER;
    (for_events ? active_event_managers_ : active_execution_managers_).push_back(manager);
  }
  pending_managers_.clear();
}

void Simulation_Engine::Collect_Core_Diagnostics(Time_Step iteration, const std::filesystem::path& directory) {
  if (diagnostics_interval_ == 0 || iteration % diagnostics_interval_ != 0) return;
  if (!diagnosed_iterations_.insert(iteration).second) return;
  std::ofstream file(directory / "core.diagnostics", std::ios::app);
  file << "iteration: Step(" << iteration << ") component_types: " << active_execution_managers_.size() << '\n';
  for (const auto* manager : active_execution_managers_) file << *manager << '\n';
}

}  // namespace velmora
