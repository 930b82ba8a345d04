/*
 * Turns the legs of a car's tour into database rows, and sums up several legs as one ride. A row
 * starts with what is known when the leg is made, both ends at the same place. `serve` may change
 * its purpose later, and `_extract_tnc_trip_info_from_movement_plan` overwrites the rest from the
 * plan. A ride is named by the index of its first leg and reaches to the last one, so the index
 * holds only until `hand_in` empties the tour.
 */
#include "tnc_operator/vehicle/Tour.h"

#include <algorithm>
#include <span>
#include <utility>

#include "core/Clock.h"
#include "io/Demand_Records.h"
#include "scenario_manager/Scenario.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Trip_Records.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"

namespace velmora {
namespace {

using Action = Type_Vehicle_TNC_Action;

int status_of(Action action) { return -static_cast<int>(action); }

int id_of(const Activity_Location* location) { return location ? location->_uuid : 0; }

double clock_at(float time) { return velmora::clock_time(the_scenario(), time); }

double charge_of(const Vehicle& car) { return car.powertrain ? car.powertrain->battery.state_of_charge() : -1; }

// The road on which the car stands, or the first of its location if the location doesn't lie on that road.
Link* first_link_from(Place place) {
  if (!place.location) return place.link;
  const auto links = place.location->_origin_links();
  // `front` needs a location with at least one origin link.
  return std::ranges::find(links, place.link) == links.end() ? links.front() : place.link;
}

}  // namespace

// The request time is 0 for parking and -1 for other actions, until `serve` puts in that of a
// request.
Leg::Leg(const TNC_Vehicle& car, Action action, Place place, const TNC_Request* request)
    : record{.tour = static_cast<int>(car.counts()._num_tours_completed),
             .start = clock_at(now()),
             .end = clock_at(now()),
             .origin = id_of(place.location),
             .destination = id_of(place.location),
             .type = static_cast<int>(Trip_Types::TNC_VEHICLE),
             .vehicle = car.record,
             .request_time = action == Action::PARKING_TRIP ? 0.0 : -1.0,
             .init_status = status_of(action),
             .final_status = status_of(action),
             .init_battery = charge_of(car),
             .tnc_operator = car._operator._name} {
  if (request) serve(action, *request);
}

// Legs can be moved but not copied, and `Tour` moves them as its vector grows, so a reference from
// `Tour::add` may not outlive the next `add`.
Leg::Leg(Leg&&) noexcept = default;
Leg::~Leg() = default;

void Leg::_create_tnc_movement_plan(TNC_Vehicle& car, Place from, Place to) {
  plan = Make_Owned<Movement_Plan>();
  plan->mode(Vehicle_Type_Keys::TAXI);
  plan->trip_type = Trip_Types::TNC_VEHICLE;
  plan->vehicle = &car;
  plan->origin_location = from.location;
  plan->origin_link = first_link_from(from);
  plan->destination_location = to.location;
  plan->destination_link = to.link;
  plan->planning_time = plan->departed_time = plan->arrival_time = now();
}

void Leg::drop_route() {
  plan->_clear_trajectory();
  // The row takes its distance from `length`, not from the trajectory, so both have to be cleared.
  plan->length = 0;
}

void Leg::end_undriven_at(Place place) {
  drop_route();
  plan->destination_location = place.location;
  plan->destination_link = place.link;
  plan->arrival_time = now();
}

void Leg::serve(Action action, const TNC_Request& request) {
  // `init_status` stays, so a leg that was turned to another stop shows both the first purpose and
  // the last.
  record.final_status = status_of(action);
  record.request = request._request_id;
  record.request_time = request._reserve_time;
}

void Leg::_extract_tnc_trip_info_from_movement_plan(const TNC_Vehicle& car) {
  using namespace Demand_Components::Implementations;
  // These fields are filled even without a plan. Charge and occupancy are those at the moment of
  // the call, so it has to come before the stop changes who is on board.
  artificial = car.artificial_trip;
  record.has_artificial_trip = static_cast<int>(artificial);
  record.final_battery = charge_of(car);
  record.passengers = car.stops().occupancy();
  // Without a plan the row keeps its first values: it ends when and where it started.
  if (!plan || !(the_demand_records().is_open() || the_scenario().convergence_mode)) return;

  if (is_path_sampled(*plan, recorded_gap(*plan), car.records_path)) record.path = the_demand().add_path_record(*plan);
  record.end = clock_at(plan->arrival_time);
  record.origin = id_of(plan->origin_location);
  record.destination = id_of(plan->destination_location);
  record.travel_distance = plan->length;
  record.skim_travel_time = recorded_skim_time(*plan);
  record.routed_travel_time = plan->routed_travel_time;
  record.toll = plan->tolls_act;
}

void Tour::hand_in() {
  for (Leg& leg : std::exchange(legs_, {})) the_demand_records().add(std::move(leg.record));
}

Ride_End Tour::end_of_ride(std::size_t first_leg) const {
  using enum Artificial_Trip;
  const auto was = [legs = std::span(legs_).subspan(first_leg)](Artificial_Trip why) {
    return std::ranges::find(legs, why, &Leg::artificial) != legs.end();
  };
  // The order decides when legs differ. Being stuck counts on any leg and comes first, while
  // `not_simulated` counts only on the last. So a leg removed by congestion followed by one not
  // simulated gives `stranded`.
  if (was(stuck_on_link) || was(stuck_at_origin)) return Ride_End::cut_short;
  if (legs_.back().artificial == not_simulated) return Ride_End::stranded;
  return was(removed_by_congestion) ? Ride_End::removed_by_congestion : Ride_End::arrived;
}

std::vector<Trajectory_Unit> Tour::_stitch_movement_plans(std::size_t first_leg) const {
  std::vector<Trajectory_Unit> path;
  float planned = 0;
  for (const Leg& leg : std::span(legs_).subspan(first_leg)) {
    if (!leg.plan) continue;
    const Movement_Plan& plan = *leg.plan;
    // The link that the car has reached counts as driven, hence the 1.
    const auto driven = std::span(plan.trajectory_container).first(plan.current_trajectory_index + 1);
    if (driven.empty()) continue;
    const bool goes_on = !path.empty() && path.back().link == driven.front().link;
    // Fixed for the whole leg, as `planned` grows within it. If the path so far ends at 20, units
    // at 5, 30 and 25 become 25, 50 and 50.
    const float start = planned;
    for (Trajectory_Unit unit : driven.subspan(goes_on)) {
      // A new route on the way may be ahead of the old plan.
      planned = std::max(planned, start + unit.estimated_link_accepting_time);
      unit.estimated_link_accepting_time = planned;
      path.push_back(std::move(unit));
    }
  }
  return path;
}

}  // namespace velmora
