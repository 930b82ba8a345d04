#include "activity_simulator/mover/Parking_Legs.h"

#include <algorithm>
#include <span>
#include <utility>

#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Point_Index.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"

namespace velmora {
namespace {

constexpr float shortest_straight_leg = 300;

float straight_time(Point from, Point to, Walking_Leg leg) {
  const Routing_Parameters& parameters = the_routing_parameters();
  const float speed = leg.by_escooter ? parameters.bikeSpeed : parameters.walkSpeed;
  return std::max(static_cast<float>(distance(from, to)) / speed, shortest_straight_leg);
}

// Routes a plan that has its ends, if the scenario asks for it; says whether there is a route.
bool route(Movement_Plan& walk, Walking_Leg leg) {
  if (!the_scenario().use_walk_router_for_parking || !the_scenario().multimodal_routing) return false;
  walk.mode(leg.by_escooter ? Vehicle_Type_Keys::BIKE : Vehicle_Type_Keys::WALK);
  walk.trip_type = Trip_Types::ABM;
  walk.departed_time = now();
  return Routing_Request::find_route(walk, walk.departed_time);
}

// A walk from a car starts on the last road of the plan, which isn't added again; there is none if the car never moved.
// Planned times count from when the car sets out.
void add_links(Movement_Plan& plan, Movement_Plan& walk, Walking_Leg::Side side) {
  const bool is_access = side == Walking_Leg::access;
  const bool follows_a_road = !is_access && !plan.trajectory_container.empty();
  const float start = is_access        ? -walk.routed_time_to_arrival()
                      : follows_a_road ? plan.trajectory_container.back().estimated_link_accepting_time
                                       : 0;
  for (Trajectory_Unit& unit : walk.trajectory_container) {
    unit.enter_time = unit.multimodal->est.start_time;
    unit.estimated_link_accepting_time = start + unit.enter_time - walk.departed_time;
  }
  const std::span<const Trajectory_Unit> units = walk.trajectory_container;
  const int count = static_cast<int>(units.size()) - follows_a_road;
  const int position = is_access ? 0 : static_cast<int>(plan.trajectory_container.size());
  plan._copy_trajectory(position, count, units.subspan(follows_a_road));
  plan.current_trajectory_index = position + count - 1;
}

float add_leg(Movement_Plan& plan, Movement_Plan& walk, Point from, Point to, Walking_Leg leg) {
  const bool is_routed = route(walk, leg);
  const float seconds = is_routed ? walk.routed_time_to_arrival() : straight_time(from, to, leg);
  if (is_routed)
    add_links(plan, walk, leg.side);
  else if (leg.side == Walking_Leg::egress)
    plan.left_links_at = now();
  plan.access_egress_ovtt += seconds;
  return seconds;
}

}  // namespace

float _Get_Walking_Trajectory_and_TTime(Movement_Plan& plan, Activity_Location& from, Activity_Location& to,
                                        Walking_Leg leg) {
  Movement_Plan walk;
  walk.origin_location = &from;
  walk.destination_location = &to;
  return add_leg(plan, walk, from.position(), to.position(), leg);
}

float _Get_Walking_Trajectory_and_TTime(Movement_Plan& plan, Link& from, Link& to, Walking_Leg leg) {
  Movement_Plan walk;
  walk.origin_link = &from;
  walk.destination_link = &to;
  const Intersection& start = *from.upstream_intersection;
  const Intersection& end = *to.downstream_intersection;
  return add_leg(plan, walk, {start.x, start.y}, {end.x, end.y}, leg);
}

bool _use_escooter_for_parking_access(const Person& person, ACTIVITY_TYPES type,
                                      RNG_Components::Implementations::RandomEngine& engine) {
  const Person_Static_Properties& who = person._static_properties;
  // Whom each applies to, and the share of them that it puts off.
  const std::pair<bool, double> objections[] = {{who.is_male(), 0.28},
                                                {who.age >= 21 && who.age <= 44, 0.4},
                                                {person._household._static_properties.income > 100000, 0.6}};
  for (const auto& [applies, share] : objections)
    if (applies && engine.get_rand() < share) return false;
  return type == ACTIVITY_TYPES::WORK || type == ACTIVITY_TYPES::RECREATION || type == ACTIVITY_TYPES::SOCIAL;
}

}  // namespace velmora
