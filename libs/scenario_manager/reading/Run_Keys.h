#pragma once

#include <cstdint>

#include "scenario_manager/Scenario_Types.h"

namespace velmora {

// The keys of time and run control.
struct Run_Keys {
  float start_time_in_seconds = 0;  // "starting_time_hh_mm"
  float end_time_in_seconds = 0;    // "ending_time_hh_mm"
  int miliseconds_per_iteration = 0;
  int simulation_interval_length_in_second = 0;
  int num_simulation_intervals_per_assignment_interval = 0;
  int num_assignment_intervals_per_aggregation_interval = 0;
  Scenario_Components::Types::EarlyExit early_exit{};
  Scenario_Components::Types::RngType rng_type{};
  std::uint64_t seed = 0;
  std::uint64_t skim_seed = 0;
  float zone_sample_fraction = 0;

  // What follows from the times above
  int simulation_duration_in_seconds = 0;
  int assignment_interval_length_in_second = 0;
  std::uint32_t simulation_interval_length_in_timesteps = 0;
  int num_simulation_intervals = 0;
  int num_assignment_intervals = 0;
};

}  // namespace velmora
