#include "activity_simulator/mover/Person_Mover.h"

#include <cmath>
#include <utility>

#include "activity_simulator/mover/Arrival.h"
#include "activity_simulator/mover/Journey.h"
#include "activity_simulator/mover/Under_Way.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"

namespace Person_Components::Implementations {
namespace {

// When a trip's first steps are taken: a second before it leaves, or with all that leave in the same minute.
float time_to_prepare(float departure) {
  constexpr float minute = 60;
  return the_scenario().aggregate_routing ? std::floor(departure / minute) * minute : departure - 1;
}

std::uint32_t last_running_iteration() { return World::Instance().num_iterations() - 1; }

}  // namespace

Person_Mover::Person_Mover_Implementation(Person& person) : _person(person) {}

Person_Mover::~Person_Mover_Implementation() = default;

void Person_Mover::schedule_changed() {
  if (journey_) return;
  const Activity_Plan* const next = _person._scheduler.earliest_trip();
  if (!next) return load(__revision_omega);

  const std::uint32_t first_step = earliest_iteration_at(time_to_prepare(next->_trip.departure));
  const bool leaves_in_time =
      first_step < last_running_iteration() && earliest_iteration_at(next->_trip.departure) <= last_running_iteration();
  load(leaves_in_time ? Revision::raw(first_step, sub_iteration::pretrip_information) : __revision_omega);
}

bool Person_Mover::is_bound_for(const Activity_Plan& activity) const {
  return journey_ && &journey_->activity() == &activity && journey_->is_planned();
}

// If the run has failed in the middle of an arrival, that trip may have its record: then its activity has left the
// schedule.
void Person_Mover::end_all_trips() {
  for (Person* person : Under_Way::everybody()) {
    Journey& journey = *person->_mover.journey_;
    if (journey.has_set_out() && journey.activity().is_valid()) {
      if (!journey.has_ended()) journey.take_step(sub_iteration::end_of_trips);
      stop_on_the_way(*person, journey);
    }
    person->_mover.journey_.reset();
  }
}

void Person_Mover::_Schedule_Load_Event(float time, sub_iteration::Step step) {
  const std::uint32_t iteration = earliest_iteration_at(time);
  load(iteration <= last_running_iteration() ? Revision::raw(iteration, step)
                                             : Revision::raw(last_running_iteration(), sub_iteration::end_of_trips));
}

void Person_Mover::load(Revision revision) {
  if (std::exchange(due_, revision) != revision && revision != __revision_omega)
    _person.Load_Event(Movement_Event_Controller, revision);
}

// Whichever member of a household is called first takes the due steps of all, in the household's order. So who gets a
// car, and what one who chooses sees of the others, doesn't depend on the workers.
void Person_Mover::Movement_Event_Controller(Person* person, Event_Response& response) {
  Activity_Plan::run_due_stages(person->_household);
  for (const auto& member : person->_household._persons) member->_mover.take_due_steps();

  const Person::Turn turn(*person);
  response.next_revision = person->_mover.due_;
}

// `due_` decides, not the event that has come: the step may have been put off or called off since that was loaded.
void Person_Mover::take_due_steps() {
  const Person::Turn turn(_person);
  while (due_ == World::Instance().revision()) take_step(std::exchange(due_, __revision_omega).sub_iteration);
}

void Person_Mover::take_step(sub_iteration::Step step) {
  if (!journey_) journey_ = std::make_unique<Journey>(_person, *_person._scheduler.earliest_trip());
  journey_->take_step(step);
  if (!journey_->has_ended()) return;
  step == sub_iteration::end_of_trips ? stop_on_the_way(_person, *journey_)
                                      : _Arrive_At_Destination(_person, *journey_);
  journey_.reset();
  schedule_changed();
}

}  // namespace Person_Components::Implementations
