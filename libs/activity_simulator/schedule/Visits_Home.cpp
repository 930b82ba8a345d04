// Whether a person goes home between two activities, and by which mode a tour leaves home.
#include "activity_simulator/schedule/Visits_Home.h"

#include <algorithm>

#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Person_Scheduler.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

// In seconds. A longer way home from the last activity rules out driving to transit.
constexpr float longest_last_ride_home = 1440;

// The neighbour is tested for null before it is read. A neighbour without a planned location, or a
// plan without a planned start, leaves nothing to time the trips by. A plan at home needs no visit
// next to it.
bool can_weigh_visit(const Activity_Plan& plan, const Activity_Plan* neighbour) {
  return neighbour && neighbour->_Location_Is_Planned() && plan._Start_Is_Planned() &&
         plan.destination() != plan._person.home();
}

// The trips are given in seconds.
bool visit_fits(const Activity_Plan& earlier, const Activity_Plan& later, float to_home, float from_home,
                Vehicle_Type_Keys onward_mode, Home_Visit* visit) {
  // The visit is filled in whether or not it fits, and the direct trip is looked up just for that.
  // Its figures are in minutes: trips of 600 s and 900 s become 10 and 15.
  if (visit) {
    const float direct = time_leaving_at(earlier.destination(), later.destination(), onward_mode, earlier.end_time());
    *visit = {to_home / 60, from_home / 60, direct / 60, shortest_stay_at_home(to_home, from_home) / 60};
  }
  return has_time_to_go_home(earlier, later, to_home, from_home);
}

// Whoever came without the car and goes on by car has to fetch it from home, unless it may stand at work, because the
// tour began by car.
bool has_to_fetch_car(Vehicle_Type_Keys mode, Vehicle_Type_Keys tour_mode, const Activity_Plan& next) {
  // Driving to transit needs the car from home whatever the present mode is, so this case comes
  // first and has no exception for work.
  const Vehicle_Type_Keys next_mode = next.mode();
  if (is_drive_to_transit(next_mode)) return true;
  if (next_mode != SOV || mode == SOV) return false;
  // In a tour begun by `SOV`, someone who walked to this activity and drives on to `WORK` needn't
  // go home. If the next activity is of another type, or the tour began by another mode, this
  // gives true.
  return next._activity_type != ACTIVITY_TYPES::WORK || tour_mode != SOV;
}

}  // namespace

// Only `WALK` is ever replaced, and not by a failed mode: `WALK` then `SOV` gives `SOV`, while
// `SOV` then `WALK` stays `SOV`.
Vehicle_Type_Keys mode_of_tour(Vehicle_Type_Keys so_far, Vehicle_Type_Keys onward) {
  return so_far == WALK && !is_fail(onward) ? onward : so_far;
}

// Twice the shorter trip, but at least the scenario's minimum: trips of 600 s and 900 s ask for
// 1200 s if the minimum is no higher.
float shortest_stay_at_home(float to_home, float from_home) {
  return std::max(the_scenario().min_return_home_activity_duration, 2 * std::min(to_home, from_home));
}

// With trips of 600 s and 900 s and a stay of 1200 s, the gap must exceed 2700 s; exactly 2700 s
// isn't enough. Where there is no way, the trip is the largest float or more, so no finite gap
// passes.
bool has_time_to_go_home(const Activity_Plan& earlier, const Activity_Plan& later, float to_home, float from_home) {
  const float gap = later.start_time() - earlier.end_time();
  return gap > shortest_stay_at_home(to_home, from_home) + to_home + from_home;
}

}  // namespace velmora

