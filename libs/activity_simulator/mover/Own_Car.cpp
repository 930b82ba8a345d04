#include "activity_simulator/mover/Own_Car.h"

#include <algorithm>
#include <utility>

#include "activity_simulator/persons/Person.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Point_Index.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

// For the holder of the household's lock.
Vehicle* first_free_car(const Household& household) {
  const auto car = std::ranges::find_if(household._vehicles, [](const Vehicle* car) {
    return !car->driver() && (car->status == Vehicle_Status::unused || car->status == Vehicle_Status::unloaded);
  });
  return car == household._vehicles.end() ? nullptr : *car;
}

}  // namespace

void Own_Car::take(Person& person) {
  const ScopedLock lock(person._household._lock);
  Vehicle* const car = first_free_car(person._household);
  if (car && car->_Assign_To_Person(person._mover)) vehicle_ = car;
}

bool Own_Car::is_one_free(const Household& household) {
  const ScopedLock lock(household._lock);
  return first_free_car(household) != nullptr;
}

void Own_Car::hand_back(Person& person) {
  if (!vehicle_) return;
  unplug();
  EV_Powertrain* const powertrain = vehicle_->powertrain.get();
  if (powertrain) powertrain->target_station = nullptr;
  if (powertrain && powertrain->has_home_charger && !the_scenario().EV_consumption_only)
    person._household._create_charging_record(*powertrain);
  std::exchange(vehicle_, nullptr)->release_driver();
}

void Own_Car::leave_in(Parking& facility, const Activity_Location& place) {
  leave_on(facility._links.front(), facility._walk_link);
  _current_parking = &facility;
  parked_for_ = &place;
}

void Own_Car::leave_on(Link* road, Link* walkway) {
  _current_parking = nullptr;
  _parking_link = road;
  _parking_walk_link = walkway;
  parked_for_ = nullptr;
}

bool Own_Car::stands_at(const Activity_Location& place) const {
  return !_parking_link || (!_current_parking && std::ranges::count(place._origin_links(), _parking_link) > 0);
}

bool Own_Car::is_near(const Activity_Location& place) const {
  if (!vehicle_ || stands_at(place) || parked_for_ == &place) return vehicle_;
  const Intersection& corner = *_parking_link->downstream_intersection;
  return distance(place.position(), {corner.x, corner.y}) < the_routing_parameters().walkThreshold;
}

bool Own_Car::is_to_charge() const { return vehicle_ && vehicle_->powertrain && vehicle_->powertrain->target_station; }

void Own_Car::unpark() {
  if (_current_parking) vehicle_->unpark_from(*_current_parking);
  leave_on(nullptr);
  _escooter_parking_access = false;
}

void Own_Car::drive(Movement_Plan& plan) {
  unpark();
  vehicle_->follow(plan);
  plan._next_link()->traffic->_accept_vehicle_from_origin(*vehicle_);
}

void Own_Car::skip_drive(Movement_Plan& plan) {
  unplug();
  unpark();
  plan.initial_energy_level = plan.final_energy_level = vehicle_->energy_level();
}

void Own_Car::unplug() {
  EV_Powertrain* const powertrain = vehicle_->powertrain.get();
  if (powertrain && powertrain->target_station) powertrain->target_station->_remove_from_charging_queue(*powertrain);
}

}  // namespace velmora
