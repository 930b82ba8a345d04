/*
 * Settles place, start and duration of a plan through fix() and leaves the route as the one stage
 * to run, after which the base class schedules the plan's addition to the person's schedule.
 */
#include "activity_simulator/activities/Fixed_Activity_Plans.h"

#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"

namespace Activity_Components::Implementations {
namespace {

// Outside the 0 and 1 that draw_attributes gives.
constexpr std::uint8_t meta_attribute_at_home = 2;

}  // namespace

void QUELTA_At_Home_Activity_Plan::_Initialize(ACTIVITY_TYPES type, float departure, float start, float duration,
                                               Vehicle_Type_Keys mode, float routing_delay) {
  fix(type, _person.home(), start, duration);
  this->mode(mode);
  // Handed out by fixed_departure(), which also makes plan_way_back leave the mode of this stay
  // alone.
  _departure_time = departure;
  _meta_attributes.fill(meta_attribute_at_home);
  _planning_times.schedule(Stage::route,
                           Revision::raw(Future_Step(Seconds(routing_delay)), sub_iteration::home_stay_route));
}

void QUELTA_Charge_Vehicle_Activity_Plan::_Initialize_Charge(float departure, float start, float duration,
                                                             Activity_Location* location) {
  fix(ACTIVITY_TYPES::EV_CHARGING, location, start, duration);
  _trip.departure = departure;
  _planning_times.schedule(Stage::route,
                           Revision::raw(World::Instance().iteration() + 1, sub_iteration::charging_stop_route));
}

}  // namespace Activity_Components::Implementations
