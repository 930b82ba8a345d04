#include "activity_simulator/persons/Person.h"

#include <unistd.h>

#include <algorithm>

#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Logging.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"

namespace Person_Components::Implementations {
namespace {

using Activity_Components::Types::distinct_activity_planning_subiterations;
using Activity_Components::Types::end_of_planning_day;
using enum Vehicle_Type_Keys;

bool is_home(const Activity_Plan* plan) { return plan && plan->_activity_type == ACTIVITY_TYPES::HOME; }

// What the person does last before `time`, or is still doing then. An errand that starts later doesn't end the work
// around it, into which it has yet to be fitted.
const Activity_Plan* last_activity(const Person_Scheduler& schedule, float time) {
  const Activity_Plan* last = schedule._previous_activity_plan_by_time(time, false);
  const auto consider = [&](const Activity_Plan& plan) {
    if (plan._Start_Is_Planned() && plan.start_time() <= time && !is_home(&plan) && plan.end_time() > last->end_time())
      last = &plan;
  };
  if (!last) return nullptr;
  if (const Activity_Plan* const current = schedule._Current_Activity()) consider(*current);
  for (const Activity_Plan& plan : schedule) consider(plan);
  return last;
}

// Whether the person's car stands at a station between these two activities.
bool has_car_at_station(const Activity_Plan* previous, const Activity_Plan* next) {
  return (previous && (previous->mode() == PARK_AND_RIDE || previous->mode() == PARK_AND_RAIL)) ||
         (next && (next->mode() == RIDE_AND_UNPARK || next->mode() == RAIL_AND_UNPARK));
}

// The seconds from `location` to the next activity, or else home.
float time_onward(const Activity_Location* location, const Activity_Plan* previous, const Activity_Plan* next) {
  if (next) {
    if (next->_Location_Is_Planned() && !next->location()) Log::info(" next_loc loc planned but nullptr? ");
    return time_arriving_at(location, next->destination(), next->mode(), next->start_time());
  }
  if (!previous) return 0;
  return time_leaving_at(location, previous->_person.home(), previous->mode(), previous->end_time(), Heading::back);
}

}  // namespace

Person::Turn::Turn(Person& person) : taken_(&person) {
  const auto thread = static_cast<std::int16_t>(__thread_id);
  for (std::int16_t holder = nobody; !person.thread_in_turn_.compare_exchange_strong(holder, thread); holder = nobody) {
    if (holder == thread) {
      taken_ = nullptr;
      return;
    }
    usleep(0);
  }
}

Person::Turn::~Turn() {
  if (taken_) taken_->thread_in_turn_.store(nobody, std::memory_order_release);
}

Person::Person_Implementation(Household& household, std::int64_t id)
    : _household(household),
      _id(id),
      _random_engine(the_scenario().seed, id, id >> 32),
      _current_location(household._home),
      _planning_index(household._persons.size() % distinct_activity_planning_subiterations) {}

bool Person::_Is_Free(float start, float end, const Activity_Location* location) const {
  if (_mover.is_moving() || is_drive_to_transit(_mover.leave_home_mode())) return false;
  const Activity_Plan* const previous = last_activity(_scheduler, start);
  const Activity_Plan* const next = _scheduler._next_activity_plan_by_time(start, false);
  if (has_car_at_station(previous, next)) return false;

  const float there = previous ? time_arriving_at(previous->destination(), location, previous->mode(), start) : 0;
  const float onward = time_onward(location, previous, next);
  if (std::max(there, onward) > end_of_plans()) return false;

  // Both trips count twice. A stay at home on one side gives way if there is time on the other.
  const float free_from = previous ? previous->end_time() : 0;
  const float must_leave = (next ? next->start_time() : end_of_planning_day) - onward;
  const bool has_time_after = must_leave > end + onward;
  if (start > free_from + 2 * there) return has_time_after || (end > must_leave && is_home(next));
  return free_from + there > start && has_time_after && is_home(previous);
}

}  // namespace Person_Components::Implementations
