#include "activity_simulator/mover/Way_Home.h"

#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/choice/mode/Reach.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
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

// Who drove to transit rides back to the car.
Mode way_back(Mode mode) {
  constexpr int offset = static_cast<int>(Mode::RIDE_AND_UNPARK) - static_cast<int>(Mode::PARK_AND_RIDE);
  return is_drive_to_transit(mode) ? static_cast<Mode>(static_cast<int>(mode) + offset) : mode;
}

bool leads_home(Mode mode, const Person& person, const Activity_Plan& activity) {
  return is_in_reach(mode, *activity.destination()->_zone, *person.home()->_zone, activity.end_time());
}

// Whether the person can go home as it came: what it left home with is here, and nobody walks farther than
// `walkThreshold`.
bool may_return_by(Mode mode, const Person& person, const Activity_Plan& activity) {
  if (mode == Mode::SOV) return person._mover._car.is_near(*activity.destination());
  if (mode == Mode::BIKE) return person._mover._bicycle.stands_at(*activity.destination());
  return leads_home(mode, person, activity);
}

// The choice is made for the trip that led here, so it may give a mode that doesn't lead home. Bicycles are left out:
// who has one here rides home on it without a choice.
Mode choose_mode(Person& person, const Activity_Plan& activity, bool by_car) {
  const Mode mode = Mode_Chooser(person)._Choose_Mode(activity, {.sov = by_car, .bike = false, .park_and_ride = false});
  return leads_home(mode, person, activity) ? mode : Mode::HOV;
}

Mode tour_mode(Person& person, const Activity_Plan& activity) {
  const Mode mode = person._mover.leave_home_mode();
  if (binds_the_tour(mode) && may_return_by(mode, person, activity)) return mode;
  const Mode chosen = choose_mode(person, activity, /*by_car=*/false);
  return chosen == Mode::FAIL_MODE ? mode : chosen;
}

}  // namespace

Way_Home find_way_home(Person& person, const Activity_Plan& activity, Mode without_car) {
  const auto by = [&](Mode mode) {
    return Way_Home{mode,
                    time_leaving_at(activity.destination(), person.home(), mode, activity.end_time(), Heading::back)};
  };
  Way_Home way = by(tour_mode(person, activity));
  if (way.seconds > end_of_planning_day) way = by(choose_mode(person, activity, /*by_car=*/way.mode == Mode::SOV));
  if (way.seconds > end_of_planning_day) way = by(Mode::FAIL_MODE);

  const Mode from_home = person._mover.leave_home_mode();
  const bool leaves_car_behind = is_drive_to_transit(from_home) && way.mode != from_home;
  way.mode = leaves_car_behind ? without_car : way_back(way.mode);
  return way;
}

Mode mode_of_return(Person& person, const Activity_Plan& activity) {
  const Mode mode = person._mover.leave_home_mode();
  if (!may_return_by(mode, person, activity)) return tour_mode(person, activity);
  const bool no_taxi =
      mode == Mode::TAXI && !first_service_between(activity.destination()->_zone, person.home()->_zone);
  return no_taxi ? Mode::HOV : way_back(mode);
}

}  // namespace velmora
