#include "activity_simulator/choice/destination/Search_Area.h"

#include <algorithm>
#include <cmath>

#include "activity_simulator/choice/Choice_Units.h"
#include "activity_simulator/persons/Person.h"
#include "activity_simulator/schedule/Travel_Times.h"
#include "core/Day_Length.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

using enum Vehicle_Type_Keys;

constexpr int oldest_non_driver = 16;
constexpr float least_detour = 300;  // seconds for which there is always time
constexpr float near_share = 3;      // the near zones take a third of a short time budget

Vehicle_Type_Keys default_mode(Person& person) {
  const int cars = person._household._static_properties.vehicles;
  if (cars < 1 || person._properties.no_car) return BUS;
  const auto drivers = std::ranges::count_if(person._household._persons, [](const auto& member) {
    return member->_static_properties.age > oldest_non_driver;
  });
  return cars < drivers && person._random_engine.get_rand() > static_cast<double>(cars) / drivers ? BUS : SOV;
}

// Where no bus runs, people cycle.
Vehicle_Type_Keys usable_from(const Activity_Location& origin, Vehicle_Type_Keys mode) {
  return mode == BUS && origin._zone->_avg_ampeak_transit_ivtt > seconds_per_day ? BIKE : mode;
}

// A trip that has failed tells nothing about how the person travels.
bool has_failed(Vehicle_Type_Keys mode) { return is_fail(mode) && mode != NO_MOVE; }
Vehicle_Type_Keys unless_failed(Vehicle_Type_Keys mode, Vehicle_Type_Keys otherwise) {
  return has_failed(mode) ? otherwise : mode;
}

// The minute by which the person has to be at the next activity or, to fetch the car for it, at home.
float deadline(const Person& person, const Activity_Plan& next, const Search_Area& area) {
  const float start = next.start_time() / seconds_per_minute;
  if (!next._Location_Is_Planned() || !next._Mode_Is_Planned()) return start;
  if (!is_drive_to_transit(next.mode()) && (next.mode() != SOV || area.mode == SOV)) return start;

  const float drive = time_leaving_at(person.home(), area.next_location, next.mode(), next.start_time());
  if (!(drive < seconds_per_day)) return start;
  return start - drive / seconds_per_minute -
         std::max(the_scenario().min_return_home_activity_duration, drive) / seconds_per_minute;
}

// The minutes that are left for travel between two activities.
float time_budget(const Person& person, const Activity_Plan& previous, const Activity_Plan& plan,
                  const Activity_Plan& next, const Search_Area& area) {
  const float direct = time_arriving_at(area.origin, area.next_location, area.mode, area.time);
  const float free =
      deadline(person, next, area) - previous.end_time() / seconds_per_minute - plan.duration() / seconds_per_minute;
  return std::max((direct + least_detour) / seconds_per_minute, free);
}

void fit_into_schedule(const Person& person, const Activity_Plan& plan, Search_Area& area) {
  const Activity_Plan* const previous = person._scheduler._previous_activity_plan(&plan);
  const Activity_Plan* const next = person._scheduler._next_activity_plan(&plan);
  area.time = plan.start_time();
  if (previous) area.origin = previous->destination();
  area.mode = usable_from(*area.origin, area.mode);

  if (!next) {
    area.next_mode =
        unless_failed(person._scheduler._Get_Leave_Home_Mode_For_Current_Activity(&plan, area.mode), area.mode);
    // Whoever has settled on a mode looks for a place that it leads to.
    if (area.next_mode != SOV && !plan._Mode_Is_Planned()) area.mode = usable_from(*area.origin, BUS);
    return;
  }
  area.next_location = next->destination();
  area.next_mode = unless_failed(next->planned_mode_or(area.mode), area.mode);
  if (!previous) return;
  const float budget = time_budget(person, *previous, plan, *next, area);
  area.near_limit = std::min(area.near_limit, budget / near_share);
  area.far_limit = std::trunc(std::min(area.far_limit, budget));
}

}  // namespace

Search_Area search_area_for(Person& person, const Activity_Plan& plan) {
  const Vehicle_Type_Keys usual = default_mode(person);
  Search_Area area = {person.home(), person.home(), unless_failed(plan.planned_mode_or(usual), usual), usual,
                      assumed_start_time()};
  if (plan._Start_Is_Planned())
    fit_into_schedule(person, plan, area);
  else if (usable_from(*area.origin, area.mode) != area.mode)
    area.mode = area.next_mode = BIKE;

  // Whoever drove to transit rides home by way of the car. All such ways share one skim.
  const bool car_waits = is_drive_to_transit(area.mode) || is_drive_to_from_transit(area.next_mode);
  if (car_waits && area.next_location == person.home()) area.next_mode = RIDE_AND_UNPARK;
  return area;
}

bool cycle_instead_of_bus(const Activity_Plan& plan, Search_Area& area) {
  const bool cycles_out = area.mode == BUS && !plan._Mode_Is_Planned();
  const bool cycles_on = area.next_mode == BUS;
  if (cycles_out) area.mode = BIKE;
  if (cycles_on) area.next_mode = BIKE;
  return cycles_out || cycles_on;
}

}  // namespace velmora
