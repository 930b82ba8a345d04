/*
 * Scores zones by their pull on an empty car and draws a location at random in proportion to the
 * scores. A weight's position is its zone's index throughout: reposition_weights fills one for
 * each zone of the network, and draw_location turns the drawn position back into a zone of the
 * same list. Takings gathered by add_fare raise the weights of zones that paid above average.
 */
#include "tnc_operator/vehicle/Repositioning.h"

#include <algorithm>
#include <functional>
#include <numeric>

#include "tnc_operator/TNC_Operator_Types.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

// At least a mile for a zone and itself, as callers divide by it.
float miles_between(const Zone& a, const Zone& b) {
  const float miles = velmora::miles_between({a._x, a._y}, {b._x, b._y});
  return miles > 0 ? miles : 1;
}

}  // namespace

void add_fare(Revenue_By_Zone& revenue, int zone, float fare) {
  const auto entry = std::ranges::find(revenue, zone, &Zone_Revenue::zone);
  if (entry == revenue.end())
    revenue.push_back({zone, fare});
  else
    entry->dollars += fare;
}

float total_of(const Revenue_By_Zone& revenue) {
  float total = 0;
  for (const auto& [zone, dollars] : revenue) total += dollars;
  return total;
}

std::vector<float> reposition_weights(Reposition_Model model, const Zone& here, const Revenue_By_Zone& revenue) {
  const auto& zones = the_network()._zones_by_index;
  const bool by_attraction = model == Reposition_Model::attraction;
  std::vector<float> weights;
  weights.reserve(zones.size());
  for (const Zone* zone : zones) {
    const float surge = zone->_tnc_surge_factor > 1 ? zone->_tnc_surge_factor : 0;
    const float pull = by_attraction ? static_cast<float>(zone->_tnc_attraction) : surge;
    weights.push_back(pull > 0 ? pull / miles_between(here, *zone) : 0);
  }
  const auto paying_zones = std::ranges::count_if(revenue, [](const auto& entry) { return entry.dollars != 0; });
  if (by_attraction || paying_zones == 0) return weights;

  // Takings of 30 and 10 dollars in two zones average 20, so only the first gains: 30 / 20 = 1.5,
  // divided by the miles to it. The floor of 1 dollar keeps the divisor above zero.
  const float average = std::max(total_of(revenue), 1.0f) / static_cast<float>(paying_zones);
  for (const auto& [zone, dollars] : revenue)
    if (dollars > average) weights[zone] += dollars / (average * miles_between(here, *zones[zone]));
  return weights;
}

Activity_Location* draw_location(const std::vector<float>& weights, Keyed_Random& random) {
  std::vector<double> sums(weights.size());
  std::inclusive_scan(weights.begin(), weights.end(), sums.begin(), std::plus(), 0.0);
  // The first sum above the draw wins, so a zone of weight 0, whose sum equals the one before, is
  // passed over. Weights 1, 0, 3 give sums 1, 1, 4: a random 0.5 becomes 2 and picks index 2. If
  // all are 0, no sum is greater and the search ends past the last. There has to be at least one
  // weight.
  const auto drawn = std::ranges::upper_bound(sums, random.get_rand() * sums.back());
  if (drawn == sums.end()) return nullptr;

  const Zone& zone = *the_network()._zones_by_index[drawn - sums.begin()];
  Activity_Location* const location =
      Zone_Components::Implementations::getNextLocation(zone._all_locations(), nullptr, random.get_rand());
  return location && !location->_destination_links().empty() ? location : nullptr;
}

}  // namespace velmora
