/*
 * Drives a truck through its tour by a cycle of scheduled events and callbacks. A leg is planned
 * and routed in one iteration and departs in the next; then no event is due until the drive ends
 * in `unloaded`. The tour resumes from there directly or, after a charge, through `visit_ended`,
 * and `resume_tour` schedules the next planning. `_current_leg` ties the steps together: planning
 * moves it past the leg under way, which later steps read through `last_planned`.
 */
#include "freight/Freight_Vehicle.h"

#include <algorithm>
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/powertrain/Visit_Records.h"

namespace Vehicle_Components::Implementations {
namespace {

std::uint32_t iteration() { return World::Instance().iteration(); }

}  // namespace

Freight_Vehicle::Freight_Vehicle_Implementation(std::int32_t id,
                                                const velmora::Vehicle_Characteristics& characteristics,
                                                Freight_Tour tour, std::shared_ptr<io::Vehicle> record)
    : Vehicle(id, velmora::Vehicle_Use::freight, characteristics, std::move(record)), tour_(std::move(tour)) {
  Hand_To_World();
  // In a running world the planning step of the current iteration may be over, so the next
  // iteration is the earliest choice. A later start time wins.
  const std::uint32_t earliest = World::Instance().is_running() ? iteration() + 1 : 0;
  const std::uint32_t start = std::max(Time_To_Timestep(Seconds(tour_.start_time)), earliest);
  Load_Event(&event_controller, Revision::raw(start, sub_iteration::freight_planning));
}

// The sub-iteration alone tells which step of the leg is due, so each step must return or load a
// revision with the sub-iteration of its successor.
void Freight_Vehicle::event_controller(Freight_Vehicle* vehicle, Event_Response& response) {
  const sub_iteration::Step step = World::Instance().sub_iteration();
  if (step == sub_iteration::freight_planning) response.next_revision = vehicle->_plan_next_leg();
  if (step == sub_iteration::location_route) response.next_revision = vehicle->route_leg();
  if (step == sub_iteration::freight_departure) response.next_revision = vehicle->depart();
}

Revision Freight_Vehicle::_plan_next_leg() {
  // Also true at once for a tour without legs.
  if (_current_leg >= tour_.legs.size()) {
    _freight_status = Freight_Status::tour_finished;
    return __revision_free;
  }
  // Read before the tour may be cut short, since the truck still stands at the origin of the leg
  // that was next. With five legs and index 2, a late truck drives from the origin of leg 2 to the
  // destination of leg 4, and the index ends at 5, so the next planning finishes the tour.
  Activity_Location* const origin = the_network().get_location_by_uuid(tour_.legs[_current_leg].origin);
  _leg_value = tour_.legs[_current_leg].value;
  if (now() > tour_.end_time) {
    _leg_value = 0;
    _current_leg = tour_.legs.size() - 1;
  }
  Activity_Location* const destination = the_network().get_location_by_uuid(tour_.legs[_current_leg++].destination);
  follow(plan_drive(*origin, *destination));
  _freight_status = Freight_Status::leg_planned;
  return Revision::raw(iteration(), sub_iteration::location_route);
}

Owned<Movement_Plan> Freight_Vehicle::plan_drive(Activity_Location& origin, Activity_Location& destination) const {
  auto plan = Make_Owned<Movement_Plan>();
  plan->mode(tour_.mode);
  if (!plan->_Update_Locations(&origin, &destination))
    THROW_FATAL_ERROR("Freight vehicle " << vehicle_id << " can't drive from location " << origin._uuid
                                         << " to location " << destination._uuid << ": one of them has no road.");
  plan->trip_type = Trip_Types::FREIGHT;
  plan->keep_after_record = true;
  plan->uuid = plan->tour = vehicle_id;
  // The index has already moved on, so the first leg is numbered 1. The number tells apart the
  // legs of a vehicle, which share `uuid` and `tour`.
  plan->traveler_id = static_cast<std::int32_t>(_current_leg);
  // Has to agree with the iteration that `route_leg` returns for the departure, as the route is
  // sought for this time.
  plan->departed_time = Timestep_To_Time(iteration() + 1).value();
  return plan;
}

Revision Freight_Vehicle::route_leg() {
  Routing_Request::find_route(*movement_plan(), movement_plan()->departed_time);
  return Revision::raw(iteration() + 1, sub_iteration::freight_departure);
}

Revision Freight_Vehicle::depart() {
  const Movement_Plan& plan = *movement_plan();
  // Set ahead of both branches, so that it can't overwrite a status that the calls below lead to.
  _freight_status = Freight_Status::in_network;
  if (plan.valid_trajectory) {
    plan.origin_link->traffic->_accept_vehicle_from_origin(*this);
  } else {
    Log::warnStream() << "Freight vehicle " << vehicle_id << " has no route from location "
                      << plan.origin_location->_uuid << " to location " << plan.destination_location->_uuid;
    status = velmora::Vehicle_Status::in_origin_queue;
    abandon(velmora::Artificial_Trip::not_simulated);
  }
  return __revision_omega;
}

void Freight_Vehicle::unloaded() {
  // The end of the run has taken it off the road.
  if (is_stuck(artificial_trip)) return;
  EV_Charging_Station* const station = last_planned().station;
  // Without a station, a powertrain or a need for charge the stop begins right away. Otherwise the
  // tour waits in the charging queue until `visit_ended`.
  if (!station || !powertrain || powertrain->battery.holds_target()) return resume_tour();
  station->_add_to_charging_queue(*this, End_Time_t().value(),
                                  EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys::FREIGHT);
}

// The stop is counted from this call, so it follows a charge rather than overlapping it: 1800 s of
// charging and a stop of 600 s delay the next planning by about 2400 s. After the last leg it is
// loaded too, and that planning ends the tour.
void Freight_Vehicle::resume_tour() {
  _freight_status = Freight_Status::at_stop;
  ++_stops;
  // The planning step of this iteration is over.
  const std::uint32_t next = iteration_after(last_planned().stop_duration);
  Load_Event(&event_controller, Revision::raw(next, sub_iteration::freight_planning));
}

Battery* Freight_Vehicle::battery_to_charge() { return powertrain ? &powertrain->battery : nullptr; }

void Freight_Vehicle::visit_ended(const Ended_Visit& visit) {
  velmora::record_visit(*this, visit);
  resume_tour();
}

}  // namespace Vehicle_Components::Implementations
