/*
 * Settles how a child's trip is made: alone by a mode that suits the age, or with a household
 * member who gets a stop at each end. needs_escort judges by the plan's mode, so plan_way_back,
 * which may change it, comes first. After that, find_escort and send_escort are one way on,
 * choose_mode_without_escort the other. An escort's stops carry the id of the child's plan, by
 * which move_pick_up finds the one to move when the trip's origin changes.
 */
#include "activity_simulator/activities/Child_Travel.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Own_Vehicles.h"
#include "activity_simulator/schedule/Visits_Home.h"
#include "core/Clock.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;
using Mode = std::optional<Vehicle_Type_Keys>;

constexpr int oldest_infant = 5;
constexpr int oldest_young_child = 9;

constexpr float handover_duration = 300;  // of a pick-up or a drop-off, in seconds
constexpr float escort_planning_gap = 3;  // in which one of them is planned and enters the schedule

// The minutes that a child walks or cycles alone.
struct Reach {
  float walk;
  float bike;
};
constexpr Reach young_child_reach = {5, 10};
constexpr Reach older_child_reach = {10, 20};
constexpr float longest_transit_ride = 60;

bool is_home(const Activity_Plan& plan) { return plan._activity_type == ACTIVITY_TYPES::HOME; }
bool is_school(const Activity_Plan& plan) { return plan._activity_type == ACTIVITY_TYPES::SCHOOL; }

// Goes by the order in the schedule; a plan with nothing before it is no trip from school.
bool is_trip_home_from_school(const Activity_Plan& plan) {
  if (!is_home(plan)) return false;
  const Activity_Plan* const previous = plan._person._scheduler._previous_activity_plan(&plan);
  return previous && is_school(*previous);
}

// The network's seconds become minutes here, to match the limits above. Origin and destination
// must be known, as both are dereferenced.
float minutes_by(Vehicle_Type_Keys mode, const Activity_Plan& plan) {
  return the_network().Get_TTime_impl(plan._trip.origin->_zone, plan.destination()->_zone, mode, plan._trip.departure) /
         60;
}

// Limits are exclusive, and walking goes first. An older child with a walk of 10 minutes and a
// ride of 4 gets BIKE if a bicycle of their own can be had at the origin, otherwise no mode.
Mode active_mode(const Activity_Plan& plan, Reach reach) {
  if (minutes_by(WALK, plan) < reach.walk) return WALK;
  if (minutes_by(BIKE, plan) < reach.bike && own_vehicles_for(plan, *plan._trip.origin).bicycle) return BIKE;
  return std::nullopt;
}

// The skims of BUS hold the best ride by any line, trains included.
Mode transit_mode(const Activity_Plan& plan) {
  const float bus = minutes_by(BUS, plan);
  const float rail = minutes_by(RAIL, plan);
  if (!(std::min(bus, rail) < longest_transit_ride)) return std::nullopt;
  return rail < bus ? RAIL : BUS;
}

bool has_ride_hailing(const Activity_Plan& plan) {
  return first_service_between(plan._trip.origin->_zone, plan.destination()->_zone);
}

// Nobody is left without a way home.
Mode ride_home(const Activity_Plan& plan) { return is_home(plan) ? Mode(HOV) : std::nullopt; }

Mode mode_of_young_child(const Activity_Plan& plan, int age) {
  if (is_trip_to_or_from_school(plan)) return SCHOOLBUS;
  if (age > oldest_infant)
    if (const Mode mode = active_mode(plan, young_child_reach)) return mode;
  return ride_home(plan);
}

// The order of the tests is the ranking. Without a ride-hailing service, a trip to school falls
// through to walking, cycling and transit, and gets no mode if these fail too, since ride_home
// only helps towards home.
Mode mode_of_older_child(const Activity_Plan& plan) {
  if (is_school(plan) && has_ride_hailing(plan)) return TAXI;
  if (is_trip_home_from_school(plan)) return SCHOOLBUS;
  if (const Mode mode = active_mode(plan, older_child_reach)) return mode;
  if (const Mode mode = transit_mode(plan)) return mode;
  return ride_home(plan);
}

// The stop that the plan's escort is still to make at `place`, or null if there is none.
Activity_Plan* find_stop_of_escort(const Activity_Plan& plan, const Activity_Location* place) {
  const Household& household = plan._person._household;
  const ScopedLock lock(household._lock);
  // Both stops of an escort hold the same plan id, so it takes the place to tell the pick-up from
  // the drop-off.
  for (const auto& member : household._persons)
    for (Activity_Plan& stop : member->_scheduler)
      if (stop._escorted_plan == plan._internal_id && stop.location() == place) return &stop;
  return nullptr;
}

}  // namespace

