#include "traffic_simulator/skims/Skim_Table.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

#include "core/Fatal_Error.h"
#include "traffic_simulator/places/Zone.h"

using namespace Network_Skimming_Components::Implementations;

namespace {

constexpr float longest_intrazonal_miles = 1000;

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
    : _start_time(start_time), _end_time(end_time), zones_(zones) {}

void Skim_Table::check(std::int32_t origin, std::int32_t destination) const {
  if (origin < 0 || destination < 0 || origin >= std::ssize(zones_) || destination >= std::ssize(zones_))
    THROW_FATAL_ERROR("Error, index (" << origin << "," << destination << ") was outside of matrix bounds {"
                                       << zones_.size() << "," << zones_.size() << "}");
}

LOS_Value Skim_Table::cell(std::int32_t origin, std::int32_t destination) const {
  LOS_Value cell;
  static_cast<Auto_LOS&>(cell) = by_car(origin, destination);
  for (const Vehicle_Type_Keys mode : skimmed_transit_modes)
    if (const Transit_LOS* record = by_transit(origin, destination, mode)) cell.GetTransitLOS(mode) = *record;
  return cell;
}

Auto_LOS Skim_Table::by_car(std::int32_t origin, std::int32_t destination) const {
  check(origin, destination);
  if (origin == destination) return within_zones_.empty() ? Auto_LOS{} : within_zones_[origin];
  return between_zones_.empty() ? Auto_LOS{} : between_zones_[origin * zones_.size() + destination];
}

const Transit_LOS* Skim_Table::by_transit(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode) const {
  check(origin, destination);
  const std::vector<Transit_Row>& rows = transit_rows_[transit_slot(mode)];
  if (rows.empty() || rows[origin].records.empty()) return nullptr;
  const std::uint32_t number = rows[origin].number[destination];
  return number == 0 ? nullptr : &rows[origin].records[number - 1];
}

void Skim_Table::set(std::int32_t origin, std::int32_t destination, const Auto_LOS& values) {
  check(origin, destination);
  if (origin == destination) {
    within_zones_.resize(zones_.size());
    within_zones_[origin] = values;
  } else {
    between_zones_.resize(zones_.size() * zones_.size());
    between_zones_[origin * zones_.size() + destination] = values;
  }
}

void Skim_Table::set(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode, const Transit_LOS& values) {
  check(origin, destination);
  std::vector<Transit_Row>& rows = transit_rows_[transit_slot(mode)];
  rows.resize(zones_.size());
  Transit_Row& row = rows[origin];
  row.number.resize(zones_.size());
  if (row.number[destination] == 0) {
    row.records.emplace_back();
    row.number[destination] = static_cast<std::uint32_t>(row.records.size());
  }
  row.records[row.number[destination] - 1] = values;
}

void Skim_Table::repair_intrazonal_distances() {
  within_zones_.resize(zones_.size());
  for (const Zone* zone : zones_) {
    float& miles = within_zones_[zone->_internal_id]._auto_distance;
    if (miles > longest_intrazonal_miles || std::abs(miles) < std::numeric_limits<float>::min())
      miles = zone->_area >= 0 ? 0.6f * std::sqrt(zone->area_in_square_miles()) : no_road._auto_distance;
  }
}

// One pass over the row, and only the zones in range are sorted: lists sorted beforehand would take four times the
// memory of the road values.
void Skim_Table::_Get_Locations_Within_Range(std::vector<Zone*>& zones, std::int32_t origin, float low, float high,
                                             Vehicle_Type_Keys mode, bool ascending) const {
  const std::optional<Vehicle_Type_Keys> transit_mode = transit_mode_for_ranges(mode);
  const auto minutes_to = [&](const Zone* zone) {
    if (!transit_mode) return by_car(origin, zone->_internal_id)._auto_ttime / 60.0f;
    const Transit_LOS* record = by_transit(origin, zone->_internal_id, *transit_mode);
    return (record ? record->door_to_door_time() : unavailable) / 60.0f;
  };
  low /= times_slower_than_a_car(mode);
  high /= times_slower_than_a_car(mode);

  const std::size_t before = zones.size();
  for (Zone* zone : zones_)
    if (const float minutes = minutes_to(zone); minutes >= low && minutes < high) zones.push_back(zone);

  const std::span found = std::span(zones).subspan(before);
  std::ranges::sort(found, {}, [&](const Zone* zone) { return std::pair(minutes_to(zone), zone->_internal_id); });
  if (!ascending) std::ranges::reverse(found);
}
