// A plan as an agent: which of its stages runs when, and how it ends.
#include <algorithm>

#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/mover/Person_Data_Logger.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace velmora {
namespace {

constexpr float release_delay = 2;

constexpr bool is_planning_step(sub_iteration::Step step) {
  using namespace sub_iteration;
  return step <= activity_route || step == charging_stop_route ||
         (step >= add_to_schedule &&
          step < add_to_schedule + Activity_Components::Types::distinct_activity_planning_subiterations);
}

// Never later than the last iteration that runs, so that no plan outside a schedule survives the day.
Revision release_revision() {
  const World& world = World::Instance();
  const std::uint32_t last = std::max<std::uint32_t>(world.num_iterations(), 1) - 1;
  return Revision::raw(std::min(iteration_after(release_delay), last), sub_iteration::activity_release);
}

}  // namespace

void Activity_Plan::_Schedule_Activity_Events() {
  is_valid_ = true;
  schedule_addition_if_planned();
  const Revision next = _Get_Next_Revision();
  _person._scheduler.expect_stage(next);
  Load_Event(&Activity_Planning_Event_Controller, next);
}

Revision Activity_Plan::_Get_Next_Revision() const {
  const std::optional<Stage> stage = _planning_times.next();
  return stage ? _planning_times.revision(*stage) : __revision_omega;
}

void Activity_Plan::_Free_Activity() {
  is_valid_ = false;
  _planning_times.mark_all_done();
  Hand_To_World();
  Load_Event(&Activity_Planning_Event_Controller, release_revision());
}

void Activity_Plan::refuse(PLANNING_STATUS status, const Activity_Location* origin) {
  Person_Data_Logger::_Add_Planned_Record(*this, status, origin ? origin->_uuid : -1);
  _person._scheduler._Remove_Activity_Plan(this);
}

void Activity_Plan::Activity_Planning_Event_Controller(Activity_Plan* plan, Event_Response& response) {
  if (World::Instance().sub_iteration() == sub_iteration::activity_release) {
    response.next_revision = __revision_free;
    return;
  }
  run_due_stages(plan->_person._household);

  const Person::Turn turn(plan->_person);
  response.next_revision = plan->is_valid() ? plan->_Get_Next_Revision() : release_revision();
}

// Member by member and plan by plan, so that the draws, and what one member sees of another, are the same on any number
// of workers.
void Activity_Plan::run_due_stages(const Household& household) {
  if (!is_planning_step(World::Instance().sub_iteration())) return;
  for (const auto& member : household._persons) run_due_stages(*member);
}

// A stage may add and remove plans, so the search starts anew after each.
void Activity_Plan::run_due_stages(Person& person) {
  const Person::Turn turn(person);
  Person_Scheduler& schedule = person._scheduler;
  if (!schedule.may_have_due_stage()) return;
  const auto first_due = [&] { return std::ranges::find_if(schedule, &Activity_Plan::has_due_stage); };
  for (auto plan = first_due(); plan != schedule.end(); plan = first_due()) {
    (*plan).run_next_stage();
    person._mover.schedule_changed();
  }
  schedule.look_up_next_stage();
}

bool Activity_Plan::has_due_stage() const { return _Get_Next_Revision() == World::Instance().revision(); }

void Activity_Plan::run_next_stage() {
  const Stage stage = *_planning_times.next();
  _planning_times.mark_done(stage);
  if (stage == Stage::add_to_schedule) return _Add_Activity_To_Schedule_Event_Handler();

  if (stage == Stage::route)
    _Route_Planning_Event_Handler();
  else
    choose(stage);
  if (is_valid()) schedule_addition_if_planned();
}

void Activity_Plan::schedule_addition_if_planned() {
  if (_planning_times.next()) return;
  _planning_times.schedule(Stage::add_to_schedule,
                           Revision::raw(iteration_after(1), sub_iteration::add_to_schedule + _person._planning_index));
}

}  // namespace velmora
