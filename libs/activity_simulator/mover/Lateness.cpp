#include "activity_simulator/mover/Lateness.h"

#include <algorithm>

#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Clock.h"

namespace velmora {
namespace {

using Activity_Components::Types::end_of_planning_day;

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
  start_at(next, std::max(next.start_time(), next._trip.departure + next._expected_travel_time));
}

void fit_the_rest_behind(const Activity_Plan& activity, float end) {
  for (bool has_dropped = false; Activity_Plan* const next = next_after(activity); has_dropped = true) {
    const Timing planned = next->timing();
    if (has_dropped) next->_Update_Movement_Plan(activity.destination(), next->destination(), end);
    // A child is waiting, so this is put off but never dropped.
    if (next->_activity_type == ACTIVITY_TYPES::PICKUP_DROPOFF) {
      next->timing(planned);
      return put_off(*next, end);
    }
    if (end <= planned.end() - next->least_duration() - next->_expected_travel_time)
      return move_behind(activity, end, *next, planned.end(), has_dropped);
    next->refuse(PLANNING_STATUS::TOO_LATE, next->_trip.origin);
  }
}

// A battery takes as long to charge if its driver comes late. But nobody stays out for the night for that.
float planned_end(const Activity_Plan& activity, float start) {
  if (activity._activity_type != ACTIVITY_TYPES::EV_CHARGING) return activity.end_time();
  const float end = std::max(activity.end_time(), start + activity.duration());
  const float way_home = time_leaving_at(activity.destination(), activity._person.home(), Vehicle_Type_Keys::SOV, end);
  return std::min(end, end_of_planning_day - way_home - shortest_activity);
}

// A stay at home can wait for a battery.
float latest_end_before(const Activity_Plan& next, const Activity_Plan& activity) {
  const bool can_wait =
      activity._activity_type == ACTIVITY_TYPES::EV_CHARGING && next._activity_type == ACTIVITY_TYPES::HOME;
  return can_wait ? next.end_time() - next.least_duration() - next._expected_travel_time : departure_to(next);
}

float end_if_started_at(const Activity_Plan& activity, float start) {
  const Activity_Plan* const next = next_after(activity);
  const float planned = planned_end(activity, start);
  const float latest = next ? std::min(planned, latest_end_before(*next, activity)) : planned;
  const float end = std::max(latest, start + activity.least_duration());
  if (next && departure_to(*next) < end) fit_the_rest_behind(activity, end);
  return end;
}

}  // namespace

// The rest is fitted in while the activity still stands before it in the schedule.
void start_at(Activity_Plan& activity, float start) {
  const float end = end_if_started_at(activity, start);
  activity._Start_Time(start);
  activity._End_Time(end, /*keep_duration=*/false);
}

void leave_from(Activity_Location* origin, float departure, Activity_Plan& activity) {
  const Timing planned = activity.timing();
  activity._Update_Movement_Plan(origin, activity.destination(), departure);
  const float start = activity.start_time();
  activity.timing(planned);
  if (start > planned.start) start_at(activity, start);
}

}  // namespace velmora
