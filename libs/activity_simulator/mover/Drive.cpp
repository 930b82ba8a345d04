#include "activity_simulator/mover/Drive.h"

#include <algorithm>
#include <utility>

#include "activity_simulator/choice/Parking_Chooser.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Parking_Legs.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Parking_Search.h"

namespace velmora {
namespace {

constexpr float time_to_leave_the_car = 2;
constexpr float time_to_a_car_next_door = 1;

Activity_Location* first_location_on(const Link& link) {
  return link.activity_locations.empty() ? nullptr : link.activity_locations.front();
}

// The links on which a person leaves or reaches a location and a car: walkways, or roads where one has none.
std::pair<Link*, Link*> links_on_foot(const Activity_Location& location, Link* road, Link* walkway) {
  if (walkway && !location._origin_walk_links().empty()) return {location._origin_walk_links().front(), walkway};
  return {location._origin_links().front(), road};
}

}  // namespace

void Drive::prepare() {
  const Own_Car& car = journey_.person()._mover._car;
  if (!car.stands_at(journey_.origin())) {
    Movement_Plan& plan = journey_.plan();
    plan.origin_link = car._parking_link;
    plan.origin_location = first_location_on(*plan.origin_link);
  }
  if (the_scenario().simulate_parking && needs_space(journey_.plan(), journey_.person()._mover))
    journey_.go_on_in_turn();
  else
    journey_.wait_for_route();
}

void Drive::take_step(sub_iteration::Step step) {
  if (step == sub_iteration::unparking) return drive_off();
  // Otherwise it is this driver's turn to choose a parking place.
  _plan_for_parking_at_destination();
  journey_.wait_for_route();
}

void Drive::_plan_for_parking_at_destination() {
  Movement_Plan& plan = journey_.plan();
  _destination_parking = Parking_Chooser(journey_.person())._Choose_Parking(journey_.activity(), plan.departed_time);
  if (!_destination_parking) return;
  plan.destination_link = _destination_parking->_links.front();
  if (std::ranges::count(plan.destination_link->activity_locations, plan.destination_location) == 0)
    plan.destination_location = first_location_on(*plan.destination_link);
}

void Drive::set_out() {
  journey_.person()._mover._car.stands_at(journey_.origin()) ? drive_off() : _walk_to_parking_lot();
}

void Drive::_walk_to_parking_lot() {
  const Own_Car& car = journey_.person()._mover._car;
  const Walking_Leg leg = {.side = Walking_Leg::access, .by_escooter = car._escooter_parking_access};
  Activity_Location& origin = journey_.origin();
  Activity_Location* const at_the_car = first_location_on(*car._parking_link);
  float seconds = time_to_a_car_next_door;
  if (at_the_car && at_the_car != &origin)
    seconds = _Get_Walking_Trajectory_and_TTime(journey_.plan(), origin, *at_the_car, leg);
  else if (const auto [from, to] = links_on_foot(origin, car._parking_link, car._parking_walk_link);
           from->dbid != to->dbid)
    seconds = _Get_Walking_Trajectory_and_TTime(journey_.plan(), *from, *to, leg);
  journey_.go_on_at(now() + seconds, sub_iteration::unparking);
}

void Drive::drive_off() {
  Own_Car& car = journey_.person()._mover._car;
  has_driven_off_ = true;
  car.unplug();
  car.drive(journey_.plan());
}

Parking* Drive::walk_from_parking_lot() {
  Parking* const facility = std::exchange(_destination_parking, nullptr);
  if (!facility) return nullptr;
  Person& person = journey_.person();
  Movement_Plan& plan = journey_.plan();
  Activity_Location& place = *journey_.activity().destination();
  person._mover._car.leave_in(*facility, place);
  would_borrow_escooter_ =
      _use_escooter_for_parking_access(person, journey_.activity()._activity_type, person._random_engine);

  // The e-scooter serves only on the way back: it is borrowed once the car is parked.
  const Walking_Leg leg = {.side = Walking_Leg::egress};
  const auto [to, from] = links_on_foot(place, facility->_links.front(), facility->_walk_link);
  const float seconds = plan.destination_location
                            ? _Get_Walking_Trajectory_and_TTime(plan, *plan.destination_location, place, leg)
                            : _Get_Walking_Trajectory_and_TTime(plan, *from, *to, leg);
  journey_.end_drive(seconds + time_to_leave_the_car);
  return facility;
}

void Drive::give_up_space() {
  if (Parking* const facility = std::exchange(_destination_parking, nullptr))
    facility->cancel_reservation(journey_.person()._mover._car.vehicle()->vehicle_id);
}

}  // namespace velmora
