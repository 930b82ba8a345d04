// The steps of a trip, and its ends.
#include "activity_simulator/mover/Journey.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/World.h"
#include "routing/Routing_Parameters.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"

namespace velmora {
namespace {

using Mode = Vehicle_Type_Keys;

// These give a trip that isn't simulated its length, and perhaps another mode, and return its seconds.

float stay_in_place(Movement_Plan& plan) {
  plan.mode(Mode::NO_MOVE);
  plan.length = 0;
  return 0;
}

float move_along_one_link(Movement_Plan& plan) {
  const Routing_Parameters& parameters = the_routing_parameters();
  const Link& link = *plan.origin_link;
  plan.length = link.length;
  if (link.length >= parameters.walkThreshold / 2) {
    if (plan.mode() == Mode::BIKE) return link.length / parameters.bikeSpeed;
    for (const Mode driven : {Mode::SOV, Mode::HOV, Mode::TAXI, Mode::SCHOOLBUS})
      if (plan.mode() == driven) return link.link_fftt;
  }
  plan.mode(Mode::WALK);
  return link.length / parameters.walkSpeed;
}

float move_as_skimmed(const Journey& journey) {
  Movement_Plan& plan = journey.plan();
  if (plan.valid_trajectory) return plan.routed_time_to_arrival();
  const Activity_Location* const from = &journey.origin();
  const Activity_Location* const to = journey.activity().destination();
  const float arrival = journey.activity().start_time();
  const float meters = miles_to_meters(the_network()._skimming_faculty->_Get_LOS(from, to, arrival)._auto_distance);
  plan.length = std::isfinite(meters) ? meters : 0;
  return time_arriving_at(from, to, plan.mode(), arrival, to == journey.person().home() ? Heading::back : Heading::out);
}

float move_unsimulated(const Journey& journey) {
  Movement_Plan& plan = journey.plan();
  if (&journey.origin() == journey.activity().destination()) return stay_in_place(plan);
  if (plan.origin_link && plan.origin_link == plan.destination_link) return move_along_one_link(plan);
  return move_as_skimmed(journey);
}

// Of a trip that isn't simulated: the part for which there has been time.
float length_by_now(const Movement_Plan& plan) {
  const float whole = plan.arrival_time - plan.departed_time;
  return plan.length * std::clamp((now() - plan.departed_time) / whole, 0.0f, 1.0f);
}

// A routed walk from a car has all its links in the plan from the start.
void drop_links_ahead(Movement_Plan& plan) {
  const auto& links = plan.trajectory_container;
  const auto ahead = std::ranges::find_if(links, [](const auto& unit) { return unit.enter_time > now(); });
  plan._clear_trajectory(static_cast<int>(ahead - links.begin()), static_cast<int>(links.size()));
  plan.current_trajectory_index = std::ssize(links) - 1;
}

}  // namespace

Journey::Journey(Person& person, Activity_Plan& activity)
    : person_(person), activity_(activity), origin_(person._current_location) {}

Journey::~Journey() = default;

void Journey::take_step(Step step) {
  switch (step) {
    case sub_iteration::pretrip_information:
      return _Do_Pretrip_Information_Acquisition();
    case sub_iteration::pretrip_routing:
      return _Do_Pretrip_Routing();
    case sub_iteration::location_route:
      return route();
    case sub_iteration::departure:
      return depart();
    case sub_iteration::end_of_hailed_ride:
      return hailed_ride_._person_arrived_after_tnc();
    case sub_iteration::artificial_arrival:
    case sub_iteration::arrival_by_car:
      return arrive();
    case sub_iteration::end_of_trips:
      return end_with_the_run();
    default:
      return stage_ == Stage::arriving ? end() : travel(step);
  }
}

void Journey::travel(Step step) {
  if (auto* const drive = std::get_if<Drive>(&way_)) return drive->take_step(step);
  if (auto* const ride = std::get_if<Escooter_Ride>(&way_)) return ride->take_step(step);
  if (multimodal()) return multimodal()->move_persons_in_multimodal_network_conditional(step);
  THROW_FATAL_ERROR("should not reach this point in conditional, improper response.revision set at some point.");
}

void Journey::go_on_at(float time, Step step) { person_._mover._Schedule_Load_Event(time, step); }

void Journey::go_on_in_turn() { go_on_at(now(), sub_iteration::in_turn(person_._id)); }

void Journey::_Schedule_Artificial_Arrival_Event() {
  plan_->arrival_time = now() + std::max(move_unsimulated(*this), 1.0f);
  artificial_ = Artificial_Trip::not_simulated;
  go_on_at(plan_->arrival_time, sub_iteration::artificial_arrival);
}

void Journey::arrive() {
  const Vehicle* const car = person_._mover._car.vehicle();
  const EV_Powertrain* const powertrain = car ? car->powertrain.get() : nullptr;
  const bool wants_a_plug =
      powertrain && (activity_._activity_type == ACTIVITY_TYPES::EV_CHARGING || powertrain->need_before_next_trip());
  if (!wants_a_plug) return end();
  stage_ = Stage::arriving;
  go_on_in_turn();
}

void Journey::end_drive(float seconds) {
  artificial_ = plan_->vehicle->artificial_trip;
  const bool run_ends = std::cmp_equal(World::Instance().iteration() + 1, World::Instance().num_iterations());
  go_on_at(now() + seconds,
           is_stuck(artificial_) && run_ends ? sub_iteration::end_of_trips : sub_iteration::arrival_by_car);
}

void Journey::end_with_the_run() {
  if (multimodal())
    multimodal()->stop();
  else if (plan_->is_on_last_unit())
    drop_links_ahead(*plan_);
  if (auto* const ride = std::get_if<Escooter_Ride>(&way_)) ride->leave_escooter();

  if (artificial_ == Artificial_Trip::not_simulated)
    plan_->length = length_by_now(*plan_);
  else if (multimodal() || std::holds_alternative<Drive>(way_))
    plan_->length = plan_->length_entered();
  if (artificial_ == Artificial_Trip::no || artificial_ == Artificial_Trip::not_simulated)
    artificial_ = Artificial_Trip::stuck_on_link;
  end();
}

void Journey::end() {
  plan_->stamp_arrival();
  person_._mover._bicycle.trip_ended(person_, plan_->mode(), *activity_.destination());
  Own_Car& car = person_._mover._car;
  auto* const drive = std::get_if<Drive>(&way_);
  if (drive) drive->give_up_space();
  if (plan_->mode() == Mode::SOV && car.vehicle() && !(drive && drive->has_driven_off())) car.skip_drive(*plan_);
  if (plan_->mode() == Mode::SOV && !car._current_parking) car.leave_on(plan_->destination_link);
  stage_ = Stage::ended;
}

}  // namespace velmora
