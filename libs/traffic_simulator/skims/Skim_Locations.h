#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/Model.h"

namespace velmora {

// Whether a car can leave the location, and its land use is neither NONE nor TRANSIT_STOP.
bool is_valid_for_skims(const Activity_Location* location);

// The valid locations that stand for their zones when skims are computed, zone by zone.
struct Skim_Locations {
  Skim_Locations() = default;

  // Draws at most `per_zone` locations of each zone, where it can those that cars reach during the whole run. Which
  // of these depends only on `seed` and the zone itself.
  Skim_Locations(std::span<Zone* const> zones, std::int64_t per_zone, std::uint64_t seed);

  // By road, the drawn locations are both origins and destinations.
  std::vector<Activity_Location*> _skim_origins;
  std::vector<Link*> _skim_destination_links;  // all their roads

  // By transit, trips lead from the first valid location of each zone to all valid ones.
  std::vector<Activity_Location*> _transit_origins;
  std::vector<Activity_Location*> _transit_destinations;

  // By zone index.
  std::vector<std::int32_t> _zone_skim_origin_count;
  std::vector<std::int32_t> _zone_transit_destination_count;
};

}  // namespace velmora
