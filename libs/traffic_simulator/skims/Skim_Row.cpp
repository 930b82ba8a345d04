/*
 * Keeps the values from one origin zone: a drive to each zone, and for each transit mode a compact
 * list of records with a number per destination that leads to them. `set_roads` fixes the number
 * of zones, from which `set_transit` sizes its own lists. `_sorted_los` orders the zones by the
 * same times that `seconds_to` returns.
 */
#include "traffic_simulator/skims/Skim_Row.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <utility>

#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

constexpr float longest_intrazonal_miles = 1000;
constexpr float intrazonal_share_of_side = 0.6f;

bool can_lie_within_a_zone(float miles) {
  return miles <= longest_intrazonal_miles && std::abs(miles) >= std::numeric_limits<float>::min();
}

}  // namespace

Auto_LOS repaired_drive_within(const Zone& zone, Auto_LOS drive) {
  // An area of 4 square miles gives 0.6 times the side of 2, or 1.2 miles.
  if (!can_lie_within_a_zone(drive._auto_distance))
    drive._auto_distance =
        zone._area >= 0 ? intrazonal_share_of_side * std::sqrt(zone.area_in_square_miles()) : no_road._auto_distance;
  if (drive._auto_ttime == 0 && std::isfinite(drive._auto_distance))
    drive._auto_ttime = drive.time_at(Zone::usual_speed);
  return drive;
}

void Skim_Row::set_roads(const Zone& origin, std::vector<Auto_LOS> roads) {
  roads_ = std::move(roads);
  road_order_.zones.resize(roads_.size());
  Auto_LOS& within = roads_[origin._internal_id];
  within = repaired_drive_within(origin, within);
}

void Skim_Row::set_transit(Vehicle_Type_Keys mode, std::span<const Transit_Trip> trips) {
  if (trips.empty()) return;
  auto& [number, records, order] = transit_[transit_slot(mode)];
  number.resize(roads_.size());
  order.zones.resize(roads_.size());
  records.reserve(trips.size());
  for (const Transit_Trip& trip : trips) {
    records.push_back(trip.values);
    // The size after the push is the position plus 1: if the first trip leads to zone 7,
    // `number[7]` becomes 1 and stands for `records[0]`.
    number[trip.destination] = static_cast<std::uint32_t>(records.size());
  }
}

float Skim_Row::seconds_to(std::int32_t destination, std::optional<Vehicle_Type_Keys> transit_mode) const {
  if (!transit_mode) return by_car(destination)._auto_ttime;
  const Transit_LOS* const record = by_transit(destination, *transit_mode);
  return record ? record->door_to_door_time() : unavailable;
}

std::span<const std::int32_t> Skim_Row::_sorted_los(std::optional<Vehicle_Type_Keys> transit_mode) const {
  Sorted_Zones& order = transit_mode ? transit_[transit_slot(*transit_mode)].order : road_order_;
  // Readers that come at the same time wait until one has sorted; each list has its own flag.
  std::call_once(order.sorted, [&] { _Sort_LOS(order.zones, transit_mode); });
  return order.zones;
}

void Skim_Row::_Sort_LOS(std::span<std::int32_t> zones, std::optional<Vehicle_Type_Keys> transit_mode) const {
  std::iota(zones.begin(), zones.end(), 0);
  // The index breaks ties, so zones with equal times, such as those out of reach, keep one fixed
  // order.
  std::ranges::sort(zones, {}, [&](std::int32_t zone) { return std::pair(seconds_to(zone, transit_mode), zone); });
}

}  // namespace velmora
