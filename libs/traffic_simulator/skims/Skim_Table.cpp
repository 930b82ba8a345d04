/*
 * Answers questions about one period from rows that are put in place as a whole. Readers go
 * through `checked_row`, which checks the indices and loads an atomic pointer to the first row.
 * Null there means that nothing is filled, and the lookups then fall back on an empty result or on
 * an estimate within the zone. `fill` swaps that pointer, while `owned_rows_` keeps the rows
 * alive. Ranges are found by binary search in a row's sorted zones.
 */
#include "traffic_simulator/skims/Skim_Table.h"

#include <algorithm>
#include <numeric>
#include <optional>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Prefetch.h"

using namespace Network_Skimming_Components::Implementations;

namespace {

// The transit mode whose times order the zones for `mode`; empty for the times by car.
std::optional<Vehicle_Type_Keys> transit_mode_for_ranges(Vehicle_Type_Keys mode) {
  using enum Vehicle_Type_Keys;
  if (mode == RIDE_AND_UNPARK) return PARK_AND_RIDE;
  if (mode == RAIL_AND_UNPARK) return PARK_AND_RAIL;
  if (is_transit(mode) && !is_drive_from_transit(mode)) return mode;
  return std::nullopt;
}

float times_slower_than_a_car(Vehicle_Type_Keys mode) {
  return mode == Vehicle_Type_Keys::WALK ? 10 : mode == Vehicle_Type_Keys::BIKE ? 3 : 1;
}

}  // namespace

Skim_Table::Skim_Table_Implementation(std::span<Zone* const> zones, float start_time, float end_time)
    : _start_time(start_time), _end_time(end_time), zones_(zones), all_zones_(zones.size()) {
  std::iota(all_zones_.begin(), all_zones_.end(), 0);
}

std::shared_ptr<const Skim_Rows> Skim_Table::fill(std::shared_ptr<const Skim_Rows> rows) {
  // `data()` is read before `rows` is moved from. The release pairs with the acquire in
  // `checked_row`, so a reader that sees the new pointer also sees the finished rows; one that
  // loaded the old pointer goes on with the rows returned here.
  rows_.store(rows->data(), std::memory_order_release);
  return std::exchange(owned_rows_, std::move(rows));
}

const Skim_Row* Skim_Table::checked_row(std::int32_t origin, std::int32_t destination) const {
  if (origin < 0 || destination < 0 || origin >= std::ssize(zones_) || destination >= std::ssize(zones_))
    THROW_FATAL_ERROR("Error, index (" << origin << "," << destination << ") was outside of matrix bounds {"
                                       << zones_.size() << "," << zones_.size() << "}");
  const Skim_Row* const rows = rows_.load(std::memory_order_acquire);
  return rows ? rows + origin : nullptr;
}

Auto_LOS Skim_Table::road_in(const Skim_Row* row, std::int32_t origin, std::int32_t destination) const {
  if (row) return row->by_car(destination);
  // Even a table that isn't filled gives a drive within a zone, estimated from the area.
  return origin == destination ? repaired_drive_within(*zones_[origin], no_road) : no_road;
}

LOS_Value Skim_Table::cell(std::int32_t origin, std::int32_t destination) const {
  const Skim_Row* const row = checked_row(origin, destination);
  LOS_Value cell;
  static_cast<Auto_LOS&>(cell) = road_in(row, origin, destination);
  if (!row) return cell;
  for (const Vehicle_Type_Keys mode : skimmed_transit_modes)
    if (const Transit_LOS* record = row->by_transit(destination, mode)) cell.GetTransitLOS(mode) = *record;
  return cell;
}

Auto_LOS Skim_Table::by_car(std::int32_t origin, std::int32_t destination) const {
  return road_in(checked_row(origin, destination), origin, destination);
}

void Skim_Table::prefetch_by_car(std::int32_t origin, std::int32_t destination) const {
  if (const Skim_Row* const row = checked_row(origin, destination)) velmora::prefetch(&row->by_car(destination));
}

const Transit_LOS* Skim_Table::by_transit(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode) const {
  const Skim_Row* const row = checked_row(origin, destination);
  return row ? row->by_transit(destination, mode) : nullptr;
}

std::span<const std::int32_t> Skim_Table::zones_within_range(std::int32_t origin, float low, float high,
                                                             Vehicle_Type_Keys mode) const {
  const Skim_Row* const row = checked_row(origin, origin);
  const std::optional<Vehicle_Type_Keys> transit_mode = transit_mode_for_ranges(mode);
  std::span<const std::int32_t> sorted;
  if (row) sorted = row->_sorted_los(transit_mode);
  // Without a sorted list no zone has a trip and all times equal `unavailable`, so any order
  // counts as sorted. The range then holds all zones or none.
  if (sorted.empty()) sorted = all_zones_;

  const auto minutes_to = [&](std::int32_t zone) {
    return (row ? row->seconds_to(zone, transit_mode) : unavailable) / 60.0f;
  };
  // The limits are divided, so the order by car serves walking and cycling too: 30 to 60 minutes
  // on foot are 3 to 6 by car.
  const float scale = times_slower_than_a_car(mode);
  const auto first = std::ranges::lower_bound(sorted, low / scale, {}, minutes_to);
  // Starting at `first` makes the range empty, not reversed, when `high` is below `low`.
  return {first, std::ranges::lower_bound(first, sorted.end(), high / scale, {}, minutes_to)};
}

void Skim_Table::_Get_Locations_Within_Range(std::vector<Zone*>& zones, std::int32_t origin, float low, float high,
                                             Vehicle_Type_Keys mode, bool ascending) const {
  const std::span found = zones_within_range(origin, low, high, mode);
  for (const std::int32_t zone : found) zones.push_back(zones_[zone]);
  // Turns only the zones appended here; those that the caller already had keep their places.
  if (!ascending) std::reverse(zones.end() - std::ssize(found), zones.end());
}
