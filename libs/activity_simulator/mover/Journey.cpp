// The steps of a trip, and its ends.
#include "activity_simulator/mover/Journey.h"

#include <algorithm>
#include <cmath>

#include "activity_simulator/mover/Clock.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Fatal_Error.h"
#include "routing/Routable_Network.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"

namespace Person_Components::Implementations {
namespace {

namespace sub_iteration = velmora::sub_iteration;
using Mode = Vehicle_Type_Keys;

// These three give a trip that isn't simulated its length, and perhaps another mode, and return its seconds.

float stay_in_place(Movement_Plan& plan) {
  plan.mode(Mode::NO_MOVE);
  plan.length = 0;
  return 0;
}

float move_along_one_link(Movement_Plan& plan) {
  const Routing_Components::Routing_Parameters& parameters = Routable_Network::parameters();
  const Link& link = *plan.origin_link;
  plan.length = link.length;
  if (link.length < parameters.walkThreshold / 2) {
    plan.mode(Mode::WALK);
    return link.length / parameters.walkSpeed;
  }
  if (plan.mode() == Mode::SOV || plan.mode() == Mode::HOV || plan.mode() == Mode::TAXI) return link.link_fftt;
  plan.mode(Mode::BIKE);
  return link.length / parameters.bikeSpeed;
}

float move_as_skimmed(Movement_Plan& plan, const Activity_Location* from, const Activity_Location* to, float arrival,
                      Way way) {
  const float meters =
      velmora::miles_to_meters(the_network()._skimming_faculty->_Get_LOS(from, to, arrival)._auto_distance);
  plan.length = std::isfinite(meters) ? meters : 0;
  return plan.valid_trajectory ? plan.routed_travel_time : time_arriving_at(from, to, plan.mode(), arrival, way);
}

}  // namespace

Journey::Journey(Person& person, Activity_Plan& activity)
    : person_(person), activity_(activity), origin_(person._current_location) {}

Journey::~Journey() = default;

void Journey::take_step(Step step) {
  static constexpr std::pair<Step, void (Journey::*)()> steps[] = {
      {sub_iteration::pretrip_information, &Journey::_Do_Pretrip_Information_Acquisition},
      {sub_iteration::pretrip_routing, &Journey::_Do_Pretrip_Routing},
      {sub_iteration::location_route, &Journey::route},
      {sub_iteration::departure, &Journey::depart},
      {sub_iteration::artificial_arrival, &Journey::arrive},
      {sub_iteration::unparking, &Journey::drive_off},
      {sub_iteration::arrival_by_car, &Journey::arrive},
      {sub_iteration::end_of_hailed_ride, &Journey::_person_arrived_after_tnc},
      {sub_iteration::escooter_ride, &Journey::ride_escooter},
      {sub_iteration::escooter_drop_off, &Journey::drop_off_escooter},
      {sub_iteration::end_of_trips, &Journey::end_with_the_run},
  };
  for (const auto& [known, action] : steps)
    if (known == step) return (this->*action)();
  if (step == sub_iteration::in_turn(person_._id)) return take_turn();
  if (!multimodal_)
    THROW_FATAL_ERROR("should not reach this point in conditional, improper response.revision set at some point.");
  multimodal_->move_persons_in_multimodal_network_conditional(step);
}

void Journey::go_on_at(float time, Step step) { person_._mover._Schedule_Load_Event(time, step); }

void Journey::_Schedule_Artificial_Arrival_Event() {
  Movement_Plan& plan = *plan_;
  const Activity_Location* const destination = activity_.destination();
  const Way way = destination == person_.home() ? Way::back : Way::out;
  const bool on_one_link = plan.origin_link && plan.origin_link == plan.destination_link;
  const float seconds = origin_ == destination ? stay_in_place(plan)
                        : on_one_link          ? move_along_one_link(plan)
                                      : move_as_skimmed(plan, origin_, destination, activity_.start_time(), way);
  artificial_ = Artificial_Trip::not_simulated;
  go_on_at(now() + std::max(seconds, 1.0f), sub_iteration::artificial_arrival);
}

void Journey::arrive() {
  const Vehicle* const car = person_._mover._car.vehicle();
  const EV_Powertrain* const powertrain = car ? car->powertrain.get() : nullptr;
  const bool wants_a_plug =
      powertrain && (activity_._activity_type == ACTIVITY_TYPES::EV_CHARGING || powertrain->need_before_next_trip());
  wants_a_plug ? go_on_at(now(), sub_iteration::in_turn(person_._id)) : end();
}

void Journey::end_with_the_run() {
  if (artificial_ == Artificial_Trip::no) artificial_ = Artificial_Trip::stuck_on_link;
  if (multimodal_) multimodal_->stop();
  if (escooter_) drop_off_escooter();
  end();
}

// The clock of a world that has stopped shows the event that would have come next.
void Journey::end() {
  const float time = std::min(now(), velmora::End_Time_t().value());
  plan_->arrival_time = std::max(time - plan_->arrival_time_adjustment, plan_->departed_time);
  Own_Car& car = person_._mover._car;
  if (plan_->mode() == Mode::SOV && !car._current_parking) car.leave_on(plan_->destination_link);
  has_ended_ = true;
}

}  // namespace Person_Components::Implementations
