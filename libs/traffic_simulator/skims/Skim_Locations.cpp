/*
 * Chooses the activity locations that stand for each zone when skims are computed. Transit gets
 * the zone's first valid location as origin and all valid ones as destinations; driving gets up to
 * `per_zone` locations, preferably on the largest connected part of the open roads. The results of
 * all zones lie one after the other in flat lists, with a count per zone to tell them apart.
 */
#include "traffic_simulator/skims/Skim_Locations.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

#include "core/Logging.h"
#include "repository/Random_Engine.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Road_Parts.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

using Locations = std::vector<Activity_Location*>;

bool closes(const Link& road) {
  // One override that sets the lanes to 0 is enough, whatever else it says; a road without extras
  // is open.
  return road.extras && std::ranges::any_of(road.extras->overrides, [](const Link_Override& change) {
           return change.field == Link_Override::lanes && change.data_value == 0;
         });
}

// Locations that are cut off don't stand for their zone, unless all are.
Locations connected_ones(const Locations& locations, const Road_Parts& open_roads) {
  Locations connected;
  std::ranges::copy_if(locations, std::back_inserter(connected),
                       [&](const Activity_Location* location) { return open_roads.largest_has(*location); });
  return connected.empty() ? locations : connected;
}

// The order is drawn for all locations of the zone, so that a closure replaces only those that it cuts off.
Locations draw_locations(const Zone& zone, const Locations& connected, std::int64_t wanted, std::uint64_t seed) {
  // Each zone has an engine of its own, so its draw doesn't depend on how many numbers other zones
  // used.
  RNG_Components::Implementations::RandomEngine engine(zone._uuid, seed, 1);
  Locations left = zone._activity_locations;
  Locations chosen;
  while (std::ssize(chosen) < wanted && !left.empty()) {
    // Cuts the product down to an index: a draw of 0.7 with 5 locations left gives 3.5, and so the
    // fourth.
    const auto drawn = left.begin() + static_cast<std::ptrdiff_t>(engine.get_rand() * static_cast<double>(left.size()));
    // A location that can't be used takes up a draw but no place. If 2 are wanted and the order is
    // A, B, C, closing B's road gives A and C, and A stays.
    if (std::ranges::find(connected, *drawn) != connected.end()) chosen.push_back(*drawn);
    left.erase(drawn);
  }
  return chosen;
}

void report_empty(const Zone& zone, const char* travel) {
  for (const char* end : {"origin", "destination"})
    Log::infoStream() << end << " zone '" << zone._uuid << "' has no valid activity locations for " << travel
                      << ", can not skim to this zone.";
}

}  // namespace

bool is_valid_for_skims(const Activity_Location* location) {
  using enum Activity_Location_Components::Types::LAND_USE;
  const auto leads_on = [](const Link* road) { return !road->outbound_turn_movements.empty(); };
  return std::ranges::any_of(location->_origin_links(), leads_on) && location->_land_use != NONE &&
         location->_land_use != TRANSIT_STOP;
}

Skim_Locations::Skim_Locations(std::span<Zone* const> zones, std::int64_t per_zone, std::uint64_t seed) {
  const Road_Parts open_roads(the_network(), closes);
  for (const Zone* zone : zones) {
    Locations valid;
    std::ranges::copy_if(zone->_activity_locations, std::back_inserter(valid), is_valid_for_skims);
    if (valid.empty())
      report_empty(*zone, "multimodal");
    else
      _transit_origins.push_back(valid.front());
    _transit_destinations.insert(_transit_destinations.end(), valid.begin(), valid.end());
    // Empty zones get a 0 here but no transit origin. A zone's destinations start at the sum of
    // the counts before it: after 3 and 0, the third zone's start at 3.
    _zone_transit_destination_count.push_back(static_cast<std::int32_t>(valid.size()));

    const Locations connected = connected_ones(valid, open_roads);
    // Compares with all locations of the zone, not just the valid ones. With 10, of which 4 are
    // connected, and `per_zone` at 5, it draws until none is left and takes all 4.
    const Locations chosen =
        per_zone < std::ssize(zone->_activity_locations) ? draw_locations(*zone, connected, per_zone, seed) : connected;
    if (chosen.empty()) report_empty(*zone, "driving");
    for (Activity_Location* location : chosen) {
      _skim_origins.push_back(location);
      // Adds every destination link of the location, so this list can differ in length from the
      // origins, and the count below is of locations only.
      std::ranges::copy(location->_destination_links(), std::back_inserter(_skim_destination_links));
    }
    _zone_skim_origin_count.push_back(static_cast<std::int32_t>(chosen.size()));
  }
}

}  // namespace velmora
