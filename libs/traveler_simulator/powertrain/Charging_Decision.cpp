// Whether a vehicle charges before its next trip, how much, where and when.
#include <algorithm>
#include <optional>

#include "core/Clock.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/powertrain/Station_Choice.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Vehicle_Components::Implementations {
namespace {

// Both the target without a home charger and the cap on the one with it.
constexpr float highest_target = 80;   // percent
constexpr float assumed_power = 6600;  // watts, at a station without plugs
// Limits a visit even if the target isn't reached. A battery 33,000 Wh short at 6,600 W would need
// 18,000 s and gets 7,200.
constexpr float longest_stop = 7200;   // seconds
// A station ends a visit at its last update before the planned end, so a shorter one might end before any charging.
constexpr float shortest_stop = 2 * EV_Charging_Station::update_interval;

// No stop is put before or after such an activity: it is one itself, or the car is left on the way to it.
bool rules_out_a_stop(const Activity_Outline& activity) {
  return activity.kind == Activity_Outline::charging || (activity.mode && is_drive_to_transit(*activity.mode));
}

// Where this holds, `location` may be dereferenced. An activity without a mode compares unequal
// and isn't driven to.
bool is_driven_to(const Activity_Outline& activity) {
  return activity.location && activity.mode == Vehicle_Type_Keys::SOV;
}

}  // namespace

bool EV_Powertrain::charges_at_stations() { return the_scenario().EV_charging && !the_scenario().EV_consumption_only; }

// The tests run from cheap to costly: first whether this car charges at stations at all, then
// whether the schedule leaves room, then whether home will do, and only then the energy, which
// needs the skims.
std::optional<EV_Powertrain::Charging_Need> EV_Powertrain::need_before_next_trip() const {
  const Traveller* const driver = vehicle_.driver();
  if (!driver || vehicle_.use != Vehicle_Use::household || !charges_at_stations()) return std::nullopt;
  const std::optional<Activity_Outline> here = driver->activity_ahead(0);
  // If there is no present activity, `next` is empty too, so the one test of `next` below also
  // covers `here`.
  const std::optional<Activity_Outline> next = here ? driver->activity_ahead(1) : std::nullopt;
  if (!next || rules_out_a_stop(*here) || rules_out_a_stop(*next)) return std::nullopt;
  // Home counts as near if the car is there now, goes there next, or if no trip leads to the next
  // activity. A car with its own charger then waits for that.
  const bool home_is_near =
      here->location == driver->home_location() || next->kind == Activity_Outline::at_home || !next->mode;
  if (has_home_charger && home_is_near) return std::nullopt;

  // If the next activity isn't driven to or has no place yet, there is no distance to reckon with,
  // and the target is the highest one.
  const std::optional<float> target = is_driven_to(*next) ? target_for_trip(*driver, *here, *next) : highest_target;
  if (!target || battery.state_of_charge() >= *target) return std::nullopt;
  // The present activity must have a location, as it is dereferenced here.
  return Charging_Need{*target, *here->location, is_driven_to(*next) ? *next->location : *here->location};
}

EV_Charging_Station* EV_Powertrain::_make_charging_decision() {
  const std::optional<Charging_Need> need = need_before_next_trip();
  if (!need) return nullptr;
  // What a station costs depends on the target.
  battery.target_state_of_charge = need->target;
  return &_find_nearest_charging_station(need->here, need->next);
}

// Both activities need a location. The caller sees to that for `next` through `is_driven_to`.
std::optional<float> EV_Powertrain::target_for_trip(const Traveller& driver, const Activity_Outline& here,
                                                    const Activity_Outline& next) const {
  const float need = energy_between(*here.location, *next.location);
  // Enough for the drive means that the reserve is still untouched at its end.
  if (battery.energy - need >= battery.reserve_energy()) return std::nullopt;
  if (!has_home_charger) return highest_target;
  // With a charger at home it is enough to get back there. With 4,000 Wh for this drive, 6,000 for
  // the later ones and 5,000 in reserve, a battery of 60,000 Wh has to be at 25 percent.
  const float until_home = need + energy_after(driver, next);
  return std::min((until_home + battery.reserve_energy()) * 100 / battery.capacity, highest_target);
}

float EV_Powertrain::energy_after(const Traveller& driver, const Activity_Outline& next) const {
  float need = 0;
  const Activity_Location* origin = next.location;
  // Starts at 2 because 0 is the present activity and 1 is `next`, whose drive the caller has
  // already counted. The loop also stops where the schedule ends.
  for (int n = 2; const std::optional<Activity_Outline> activity = driver.activity_ahead(n); ++n) {
    if (is_driven_to(*activity)) {
      need += energy_between(*origin, *activity->location);
      // Only a drive ends the count, since the car itself has to get to the charger.
      if (activity->kind == Activity_Outline::charging || activity->kind == Activity_Outline::at_home) break;
    }
    // The origin moves on even if the activity is reached by another mode, so the next drive is
    // counted from there. One without a location leaves it as it was.
    if (activity->location) origin = activity->location;
  }
  return need;
}

float EV_Powertrain::energy_between(const Activity_Location& origin, const Activity_Location& destination) const {
  // Drives later in the day are also reckoned with the skims of the present moment.
  const float now = velmora::now();
  return consumption_rate() * the_network()._skimming_faculty->_Get_LOS(&origin, &destination, now)._auto_distance;
}

EV_Charging_Station& EV_Powertrain::_find_nearest_charging_station(Activity_Location& origin,
                                                                   const Activity_Location& destination) const {
  return Station_Choice(vehicle_, origin).on_the_way_to(destination);
}

EV_Charging_Station& EV_Powertrain::_find_nearest_charging_station_fleet(Activity_Location& location) const {
  return Station_Choice(vehicle_, location).for_fleet();
}

// Nothing is changed until all the tests have passed, so after false the schedule and
// `target_station` are as before. The schedule is tested here again because the station may come
// from a caller that hasn't done so.
bool EV_Powertrain::_schedule_charging_activity(EV_Charging_Station& station) {
  Traveller* const driver = vehicle_.driver();
  const std::optional<Activity_Outline> here = driver ? driver->activity_ahead(0) : std::nullopt;
  if (!here || rules_out_a_stop(*here)) return false;
  const std::optional<Activity_Outline> next = driver->activity_ahead(1);
  if (next && rules_out_a_stop(*next)) return false;
  // At home a stop makes no sense with a charger there, nor if nothing follows for which the car
  // is needed.
  if (here->location == driver->home_location() && (has_home_charger || !next)) return false;

  const float departure = here->start + here->duration;
  const float travel_time =
      the_network().Get_TTime_impl(here->location, station.location, Vehicle_Type_Keys::SOV, departure);
  // Written as a negation so that a time that isn't a number is refused as well.
  if (!(travel_time < unavailable)) return false;
  // Watt-hours over watts give hours, hence the 3600. The target must be set beforehand, as
  // `_make_charging_decision` does. The energy is that of this moment, without the drive to the
  // station.
  const float duration =
      (battery.target_energy() - battery.energy) / station.best_plug_power().value_or(assumed_power) * 3600;
  // Stays set until `visit_ended` clears it.
  target_station = &station;
  driver->add_charging_stop({.location = station.location,
                             .departure = departure,
                             .start = departure + travel_time,
                             .duration = std::clamp(duration, shortest_stop, longest_stop)});
  return true;
}

}  // namespace Vehicle_Components::Implementations
