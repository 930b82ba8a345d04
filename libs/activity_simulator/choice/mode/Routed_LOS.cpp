/*
 * Replaces skimmed times and costs of a trip with those of a route searched for it alone. The
 * skimmed time sets the departure, so it is read before it is overwritten. When a search fails or
 * its result is rejected, the functions return false and the skimmed values stay in place.
 */
#include "activity_simulator/choice/mode/Routed_LOS.h"

#include <algorithm>

#include "core/Day_Length.h"
#include "traffic_simulator/Link.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"

namespace velmora {
namespace {

using namespace Network_Skimming_Components::Implementations;

constexpr float shortest_ride = 0.001f;  // seconds

bool route(Movement_Plan& plan, const Travel_Context& trip, Vehicle_Type_Keys mode, float skimmed_time) {
  plan.trip_type = Trip_Types::ABM;
  plan.mode(mode);
  // A start at 28800 with 1800 skimmed seconds departs at 27000. A trip that would have to leave
  // before time 0 leaves at 0 instead.
  plan.departed_time = std::max(trip.start_time - skimmed_time, 0.0f);
  return plan._Update_Locations(trip.origin, trip.destination) && Routing_Request::find_route(plan, plan.departed_time);
}

// With the wait at the pier. The totals of a plan leave both out.
float seconds_by_ferry(const Movement_Plan& plan) {
  float seconds = 0;
  for (const Trajectory_Unit& unit : plan.trajectory_container)
    if (unit.link->link_type == Link_Components::Types::FERRY) seconds += unit.est_time;
  return seconds;
}

// Dollars for tolls and tickets. The plan's own sums also hold the cost of the distance driven, which mode choice adds.
float paid_on_the_way(const Movement_Plan& plan) {
  float dollars = 0;
  for (const Trajectory_Unit& unit : plan.trajectory_container)
    dollars += unit.link->is_road() ? unit.link->toll_auto : unit.multimodal->est.monetary_cost;
  return dollars;
}

}  // namespace

bool Update_Auto_LOS_From_Router(Travel_Context& trip) {
  Movement_Plan plan;
  if (!route(plan, trip, Vehicle_Type_Keys::SOV, trip.los._auto_ttime)) return false;
  trip.los._auto_ttime = plan.estimated_travel_time;
  trip.los._auto_cost = paid_on_the_way(plan);
  return true;
}

bool Update_LOS_From_Router(Travel_Context& trip, Vehicle_Type_Keys mode) {
  std::optional<Transit_LOS>& record = trip.los.GetTransitLOS(mode);
  // Written as a negated comparison so that a time that is not a number is turned down as well,
  // along with one of a day or more.
  if (!record || !(record->ivttime < seconds_per_day)) return false;

  Movement_Plan plan;
  if (!route(plan, trip, mode, record->door_to_door_time())) return false;
  const auto& totals = plan.mm_path_totals;
  const float ride = totals.transit_ivt_time() + seconds_by_ferry(plan);
  // Without time in a vehicle the route is a mere walk or drive. For modes reached on foot, the
  // plan's mode must also still be the one that was asked for.
  if (ride < shortest_ride || (is_walk_and_transit(mode) && plan.mode() != mode)) return false;
  // Three waits make two transfers, since the first wait is for the first boarding. With a hailed
  // car the fare is the plan's whole sum; otherwise it holds just tolls and tickets.
  record = Transit_LOS{.ivttime = ride,
                       .walk_acc_egr_time = totals.walk_time,
                       .auto_acc_egr_time = totals.car_time,
                       .wait_time = totals.bus_wait_time + totals.rail_wait_time + totals.comm_rail_wait_time,
                       .fare = is_tnc_and_transit(mode) ? totals.monetary_cost : paid_on_the_way(plan),
                       .transfers = static_cast<float>(totals.wait_count - 1)};
  return true;
}

}  // namespace velmora
