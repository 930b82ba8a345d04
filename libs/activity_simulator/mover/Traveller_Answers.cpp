// What a person answers to the vehicle and the plan of a trip.
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Person_Data_Logger.h"
#include "activity_simulator/mover/Person_Mover.h"
#include "activity_simulator/persons/Person.h"

namespace Person_Components::Implementations {
namespace {

Activity_Outline::Kind kind_of(ACTIVITY_TYPES type) {
  if (is_at_home(type)) return Activity_Outline::at_home;
  if (type == ACTIVITY_TYPES::PICKUP_DROPOFF) return Activity_Outline::pick_up_or_drop_off;
  return type == ACTIVITY_TYPES::EV_CHARGING ? Activity_Outline::charging : Activity_Outline::other;
}

}  // namespace

std::shared_ptr<io::Person> Person_Mover::person_record() const { return record_naming(_person); }

Activity_Location* Person_Mover::home_location() const { return _person.home(); }

// Counts from the activity of the present journey: 0 gives that one, 2 the second after it. The
// result is empty if there is no journey or the schedule ends sooner.
std::optional<Activity_Outline> Person_Mover::activity_ahead(int n) const {
  const Person::Turn turn(_person);
  const Activity_Plan* plan = journey_ ? &journey_->activity() : nullptr;
  for (; plan && n > 0; --n) plan = _person._scheduler._next_activity_plan(plan);
  if (!plan) return std::nullopt;
  // The outline holds values read during the turn, so the caller needn't keep it to use them. An
  // activity without a trip has no mode.
  return Activity_Outline{.kind = kind_of(plan->_activity_type),
                          .location = plan->location(),
                          .start = plan->start_time(),
                          .duration = plan->duration(),
                          .mode = plan->has_trip() ? std::optional(plan->mode()) : std::nullopt};
}

// The stop becomes a plan of its own in the person's schedule, which is why the turn is needed.
void Person_Mover::add_charging_stop(const Charging_Stop& stop) {
  const Person::Turn turn(_person);
  _person._planner._activity_generator.create_charging_activity(stop.departure, stop.start, stop.duration,
                                                                stop.location);
}

// Needs a journey, as do the methods below: unlike activity_ahead, they use `journey_` without a
// test. The mode is changed on the activity itself, so activity_ahead(0) reports the new one if it
// has a trip.
void Person_Mover::trip_mode_changed(Vehicle_Type_Keys mode) {
  const Person::Turn turn(_person);
  journey_->activity().mode(mode);
}

// The arrival is left to the person's own event, when the vehicle is done with the plan.
void Person_Mover::_Arrive_At_Activity() {
  const Person::Turn turn(_person);
  journey_->end_drive(0);
}

Parking* Person_Mover::destination_parking() const { return journey_->drive()._destination_parking; }

// Only the address is kept, so the parking must outlast its use by the drive.
void Person_Mover::destination_parking(Parking& reserved) { journey_->drive()._destination_parking = &reserved; }

Parking* Person_Mover::_check_if_parked_at_destination() {
  const Person::Turn turn(_person);
  return journey_->drive().walk_from_parking_lot();
}

bool Person_Mover::borrow_escooter() {
  // One assignment does two things: the car remembers the answer as its access by e-scooter, and
  // the caller gets the same answer.
  return _car._escooter_parking_access = journey_->drive().would_borrow_escooter();
}

void Person_Mover::_person_trajectory_update() {
  const Person::Turn turn(_person);
  journey_->multimodal()->_person_trajectory_update();
}

void Person_Mover::_person_switching_to_transit() {
  const Person::Turn turn(_person);
  journey_->multimodal()->_person_switching_to_transit();
}

// Marks the multimodal movement as arrived, but doesn't end the journey, as _Arrive_At_Activity
// does for a drive.
void Person_Mover::drive_from_transit_ended() {
  const Person::Turn turn(_person);
  journey_->multimodal()->stamp(Types::Movement_Status_Keys::ARRIVED);
}

}  // namespace Person_Components::Implementations
