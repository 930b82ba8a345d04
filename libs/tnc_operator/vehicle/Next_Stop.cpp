// How a ride-hailing car takes requests and loses them, and which stop it turns to.
#include <algorithm>
#include <utility>

#include "core/Clock.h"
#include "tnc_operator/Opening_Hours.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Route_Switching.h"

namespace Vehicle_Components::Implementations {

using Cause = Scenario_Components::Types::Cause_For_Enroute_Switching;

bool TNC_Vehicle::can_take(const TNC_Request& request) const {
  const auto is_pooled = [](const Stop_List::PU_DO_Info& entry) { return entry._request->_pooled; };
  if (!stops_.empty() &&
      !(_drs_enabled && !is_late_for_a_rider() && request._pooled && std::ranges::all_of(stops_.entries(), is_pooled)))
    return false;
  if (stops_.seats_booked() + request._party_size > _capacity || request._seating_type > _capacity) return false;
  if (!is_free_to_turn() || !finds_its_way(request)) return false;
  return has_range_for(_create_temp_shared_route(&request));
}

// Whether it can turn to a new stop, now or after the one that it is about to make. At a station it is free once it
// needn't charge any more.
bool TNC_Vehicle::is_free_to_turn() const {
  if (artificial_trip == velmora::Artificial_Trip::stuck_on_link) return false;
  switch (_tnc_status) {
    case Status::IDLE:
    case Status::PICKUP:
    case Status::DROPOFF:
      return true;
    case Status::CHARGING:
      return progress_ == Progress::ended ? !time_until_charging() : is_in_mid_trip();
    case Status::CANCELLED:
    case Status::REPOSITIONING:
    case Status::PARKING:
      return is_in_mid_trip();
    default:
      return false;
  }
}

// Whether roads lead to the request's stops. On a shared ride any stop may follow any other, so that each has to be
// reachable from all.
bool TNC_Vehicle::finds_its_way(const TNC_Request& request) const {
  const auto& roads = MasterType_IntegratedModel::tnc_operators->road_parts;
  const Link& pickup = *request.pickup().link;
  const auto goes_around_there = [&](const TNC_Request& ride) {
    return roads.are_together(*ride.pickup().link, pickup) && roads.are_together(*ride.dropoff().link, pickup);
  };
  if (std::ranges::count(request._cars_without_a_way, this) > 0 || roads.is_cut_off(link(), pickup)) return false;
  return stops_.empty() || (goes_around_there(request) && std::ranges::all_of(stops_.entries(), [&](const auto& entry) {
                              return goes_around_there(*entry._request);
                            }));
}

void TNC_Vehicle::take(Owned<TNC_Request> request) {
  request->_assigned_vehicle = this;
  request->_assignment_time = now();
  if (request->_person) request->_person->car_assigned(*this);
  stops_.add(std::move(request));
  _replan_shared_route = true;
  _decide_pickup_or_dropoff_next();
}

std::vector<CSP_Label> TNC_Vehicle::_create_temp_shared_route(const TNC_Request* candidate) const {
  return stops_._get_new_order(position_of(link()), _capacity, candidate);
}

void TNC_Vehicle::_decide_pickup_or_dropoff_next() {
  if (!has_range_for(stops_.order())) _drs_enabled = false;
  if (progress_ == Progress::needs_no_drive) return;
  if (progress_ != Progress::ended && !is_in_mid_trip()) return check_excess_times();
  if (std::exchange(_replan_shared_route, false)) {
    check_excess_times();
    stops_.reorder(position_of(link()), _capacity);
    _stop_drs_on_service_check();
  }
  head_for(stops_.next());
}

void TNC_Vehicle::head_for(CSP_Label stop) {
  if (!stop.is_pickup) use_designated_stop(*stops_.next_entry()._request);
  const Action action = stop.is_pickup ? Action::PICKUP_TRIP : Action::DROPOFF_TRIP;
  progress_ == Progress::driving ? turn_to(action, stop) : start_leg(action, stop.place(), stop._request);
}

// The current leg now leads to the new stop. It gets its new route when the car enters the next link.
void TNC_Vehicle::turn_to(Action action, CSP_Label stop) {
  leave_stand();
  _tnc_status = stop.is_pickup ? Status::PICKUP : Status::DROPOFF;
  tour_.last().serve(action, *stop._request);
  target_ = stop.place();
  Movement_Plan& plan = *movement_plan();
  if (target_.link == plan.destination_link) plan.destination_location = target_.location;
  const bool is_on_its_way = target_.location && target_.location == plan.destination_location;
  _reroute_requested = !is_on_its_way && target_.link != plan.destination_link;
}

void TNC_Vehicle::entered_link() {
  if (std::exchange(_reroute_requested, false)) take_new_route();
  if (const Link* const next = movement_plan()->_next_link(); next && next->traffic->is_closed()) avoid_closed_road();
}

void TNC_Vehicle::take_new_route() {
  ++counts_._num_enroute_switches;
  Movement_Plan& plan = *movement_plan();
  const Place before = {plan.destination_location, plan.destination_link};
  plan.destination_location = target_.location;
  plan.destination_link = target_.link;
  if (_enroute_switching(*this, Cause::TNC_REROUTE)) return;

  // Without a new route it drives on to where it was going, and sets out for the stop from there.
  _tnc_status = Status::CANCELLED;
  target_ = before;
  plan.destination_location = before.location;
  plan.destination_link = before.link;
}

// Without another way the leg ends on this link, and the car sets out from there for whatever stops it has.
void TNC_Vehicle::avoid_closed_road() {
  Movement_Plan& plan = *movement_plan();
  Link* const closed[] = {plan._next_link()};
  if (!target_.is_closed() && _enroute_switching(*this, Cause::TNC_REROUTE, closed)) return;

  leave_stand();
  _tnc_status = Status::CANCELLED;
  target_ = Place::on(*plan._current_link());
  plan.destination_location = target_.location;
  plan.destination_link = target_.link;
  plan._clear_trajectory(static_cast<int>(plan.current_trajectory_index) + 1,
                         static_cast<int>(plan.trajectory_container.size()));
}

void TNC_Vehicle::use_designated_stop(TNC_Request& request) const {
  Activity_Location* const destination = request._destination_location;
  if (!_operator._use_designated_stops || request._to_the_door || !destination ||
      request._service_mode != Vehicle_Type_Keys::TAXI)
    return;
  const Place stop = Place::at(_operator._find_nearest_stop(*destination));
  if (stop.location == destination) return;
  request._adjusted_destination_location = stop.location;
  request._adjusted_destination_link = stop.link;
  request._egress_walk = true;
}

// The range counts only where cars can charge.
bool TNC_Vehicle::has_range_for(std::span<const CSP_Label> order) const {
  if (!powertrain || !EV_Powertrain::charges_at_stations()) return true;
  float miles = 0;
  const Link* from = &link();
  for (const CSP_Label& stop : order)
    miles += miles_spanned(*std::exchange(from, stop.place().link), *stop.place().link);
  const Battery& battery = powertrain->battery;
  const auto reserve =
      static_cast<float>(_operator._strategies.charging->_range_reserve_percent / 100.0 * battery.full_charge_range);
  return reserve + miles * _operator._circuity_factor <= battery.remaining_range();
}

// A car that is late for a rider takes no further request until its tour ends.
void TNC_Vehicle::check_excess_times() {
  if (is_late_for_a_rider()) _drs_enabled = false;
}

bool TNC_Vehicle::is_late_for_a_rider() const {
  const auto& limits = *_operator._strategies.assignment;
  const auto is_late = [&](const Stop_List::PU_DO_Info& entry) {
    const float expected = entry._request->_estimated_od_travel_time;
    const float excess = now() - entry._request->_reserve_time - expected;
    return excess > std::max(limits._max_excess_time, expected * limits._max_excess_time_percent / 100);
  };
  return !limits._keep_drs_on_excess && std::ranges::any_of(stops_.entries(), is_late);
}

void TNC_Vehicle::_stop_drs_on_service_check() {
  const auto& service = *_operator._strategies.service;
  if (!service._check_service_on_replan || !is_due_for_service(/*cleaning=*/false)) return;
  const CSP_Label& last = stops_.order().back();
  const Place depot = Place::at(*_operator._find_nearest_service_station(last.position).location);
  if (miles_spanned(*depot.link, *last.place().link) >= service._depot_distance_threshold) return;
  _drs_enabled = false;
  _service_hour = clock_hour();
  next_service_hour_ = now() + 3600 * 24;
}

}  // namespace Vehicle_Components::Implementations
