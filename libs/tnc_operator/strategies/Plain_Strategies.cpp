/*
 * Makes an operator's decisions by simple rules with public settings. The assignment compares each
 * car's present stops with a trial route that includes the new request, while fares, service and
 * parking need just one short calculation or search. Nothing is remembered between calls, apart
 * from the discount noted on a request.
 */
#include "tnc_operator/strategies/Plain_Strategies.h"

#include <limits>
#include <utility>
#include <vector>

#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Network.h"

namespace velmora {
namespace {

// By way of the stops before it.
float miles_to_pickup(Point from, std::span<const CSP_Label> stops, const TNC_Request& request) {
  float miles = 0;
  for (const CSP_Label& stop : stops) {
    miles += miles_between(std::exchange(from, stop.position), stop.position);
    // The leg to the pickup itself is already added.
    if (stop._request == &request) break;
  }
  return miles;
}

// Those of the car, and of each party until it is dropped off.
float miles_of_all(Point from, std::span<const CSP_Label> stops) {
  // A party's miles count from where the car is now, so its wait weighs as much as its ride. With
  // A picked up after 1 mile, B after 2, A dropped off after 4 and B after 5, the car has 5 and
  // the parties 4 + 5, which makes 14.
  float of_car = 0;
  float of_parties = 0;
  for (const CSP_Label& stop : stops) {
    of_car += miles_between(std::exchange(from, stop.position), stop.position);
    if (!stop.is_pickup) of_parties += of_car;
  }
  return of_car + of_parties;
}

}  // namespace

TNC_Vehicle* Least_Detour_Assignment::_choose_vehicle(const TNC_Request& request,
                                                      std::span<TNC_Vehicle* const> offers) {
  TNC_Vehicle* best = nullptr;
  float least = std::numeric_limits<float>::max();
  for (TNC_Vehicle* car : offers) {
    const Point here = position_of(car->link());
    // A straight line is no longer than the way by other stops, so this spares a trial route for
    // cars too far off.
    if (miles_between(here, position_of(*request.pickup().link)) > max_miles_to_pickup) continue;
    const std::vector<CSP_Label> way = car->_create_temp_shared_route(&request);
    // For a car without stops the second term is 0.
    const float added = miles_of_all(here, way) - miles_of_all(here, car->stops().order());
    if (added >= least || miles_to_pickup(here, way, request) > max_miles_to_pickup) continue;
    least = added;
    best = car;
  }
  return best;
}

float Metered_Fare::_get_fare(TNC_Request& request, TNC_Service_Types service, float travel_time,
                              float distance) const {
  const float metered = base + per_mile * distance + per_minute * travel_time / 60;
  const float fare = service == TNC_Service_Types::LUX ? luxury_factor * metered : metered;
  const float discount = request._pooled ? pooling_discount * fare : 0;
  // A quote, asked before there is a car, leaves no discount behind.
  if (request._assigned_vehicle) request._discount = discount;
  return fare - discount;
}

bool Regular_Service::is_due(bool cleaning, unsigned tours_completed, unsigned service_stops) const {
  if (!cleaning) return service_stops == 0;
  // With 5 tours between cleanings it is due after 5, 10 and 15.
  return tours_between_cleanings > 0 && tours_completed % tours_between_cleanings == 0;
}

Parking* Nearest_Parking::choose_facility(const TNC_Vehicle& car) const {
  constexpr int facilities_looked_at = 8;
  std::vector<Parking*> facilities;
  std::vector<float> distances;
  the_network().find_nearest_parking(&car.link(), preferred_type, facilities, distances, facilities_looked_at,
                                     /*type_only=*/false);
  return facilities.empty() ? nullptr : facilities.front();
}

Strategies plain_strategies() {
  // In the order of the members of Strategies.
  return {std::make_unique<Least_Detour_Assignment>(), std::make_unique<Metered_Fare>(),
          std::make_unique<Threshold_Charging>(), std::make_unique<Regular_Service>(),
          std::make_unique<Nearest_Parking>()};
}

}  // namespace velmora
