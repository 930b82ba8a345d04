/*
 * Finds and reserves a parking space for a car near the end of its route. `_check_need_to_park`
 * tells on entering a link whether to search, and `reserve_parking_nearby` then tries the
 * locations along that link and, on the last one, the streets around. Success moves the plan's
 * destination to the facility and stores it with the driver, which stops further searches. A
 * failure before the last link leaves plan and driver as they were, so the next link gets its
 * turn.
 */
#include "traveler_simulator/vehicle/Parking_Search.h"

#include <algorithm>
#include <cstddef>
#include <optional>
#include <vector>

#include "core/Clock.h"
#include "database_schema/demand/Parking_Events.h"
#include "io/Demand_Records.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Traveller.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

using Parking_Components::Types::PARKING_TYPE;

// Counts the current unit: with no unit three places ahead, the car is on one of the last three.
constexpr int links_of_search = 3;  // at the end of the route
constexpr float hours_without_activity = 6;

// In metres, despite the key's name.
float longest_way_on() { return the_scenario().cruising_parking_dist_threshold_miles; }

// A space that has been reserved, and the location for which it was found.
struct Find {
  Parking* facility;
  // Null if the space was found around the link rather than at a location on it.
  Activity_Location* location;
};

// The stay that a car asks facilities for.
struct Stay {
  // A true result has already taken the space, so a search must stop at the first one and test
  // everything else beforehand.
  bool reserve_at(Parking& facility) const { return facility._Reserve_Parking(vehicle, now(), hours); }

  std::int32_t vehicle;
  float hours;
};

// Empty for a plan without a traveller; the car then needs a space and asks for
// `hours_without_activity`.
std::optional<Activity_Outline> activity_of(const Movement_Plan& plan, const Traveller& driver) {
  return plan.traveller ? driver.activity_ahead(0) : std::nullopt;
}

bool has_facilities(const Link& link) {
  return std::ranges::any_of(link.activity_locations, [](const Activity_Location* location) {
    return !location->_free_parking_facilities.empty() || !location->_paid_parking_facilities.empty();
  });
}

// The last links may be long: nobody parks at the start of one for a door that is miles on.
bool is_near(Point place, const Activity_Location* destination) {
  // Without a destination any place is near enough.
  return !destination || distance(place, destination->position()) <= longest_way_on();
}

// Nobody drives into a garage that charges without having chosen it before.
std::optional<Find> search_along(const Link& link, const Activity_Location* destination, const Stay& stay) {
  // Free facilities go before paid ones within a location only: a paid space at the first location
  // wins over a free one at the second.
  for (Activity_Location* location : link.activity_locations) {
    if (!is_near(location->position(), destination)) continue;
    for (Parking* facility : location->_free_parking_facilities)
      if (stay.reserve_at(*facility)) return Find{facility, location};
    for (Parking* facility : location->_paid_parking_facilities)
      if (facility->_parking_type != PARKING_TYPE::GARAGE && stay.reserve_at(*facility))
        return Find{facility, location};
  }
  return std::nullopt;
}

std::optional<Find> search_around(const Link& link, const Activity_Location* destination, const Stay& stay) {
  const Scenario& scenario = the_scenario();
  // The order of the types outranks distance: a farther space of an earlier type is taken before a
  // closer one of a later type.
  for (const PARKING_TYPE type : on_street_types) {
    std::vector<Parking*> facilities;
    std::vector<float> metres;
    the_network().find_nearest_parking(&link, type, facilities, metres, scenario.n_choices_when_cruising,
                                       /*type_only=*/scenario.exact_parking_search);
    for (std::size_t i = 0; i < facilities.size(); ++i)
      if (metres[i] <= longest_way_on() && is_near(facilities[i]->position(), destination) &&
          stay.reserve_at(*facilities[i]))
        return Find{facilities[i], nullptr};
  }
  return std::nullopt;
}

// `preferred` if it lies on the link, else the first that does, or null.
Activity_Location* location_on(const Link& link, Activity_Location* preferred) {
  // A null `preferred` is not found in the list and so falls through to the first location.
  const auto& locations = link.activity_locations;
  if (std::ranges::find(locations, preferred) != locations.end()) return preferred;
  return locations.empty() ? nullptr : locations.front();
}

void lead_to(const Find& find, Movement_Plan& plan) {
  // The facility must have a link. The link is set before the location, which is picked from those
  // on it.
  plan.destination_link = find.facility->_links.front();
  plan.destination_location = location_on(*plan.destination_link, find.location);
}

// A failed search leaves a row that names no facility and whose two times are equal; a missing
// location or link is written as -1.
void record_failed_search(const Vehicle& vehicle, const Traveller& driver) {
  const Movement_Plan& plan = *vehicle.movement_plan();
  const int now = static_cast<int>(velmora::now());
  the_demand_records().add(
      io::Parking_Records{.Location_ID = plan.destination_location ? plan.destination_location->_uuid : -1,
                          .Link_ID = plan.destination_link ? plan.destination_link->dbid : -1,
                          .vehicle = vehicle.record,
                          .person = driver.person_record(),
                          .Time_In = now,
                          .Time_Out = now,
                          .Choice_ID = vehicle._parking_choice_id});
}

}  // namespace

// No space is needed in an external zone, at home, for a pick-up, drop-off or charging, or for an
// activity without a location. With no activity known, one is.
bool needs_space(const Movement_Plan& plan, const Traveller& driver) {
  const Zone* const zone = plan.destination_zone();
  if (zone && zone->is_external()) return false;
  const auto activity = activity_of(plan, driver);
  return !activity ||
         (activity->location && activity->location != driver.home_location() &&
          activity->kind != Activity_Outline::pick_up_or_drop_off && activity->kind != Activity_Outline::charging);
}

bool _check_need_to_park(const Vehicle& vehicle, const Traveller& driver) {
  const Movement_Plan& plan = *vehicle.movement_plan();
  if (plan.get_nth_unit(links_of_search) || driver.destination_parking()) return false;
  // Before the last link, a link without facilities is skipped; on the last one the search runs
  // anyway, as it can widen to the surroundings.
  if (!plan.is_on_last_unit() && !has_facilities(*plan._current_link())) return false;
  return needs_space(plan, driver);
}

void reserve_parking_nearby(Vehicle& vehicle, Traveller& driver) {
  Movement_Plan& plan = *vehicle.movement_plan();
  const auto activity = activity_of(plan, driver);
  // The duration is in seconds: 5400 make a stay of 1.5 hours.
  const Stay stay = {vehicle.vehicle_id, activity ? activity->duration / 3600 : hours_without_activity};
  const Link& link = *plan._current_link();
  vehicle._parking_choice_id = -1;
  std::optional<Find> find = search_along(link, plan.destination_location, stay);
  // The wider search waits for the last link, and only its failure is recorded, so one trip does
  // not leave a row for each link it tried.
  if (!find && plan.is_on_last_unit()) {
    find = search_around(link, plan.destination_location, stay);
    if (!find) record_failed_search(vehicle, driver);
  }
  if (!find) return;
  lead_to(*find, plan);
  // From here on `_check_need_to_park` returns false for this driver while the facility is set.
  driver.destination_parking(*find->facility);
}

}  // namespace velmora
