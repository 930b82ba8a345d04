// The trip to an activity: where it starts, how long it takes and when it leaves.
#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Clock.h"
#include "scenario_manager/Scenario.h"
#include "traveler_simulator/Movement_Plan.h"

namespace velmora {

using namespace Person_Components::Implementations;

void Activity_Plan::_Route_Planning_Event_Handler() {
  // Who left home by car drives back. On foot the stay might seem to be too late for what follows.
  if (the_scenario().do_planner_routing && _activity_type == ACTIVITY_TYPES::HOME && !fixed_departure() &&
      _person._scheduler._Get_Leave_Home_Mode_For_Current_Activity(this, mode()) == Vehicle_Type_Keys::SOV)
    mode(Vehicle_Type_Keys::SOV);
  if (!_Update_Movement_Plan(origin_of_trip(), now())) return refuse(PLANNING_STATUS::NO_ROUTE);
  if (!the_scenario().do_planner_routing || _trip.origin == destination()) return;
  if (_activity_type == ACTIVITY_TYPES::HOME && !_person._scheduler.time_for(*this))
    return _person._scheduler.refuse_for_lack_of_time(*this);

  // Only the time is kept: the route is found again when the person leaves. Without a route the skimmed time stays.
  const auto trip = make_movement_plan();
  trip->origin_link = nullptr;  // any of the origin's will do, as for the trip itself
  Person_Planner::_Schedule_New_Routing(Future_Time(Seconds(1)).value(), *trip);
  if (trip->valid_trajectory) _expected_travel_time = trip->routed_time_to_arrival();
}

// The place of the previous activity, unless there is time to go home in between.
Activity_Location* Activity_Plan::origin_of_trip() const {
  Activity_Location* const home = _person.home();
  const Person_Scheduler& schedule = _person._scheduler;
  const Activity_Plan* const previous = schedule._previous_activity_plan(this);
  if (!previous) return home;

  const bool goes_home = destination() != home && schedule._Check_Return_Home_Travel_After_Current_Activity(
                                                      previous, previous->mode(), this, mode());
  return goes_home ? home : previous->destination();
}

bool Activity_Plan::_Update_Movement_Plan(Activity_Location* origin, float now) {
  Activity_Location* const destination = this->destination();
  if (!origin || !Movement_Plan::end_links(*origin, *destination, mode())) return false;
  _trip.origin = origin;
  has_trip_ = true;

  const bool needs_the_car = is_drive_to_from_transit(mode()) || _activity_type == ACTIVITY_TYPES::EV_CHARGING;
  if (origin == destination && !needs_the_car) mode(Vehicle_Type_Keys::NO_MOVE);
  const Heading heading = destination == _person.home() ? Heading::back : Heading::out;
  const float travel_time = time_arriving_at(origin, destination, mode(), start_time(), heading);
  if (!(travel_time >= 0 && travel_time <= end_of_plans())) return false;
  _expected_travel_time = travel_time;

  float departure = fixed_departure().value_or(start_time() - travel_time);
  if (now > departure) {
    departure = now + 1;
    if (travel_time + departure > 2 * end_of_plans()) return false;
    _Start_Time(travel_time + departure);
  }
  _trip.departure = departure;
  return true;
}

Owned<Movement_Plan> Activity_Plan::make_movement_plan() const {
  auto trip = Make_Owned<Movement_Plan>();
  trip->traveler_id = static_cast<std::int32_t>(_person._id);
  trip->trip_type = Trip_Types::ABM;
  trip->mode(mode());
  trip->_Update_Locations(_trip.origin, destination());
  trip->departed_time = _trip.departure;
  if (the_scenario().use_heterogenous_VOT)
    trip->value_of_time = Mode_Chooser(_person)._Value_of_Travel_Time(mode(), _activity_type);
  return trip;
}

}  // namespace velmora
