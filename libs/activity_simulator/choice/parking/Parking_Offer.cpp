/*
 * Lists where one can park for an activity: at most one place on the street, and the garages in
 * reach that aren't too full. Both come from the same search around the activity's location, which
 * prices what it finds for the length of the stay. The street's places are then ranked and reduced
 * to the best, while the garages are all returned.
 */
#include "activity_simulator/choice/parking/Parking_Offer.h"

#include <algorithm>
#include <tuple>

#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/choice/Choice_Units.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"

namespace velmora {
namespace {

using Parking_Components::Types::PARKING_TYPE;

constexpr float highest_price = 1000;
constexpr float detour_on_foot = 1.4f;
constexpr float highest_occupancy = 0.9f;

// In metres, despite the key's name.
float longest_walk() { return the_scenario().garage_dist_threshold_miles; }

struct Facility {
  Parking_Choice_Option as_option(Parking_Option_Type type) const {
    return {{}, type, parking, price, meters_to_miles(metres), parking->has_escooters()};
  }

  Parking* parking;
  float metres;
  float price;
};

// Those with room, the nearest first.
std::vector<Facility> nearest_of_type(PARKING_TYPE type, const Activity_Plan& activity) {
  std::vector<Parking*> found;
  std::vector<float> distances;
  the_network().find_nearest_parking(activity.location(), type, found, distances, the_scenario().n_garage_choices,
                                     true);

  // The stay includes the walk from the car and back, reckoned at the longest walk and not the
  // real one. With 400 m and 1.4 m/s that is 400 s each way, so an hour's activity is priced as
  // 4400 s, or 1.22 hours.
  const float walk = detour_on_foot * longest_walk() / the_routing_parameters().walkSpeed;
  const float hours = (activity.duration() + 2 * walk) / seconds_per_hour;
  std::vector<Facility> facilities;
  for (std::size_t i = 0; i < found.size(); ++i)
    facilities.push_back({found[i], distances[i], found[i]->_get_cost(activity.start_time() - parking_lead, hours)});
  return facilities;
}

bool is_in_the_street_of(const Activity_Location& location, const Parking& parking) {
  return std::ranges::find_first_of(parking._links, location._destination_links()) != parking._links.end();
}

// Kerbs stand at corners, where several are equally near: people take the one in the street they came for, or else the
// cheapest, and of these the emptiest.
std::optional<Parking_Choice_Option> place_on_the_street(const Activity_Plan& activity) {
  // Compared from left to right, a later term only breaking ties. False sorts before true, so the
  // negation puts the kerb in the right street first.
  const auto rank = [&](const Facility& place) {
    return std::tuple(place.metres, !is_in_the_street_of(*activity.location(), *place.parking), place.price,
                      place.parking->occupancy());
  };
  // A later type is tried only if no place of the earlier ones passes the limits, even if it would
  // be nearer.
  for (const PARKING_TYPE type : on_street_types) {
    std::vector<Facility> places = nearest_of_type(type, activity);
    std::erase_if(places, [](const Facility& place) {
      return place.price >= highest_price || place.parking->occupancy() >= highest_occupancy ||
             place.metres >= longest_walk();
    });
    if (!places.empty()) return std::ranges::min_element(places, {}, rank)->as_option(Parking_Option_Type::on_street);
  }
  return std::nullopt;
}

// With an e-scooter people go as far as they would in the time of the longest walk.
bool is_in_reach(const Facility& garage) {
  // With a longest walk of 400 m, 1.4 m/s on foot and 4.2 by bicycle, a garage with e-scooters may
  // be 1200 m away, another 400. A garage exactly at a limit still counts, unlike a place on the
  // street.
  const auto& speeds = the_routing_parameters();
  return (garage.metres <= longest_walk() || garage.parking->has_escooters()) &&
         garage.metres <= longest_walk() * speeds.bikeSpeed / speeds.walkSpeed && garage.price <= highest_price;
}

}  // namespace

Parking_Offer find_parking_for(const Activity_Plan& activity) {
  Parking_Offer offer;
  offer.on_street = place_on_the_street(activity);
  for (const Facility& garage : nearest_of_type(PARKING_TYPE::GARAGE, activity)) {
    if (!is_in_reach(garage)) continue;
    // Set before the look at occupancy, so that an empty list with true here means that the
    // garages in reach were too full, and with false that there were none.
    offer.garage_choices_existed = true;
    if (garage.parking->occupancy() <= highest_occupancy)
      offer.garages.push_back(garage.as_option(Parking_Option_Type::garage));
  }
  return offer;
}

}  // namespace velmora
