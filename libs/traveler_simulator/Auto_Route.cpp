// The road route of a routing request.
#include <cmath>
#include <span>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/Search_Agent.h"

namespace Routing_Components::Implementations {
namespace {

// On a long trip, travellers prefer roads on which they needn't stop.
float stopping_penalty_weight(const Movement_Plan& plan, const Scenario& scenario) {
  const Activity_Location& from = *plan.origin_location;
  const Activity_Location& to = *plan.destination_location;
  const float threshold = miles_to_meters(scenario.long_distance_trip_threshold_in_miles);
  // The distance is a straight line in metres: with a threshold of 50 miles, about 80,467 m, a
  // trip of 80 km gets no penalty. Written as a negation, the test also gives 0 if the distance is
  // not a number.
  if (!(std::hypot(from._x - to._x, from._y - to._y) > threshold)) return 0;
  return is_freight_vehicle(plan.mode()) ? scenario.long_distance_freight_stopping_penalty
                                         : scenario.long_distance_passenger_stopping_penalty;
}

// Logs both ends and the departure first, since the fatal error itself names only the mode.
[[noreturn]] void fail_trip(const Movement_Plan& plan, float departure) {
  Log::warn("********* FAIL ROUTE SOV *************");
  Log::warnStream() << "Origin: " << plan.origin_location->_uuid;
  Log::warnStream() << "Destination: " << plan.destination_location->_uuid;
  Log::warnStream() << "Departure: " << departure;
  THROW_FATAL_ERROR("Routing should not fail for a non-taxi highway mode:\t" << static_cast<int>(plan.mode()));
}

}  // namespace

// Searches the roads from the links of the origin to those of the destination and stores the
// result in the plan. The plan's trajectory and end links change only if a path is found.
void Routing_Request::Compute_Auto_Route() {
  const Scenario& scenario = the_scenario();
  Movement_Plan& plan = *_movement_plan;
  const bool taxi = plan.mode() == Vehicle_Type_Keys::TAXI;
  // A taxi that starts on a link is routed from that link alone, and skips the question whether an
  // operator serves the request.
  const bool stands_there = taxi && plan.starts_on_link();
  if (taxi && !stands_there && !is_served_by_an_operator()) {
    accept_lack_of_road_route();
    return;
  }

  Routable_Agent agent = search_agent(plan);
  agent.stopping_penalty_weight = stopping_penalty_weight(plan, scenario);
  // The one-element span points at the plan's own `origin_link`, so that member mustn't change
  // before the search is done.
  const auto origins =
      stands_there ? std::span<Link* const>(&plan.origin_link, 1) : plan.origin_location->_origin_links();
  const Road_Path& path = search_roads(agent, origins, plan.destination_location->_destination_links());
  if (!path.found()) {
    if (!accept_lack_of_road_route()) fail_trip(plan, _departure_time);
    return;
  }
  mark_routed(path.travel_time);
  plan.tolls_est = path.money;
  // The skim time is asked for SOV, whatever the plan's own mode.
  if (scenario.do_skimming)
    plan.skim_travel_time = the_network().Get_TTime_impl(plan.origin_location, plan.destination_location,
                                                         Vehicle_Type_Keys::SOV, _departure_time);
  plan._set_trajectory(path.steps);
  // A location may offer several links; from here on the plan names the two that the path really
  // uses.
  plan.origin_link = path.steps.front().link;
  plan.destination_link = path.steps.back().link;
}

}  // namespace Routing_Components::Implementations
