/*
 * Looks up, once for each activity location, the nearest garage and the nearest facility of each
 * on-street type, and later prices a stay from those few candidates. The constructor does all the
 * searching; `expected_at` only asks the stored facilities for room and cost. The stored pointers
 * refer to the network's own facilities, so these must outlive this object.
 */
#include "activity_simulator/choice/mode/Parking_Costs.h"

#include <algorithm>
#include <limits>

#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"

namespace velmora {
namespace {

using Parking_Components::Types::PARKING_TYPE;

// A cost above this counts as no price at all, which covers the starting value in `expected_at`
// when nothing has room.
constexpr float highest_real_cost = 10000;

// Finds facilities of one type whether they have room or not, which the network's search doesn't.
class Facilities_Of_Type {
 public:
  Facilities_Of_Type(const Network& network, PARKING_TYPE type) : network_(network), index_(entries(type)) {}

  // Null if it is farther than people walk from their car.
  const Parking* nearest_to(const Activity_Location& location) const {
    const Point place = location.position();
    const std::vector<std::int32_t> found = index_.nearest(place, 1);
    if (found.empty()) return nullptr;
    // The index returns internal ids, which are used as positions in the container, so the two
    // must agree.
    const Parking* const parking = network_._parking_container[found.front()];
    const float longest_walk = the_scenario().garage_dist_threshold_miles;  // in metres, despite its name
    // Only the nearest needs the check: if it is too far, so are the others. A distance equal to
    // the limit still counts.
    return distance(place, parking->position()) <= longest_walk ? parking : nullptr;
  }

 private:
  std::vector<Point_Index::Entry> entries(PARKING_TYPE type) const {
    std::vector<Point_Index::Entry> entries;
    for (const Parking* parking : network_._parking_container)
      if (parking->_parking_type == type) entries.push_back({parking->position(), parking->_internal_id});
    return entries;
  }

  // Must stay above `index_`, whose initialiser reads it through `entries`.
  const Network& network_;
  Point_Index index_;
};

bool has_room(const Parking* parking) { return parking && parking->has_room(); }

}  // namespace

Parking_Costs::Parking_Costs(const Network& network) : by_location_(network._activity_locations_container.size()) {
  const Facilities_Of_Type garages(network, PARKING_TYPE::GARAGE);
  for (const Activity_Location* location : network._activity_locations_container)
    by_location_[location->_internal_id].garage = garages.nearest_to(*location);

  // `on_street` has three slots, so there may be no more than three types.
  for (std::size_t rank = 0; rank < on_street_types.size(); ++rank) {
    const Facilities_Of_Type places(network, on_street_types[rank]);
    for (const Activity_Location* location : network._activity_locations_container)
      by_location_[location->_internal_id].on_street[rank] = places.nearest_to(*location);
  }
}

float Parking_Costs::expected_at(const Activity_Location& destination, float start, float hours) const {
  const Nearest& nearest = by_location_[destination._internal_id];
  float cost = std::numeric_limits<float>::max();
  if (has_room(nearest.garage)) cost = nearest.garage->_get_cost(start, hours);
  // The first type in order of preference that has room is taken, even if a later one is cheaper.
  // Only that one competes with the garage: 12 dollars there and 8 here give 8.
  if (const auto place = std::ranges::find_if(nearest.on_street, has_room); place != nearest.on_street.end())
    cost = std::min(cost, (*place)->_get_cost(start, hours));
  return cost > highest_real_cost ? destination._avg_parking_cost : cost;
}

}  // namespace velmora
