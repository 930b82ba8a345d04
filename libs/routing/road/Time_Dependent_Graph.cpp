#include "routing/road/Time_Dependent_Graph.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {

Time_Dependent_Graph::Time_Dependent_Graph(const Road_Graph& roads, const Network& network, const Scenario& scenario)
    : current_(roads),
      history_(Routing_Components::read_historical_turn_penalties(scenario.input_result_database_name, network)),
      blend_(Blend_Parameters::of(scenario, false)),
      connected_blend_(Blend_Parameters::of(scenario, true)) {
  // By position, not by id: the turns into one restricted lane share their id.
  const Link_Graph& links = roads.links();
  turn_records_.reserve(links.turn_count());
  for (const Edge edge : links.edges())
    for (const Turn_Movement* movement : links.link(edge)->outbound_turn_movements)
      turn_records_.push_back(static_cast<std::uint32_t>(movement->internal_id));
}

By_Turn<float> Time_Dependent_Graph::savings() const {
  std::vector<float> by_record(history_.record_count);
  for (auto value = history_.values.begin(); value != history_.values.end();)
    for (float& saving : by_record) saving = std::max(saving, -*value++);

  By_Turn<float> savings;
  savings.reserve(turn_records_.size());
  for (const std::uint32_t record : turn_records_) savings.push_back(record < by_record.size() ? by_record[record] : 0);
  return savings;
}

Time_Dependent_Steps Time_Dependent_Graph::steps(const Blend_Parameters& parameters, float agent_gap,
                                                 float departure) const {
  const float start_time = std::max(0.0f, std::trunc(departure));
  return {current_, turn_records_, {history_, parameters, agent_gap, start_time, Current_Time_t().value()}};
}

}  // namespace velmora
