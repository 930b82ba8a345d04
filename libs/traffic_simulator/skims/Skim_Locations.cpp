#include "traffic_simulator/skims/Skim_Locations.h"

#include <algorithm>
#include <cstddef>
#include <iterator>

#include "core/Logging.h"
#include "repository/Random_Engine.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

using Locations = std::vector<Activity_Location*>;

bool closes(const Link* road) {
  return road->extras && std::ranges::any_of(road->extras->overrides, [](const Link_Override& change) {
           return change.field == Link_Override::lanes && change.data_value == 0;
         });
}

// Whether each way on from the location leads over a road that closes during the run.
bool is_cut_off(const Activity_Location* location) {
  bool has_closed_way = false;
  for (const Link* road : location->_origin_links())
    for (const Turn_Movement* turn : road->outbound_turn_movements) {
      if (turn->outbound_link->dbid == road->dbid) continue;
      if (!closes(road) && !closes(turn->outbound_link)) return false;
      has_closed_way = true;
    }
  return has_closed_way;
}

// A single location that is cut off would do the same to its whole zone. It counts only if all others are like it.
Locations that_stay_open(const Locations& locations) {
  Locations open;
  std::ranges::remove_copy_if(locations, std::back_inserter(open), is_cut_off);
  return open.empty() ? locations : open;
}

Locations draw_locations(const Zone& zone, const Locations& valid, std::int64_t wanted, std::uint64_t seed) {
  RNG_Components::Implementations::RandomEngine engine(zone._uuid, seed, 1);
  Locations left = zone._activity_locations;
  Locations chosen;
  while (std::ssize(chosen) < wanted && !left.empty()) {
    const auto drawn = left.begin() + static_cast<std::ptrdiff_t>(engine.get_rand() * static_cast<double>(left.size()));
    if (std::ranges::find(valid, *drawn) != valid.end()) chosen.push_back(*drawn);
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
  const std::span roads = location->_origin_links();
  return !roads.empty() && !roads.front()->outbound_turn_movements.empty() && location->_land_use != NONE &&
         location->_land_use != TRANSIT_STOP;
}

Skim_Locations::Skim_Locations(std::span<Zone* const> zones, std::int64_t per_zone, std::uint64_t seed) {
  for (const Zone* zone : zones) {
    Locations valid;
    std::ranges::copy_if(zone->_activity_locations, std::back_inserter(valid), is_valid_for_skims);
    if (valid.empty())
      report_empty(*zone, "multimodal");
    else
      _transit_origins.push_back(valid.front());
    _transit_destinations.insert(_transit_destinations.end(), valid.begin(), valid.end());
    _zone_transit_destination_count.push_back(static_cast<std::int32_t>(valid.size()));

    const Locations open = that_stay_open(valid);
    const Locations chosen =
        per_zone < std::ssize(zone->_activity_locations) ? draw_locations(*zone, open, per_zone, seed) : open;
    if (chosen.empty()) report_empty(*zone, "driving");
    for (Activity_Location* location : chosen) {
      _skim_origins.push_back(location);
      std::ranges::copy(location->_destination_links(), std::back_inserter(_skim_destination_links));
    }
    _zone_skim_origin_count.push_back(static_cast<std::int32_t>(chosen.size()));
  }
}

}  // namespace velmora
