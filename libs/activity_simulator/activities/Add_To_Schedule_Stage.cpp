// The last stage of a plan: whether the person may make the trip, and when it leaves.
#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/activities/Child_Travel.h"
#include "activity_simulator/mover/Person_Data_Logger.h"
#include "activity_simulator/persons/Person.h"
#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

void Activity_Plan::_Add_Activity_To_Schedule_Event_Handler() {
  using enum Vehicle_Type_Keys;
  if (!_Route_Is_Planned()) {
    Display_Activity("");
    THROW_FATAL_ERROR("attempting to add activity to schedule before the route handler is called.");
  }
  // Such a plan is only recorded; it reaches neither `refuse` nor the schedule.
  if (!has_trip()) return Person_Data_Logger::_Add_Planned_Record(*this, PLANNING_STATUS::TRIP_WITHOUT_ENDS, -1);
  plan_way_back(*this);
  align_departure();

  Person* const escort = needs_escort(*this) ? find_escort(*this) : nullptr;
  // A null `escort` can mean that none is needed or that none was found, so the need is asked
  // again.
  if (needs_escort(*this) && !escort && !choose_mode_without_escort(*this))
    return refuse(PLANNING_STATUS::NO_MODE_FOR_CHILD, _trip.origin);
  // This comes before the school bus check, so an escorted trip isn't refused for a bus it no
  // longer takes.
  if (escort && mode() == SCHOOLBUS) mode(HOV);  // nobody drives beside the bus
  if (mode() == SCHOOLBUS && !is_trip_to_or_from_school(*this))
    return refuse(PLANNING_STATUS::SCHOOL_BUS_NOT_ALLOWED, _trip.origin);
  Person_Scheduler& schedule = _person._scheduler;
  const Activity_Plan* const next = schedule._next_activity_plan(this);
  // Remembered now, because adding this plan can change where the next trip starts.
  const Activity_Location* const next_origin = next ? next->_trip.origin : nullptr;
  schedule._Add_Movement_Plan(*this);
  if (next && next->_trip.origin != next_origin) move_pick_up(*next, next_origin);
  // The escort is sent only if the plan is still valid after the attempt to add it.
  if (escort && is_valid()) send_escort(*escort, *this);
}

void Activity_Plan::align_departure() {
  const bool is_routed = the_scenario().do_planner_routing;
  // A start at 30000 with 1200 s of travel means leaving at 28800.
  if (is_routed && !fixed_departure()) _trip.departure = start_time() - _expected_travel_time;

  const float earliest = _person._planner._earliest_departure_time;
  // If the person can't leave before 29000, that trip leaves then and the start asked for becomes
  // 30200. This also overrides a fixed departure.
  if (earliest > _trip.departure && (is_routed || _expected_travel_time > 0)) {
    _trip.departure = earliest;
    _Start_Time(earliest + _expected_travel_time);
  }
}

}  // namespace velmora
