#include "traffic_simulator/Simulation_Steps.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "core/Day_Length.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

bool world_can_run() { return World::Instance().num_threads() > 0; }

int first_interval_iteration(const Scenario& scenario) {
  return static_cast<int>(
      Time_To_Timestep(Seconds(static_cast<float>(scenario.simulation_interval_length_in_second - 1))));
}

int interval_iterations(const Scenario& scenario) {
  const Seconds length(static_cast<float>(scenario.simulation_interval_length_in_second));
  return std::max(static_cast<int>(Time_To_Timestep(length)), 1);
}

float sub_step_length(const Scenario& scenario) {
  return static_cast<float>(scenario.simulation_interval_length_in_second) /
         static_cast<float>(scenario.lagrangian_coordinates_sub_steps);
}

float clock_time(const Scenario& scenario, float elapsed) { return scenario.start_time_in_seconds + elapsed; }

float time_of_day(const Scenario& scenario, float elapsed) {
  return std::fmod(clock_time(scenario, elapsed), float{seconds_per_day});
}

float time_since(float moment, float time) {
  const float seconds = std::fmod(time - moment, float{seconds_per_day});
  return seconds < 0 ? seconds + seconds_per_day : seconds;
}

float first_time_at(const Scenario& scenario, float clock) { return time_since(time_of_day(scenario, 0), clock); }

}  // namespace velmora
