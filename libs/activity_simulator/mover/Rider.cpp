// What a person answers to the vehicles of operators.
#include <algorithm>

#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/persons/Person.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {

std::int64_t Journey::passenger_id() const { return person_._id; }

std::shared_ptr<io::Person> Journey::passenger_record() const { return person_._mover.person_record(); }

// The turn is held while the person's and household's data are read, so the values belong to one
// moment of the person's schedule. A thread that already has the turn passes straight through.
Passenger_Profile Journey::profile() const {
  const Person::Turn turn(person_);
  const Person_Static_Properties& who = person_._static_properties;
  const Household& household = person_._household;
  const auto is_adult = [](const auto& member) { return member->_static_properties.is_of_age(); };
  // The person is counted too, as one of the household's members. Children are whoever remains: of
  // four members with two of age, two are adults and two are children.
  const int adults = static_cast<int>(std::ranges::count_if(household._persons, is_adult));
  return {.age = who.age,
          .gender = who.gender,
          .race = who.race,
          .education = who.education,
          .employment = who.employment,
          .journey_to_work_mode = who.journey_to_work_mode,
          .household_income = household._static_properties.income,
          .household_vehicles = household._static_properties.vehicles,
          .household_workers = household._static_properties.workers,
          .household_adults = adults,
          .household_children = static_cast<int>(household._persons.size()) - adults,
          .routed_travel_time = plan_->routed_travel_time,
          .activity_type = static_cast<int>(activity_._activity_type),
          .preferred_operator = person_._preferred_tnc_operator};
}

// Each draw moves the person's own engine on, so one draw more or less changes what later draws
// give.
double Journey::draw() {
  const Person::Turn turn(person_);
  return person_._random_engine.get_rand();
}

void Journey::car_assigned(Vehicle& car) {
  const Person::Turn turn(person_);
  plan_->vehicle = &car;
}

void Journey::boarded(Place_On_Board place) {
  const Person::Turn turn(person_);
  // Any place other than a hailed car is on a transit vehicle, and is passed on because seat and
  // standing room lead to different statuses.
  place == Place_On_Board::hailed_car ? hailed_ride_._person_boarded_tnc() : multimodal()->board_transit_vehicle(place);
}

void Journey::refused() {
  const Person::Turn turn(person_);
  // A refusal names no place, so an ordered hailed ride is what tells the two cases apart.
  hailed_ride_.is_ordered() ? hailed_ride_.be_refused() : multimodal()->be_refused();
}

float Journey::alighted(const Drop_Off& drop_off) {
  const Person::Turn turn(person_);
  return hailed_ride_._person_deboarded_tnc(drop_off);
}

}  // namespace velmora
