/*
 * Prices one stretch in a hailed car: a fare by distance and time, and, only where the ride
 * begins, a base fare, a wait and a boarding penalty. The weighted cost leaves out the money,
 * which is returned beside it.
 */
#include "routing/multimodal/Ride_Hailing.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

// No ride pays the traveller: a search relies on costs that never fall.
float hailed_fare(float metres, float seconds, bool pick_up) {
  const Scenario& scenario = the_scenario();
  // At 1.50 a mile, 0.30 a minute and a base fare of 2.50, two miles in 600 s cost 8.50 with the
  // pick-up and 6.00 without.
  return std::max(0.0f, meters_to_miles(metres) * scenario.tncandride_cost_per_mile +
                            seconds / 60 * scenario.tncandride_cost_per_minute +
                            (pick_up ? scenario.tncandride_base_fare : 0));
}

// None outside all zones.
float hailed_wait(const Link& link, float time) {
  if (link.zone_index < 0) return 0;
  const Network& network = the_network();
  if (!the_scenario().tnc_feedback || network._tnc_wait_tables.empty())
    return 2 * network._zones_by_index[link.zone_index]->_tnc_wait_time;
  // The nearest hour, while choices go by the one that has begun.
  const auto hour = static_cast<std::size_t>(std::min(std::round(time / 3600), 23.0f));
  // The hour is rounded, so 7:30 reads entry 8, and 23:30 is held at 23. The larger entry counts:
  // 4.5 and 6 give 360 s.
  const auto& [first, second] = network._tnc_wait_tables[link.zone_index];
  return std::round(60 * std::max(first[hour], second[hour]));
}

}  // namespace

Hailed_Price price_of(const Hailed_Stretch& stretch, const Routing_Data& data) {
  // The names bind by position, so they have to follow the order of the fields in
  // `Hailed_Stretch`.
  const auto& [metres, seconds, hailed_from, elapsed, vehicles] = stretch;
  Hailed_Price price = {.money = hailed_fare(metres, seconds, /*pick_up=*/hailed_from != nullptr)};
  if (hailed_from) {
    price.wait = hailed_wait(*hailed_from, data.start_time + elapsed);
    price.penalty = penalty_of_boarding(vehicles, data.transfer_penalty);
  }
  // Wait and penalty are still 0 when a ride merely goes on. With a pick-up, 600 s at weight 1.5,
  // a penalty of 120 and a wait of 240 s at weight 2 make 1500.
  price.cost = data.tnc_weight * seconds + price.penalty + data.wait_weight * price.wait;
  return price;
}

}  // namespace velmora