void plan_way_back(Activity_Plan& plan) {
  if (!plan._person._static_properties.is_child() || !is_home(plan) || plan.mode() == NO_MOVE) return;
  if (plan.fixed_departure()) return;  // its way home was found on arrival at the last place
  const Person_Scheduler& schedule = plan._person._scheduler;
  const Activity_Plan* const previous = schedule._previous_activity_plan(&plan);
  if (!previous) return;
  const Vehicle_Type_Keys planned = plan.mode();
  const Vehicle_Type_Keys mode =
      mode_of_tour(schedule._Get_Leave_Home_Mode_For_Current_Activity(&plan, planned), previous->mode());
  // SCHOOLBUS is taken over only straight from school: a child who went there by it and then
  // visits another place keeps the planned mode.
  if (mode == planned || (mode == SCHOOLBUS && !is_trip_home_from_school(plan))) return;
  plan.mode(mode);
  if (!plan._Update_Movement_Plan(plan._trip.origin, now())) plan.mode(planned);
}

bool needs_escort(const Activity_Plan& plan) {
  const Person_Static_Properties& child = plan._person._static_properties;
  if (!child.is_child() || plan.mode() == NO_MOVE) return false;
  if (child.age <= oldest_infant) return true;
  if (child.age <= oldest_young_child) return plan.mode() != SCHOOLBUS;
  return plan.mode() == HOV && plan._activity_type != ACTIVITY_TYPES::WORK_AT_HOME;
}

// A time in the schedule goes before the plan's own. For a start at 28800 the member must be free
// from 28800 to 29100.
Person* find_escort(Activity_Plan& plan) {
  const float start = plan._person._scheduler.time_for(plan).value_or(plan.timing()).start;
  return plan._person._household.Get_Free_Escort_impl(start, start + handover_duration, plan.destination());
}

// Without a result the plan keeps its mode. needs_escort can still be true after a success, as an
// infant may get SCHOOLBUS and an older child HOV for the way home.
bool choose_mode_without_escort(Activity_Plan& plan) {
  const int age = plan._person._static_properties.age;
  const Mode mode = age <= oldest_young_child ? mode_of_young_child(plan, age) : mode_of_older_child(plan);
  if (mode) plan.mode(*mode);
  return mode.has_value();
}

// For a departure at 28000 and a start at 28900, the pick-up lasts from 27700 to 28000 and the
// drop-off from 28900 to 29200.
void send_escort(Person& escort, const Activity_Plan& plan) {
  const Person::Turn turn(escort);
  Activity_Generator& generator = escort._planner._activity_generator;
  const auto hand_over = [&](float planning_time, Activity_Location* place, float start) {
    Activity_Plan& stop =
        generator._Create_Activity(ACTIVITY_TYPES::PICKUP_DROPOFF, planning_time, place, start, handover_duration);
    stop._involved_person = &plan._person;
    stop._escorted_plan = plan._internal_id;
  };
  // Read once, before either stop is made, so that the drop-off is planned exactly 3 seconds after
  // the pick-up.
  const float planning_time = _Set_Pickup_Plan_Time(generator);
  hand_over(planning_time, plan._trip.origin, plan._trip.departure - handover_duration);
  hand_over(planning_time + escort_planning_gap, plan.destination(), plan.start_time());
}

// The plan must already hold its new origin and departure, which the pick-up takes over; the old
// origin only serves to find the stop.
void move_pick_up(const Activity_Plan& plan, const Activity_Location* old_origin) {
  Activity_Plan* const pick_up = find_stop_of_escort(plan, old_origin);
  if (!pick_up) return;
  Person& escort = pick_up->_person;
  const Person::Turn turn(escort);
  // An escort who is already bound for the stop keeps it as it was.
  if (escort._mover.is_bound_for(*pick_up)) return;
  pick_up->location(plan._trip.origin);
  pick_up->_Start_Time(plan._trip.departure - handover_duration);
  pick_up->_Update_Movement_Plan(pick_up->_trip.origin, now());
  escort._mover.schedule_changed();
}

bool is_trip_to_or_from_school(const Activity_Plan& plan) { return is_school(plan) || is_trip_home_from_school(plan); }

float _Set_Pickup_Plan_Time(const Activity_Generator& generator) {
  // While the day's plans are being made, escorts are planned in two rounds after the others.
  struct Round {
    float open_until;
    float first_time;
  };
  constexpr Round rounds[] = {{300, 270}, {Activity_Components::Types::end_of_initial_planning, 333}};

  const float now = std::trunc(velmora::now());
  const float soon = Future_Time(Seconds(escort_planning_gap)).value();
  // The first round still open sets the time. At 100 seconds, with two pick-ups counted, that is
  // 270 + 2 * 3 = 276; at 280 seconds 276 is over, so `soon` is taken instead.
  for (const auto [open_until, first_time] : rounds) {
    if (now > open_until) continue;
    const float time = first_time + escort_planning_gap * static_cast<float>(generator._pickup_count());
    return time > now ? time : soon;
  }
  return soon;
}

}  // namespace velmora
