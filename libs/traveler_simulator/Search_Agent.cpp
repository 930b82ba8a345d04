/*
 * Builds the agent for a search from a plan, with the scenario's and the routing parameters'
 * figures wherever the plan has none of its own.
 */
#include "traveler_simulator/Search_Agent.h"

#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

float value_of_time(const Movement_Plan& plan) {
  // Zero or less means that the plan has no value of its own.
  if (plan.value_of_time > 0) return plan.value_of_time;
  const auto& parameters = the_routing_parameters();
  return is_freight_vehicle(plan.mode()) ? parameters.VOT_freight : parameters.VOT_sov;
}

}  // namespace

Routable_Agent search_agent(const Movement_Plan& plan) {
  const Scenario& scenario = the_scenario();
  Routable_Agent agent = {.value_of_time = value_of_time(plan),
                          .cost_per_mile = scenario.fuel_price / scenario.fuel_efficiency,
                          .gap = plan.routing_weight_factor};
  // Without a vehicle, the cost per mile stays the scenario's fuel price divided by its fuel
  // efficiency.
  if (!plan.vehicle) return agent;
  agent.cost_per_mile = plan.vehicle->characteristics().operating_cost_per_mile;
  if (plan.vehicle->characteristics().is_automated()) agent.use_mask |= Link_Components::Types::restricted_lane_use;
  return agent;
}

}  // namespace velmora
