// A ride-hailing car's events, and the course of a leg.
#include "tnc_operator/vehicle/TNC_Vehicle.h"

#include <algorithm>
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "tnc_operator/Opening_Hours.h"
#include "tnc_operator/TNC_Operator.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"

namespace Vehicle_Components::Implementations {
namespace {

namespace step = sub_iteration;
using velmora::Artificial_Trip;

constexpr std::uint64_t apart_from_other_agents = 0x746E63;

// By action, from 1: the status on such a leg, and the step at which the car leaves.
constexpr std::pair<TNC_Status, step::Step> kinds_of_leg[] = {
    {TNC_Status::PICKUP, step::tnc_pickup},
    {TNC_Status::DROPOFF, step::tnc_dropoff},
    {TNC_Status::REPOSITIONING, step::tnc_reposition},
    {TNC_Status::CHARGING, step::tnc_charging},
    {TNC_Status::SERVICING, step::tnc_service},
    {TNC_Status::CLEANING, step::tnc_cleaning},
    {TNC_Status::PARKING, step::tnc_parking},
};

// The step at which a car with this status leaves.
step::Step departure_of(TNC_Status status) {
  return std::ranges::find(kinds_of_leg, status, &std::pair<TNC_Status, step::Step>::first)->second;
}

auto kind_of(Type_Vehicle_TNC_Action action) { return kinds_of_leg[static_cast<int>(action) - 1]; }

[[noreturn]] void fail_status(TNC_Status status, TNC_Status required) {
  Log::errorStream() << "Current TNC vehicle status: " << static_cast<int>(status);
  Log::errorStream() << "Correct TNC vehicle status: " << static_cast<int>(required);
  THROW_FATAL_ERROR("Status do not match subiteration.");
}

}  // namespace

TNC_Vehicle::TNC_Vehicle_Implementation(TNC_Operator& owner, std::int32_t fleet_index,
                                        const Car_Description& description)
    : Vehicle(description.id, velmora::Vehicle_Use::fleet, *description.characteristics, description.record),
      _operator(owner),
      _fleet_index(fleet_index),
      _capacity(description.seats),
      current_(Place::at(*description.location)),
      _driver_settings(description.driver),
      _service_hour(description.service_hour),
      _random_engine(the_scenario().seed, apart_from_other_agents, description.id) {
  if (description.battery) make_electric(*description.battery);
  _operator._fleet_map._insert_tnc_into_current_structure(_fleet_index, current_);
  _operator._fleet_map._insert_tnc_into_idle_structure(_fleet_index);
  if (powertrain && EV_Powertrain::charges_at_stations() &&
      _operator._strategies.charging->charges_at_once(powertrain->battery.state_of_charge()))
    Load_Event(move_TNC_in_network, Revision::raw(iteration_after(0), step::tnc_charging_decision));
  else if (_driver_settings && _driver_settings->_reposition_model != Reposition_Model::none)
    Load_Event(move_TNC_in_network,
               Revision::raw(iteration_after(_driver_settings->_reposition_interval), step::tnc_reposition_decision));
}

void TNC_Vehicle::move_TNC_in_network(TNC_Vehicle* car, Event_Response&) {
  struct Event {
    Step step;
    void (TNC_Vehicle::*handle)();
    std::optional<Status> required = {};
    bool is_for_idle_car = false;  // a decision that was put off; it lapses if the car has got work since
  };
  static constexpr Event events[] = {
      {step::location_route, &TNC_Vehicle::route_leg},
      {step::tnc_pickup, &TNC_Vehicle::serve_stop, Status::PICKUP},
      {step::tnc_dropoff, &TNC_Vehicle::serve_stop, Status::DROPOFF},
      {step::tnc_arrival, &TNC_Vehicle::tnc_unload_callback},
      {step::tnc_idle_stay, &TNC_Vehicle::become_idle},
      {step::tnc_reposition, &TNC_Vehicle::_tnc_goes_to_xxx, Status::REPOSITIONING},
      {step::tnc_charging, &TNC_Vehicle::_tnc_goes_to_xxx, Status::CHARGING},
      {step::tnc_service, &TNC_Vehicle::_tnc_goes_to_xxx, Status::SERVICING},
      {step::tnc_cleaning, &TNC_Vehicle::_tnc_goes_to_xxx, Status::CLEANING},
      {step::tnc_parking, &TNC_Vehicle::_tnc_goes_to_xxx, Status::PARKING},
      {step::tnc_charging_decision, &TNC_Vehicle::_tnc_schedule_charging_trip, {}, true},
      {step::tnc_service_decision, &TNC_Vehicle::_tnc_schedule_service_trip, {}, true},
      {step::tnc_cleaning_decision, &TNC_Vehicle::_tnc_schedule_clean_service_trip, {}, true},
      {step::tnc_reposition_decision, &TNC_Vehicle::_driver_reposition_decision, {}, true},
  };
  const Event* const event = std::ranges::find(events, World::Instance().sub_iteration(), &Event::step);
  if (event == std::end(events)) return;
  if (event->required && car->_tnc_status != *event->required) fail_status(car->_tnc_status, *event->required);
  if (event->is_for_idle_car && (car->_tnc_status != Status::IDLE || car->_check_for_end_of_simulation())) return;
  (car->*event->handle)();
}

void TNC_Vehicle::become_idle() {
  if (_tnc_status == Status::OUT_OF_SERVICE) return start_shift();
  if (_tnc_status != Status::IDLE) fail_status(_tnc_status, Status::IDLE);
  _tnc_idle_stay();
}

const Link& TNC_Vehicle::link() const {
  if (progress_ != Progress::driving) return *current_.link;
  if (!movement_plan()) return *target_.link;
  const Link* const entered = movement_plan()->_current_link();
  return entered ? *entered : *current_.link;
}

void TNC_Vehicle::open_leg(Action action, Place target, const TNC_Request* request) {
  leave_stand();
  _tnc_status = kind_of(action).first;
  target_ = target;
  Leg& leg = tour_.add(Leg(*this, action, target, request));
  if (request && target.link == current_.link) {
    progress_ = Progress::needs_no_drive;
    return;
  }
  if (request && _operator._strategies.assignment->_route_to_stop_link) target.location = nullptr;
  leg._create_tnc_movement_plan(*this, current_, target);
  progress_ = Progress::about_to_leave;
}

void TNC_Vehicle::start_leg(Action action, Place target, const TNC_Request* request) {
  constexpr float time_to_call_passenger = 1;
  open_leg(action, target, request);
  if (_check_for_end_of_simulation()) return _short_circuit_at_eod();

  artificial_trip = Artificial_Trip::no;
  if (progress_ == Progress::about_to_leave) return go_on_after(time_to_route, step::location_route);
  go_on_after(action == Action::PICKUP_TRIP ? time_to_call_passenger : time_to_leave, kind_of(action).second);
}

void TNC_Vehicle::route_leg() {
  if (!target_.is_closed()) find_route(*tour_.last().plan);
  go_on_after(time_to_leave - time_to_route, departure_of(_tnc_status));
}

// Gives up the station or the parking space that it holds or was heading for.
void TNC_Vehicle::leave_stand() {
  _operator._fleet_map._remove_tnc_from_idle_structure(_fleet_index);
  if (EV_Charging_Station* const station = std::exchange(station_, nullptr))
    station->_remove_from_charging_queue(*this);
  if (Parking* const facility = std::exchange(_parking, nullptr); facility && progress_ == Progress::ended)
    unpark_from(*facility);
}

// False, and the car still stands, if the leg has no route.
bool TNC_Vehicle::drive_off() {
  Movement_Plan& plan = *tour_.last().plan;
  if (!plan.valid_trajectory) return false;

  progress_ = Progress::driving;
  follow(plan);
  plan._next_link()->traffic->_accept_vehicle_from_origin(*this);
  return true;
}

// If no route starts on the road where it stands, it sets out on another one from there, as its riders would.
void TNC_Vehicle::find_route(Movement_Plan& plan) {
  Link* const stand = plan.origin_link;
  for (Link* const road : Place{plan.origin_location, stand}.roads()) {
    plan.origin_link = road;
    if (Routing_Request::find_route(plan, now())) return;
    plan.mode(Vehicle_Type_Keys::TAXI);  // which a search that fails takes away
  }
  plan.origin_link = stand;
}

// The traffic hands back cars after the run too: `end_ride_hailing` sees to those.
void TNC_Vehicle::unloaded() {
  _reroute_requested = false;
  const World& world = World::Instance();
  if (world.is_running()) Load_Event(move_TNC_in_network, Revision::raw(world.iteration(), step::tnc_arrival));
}

void TNC_Vehicle::tnc_unload_callback() {
  if (_check_for_end_of_simulation()) return _dump_planned_trips_at_end();
  if (_tnc_status == Status::IDLE) THROW_FATAL_ERROR("Idle unload");
  if (_tnc_status == Status::OUT_OF_SERVICE) THROW_FATAL_ERROR("Something is wrong in callback");
  reach_target();
  if (is_serving_stop()) return dwell();
  close_leg();
  enter_facility();
  _tnc_complete_trip();
}

void TNC_Vehicle::reach_target() {
  const auto& plan = tour_.last().plan;
  current_ = {target_.location, plan ? plan->destination_link : target_.link};
  _operator._fleet_map._insert_tnc_into_current_structure(_fleet_index, current_);
}

void TNC_Vehicle::close_leg() {
  tour_.last()._extract_tnc_trip_info_from_movement_plan(*this);
  progress_ = Progress::ended;
}

void TNC_Vehicle::_tnc_complete_trip() { stops_.empty() ? end_tour() : _decide_pickup_or_dropoff_next(); }

void TNC_Vehicle::end_tour() {
  ++counts_._num_tours_completed;
  tour_.hand_in();
  _tnc_idle_stay();
}

void TNC_Vehicle::go_on_after(float seconds, Step step) {
  const std::uint32_t iteration = iteration_after(seconds);
  if (is_too_late(iteration)) return _short_circuit_at_eod();
  Load_Event(move_TNC_in_network, Revision::raw(iteration, step));
}

bool TNC_Vehicle::_check_for_end_of_simulation() const {
  return artificial_trip == Artificial_Trip::stuck_on_link || is_too_late(iteration_after(time_to_leave));
}

// On its last two links a car can't turn any more.
bool TNC_Vehicle::is_in_mid_trip() const {
  const Movement_Plan* const plan = movement_plan();
  return plan && plan->get_nth_unit(0) && plan->get_nth_unit(2);
}

// There is no time left for the car's next event, so it sleeps. If a stop was due then, it is made at once.
void TNC_Vehicle::_short_circuit_at_eod() {
  Load_Event(move_TNC_in_network, __revision_omega);
  if (!is_serving_stop()) return;
  Log::debugStream() << (_tnc_status == Status::PICKUP ? "Skipping pickup for veh " : "Skipping dropoff for veh ")
                     << _fleet_index;
  _dump_planned_trips_at_end();
}

// Whoever has made a stop turns to the next one, which is skipped as well if there is no time left for it.
void TNC_Vehicle::_dump_planned_trips_at_end() {
  if (progress_ == Progress::ended) return;
  if (progress_ == Progress::about_to_leave || (progress_ == Progress::driving && movement_plan())) {
    artificial_trip = Artificial_Trip::stuck_on_link;
    tour_.last().plan->arrival_time = now();
  }
  if (progress_ == Progress::about_to_leave) tour_.last().drop_route();
  reach_target();
  is_serving_stop() ? finish_stop() : close_leg();
  // It never got to the station or the facility that it may have been heading for.
  station_ = nullptr;
  _parking = nullptr;
  _tnc_complete_trip();
}

}  // namespace Vehicle_Components::Implementations
