#include "activity_simulator/mover/Lateness.h"

#include <algorithm>

#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"

namespace velmora {
namespace {

Activity_Plan* next_after(const Activity_Plan& activity) {
  return activity._person._scheduler._next_activity_plan(&activity);
}

float departure_to(const Activity_Plan& plan) { return plan.has_trip() ? plan._trip.departure : plan.start_time(); }

void move_behind(const Activity_Plan& activity, float end, Activity_Plan& next, float next_end, bool is_replanned) {
  if (departure_to(next) < end) {
    if (!is_replanned) {
      next._trip.departure = end;
      next._Start_Time(end + next._expected_travel_time);
    }
    next._End_Time(next_end, /*keep_duration=*/false);
  } else if (next._activity_type == activity._activity_type && next.location() == activity.location()) {
    next._trip.departure = end;
    next._Start_Time(end);
  }
}

void put_off(Activity_Plan& next, float end) {
  next._trip.departure = std::max(departure_to(next), end);
  next._Start_Time(std::max(next.start_time(), next._trip.departure + next._expected_travel_time));
}

void fit_the_rest_behind(const Activity_Plan& activity, float end) {
  for (bool has_dropped = false; Activity_Plan* const next = next_after(activity); has_dropped = true) {
    const float next_end = next->end_time();
    if (has_dropped) next->_Update_Movement_Plan(activity.destination(), next->destination(), end);
    // A child is waiting, so this is put off but never dropped. Later activities are moved when the person gets there.
    if (next->_activity_type == ACTIVITY_TYPES::PICKUP_DROPOFF) return put_off(*next, end);
    if (end <= next_end - next->least_duration() - next->_expected_travel_time)
      return move_behind(activity, end, *next, next_end, has_dropped);
    activity._person._scheduler._Remove_Activity_Plan(next);
  }
}

}  // namespace

float end_when_late(const Activity_Plan& activity) {
  const Activity_Plan* const next = next_after(activity);
  const float shortest = now() + activity.least_duration();
  const float latest = next ? std::min(activity.end_time(), departure_to(*next)) : activity.end_time();
  if (latest >= shortest) return latest;
  if (next && departure_to(*next) < shortest) fit_the_rest_behind(activity, shortest);
  return shortest;
}

}  // namespace velmora
