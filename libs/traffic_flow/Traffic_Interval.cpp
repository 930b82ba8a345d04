/*
 * Converts between the engine's iterations, simulation intervals, assignment intervals and
 * Lagrangian steps. Interval indices count from 0 at the first interval's iteration, and the
 * lengths come from the scenario at each call.
 */
#include "traffic_flow/Traffic_Interval.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {

Traffic_Interval Traffic_Interval::current() {
  const Scenario& scenario = the_scenario();
  // Signed 64-bit arithmetic lets an iteration before the first interval come out negative; it
  // then counts as interval 0.
  const std::int64_t since_first =
      std::int64_t{World::Instance().reached_iteration()} - first_interval_iteration(scenario);
  const auto index = static_cast<int>(std::max<std::int64_t>(since_first, 0) / interval_iterations(scenario));
  return {index, static_cast<float>(index) * static_cast<float>(scenario.simulation_interval_length_in_second)};
}

int Traffic_Interval::first_from(float time) {
  // Rounds up to an interval that starts no earlier than `time`: with 6-second intervals, 12 gives
  // 2 and 13 gives 3. The comparison comes before the cast, which an int couldn't hold for huge
  // times.
  const double intervals = std::ceil(double{time} / the_scenario().simulation_interval_length_in_second);
  return intervals < never ? static_cast<int>(intervals) : never;
}

Revision Traffic_Interval::revision_of(int index, std::uint32_t sub_iteration) {
  const Scenario& scenario = the_scenario();
  return Revision::raw(
      first_interval_iteration(scenario) + static_cast<std::uint32_t>(index) * interval_iterations(scenario),
      sub_iteration);
}

float Traffic_Interval::end() const {
  return start + static_cast<float>(the_scenario().simulation_interval_length_in_second);
}

int Traffic_Interval::clock() const {
  const Scenario& scenario = the_scenario();
  return static_cast<int>(scenario.start_time_in_seconds) + index * scenario.simulation_interval_length_in_second;
}

int Traffic_Interval::assignment_interval() const {
  return index / the_scenario().num_simulation_intervals_per_assignment_interval;
}

bool Traffic_Interval::ends_assignment_interval() const {
  // With 10 intervals per assignment interval, index 9 ends the first.
  return (index + 1) % the_scenario().num_simulation_intervals_per_assignment_interval == 0;
}

int Traffic_Interval::step(int sub_step) const {
  // Numbers sub-steps through the run: with 4 per interval, sub-step 1 of interval 2 is 9.
  return index * the_scenario().lagrangian_coordinates_sub_steps + sub_step;
}

float Traffic_Interval::for_a_sub_step(float capacity) {
  return capacity / static_cast<float>(the_scenario().lagrangian_coordinates_sub_steps);
}

}  // namespace velmora
