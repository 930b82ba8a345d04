#include "tnc_operator/Opening_Hours.h"

#include <algorithm>

#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {

float clock_hour() { return time_of_day(the_scenario(), now()) / 3600; }

float hours_since(float hour) { return time_since(3600 * hour, time_of_day(the_scenario(), now())) / 3600; }

std::uint32_t closing_iteration() {
  constexpr int iterations_for_closing = 3;
  const Revision end_of_traffic =
      Traffic_Interval::revision_of(the_scenario().num_simulation_intervals - 1, sub_iteration::end_of_interval);
  return std::min<std::uint32_t>(end_of_traffic.iteration,
                                 std::max(World::Instance().num_iterations() - iterations_for_closing, 0));
}

bool is_too_late(std::uint32_t iteration) {
  return iteration >= closing_iteration() || !World::Instance().is_running();
}

}  // namespace velmora
