#include "activity_simulator/schedule/Own_Vehicles.h"

#include "activity_simulator/persons/Person.h"
#include "routing/Routing_Parameters.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Point_Index.h"

namespace velmora {
namespace {

bool is_walkable(const Activity_Location& from, const Activity_Location& to) {
  return distance(from.position(), to.position()) < the_routing_parameters().walkThreshold;
}

// Back through the trips that are still to come, to the one that took a vehicle along or left home without. If there is
// none, what counts is where the person's vehicles stand now.
Own_Vehicles brought_to(const Activity_Location& place, const Activity_Plan& next) {
  const Person& person = next._person;
  const Person_Scheduler& schedule = person._scheduler;
  const Activity_Plan* last = schedule._previous_activity_plan(&next);
  for (; last && last != schedule._Current_Activity(); last = schedule._previous_activity_plan(last)) {
    if (last->mode() == Vehicle_Type_Keys::SOV) return {.car = is_walkable(place, *last->destination())};
    if (last->mode() == Vehicle_Type_Keys::BIKE) return {.bicycle = last->destination() == &place};
    if (last->_trip.origin == person.home()) return {};
  }
  return {person._mover._car.is_near(place), person._mover._bicycle.stands_at(place)};
}

}  // namespace

Own_Vehicles own_vehicles_for(const Activity_Plan& plan, const Activity_Location& origin) {
  const Household_Static_Properties& owned = plan._person._household._static_properties;
  const bool is_home = &origin == plan._person.home();
  const Own_Vehicles brought = is_home ? Own_Vehicles{true, true} : brought_to(origin, plan);
  return {brought.car && owned.vehicles > 0, brought.bicycle && owned.bikes > 0};
}

}  // namespace velmora
