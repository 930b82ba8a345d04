/*
 * Chooses the kind of search for a movement plan and records in the plan whether it found a route.
 * `find_route` does so at once, `Compute_Route_Condition` when the engine calls; both come to
 * `_Compute_Route`, except that the event can also go straight to the search between links. The
 * methods share `_movement_plan`, which must be set first. The outcome is passed on in the plan's
 * fields and not as a returned route.
 */
#include "traveler_simulator/Routing_Request.h"

#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "core/Between_Steps.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traveler_simulator/Movement_Plan.h"

namespace Routing_Components::Implementations {

bool Routing_Request::find_route(Movement_Plan& plan, float departure) {
  Routing_Request request;
  request._movement_plan = &plan;
  request._departure_time = departure;
  request._use_first_routable_network = true;
  // Makes a missing route an ordinary answer here, which the caller reads from `valid_trajectory`.
  request._allow_no_route = true;
  request._Compute_Route();
  return plan.valid_trajectory;
}

void Routing_Request::Compute_Route_Condition(Routing_Request* request, Event_Response& response) {
  const World& world = World::Instance();
  const std::uint32_t now = world.sub_iteration();
  if (now == sub_iteration::location_route)
    request->_Compute_Route();
  else if (now == sub_iteration::link_route)
    request->_Compute_LinkBased_Route();
  else
    THROW_FATAL_ERROR("Should never reach here in routing conditional!");
  // Asks for the iteration `num_iterations()`, at the end of the run, so that the event doesn't
  // come again in the next one.
  response.next_revision = Revision(world.num_iterations(), sub_iteration::location_route);
}

void Routing_Request::_Compute_Route() {
  // It has a name so that it lives until the method returns; a temporary would end on this line.
  const Between_Steps guard;
  _Standard_Routing_Input_Sanity_Checks();
  if (!_movement_plan) {
    const std::string type = tripTypeToString(_trip_type);
    Log::errorStream() << "Router for type " << type << " crashed";
    THROW_FATAL_ERROR("Movement plan is undefined.");
  }
  // Must be tested first: `is_served_by_an_operator`, for one, dereferences both locations.
  if (!_movement_plan->origin_location || !_movement_plan->destination_location)
    _Compute_LinkBased_Route();
  else if (searches_multimodally())
    Compute_MM_Route();
  else
    Compute_Auto_Route();
}

bool Routing_Request::searches_multimodally() const {
  if (!is_multimodal(_movement_plan->mode())) return false;
  if (the_scenario().multimodal_routing) return true;
  // The flag lies in the graph pool and not in the request, so the warning comes once for all
  // requests that share the pool.
  std::call_once(routable_network()._graph_pool().lack_of_multimodal_graph, [] {
    Log::warn("\"multimodal_routing\" is off: every trip on foot, by bicycle or by transit gets a car's route.");
  });
  return false;
}

bool Routing_Request::is_served_by_an_operator() const {
  return first_service_between(_movement_plan->origin_location->_zone, _movement_plan->destination_location->_zone);
}

const Road_Path& Routing_Request::search_roads(const Routable_Agent& agent, std::span<Link* const> origins,
                                               std::span<Link* const> destinations) const {
  std::vector<float> loading_delays;
  // A null origin gets a delay of 0 instead of being skipped, so that delays and origins keep the
  // same positions.
  for (const Link* origin : origins) loading_delays.push_back(origin ? origin->loading_delay : 0);
  const Road_Query query = {
      .origins = origins, .destinations = destinations, .mode = _movement_plan->mode(), .entry_delays = loading_delays};
  // Only the second search is given the departure time.
  return _force_static_routing ? routable_network()._compute_static_network_path(agent, query)
                               : routable_network().compute_road_path(agent, query, _departure_time);
}

void Routing_Request::mark_routed(float travel_time) {
  Movement_Plan& plan = *_movement_plan;
  plan.valid_trajectory = true;
  plan.routed_travel_time = plan.estimated_travel_time = travel_time;
  // `departed_time` counts from the scenario's start: 600 seconds of travel, a start at 18000 and
  // a departure at 3600 give an arrival at 22200.
  plan.estimated_arrival_time = travel_time + the_scenario().start_time_in_seconds + plan.departed_time;
}

void Routing_Request::mark_unrouted() {
  Movement_Plan& plan = *_movement_plan;
  plan.valid_trajectory = false;
  plan.routed_travel_time = plan.estimated_travel_time = plan.estimated_arrival_time = 0;
}

bool Routing_Request::accept_lack_of_road_route() {
  mark_unrouted();
  Movement_Plan& plan = *_movement_plan;
  // Without a route, a taxi trip takes on the mode of a failed one and the run goes on; any other
  // needs `_allow_no_route` or a traveller.
  if (plan.mode() != Vehicle_Type_Keys::TAXI) return _allow_no_route || plan.traveller;
  plan.mode(Vehicle_Type_Keys::FAIL_ROUTE_TNC);
  return true;
}

}  // namespace Routing_Components::Implementations
