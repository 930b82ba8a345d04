/*
 * Answers how long a trip takes by a given mode and what it costs. Road modes share a single set
 * of values, walking and cycling times follow from fixed speeds, and transit modes look up a slot
 * that may be empty. An empty slot means the mode is unavailable, so readers have to check for it
 * before using a record.
 */
#include "traffic_simulator/skims/LOS_Value.h"

#include <algorithm>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

using namespace Vehicle_Components::Types;
using enum Vehicle_Type_Keys;

constexpr float longest_drive_minutes = 14400;
constexpr float longest_transit_trip_minutes = 720;

[[noreturn]] void refuse(Vehicle_Type_Keys mode, const char* prefix = "") {
  THROW_FATAL_ERROR(prefix << "this mode is not considered yet in skimmer. " << static_cast<int>(mode));
}

bool has_transit_skims(Vehicle_Type_Keys mode) { return std::ranges::count(skimmed_transit_modes, mode) > 0; }

// Modes that share a record are mapped to the one under which it is kept, so a change to that
// record shows in all of them.
Vehicle_Type_Keys slot_owner(Vehicle_Type_Keys mode) {
  if (mode == KISS_AND_RIDE) return PARK_AND_RIDE;
  if (mode == KISS_AND_RAIL) return PARK_AND_RAIL;
  return is_drive_from_transit(mode) ? RIDE_AND_UNPARK : mode;
}

}  // namespace

std::size_t transit_slot(Vehicle_Type_Keys mode) {
  if (!is_transit(mode)) refuse(mode);
  return std::ranges::find(skimmed_transit_modes, slot_owner(mode)) - skimmed_transit_modes.begin();
}

}  // namespace velmora

using namespace Network_Skimming_Components::Implementations;

// Filled slots make transit count as present from the start; otherwise it stays unavailable until
// a record is allocated.
LOS_Value::LOS_Value_Implementation() {
  if (the_scenario().use_router_on_mode_choice) transit_.fill(Transit_LOS{});
}

// An existing record is returned with its values untouched. The reference points into `transit_`,
// so it is no longer valid once the slot is emptied.
Transit_LOS& LOS_Value::GetOrAllocateTransitLOS(Vehicle_Type_Keys mode) {
  std::optional<Transit_LOS>& record = GetTransitLOS(mode);
  if (!record) record = Transit_LOS{.ivttime = 0};
  return *record;
}

float LOS_Value::field(Vehicle_Type_Keys mode, float Transit_LOS::*member) const {
  const std::optional<Transit_LOS>& record = transit_[transit_slot(mode)];
  return record ? (*record).*member : unavailable;
}

float LOS_Value::_travel_time(Vehicle_Type_Keys mode) const {
  if (mode == SOV || mode == HOV || mode == SCHOOLBUS || mode == TAXI) return _auto_ttime;
  if (mode == BIKE || is_micromobility(mode)) return time_at(cycling_miles_per_hour);
  if (mode == WALK) return time_at(walking_miles_per_hour);
  if (mode == NO_MOVE) return 0;
  if (!is_transit(mode)) refuse(mode, "ERROR: ");
  const std::optional<Transit_LOS>& record = transit_[transit_slot(mode)];
  return record ? record->door_to_door_time() : unavailable;
}

float LOS_Value::_cost(Vehicle_Type_Keys mode) const {
  if (mode == SOV || mode == HOV) return _auto_cost;
  if (has_transit_skims(mode)) return _fare(mode);
  // Unlike `_travel_time`, this refuses no mode; whatever has no price here is free.
  if (mode != TAXI) return 0;
  const Scenario& scenario = the_scenario();
  // The division by 60 takes `_auto_ttime` as seconds: 600 seconds at 0.25 a minute add 2.50.
  return _auto_ttime * scenario.rideshare_cost_per_minute / 60.0f + scenario.rideshare_cost_per_mile * _auto_distance +
         scenario.rideshare_base_fare;
}

// Limits are exclusive, so 600 minutes of riding, 60 of walking and 60 of waiting, 720 in all, are
// already too long. Access by car counts for the transit modes that aren't reached on foot.
bool LOS_Value::_valid_mode_values(Vehicle_Type_Keys mode, float ivt, float wait, float walk, float auto_access,
                                   float /*transfers*/) {
  if (mode == SOV) return ivt < longest_drive_minutes;
  if (is_walk_and_transit(mode)) return ivt + walk + wait < longest_transit_trip_minutes;
  if (!has_transit_skims(mode)) refuse(mode);
  return ivt + walk + auto_access + wait < longest_transit_trip_minutes;
}

void LOS_Value::_reset() {
  Auto_LOS::operator=({0, 0, 0});
  transit_.fill(std::nullopt);
}

void LOS_Value::Copy(const LOS_Value& other) {
  Auto_LOS::operator=(other);
  // Merges instead of replacing: a slot that is empty in `other` keeps what it has here, while the
  // road values are overwritten in any case.
  for (std::size_t slot = 0; slot < transit_.size(); ++slot)
    if (other.transit_[slot]) transit_[slot] = other.transit_[slot];
}

void LOS_Value::_set_mode_to_unavailable(Vehicle_Type_Keys mode) {
  // The road values are shared, so this also affects HOV, SCHOOLBUS and TAXI.
  if (mode == SOV)
    Auto_LOS::operator=(no_road);
  else if (has_transit_skims(mode))
    GetTransitLOS(mode).reset();
  else
    refuse(mode);
}