namespace Person_Components::Implementations {

Activity_Location* Person_Scheduler::_previous_location(const Activity_Plan* plan) const {
  if (!plan) THROW_FATAL_ERROR("ERROR: can not pass a null activity to the previous_location function");
  Activity_Location* const home = person_.home();
  // The previous activity is looked up only if this one has a planned start. Without one, or
  // without a previous place, the person is taken to come from home.
  const Activity_Plan* const previous = plan->_Start_Is_Planned() ? _previous_activity_plan(plan) : nullptr;
  if (!previous || !previous->_Location_Is_Planned()) return home;
  Activity_Location* const place = previous->destination();
  const bool leads_home = plan->location() == home;
  // If the activity is at home, or its planned location is null, no stop at home is weighed and
  // the person comes straight from the previous place.
  if (plan->_Location_Is_Planned() && (leads_home || !plan->location())) return place;

  const float start = plan->start_time();
  // Both trips are looked up as arrivals at this activity's start. The way home goes by the
  // previous activity's mode and the way out by this one's.
  const float to_home = time_arriving_at(place, home, previous->mode(), start, Heading::back);
  const float from_home = time_arriving_at(home, plan->destination(), plan->mode(), start);
  return has_time_to_go_home(*previous, *plan, to_home, from_home) ? home : place;
}

Activity_Location* Person_Scheduler::_next_location(const Activity_Plan* plan) const {
  if (!plan) THROW_FATAL_ERROR("ERROR: can not pass a null activity to the next_location function");
  Activity_Location* const home = person_.home();
  const Activity_Plan* const next = plan->_Start_Is_Planned() ? _next_activity_plan(plan) : nullptr;
  if (!next || !next->_Location_Is_Planned()) return home;
  Activity_Location* const place = next->destination();
  if (plan->_Location_Is_Planned() && !plan->location()) return place;

  const Vehicle_Type_Keys mode = plan->mode();
  // The way home goes by the mode with which the tour left home, which may differ from the mode
  // that led to this activity. `has_to_fetch_car` needs both.
  const Vehicle_Type_Keys tour_mode = _Get_Leave_Home_Mode_For_Current_Activity(plan, mode);
  const float end = plan->end_time();
  const float to_home = time_leaving_at(plan->destination(), home, tour_mode, end, Heading::back);
  const float from_home = time_leaving_at(home, place, next->mode(), end);
  // Having to fetch the car sends the person home even when the gap is too short for the visit.
  const bool goes_home =
      has_time_to_go_home(*plan, *next, to_home, from_home) || has_to_fetch_car(mode, tour_mode, *next);
  return goes_home ? home : place;
}

bool Person_Scheduler::_Check_Return_Home_Travel_Before_Current_Activity(const Activity_Plan* plan,
                                                                         Vehicle_Type_Keys mode,
                                                                         const Activity_Plan* previous,
                                                                         Vehicle_Type_Keys previous_mode,
                                                                         Home_Visit* visit) const {
  // When this returns false, `visit` is left as it was, so a caller can't rely on its figures
  // without knowing that the visit could be weighed.
  if (!can_weigh_visit(*plan, previous)) return false;
  const Activity_Location* const home = person_.home();
  const float to_home =
      time_leaving_at(previous->destination(), home, previous_mode, previous->end_time(), Heading::back);
  const float from_home = time_leaving_at(home, plan->location(), mode, plan->start_time());
  return visit_fits(*previous, *plan, to_home, from_home, mode, visit);
}

bool Person_Scheduler::_Check_Return_Home_Travel_After_Current_Activity(const Activity_Plan* plan,
                                                                        Vehicle_Type_Keys mode,
                                                                        const Activity_Plan* next,
                                                                        Vehicle_Type_Keys next_mode,
                                                                        Home_Visit* visit) const {
  if (!can_weigh_visit(*plan, next)) return false;
  const Activity_Location* const home = person_.home();
  // The way home is looked up as a departure at this activity's end, the way out as an arrival at
  // the next one's start. The modes are the caller's, so they needn't be those stored in the
  // plans.
  const float to_home = time_leaving_at(plan->location(), home, mode, plan->end_time(), Heading::back);
  const float from_home = time_arriving_at(home, next->destination(), next_mode, next->start_time());
  return visit_fits(*plan, *next, to_home, from_home, next_mode, visit);
}

// Walks back through the plans until it finds where the tour left home, and returns the mode used
// there. If a person drives from home to work by `SOV` and then walks to lunch with no time to go
// home between, asking for lunch steps back to work and gives `SOV`.
Vehicle_Type_Keys Person_Scheduler::_Get_Leave_Home_Mode_For_Current_Activity(const Activity_Plan* plan,
                                                                              Vehicle_Type_Keys default_mode) const {
  const Activity_Plan* const previous = _previous_activity_plan(plan);
  if (!previous) return plan->mode();
  const Vehicle_Type_Keys mode = plan->planned_mode_or(default_mode);
  if (previous->location() == person_.home()) return mode;
  // A plan that is its own predecessor would recurse without end.
  if (previous == plan) return default_mode;
  // Enough time for a visit home means that a new tour began with this activity, so earlier modes
  // no longer matter.
  if (_Check_Return_Home_Travel_Before_Current_Activity(plan, mode, previous, previous->planned_mode_or(default_mode)))
    return mode;
  // The mode found here becomes the default for the earlier plan, in case that one has no planned
  // mode.
  return _Get_Leave_Home_Mode_For_Current_Activity(previous, mode);
}

bool Person_Scheduler::_Can_I_Return_Home_By_Mode_From_Current_Tour(const Activity_Plan* plan,
                                                                    Vehicle_Type_Keys mode) const {
  // Only driving to transit ties the person to a car left on the way; for other modes the answer
  // is always true.
  if (!is_drive_to_transit(mode)) return true;
  const Activity_Plan* const next = _next_activity_plan(plan);
  // An activity without a planned location can't be timed, so the question passes to the next one.
  // If none follows, nothing speaks against the mode.
  if (!plan->_Location_Is_Planned()) return !next || _Can_I_Return_Home_By_Mode_From_Current_Tour(next, mode);
  const Activity_Location* const home = person_.home();
  if (plan->destination() == home) return false;

  const float to_home = time_leaving_at(plan->location(), home, mode, plan->end_time(), Heading::back);
  if (!next) return to_home < longest_last_ride_home;
  // The person must be home strictly before the activity there starts; arriving at that very
  // moment gives false.
  if (next->location() == home) return next->start_time() > plan->end_time() + to_home;

  const Vehicle_Type_Keys tour_mode = _Get_Leave_Home_Mode_For_Current_Activity(plan, plan->planned_mode_or(mode));
  // One chance is enough: either there is time to go home before the next activity, or the rest of
  // the tour is asked in the same way. The recursion moves forward through the plans and ends at
  // the last one or before one at home.
  return _Check_Return_Home_Travel_After_Current_Activity(plan, tour_mode, next, next->planned_mode_or(mode)) ||
         _Can_I_Return_Home_By_Mode_From_Current_Tour(next, mode);
}

}  // namespace Person_Components::Implementations
