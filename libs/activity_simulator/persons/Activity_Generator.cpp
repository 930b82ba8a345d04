/*
 * Builds a person's activity plans and puts them in the schedule. Each maker fills in a plan,
 * marks stages as done or schedules them where it has to, and only then hands the plan to `enter`,
 * which gives it to the scheduler and returns a reference. New plans take their ids from the
 * scheduler's activity count, while a copy builds on the id of its original. Pick-ups and
 * drop-offs are also counted as they are made, and the household reads that count when it looks
 * for an escort.
 */
#include "activity_simulator/persons/Activity_Generator.h"

#include <utility>

#include "activity_simulator/activities/Fixed_Activity_Plans.h"
#include "activity_simulator/activities/QUELTA_Activity_Plan.h"
#include "activity_simulator/mover/Own_Car.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Sub_Iterations.h"

namespace Person_Components::Implementations {
namespace {

// A plan's id shows in the records how it came about.
constexpr std::int32_t chosen_id_offset = 1;
constexpr std::int32_t inserted_id_offset = 100;
// With an activity count of 5, a chosen plan gets id 6 and an inserted one 105; a copy of plan 6
// gets 1006.
constexpr std::int32_t copy_id_offset = 1000;

template <class Plan>
Owned<Plan> new_plan(Person& person, std::int32_t id_offset) {
  auto plan = Make_Owned<Plan>(person);
  // The count is read before the plan is entered, so it doesn't include the plan itself.
  plan->_activity_plan_id = person._scheduler._activity_count() + id_offset;
  return plan;
}

Activity_Plan& enter(Owned<Activity_Plan> plan) {
  // The reference is taken first, because `plan` gives up its ownership in the move below.
  Activity_Plan& entered = *plan;
  entered._person._scheduler.append(std::move(plan));
  return entered;
}

// What is done at home is done at the person's home, whatever place it names. Work and school without a place are where
// the person always works and learns. Null for what has yet to be chosen.
Activity_Location* place_of(const Intended_Activity& intended, const Person& person) {
  if (is_at_home(intended.type)) return person.home();
  if (intended.location) return intended.location;
  if (is_work(intended.type)) return person._properties.work_location();
  return intended.type == ACTIVITY_TYPES::SCHOOL ? person._properties.school_location() : nullptr;
}

}  // namespace

Activity_Plan& Activity_Generator::_Create_Activity(const Intended_Activity& intended) {
  if (intended.type == ACTIVITY_TYPES::PICKUP_DROPOFF) ++pickup_count_;
  auto plan = new_plan<QUELTA_Activity_Plan>(person_, chosen_id_offset);
  plan->_activity_type = intended.type;
  plan->_Set_Meta_Attributes();
  plan->_Set_Attribute_Planning_Times(Time_To_Timestep(Seconds(intended.planning_time)));

  plan->location(place_of(intended, person_));
  // Without a place the stage stays open, and the location is still to be chosen.
  if (plan->location()) plan->_planning_times.mark_done(Stage::location);
  if (intended.mode) {
    // A child given a mode that takes its own car gets HOV instead. The mode counts as decided
    // either way, so it isn't chosen again.
    const bool has_no_driver = person_._static_properties.is_child() && takes_own_car(*intended.mode);
    plan->mode(has_no_driver ? Vehicle_Type_Keys::HOV : *intended.mode);
    plan->_planning_times.mark_done(Stage::mode);
  }
  // The flags tell a start or duration that was asked for from one the plan merely holds; a
  // missing value is left as the plan has it.
  plan->_start_is_given = intended.start.has_value();
  plan->_duration_is_given = intended.duration.has_value();
  if (intended.start) plan->timing({.start = *intended.start});
  if (intended.duration) plan->_Duration(*intended.duration);
  return enter(std::move(plan));
}

Activity_Plan& Activity_Generator::_Create_Activity(ACTIVITY_TYPES type, float planning_time,
                                                    Activity_Location* location, float start, float duration) {
  if (type == ACTIVITY_TYPES::PICKUP_DROPOFF) ++pickup_count_;
  auto plan = new_plan<QUELTA_Activity_Plan>(person_, chosen_id_offset);
  plan->fix(type, location, start, duration);
  plan->_Set_Meta_Attributes();

  // Mode and route fall in the same iteration, each in its own sub-iteration. No stage is
  // scheduled here for the place and times, which `fix` has set.
  const std::uint32_t iteration = earliest_iteration_at(planning_time);
  plan->_planning_times.schedule(Stage::mode, Revision::raw(iteration, sub_iteration::escort_mode));
  plan->_planning_times.schedule(Stage::route, Revision::raw(iteration, sub_iteration::escort_route));
  return enter(std::move(plan));
}

Activity_Plan& Activity_Generator::_Create_Activity(const Activity_Plan& original) {
  auto plan = Make_Owned<Basic_Activity_Plan>(person_);
  plan->_Copy(original);
  // Added to the id taken over from the original, so _Copy has to come first. A copy of a copy
  // goes up again, from 1006 to 2006.
  plan->_activity_plan_id += copy_id_offset;
  // The plan is entered directly below, so that stage has nothing left to do; the route is
  // scheduled afresh to give the copy its own trip.
  plan->_planning_times.mark_done(Stage::add_to_schedule);
  plan->_planning_times.schedule(Stage::route, Revision::raw(iteration_after(1), sub_iteration::copied_activity_route));
  return enter(std::move(plan));
}

Activity_Plan& Activity_Generator::_Create_Home_Activity(float departure, float start, float duration,
                                                         Vehicle_Type_Keys mode, float routing_delay) {
  auto plan = new_plan<QUELTA_At_Home_Activity_Plan>(person_, inserted_id_offset);
  plan->_Initialize(ACTIVITY_TYPES::HOME, departure, start, duration, mode, routing_delay);
  return enter(std::move(plan));
}

Activity_Plan& Activity_Generator::create_charging_activity(float departure, float start, float duration,
                                                            Activity_Location* location) {
  auto plan = new_plan<QUELTA_Charge_Vehicle_Activity_Plan>(person_, inserted_id_offset);
  plan->_Initialize_Charge(departure, start, duration, location);
  return enter(std::move(plan));
}

}  // namespace Person_Components::Implementations
