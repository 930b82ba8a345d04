// A vehicle's way from link to link, and its end.
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Parking.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Parking_Search.h"
#include "traveler_simulator/vehicle/Route_Switching.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Vehicle_Components::Implementations {
namespace {

// Stands for the energy of a vehicle without a powertrain, and for the final level of a trip that
// is still under way.
constexpr float no_battery = -1;

Trajectory_Unit& current_unit(Movement_Plan& plan) { return plan.trajectory_container[plan.current_trajectory_index]; }

// The index moves first, so the time is stamped on the unit being entered, not on the one left
// behind.
void advance(Movement_Plan& plan) {
  ++plan.current_trajectory_index;
  current_unit(plan).enter_time = now();
}

}  // namespace

// Puts the vehicle on its first link, or unloads it and returns null if the plan has none. The
// status is still `in_origin_queue` in that case, so `leave_network` charges no link to the
// battery.
Link* Vehicle::_move_to_origin_link(int departure_step) {
  artificial_trip = Artificial_Trip::no;
  status = Vehicle_Status::in_origin_queue;
  if (!is_drive_from_transit(plan_->mode())) plan_->valid_trajectory = false;

  const Link* const link = plan_->_next_link();
  if (!link) {
    Log::warnStream() << "WARNING, empty trajectory for vehicle " << vehicle_id;
    plan_->_Display_Movement();
    _unload();
    return nullptr;
  }
  status = Vehicle_Status::in_network;
  plan_->initial_energy_level = energy_level();
  plan_->final_energy_level = no_battery;
  start_states(*link, departure_step);
  return enter_next_link();
}

Link* Vehicle::_move_to_next_link() {
  leave_link();
  return enter_next_link();
}

Link* Vehicle::_jump_to_last_road_link() {
  artificial_trip = Artificial_Trip::removed_by_congestion;
  leave_link();
  // Stops one unit short, as `enter_next_link` takes the last step. From A with roads B, C and D
  // ahead, it advances to B and C, and D is entered. The links passed over get an entry time, but
  // no delay and no energy use.
  for (const Trajectory_Unit* unit; (unit = plan_->get_nth_unit(2)) && unit->link->is_road();) advance(*plan_);
  return enter_next_link();
}

// Has to run before the index moves, because delay and energy are those of the current link. The
// stored delay is read again later, as that of the previous link.
void Vehicle::leave_link() {
  if (!plan_->_current_link() || !plan_->_next_link())
    THROW_FATAL_ERROR("invalid next link in move_to_next_link of vehicle implementation");
  current_unit(*plan_).delayed_time = plan_->_get_current_link_experienced_delay();
  if (powertrain) powertrain->calculate_energy_use_on_current_link();
}

Link* Vehicle::enter_next_link() {
  advance(*plan_);
  entered_link();
  // Switching routes waits while a search is on, since the search may change the destination;
  // `end_parking_search` then catches up on it. `has_to_park` also makes sure that there is a
  // driver to dereference.
  looks_for_parking = has_to_park() && _check_need_to_park(*this, *driver_);
  if (!looks_for_parking) consider_switching();
  if (driver_ && is_drive_to_from_transit(plan_->mode())) driver_->_person_trajectory_update();
  return plan_->_current_link();
}

void Vehicle::look_for_parking() { reserve_parking_nearby(*this, *driver_); }

// Without a space the usual check for a switch follows. With one, the plan has a new destination
// link and the route must be led there, even where en-route switching is disabled; an artificial
// trip keeps its route.
void Vehicle::end_parking_search() {
  looks_for_parking = false;
  if (!driver_->destination_parking())
    consider_switching();
  else if (artificial_trip == Artificial_Trip::no)
    _enroute_switching(*this, Scenario_Components::Types::Cause_For_Enroute_Switching::PARKING_SEARCH);
}

void Vehicle::consider_switching() {
  if (the_scenario().enroute_switching_enabled && !is_multimodal(plan_->mode()))
    _check_enroute_switching(*this, last_switch_time_);
}

