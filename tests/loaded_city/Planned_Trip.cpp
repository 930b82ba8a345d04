/*
 * Makes a movement plan between two locations of the loaded network and has a routing request fill
 * in its trajectory. `ask_exhaustively` chains the two steps and turns the plan into the same kind
 * of answer that `ask` gives.
 */
#include "loaded_city/Planned_Trip.h"

#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Routing_Request.h"

namespace city {

// Takes the network from the global model, so a city has to be loaded first.
Movement_Plan plan_trip(int origin, int destination, int departure, Vehicle_Type_Keys mode) {
  const Network& network = *MasterType_IntegratedModel::network;
  Movement_Plan plan;
  plan._Update_Locations(network.get_location_by_uuid(origin), network.get_location_by_uuid(destination));
  plan.departed_time = static_cast<float>(departure);
  plan.mode(mode);
  return plan;
}

void route(Movement_Plan& plan, bool exhaustively) {
  const auto request = velmora::Make_Owned<Routing_Request>();
  // The request works on the caller's plan through this pointer, so the result is found there
  // after the request is gone.
  request->_movement_plan = &plan;
  request->_departure_time = plan.departed_time;
  request->_use_first_routable_network = true;
  request->_search_exhaustively = exhaustively;
  request->_Compute_Route();
}

Route ask_exhaustively(int origin, int destination, int departure, Vehicle_Type_Keys mode) {
  Movement_Plan plan = plan_trip(origin, destination, departure, mode);
  route(plan, /*exhaustively=*/true);
  // A cost of -1 tells that no valid trajectory was found.
  Route answer{plan.valid_trajectory ? plan.routed_travel_time : -1, {}, {}};
  for (const Trajectory_Unit& unit : plan.trajectory_container) {
    answer.links.push_back(unit.link->uuid);
    answer.times.push_back(unit.est_time);
  }
  return answer;
}

}  // namespace city
