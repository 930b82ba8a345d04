// Fitting an activity between its neighbours.
#include <algorithm>
#include <cmath>

#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Person_Scheduler.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "activity_simulator/schedule/Visits_Home.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"

namespace Person_Components::Implementations {
namespace {

using Activity_Components::Types::end_of_initial_planning;
using Activity_Components::Types::end_of_planning_day;

// In seconds
constexpr float shortest_part = 300;  // that is left of a stay at home, or on either side of a split
constexpr float longest_unsplit_activity = 7200;

struct Way {
  Vehicle_Type_Keys mode;
  float seconds;
};

// A trip whose mode was planned from elsewhere, or has yet to be. Whom it doesn't take on from here will choose another
// one, and is taken to ride along.
Way way_onward(const Activity_Location* from, const Activity_Location* to, Vehicle_Type_Keys mode, float departure) {
  const float seconds = time_leaving_at(from, to, mode, departure);
  if (seconds < end_of_planning_day) return {mode, seconds};
  return {Vehicle_Type_Keys::HOV, time_leaving_at(from, to, Vehicle_Type_Keys::HOV, departure)};
}

// The activity before or after the one to be fitted, or the visit home that comes in between.
struct Neighbour {
  bool is_stay_at_home() const { return plan && plan->_activity_type == ACTIVITY_TYPES::HOME; }

  Activity_Plan* plan = nullptr;  // null if there is none
  Timing timing = {};             // a copy of the plan's
  Activity_Location* place = nullptr;
  Vehicle_Type_Keys mode = {};
  float time = 0;  // from when the person may leave the place, or by when the person has to reach it
};

// One attempt. It works on copies of the times, and writes them into the plans only if the activity fits.
class Timing_Conflict {
 public:
  explicit Timing_Conflict(Activity_Plan& plan);

  // Whether there is room. It changes nothing in the schedule.
  bool fits();
  // Once it fits.
  Timing timing() const { return timing_; }
  // Makes the room if there is any.
  bool resolve();

 private:
  Vehicle_Type_Keys mode_onward(const Activity_Plan& next) const;
  bool interrupts_stay(const Activity_Plan& next) const;

  // The steps, in their order. False means that there is no room.
  void allow_for_visit_home_before();
  void allow_for_visit_home_after();
  bool find_latest_end();
  bool find_earliest_start();
  bool _Resolve_At_Home_Timing_Conflict();
  bool _Resolve_Next_At_Home_Timing_Conflict();
  bool lies_within_long_activity() const;
  bool has_room_for_second_part() const;
  void shift();
  bool compress();
  bool move_stays_at_home();

  void split_previous();
  void write();

  float slack() const { return latest_end_ - earliest_start_; }

  Activity_Plan& plan_;
  const Person_Scheduler& schedule_ = plan_._person._scheduler;
  Activity_Location* const home_ = plan_._person.home();
  Activity_Location* const place_ = plan_.destination();
  const Vehicle_Type_Keys mode_ = plan_.mode();
  const Vehicle_Type_Keys tour_mode_ =
      mode_of_tour(schedule_._Get_Leave_Home_Mode_For_Current_Activity(&plan_, mode_), mode_);
  Timing timing_ = plan_.timing();

  Neighbour previous_ = {.place = home_, .mode = mode_};
  Neighbour next_ = {.place = home_, .mode = mode_, .time = end_of_planning_day};
  bool visits_home_after_ = false;
  bool splits_previous_ = false;

