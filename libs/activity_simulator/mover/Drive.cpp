// A trip in the person's own car, from one parking facility to the next.
#include <algorithm>
#include <utility>

#include "activity_simulator/choice/Parking_Chooser.h"
#include "activity_simulator/mover/Clock.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Parking_Legs.h"
#include "activity_simulator/persons/Person.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/Movement_Plan.h"

namespace Person_Components::Implementations {
namespace {

namespace sub_iteration = velmora::sub_iteration;

constexpr float time_to_leave_the_car = 2;
constexpr float time_to_a_car_next_door = 1;

Activity_Location* first_location_on(const Link& link) {
  return link.activity_locations.empty() ? nullptr : link.activity_locations.front();
}

bool needs_parking(const Activity_Plan& activity) {
  const Activity_Location* const place = activity.destination();
  return place != activity._person.home() && !place->_zone->is_external() &&
         activity._activity_type != ACTIVITY_TYPES::PICKUP_DROPOFF &&
         activity._activity_type != ACTIVITY_TYPES::EV_CHARGING;
}

// The links on which a person leaves or reaches a location and a car: walkways, or roads where one has none.
std::pair<Link*, Link*> links_on_foot(const Activity_Location& location, Link* road, Link* walkway) {
  if (walkway && !location._origin_walk_links().empty()) return {location._origin_walk_links().front(), walkway};
  return {location._origin_links().front(), road};
}

}  // namespace

void Journey::prepare_drive() {
  if (const Own_Car& car = person_._mover._car; !car.stands_at(*origin_)) {
    plan_->origin_link = car._parking_link;
    plan_->origin_location = first_location_on(*plan_->origin_link);
  }
  if (the_scenario().simulate_parking && needs_parking(activity_))
    go_on_at(now(), sub_iteration::in_turn(person_._id));
  else
    wait_for_route();
}

void Journey::take_turn() {
  if (has_set_out_) {
    const bool looks_for_escooter =
        plan_->mode() == Vehicle_Type_Keys::MICROM_NODOCK && artificial_ == Artificial_Trip::no;
    return looks_for_escooter ? claim_escooter() : end();
  }
  _plan_for_parking_at_destination();
  wait_for_route();
}

void Journey::_plan_for_parking_at_destination() {
  Movement_Plan& plan = *plan_;
  _destination_parking = Parking_Chooser(person_)._Choose_Parking(activity_, plan.departed_time);
  if (!_destination_parking) return;
  Link* const road = _destination_parking->_links.front();
  if (std::ranges::count(road->activity_locations, plan.destination_location) == 0)
    plan.destination_location = first_location_on(*road);
  plan.destination_link = road;
}

void Journey::_walk_to_parking_lot() {
  const Own_Car& car = person_._mover._car;
  const Walking_Leg leg = {.side = Walking_Leg::access, .by_escooter = car._escooter_parking_access};
  Activity_Location* const at_the_car = first_location_on(*car._parking_link);
  float seconds = time_to_a_car_next_door;
  if (at_the_car && at_the_car != origin_)
    seconds = _Get_Walking_Trajectory_and_TTime(*plan_, *origin_, *at_the_car, leg);
  else if (const auto [from, to] = links_on_foot(*origin_, car._parking_link, car._parking_walk_link);
           from->dbid != to->dbid)
    seconds = _Get_Walking_Trajectory_and_TTime(*plan_, *from, *to, leg);
  go_on_at(now() + seconds, sub_iteration::unparking);
}

void Journey::drive_off() {
  person_._mover._car.unplug();
  drive();
}

void Journey::drive() {
  Own_Car& car = person_._mover._car;
  car.unpark();
  car.vehicle()->follow(*plan_);
  plan_->_next_link()->traffic->_accept_vehicle_from_origin(*car.vehicle());
}

Parking* Journey::walk_from_parking_lot() {
  Parking* const facility = std::exchange(_destination_parking, nullptr);
  if (!facility) return nullptr;
  Movement_Plan& plan = *plan_;
  Activity_Location& place = *activity_.destination();
  person_._mover._car.leave_in(*facility, place);
  would_borrow_escooter_ = _use_escooter_for_parking_access(person_, activity_._activity_type);

  // The e-scooter serves only on the way back: it is borrowed once the car is parked.
  const Walking_Leg leg = {.side = Walking_Leg::egress};
  const auto [to, from] = links_on_foot(place, facility->_links.front(), facility->_walk_link);
  const float seconds = plan.destination_location
                            ? _Get_Walking_Trajectory_and_TTime(plan, *plan.destination_location, place, leg)
                            : _Get_Walking_Trajectory_and_TTime(plan, *from, *to, leg);
  end_drive(seconds + time_to_leave_the_car);
  return facility;
}

void Journey::end_drive(float seconds) {
  artificial_ = plan_->vehicle->artificial_trip;
  go_on_at(now() + seconds, sub_iteration::arrival_by_car);
}

}  // namespace Person_Components::Implementations
