#include "activity_simulator/persons/Person_Planner.h"

#include "scenario_manager/Scenario.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"

namespace Person_Components::Implementations {
namespace {

bool is_routed(Vehicle_Type_Keys mode) {
  const Scenario& scenario = the_scenario();
  return mode == Vehicle_Type_Keys::SOV || scenario.multimodal_routing ||
         (mode == Vehicle_Type_Keys::TAXI && scenario.use_tnc_system);
}

}  // namespace

void Person_Planner::_Schedule_New_Routing(float time, Movement_Plan& trip) {
  trip.planning_time = time;
  if (is_routed(trip.mode())) Routing_Request::find_route(trip, trip.departed_time);
}

}  // namespace Person_Components::Implementations
