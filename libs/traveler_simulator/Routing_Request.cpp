#include "traveler_simulator/Routing_Request.h"

#include <cstdint>
#include <string>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Routing_Components::Implementations {

void Routing_Request::Compute_Route_Condition(Routing_Request* request, velmora::Event_Response& response) {
  const velmora::World& world = velmora::World::Instance();
  const std::uint32_t now = world.sub_iteration();
  if (now == velmora::sub_iteration::link_route)
    THROW_FATAL_ERROR("A route between links without locations is not supported.");
  if (now != velmora::sub_iteration::location_route)
    THROW_FATAL_ERROR("Should never reach here in routing conditional!");
  request->_Compute_Route();
  response.next_revision = velmora::Revision(world.num_iterations(), velmora::sub_iteration::location_route);
}

void Routing_Request::_Compute_Route() {
  _Standard_Routing_Input_Sanity_Checks();
  if (!_movement_plan) {
    const std::string type = tripTypeToString(_trip_type);
    velmora::Log::errorStream() << "Router for type " << type << " crashed";
    THROW_FATAL_ERROR("Movement plan is undefined.");
  }
  if (!_movement_plan->origin_location || !_movement_plan->destination_location)
    THROW_FATAL_ERROR("A route between links without locations is not supported.");
  if (the_scenario().multimodal_routing && is_multimodal(_movement_plan->mode()))
    Compute_MM_Route();
  else
    Compute_Auto_Route();
}

velmora::Routable_Agent Routing_Request::search_agent() const {
  const Scenario& scenario = the_scenario();
  const Routing_Parameters& parameters = Routable_Network::parameters();
  const Movement_Plan& plan = *_movement_plan;
  velmora::Routable_Agent agent = {
      .value_of_time = is_freight_vehicle(plan.mode()) ? parameters.VOT_freight : parameters.VOT_sov,
      .cost_per_mile = plan.vehicle ? plan.vehicle->characteristics().operating_cost_per_mile
                                    : scenario.fuel_price / scenario.fuel_efficiency,
      .gap = plan.routing_weight_factor};
  if (plan.vehicle && plan.vehicle->characteristics().is_automated())
    agent.mode_mask |= Link_Components::Types::restricted_lane_use;
  return agent;
}

void Routing_Request::mark_routed(float travel_time) {
  Movement_Plan& plan = *_movement_plan;
  plan.valid_trajectory = true;
  plan.routed_travel_time = plan.estimated_travel_time = travel_time;
  plan.estimated_arrival_time = travel_time + the_scenario().start_time_in_seconds + plan.departed_time;
}

void Routing_Request::mark_unrouted() {
  Movement_Plan& plan = *_movement_plan;
  plan.valid_trajectory = false;
  plan.routed_travel_time = plan.estimated_travel_time = plan.estimated_arrival_time = 0;
}

}  // namespace Routing_Components::Implementations