// Returns false without trying if switching is disabled or the trip is multimodal.
bool Vehicle::find_way_round(Link& closed) {
  Link* const avoided[] = {&closed};
  return the_scenario().enroute_switching_enabled && !is_multimodal(plan_->mode()) &&
         _enroute_switching(*this, Scenario_Components::Types::Cause_For_Enroute_Switching::GRIDLOCK, avoided);
}

void Vehicle::end_drive() {
  if (driver_ && is_drive_to_transit(plan_->mode())) {
    // The plan is given up before the driver hears of the change to transit, and this way ends
    // without parking or an arrival.
    leave_network();
    release_plan();
    return driver_->_person_switching_to_transit();
  }
  if (driver_ && is_drive_from_transit(plan_->mode())) driver_->drive_from_transit_ended();
  _unload();
}

void Vehicle::abandon(Artificial_Trip why) {
  artificial_trip = why;
  // Cuts the trip to what was driven, except for one that was not simulated, which keeps its
  // planned length.
  if (plan_ && why != Artificial_Trip::not_simulated) plan_->length = plan_->length_entered();
  _unload();
}

void Vehicle::_unload() {
  if (!plan_ || status == Vehicle_Status::unloaded) return Log::warn("Unload called twice?");
  if (api_control && api_unload_callback) api_unload_callback(api_id);
  // Comes before the plan is released, as it writes the final energy level into it.
  // `artificial_trip` has to be set by now too, because `may_park_here` reads it.
  leave_network();

  // A driver who has a space walks on from it, and ends the trip.
  Parking* const facility = may_park_here() ? driver_->_check_if_parked_at_destination() : nullptr;
  // The reference stays valid after the release, since `spent` then owns the plan until it is
  // reset.
  Movement_Plan& plan = *plan_;
  // A driver who hears of the arrival may go on at once, on another worker: by then the vehicle has to be free.
  std::unique_ptr<Movement_Plan> spent = plan.keep_after_record ? nullptr : release_plan();
  if (facility)
    park_at(*facility);
  else
    plan._arrive_to_destination(records_path);
  spent.reset();
  unloaded();
}

// A vehicle that never got onto the network starts and ends with the same level. Otherwise the
// last link is charged first, so that both the check of the trip and the final level include it.
void Vehicle::leave_network() {
  if (status != Vehicle_Status::in_network) {
    plan_->initial_energy_level = energy_level();
  } else if (powertrain) {
    powertrain->calculate_energy_use_on_current_link();
    powertrain->check_energy_of_trip();
  }
  plan_->final_energy_level = energy_level();
  status = Vehicle_Status::unloaded;
}

float Vehicle::energy_level() const { return powertrain ? powertrain->battery.energy : no_battery; }

bool Vehicle::has_to_park() const {
  return the_scenario().simulate_parking && use == Vehicle_Use::household && driver_ &&
         plan_->mode() == Vehicle_Type_Keys::SOV;
}

// A car that the end of the run finds on its way stays there: nobody would walk on from a facility.
bool Vehicle::may_park_here() const { return has_to_park() && !is_stuck(artificial_trip); }

// A hailed vehicle parks without a person, even if it has a driver. The choice's id is swapped for
// -1, so a later stay cannot carry it again.
void Vehicle::park_at(Parking& facility) {
  const bool hailed = use == Vehicle_Use::fleet;
  Traveller* const driver = hailed ? nullptr : driver_;
  if (use == Vehicle_Use::household && !driver) THROW_FATAL_ERROR("Personal vehicle parking should have person");
  status = Vehicle_Status::parked;
  facility._Park_Vehicle({.vehicle = vehicle_id,
                          .vehicle_record = record,
                          .person_record = driver ? driver->person_record() : nullptr,
                          .choice_id = std::exchange(_parking_choice_id, -1),
                          .is_tnc_vehicle = hailed},
                         [driver] { return driver && driver->borrow_escooter(); });
}

void Vehicle::unpark_from(Parking& facility) {
  facility._Unpark_Vehicle(vehicle_id);
  status = Vehicle_Status::unloaded;
}

}  // namespace Vehicle_Components::Implementations
