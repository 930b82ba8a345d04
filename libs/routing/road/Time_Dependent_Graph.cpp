/*
 * Joins a copy of the current road costs with the turn history of an earlier run, and makes the
 * steps of single trips from both.
 */
#include "routing/road/Time_Dependent_Graph.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

Time_Dependent_Graph::Time_Dependent_Graph(const Road_Graph& roads, const Network& network, const Scenario& scenario)
    : current_(roads),
      history_(read_historical_turn_penalties(scenario.input_result_database_name, network, roads.links())),
      blend_(Blend_Parameters::of(scenario, false)),
      connected_blend_(Blend_Parameters::of(scenario, true)) {}

By_Turn<float> Time_Dependent_Graph::savings() const {
  By_Turn<float> savings(history_.record_count);
  // A least of -3 seconds is a saving of 3; one above 0 saves nothing.
  std::ranges::transform(history_.least, savings.begin(), [](float least) { return std::max(0.0f, -least); });
  return savings;
}

Time_Dependent_Steps Time_Dependent_Graph::steps(const Blend_Parameters& parameters, float agent_gap,
                                                 float departure) const {
  // 61.8 becomes 61, and -5 becomes 0. The steps refer to `current_`, so this graph has to outlive
  // them.
  const float start_time = std::max(0.0f, std::trunc(departure));
  return {current_, {history_, parameters, agent_gap, start_time, velmora::now()}};
}

}  // namespace velmora