  float trip_there_ = 0;
  float trip_onward_ = 0;
  float earliest_start_ = 0;
  float latest_end_ = end_of_planning_day;
};

Timing_Conflict::Timing_Conflict(Activity_Plan& plan) : plan_(plan) {
  if (Activity_Plan* const previous = schedule_._previous_activity_plan(&plan)) {
    const auto mode = schedule_._Get_Leave_Home_Mode_For_Current_Activity(previous, previous->planned_mode_or(mode_));
    previous_ = {previous, previous->timing(), previous->destination(), mode, previous->end_time()};
  }
  if (Activity_Plan* const next = schedule_._next_activity_plan(&plan)) {
    Activity_Location* const place = next->destination();
    next_ = {next, next->timing(), place, mode_onward(*next), next->start_time()};
  }
}

Vehicle_Type_Keys Timing_Conflict::mode_onward(const Activity_Plan& next) const {
  if (next.destination() == home_) return tour_mode_;
  if (interrupts_stay(next)) return place_ == home_ ? tour_mode_ : mode_;
  return next.planned_mode_or(mode_);
}

// Whether the person was to go on in the same place, and now has to come back there.
bool Timing_Conflict::interrupts_stay(const Activity_Plan& next) const {
  return next.mode() == Vehicle_Type_Keys::NO_MOVE && next.destination() != home_ && next.destination() != place_;
}

bool Timing_Conflict::fits() {
  if (place_ != home_) {
    allow_for_visit_home_before();
    allow_for_visit_home_after();
  }
  if (!find_latest_end() || !find_earliest_start()) return false;

  splits_previous_ = lies_within_long_activity();
  if (splits_previous_) return has_room_for_second_part();
  if (slack() >= timing_.duration)
    shift();
  else if (!compress())
    return false;
  if (!move_stays_at_home()) return false;
  if (const auto departure = plan_.fixed_departure()) timing_.start_at(*departure + trip_there_);
  return true;
}

bool Timing_Conflict::resolve() {
  const bool has_room = fits();
  if (has_room)
    splits_previous_ ? split_previous() : write();
  else if (previous_.is_stay_at_home() && !next_.plan)
    previous_.plan->_End_Time(end_of_planning_day, false);  // nothing ends it any more
  return has_room;
}

// If there is time for a visit home, the person comes from there, once it has lasted long enough.
void Timing_Conflict::allow_for_visit_home_before() {
  const bool comes_straight = schedule_._previous_location(&plan_) == previous_.place;
  if (comes_straight) return;
  const float to_home = time_arriving_at(previous_.place, home_, previous_.mode, previous_.time, Heading::back);
  const float from_home = time_arriving_at(home_, place_, mode_, timing_.start);
  const float end_of_visit = previous_.time + to_home + shortest_stay_at_home(to_home, from_home);
  if (std::max(from_home, end_of_visit) > end_of_planning_day) return;
  previous_.place = home_;
  previous_.time = end_of_visit;
}

void Timing_Conflict::allow_for_visit_home_after() {
  const bool goes_straight_on = schedule_._next_location(&plan_) == next_.place;
  if (goes_straight_on) return;
  const float to_home = time_arriving_at(place_, home_, tour_mode_, timing_.end(), Heading::back);
  const float from_home = time_arriving_at(home_, next_.place, next_.mode, next_.time);
  if (std::max(to_home, from_home) > end_of_planning_day) return;
  next_.place = home_;
  next_.mode = tour_mode_;
  next_.time = next_.time - shortest_stay_at_home(to_home, from_home) - from_home;
  visits_home_after_ = true;
}

bool Timing_Conflict::find_latest_end() {
  if (!next_.plan) return true;
  if (next_.is_stay_at_home()) {
    if (!_Resolve_Next_At_Home_Timing_Conflict()) return false;
    next_.time = next_.timing.end() - the_scenario().min_return_home_activity_duration;
  }
  const Heading heading = next_.place == home_ ? Heading::back : Heading::out;
  trip_onward_ = time_arriving_at(place_, next_.place, next_.mode, next_.time, heading);
  if (trip_onward_ > end_of_planning_day) {
    const Way way = way_onward(place_, next_.place, next_.mode, timing_.end());
    next_.mode = way.mode;
    trip_onward_ = way.seconds;
  }
  latest_end_ = next_.time - trip_onward_;
  return true;
}

bool Timing_Conflict::find_earliest_start() {
  if (!previous_.plan) previous_.time = std::max(std::trunc(now()) + 1, end_of_initial_planning);
  if (previous_.is_stay_at_home()) {
    if (!_Resolve_At_Home_Timing_Conflict()) return false;
    previous_.time = previous_.timing.start + shortest_part;
  }
  trip_there_ = previous_.time < timing_.start ? time_arriving_at(previous_.place, place_, mode_, timing_.start)
                                               : time_leaving_at(previous_.place, place_, mode_, previous_.time);
  earliest_start_ = previous_.time + trip_there_;
  return true;
}

// The stay at home before the activity ends when the person has to leave.
bool Timing_Conflict::_Resolve_At_Home_Timing_Conflict() {
  const float leave = timing_.start - time_arriving_at(home_, place_, mode_, timing_.start);
  if (previous_.timing.start > leave) return false;
  previous_.timing.end_at(leave);
  return true;
}

// The stay at home after the activity starts when the person is back, and has to be worth it.
bool Timing_Conflict::_Resolve_Next_At_Home_Timing_Conflict() {
  const float back = timing_.end() + way_onward(place_, home_, mode_, timing_.end()).seconds;
  const float end = next_.timing.end();
  if (back > end - the_scenario().min_return_home_activity_duration) return false;
  next_.timing.start_at(back);
  next_.timing.end_at(end);
  return true;
}

bool Timing_Conflict::lies_within_long_activity() const {
  if (!previous_.plan || previous_.is_stay_at_home() || previous_.plan->_activity_type == ACTIVITY_TYPES::SCHOOL ||
      previous_.timing.duration <= longest_unsplit_activity)
    return false;
  const float there = time_arriving_at(previous_.place, place_, mode_, timing_.start);
  const float back = way_onward(place_, previous_.place, mode_, timing_.end()).seconds;
  return timing_.start > previous_.timing.start + there + shortest_part &&
         previous_.timing.end() >= timing_.end() + back + shortest_part;
}

// Whether the person gets from there to the next activity.
bool Timing_Conflict::has_room_for_second_part() const {
  const float back = way_onward(place_, previous_.place, mode_, timing_.end()).seconds;
  const float onward = way_onward(previous_.place, next_.place, next_.mode, previous_.timing.end()).seconds;
  return next_.time - onward - earliest_start_ - back >= timing_.duration;
}

void Timing_Conflict::shift() {
  if (earliest_start_ > timing_.start)
    timing_.start_at(earliest_start_);
  else if (timing_.end() > latest_end_)
    timing_.start_at(timing_.start - (timing_.end() - latest_end_));
}

// The activity takes all the time that there is, if that is enough.
bool Timing_Conflict::compress() {
  const float shortest = plan_.shortest_duration();
  if (!(slack() > shortest)) return false;
  const float there = time_arriving_at(previous_.place, place_, mode_, earliest_start_);
  const float onward = time_arriving_at(place_, next_.place, next_.mode, latest_end_);
  if (!(slack() + trip_there_ + trip_onward_ > there + onward + shortest)) return false;
  timing_.start_at(earliest_start_);
  timing_.last_for(slack());
  return true;
}

// Those on either side go by the activity's new times.
bool Timing_Conflict::move_stays_at_home() {
  return (!previous_.is_stay_at_home() || _Resolve_At_Home_Timing_Conflict()) &&
         (!next_.is_stay_at_home() || _Resolve_Next_At_Home_Timing_Conflict());
}

// The two parts together last as long as the whole did. The second meets the next activity when it enters the schedule.
void Timing_Conflict::split_previous() {
  const float departure = timing_.start - time_arriving_at(previous_.place, place_, mode_, timing_.start);
  const Way back = way_onward(place_, previous_.place, mode_, timing_.end());
  Timing second;
  second.start_at(departure);
  second.end_at(previous_.timing.end());
  second.start_at(timing_.end() + back.seconds);
  Activity_Plan& second_part = plan_._person._planner._activity_generator._Create_Activity(*previous_.plan);
  second_part.become_part(second);
  second_part.mode(back.mode);

  previous_.timing.end_at(departure);
  previous_.plan->become_part(previous_.timing);
  plan_._trip.departure = departure;
}

void Timing_Conflict::write() {
  if (!plan_.fixed_departure()) plan_._trip.departure = timing_.start - trip_there_;
  plan_.timing(timing_);
  if (previous_.plan) previous_.plan->timing(previous_.timing);
  if (!next_.plan) return;

  next_.plan->timing(next_.timing);
  if (!next_.plan->has_trip() || visits_home_after_) return;
  if (interrupts_stay(*next_.plan)) next_.plan->mode(next_.mode);
  next_.plan->_trip.origin = place_;
  next_.plan->_trip.departure = next_.timing.start - trip_onward_;
}

}  // namespace

std::optional<Timing> Person_Scheduler::time_for(Activity_Plan& plan) const {
  Timing_Conflict conflict(plan);
  return conflict.fits() ? std::optional(conflict.timing()) : std::nullopt;
}

bool Person_Scheduler::_Resolve_Timing_Conflict(Activity_Plan* plan) {
  if (!plan) THROW_FATAL_ERROR("ERROR: can not pass a null activity to the resolve_timing_conflict function");
  return plan->_Start_Is_Planned() && Timing_Conflict(*plan).resolve();
}

}  // namespace Person_Components::Implementations
