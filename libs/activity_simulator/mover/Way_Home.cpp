#include "activity_simulator/mover/Way_Home.h"

#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/mode/Travel_Context.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Clock.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"

namespace velmora {
namespace {

using Activity_Components::Types::end_of_planning_day;
using Mode = Vehicle_Type_Keys;

// Whether a person who left home by this mode comes back by it.
bool binds_the_tour(Mode mode) {
  return mode == Mode::SOV || mode == Mode::BIKE || is_walk_and_transit(mode) || is_drive_to_transit(mode);
}

// What the person left home with isn't at this place.
bool has_left_the_vehicle(const Person& person, const Activity_Location& place) {
  const Mode mode = person._mover.leave_home_mode();
  if (mode == Mode::BIKE) return !person._mover._bicycle.stands_at(place);
  return mode == Mode::SOV && !person._mover._car.is_near(place);
}

// Whether the car that was left at a station is within a walk from here, and no transit leads back to it.
bool is_back_at_the_station(const Person& person, const Activity_Plan& activity) {
  const Mode mode = person._mover.leave_home_mode();
  return is_drive_to_transit(mode) && person._mover._car.is_near(*activity.destination()) &&
         time_leaving_at(activity.destination(), person.home(), mode, activity.end_time(), Heading::back) >
             end_of_planning_day;
}

// Not for those who have their bicycle here: they ride home on it. A choice weighs the way here, which may be a few
// steps from another place far from home.
Mode choose_mode(Person& person, const Activity_Plan& activity, bool by_car, bool by_transit) {
  const Mode mode = Mode_Chooser(person)._Choose_Mode(
      activity,
      {.sov = by_car, .bike = false, .transit = by_transit, .park_and_ride = false, .tnc_and_ride = by_transit});
  const bool gets_there = is_in_reach(mode, *activity.destination()->_zone, *person.home()->_zone, activity.end_time());
  return gets_there ? mode : Mode::HOV;
}

Mode tour_mode(Person& person, const Activity_Plan& activity) {
  if (is_back_at_the_station(person, activity)) return Mode::SOV;
  const Mode mode = person._mover.leave_home_mode();
  if (binds_the_tour(mode) && !has_left_the_vehicle(person, *activity.destination())) return mode;
  const Mode chosen = choose_mode(person, activity, /*by_car=*/false, /*by_transit=*/true);
  return chosen == Mode::FAIL_MODE ? mode : chosen;
}

}  // namespace

// A choice weighs the way here, so it can't tell whether transit runs back.
Way_Home find_way_home(Person& person, const Activity_Plan& activity) {
  const auto by = [&](Mode mode) {
    return Way_Home{mode,
                    time_leaving_at(activity.destination(), person.home(), mode, activity.end_time(), Heading::back)};
  };
  Way_Home way = by(tour_mode(person, activity));
  if (way.seconds > end_of_planning_day && is_walk_and_transit(way.mode))
    way = by(way.mode == Mode::BUS ? Mode::RAIL : Mode::BUS);
  if (way.seconds > end_of_planning_day)
    way = by(or_ride_along(choose_mode(person, activity, way.mode == Mode::SOV, /*by_transit=*/false)));
  if (way.seconds > end_of_planning_day) way = by(Mode::FAIL_MODE);
  return way;
}

Mode mode_of_return(Person& person, const Activity_Plan& activity) {
  const Activity_Location& place = *activity.destination();
  if (has_left_the_vehicle(person, place)) return find_way_home(person, activity).mode;
  const Mode mode = person._mover.leave_home_mode();
  const bool no_taxi = mode == Mode::TAXI && !first_service_between(place._zone, person.home()->_zone);
  return no_taxi ? Mode::HOV : way_back(mode);
}

Mode way_back(Mode mode) {
  constexpr int offset = static_cast<int>(Mode::RIDE_AND_UNPARK) - static_cast<int>(Mode::PARK_AND_RIDE);
  return is_drive_to_transit(mode) ? static_cast<Mode>(static_cast<int>(mode) + offset) : mode;
}

}  // namespace velmora
