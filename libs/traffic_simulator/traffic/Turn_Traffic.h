#pragma once

#include <vector>

#include "core/Model.h"

namespace Turn_Movement_Components::Implementations {

// The state of a turn movement in a run, as it is before the first vehicle.
struct Turn_Traffic {
  // Needs the node model of the movement's intersection.
  Turn_Traffic(const Turn_Movement& movement, const Scenario& scenario);

  static constexpr float prohibited_penalty = 9999999.0f;

  float turn_penalty = 0;     // seconds of delay
  int queue_capacity = 0;     // vehicles, at least 1
  int node_group_index = -1;  // position in its group of a two-way stop; 0 where all movements form one group
  std::vector<Turn_Movement*> conflicting_movements;

  // A ring of the vehicles that passed in the last steps, as far back as conflicting movements look.
  std::vector<int> conflict_window;

  // Over the simulation intervals of one assignment interval.
  std::vector<float> turn_penalty_by_simulation_interval;
  std::vector<float> raw_turn_penalty_by_simulation_interval;

  // Over the assignment intervals of the run.
  std::vector<int> entering_count_by_assignment_interval;
  std::vector<float> delay_by_assignment_interval;
  std::vector<float> turn_time_profile;
  std::vector<float> turn_penalty_by_assignment_interval;
};

}  // namespace Turn_Movement_Components::Implementations
