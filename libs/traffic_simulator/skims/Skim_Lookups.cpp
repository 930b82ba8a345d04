// Looks up times and costs in the skim tables, for the skimmer and for the network.
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "core/Day_Length.h"
#include "core/Fatal_Error.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

using namespace Network_Skimming_Components::Implementations;
using namespace velmora;

namespace {

// A walker takes short cuts that a car can't.
constexpr double walked_share_of_distance = 0.9;

// NaN and infinity fail this comparison too, so a time that passes can be subtracted from a time
// of day.
bool is_usable(float seconds) { return std::abs(seconds) < seconds_per_day; }

// The time of a trip that arrives at `time`, but leaves in the period before. `unavailable` or more without one.
template <class Place>
float seconds_across_periods(const Network_Skimmer& skimmer, const Place* origin, const Place* destination,
                             Vehicle_Type_Keys mode, float time) {
  // At 36,600 s, in a period that starts at 36,000, 600 s have passed, so the table is asked about
  // 35,999, the last second of the period before. A trip of 900 s did leave in that period and
  // counts; one of 500 s would have left after 36,000 and doesn't.
  const float into_period = std::fmod(time, float{seconds_per_day}) - skimmer._GetSkimTableForTime(time)._start_time;
  const float seconds = skimmer._Get_TTime(origin, destination, mode, time - into_period - 1);
  return seconds > into_period ? seconds : unavailable;
}

// The time of a trip that arrives at `time`: the mean of leaving then, and of leaving that long before. Nothing may run
// any more when one arrives, as with the last bus.
template <class Place>
float seconds_to_arrive(const Network_Skimmer& skimmer, const Place* origin, const Place* destination,
                        Vehicle_Type_Keys mode, float time) {
  // The lookup takes a departure, but `time` is an arrival, so the first result only estimates
  // when the trip left. If it is 1,200 s for an arrival at 36,000, the second lookup asks about
  // 34,800; if that gives 1,500, the result is 1,350.
  const float first = skimmer._Get_TTime(origin, destination, mode, time);
  if (!is_usable(first)) return seconds_across_periods(skimmer, origin, destination, mode, time);
  const float second = skimmer._Get_TTime(origin, destination, mode, time - first);
  return is_usable(second) ? (first + second) * 0.5f : first;
}

Vehicle_Type_Keys way_back_if(bool asked, Vehicle_Type_Keys mode) {
  return asked && is_drive_to_from_transit(mode) ? Vehicle_Type_Keys::RIDE_AND_UNPARK : mode;
}

}  // namespace

const Skim_Table& Network_Skimmer::_GetSkimTableForTime(float time, bool inclusive) const {
  // Days repeat, and fractions of a second are dropped: 90,000.5 becomes 3,600.
  const float time_of_day = std::trunc(std::fmod(time, float{seconds_per_day}));
  // The first match wins, so the tables have to be in order of their ends. With ends at 3,600 and
  // 7,200, a time of 3,600 belongs to the second table, or with `inclusive` to the first.
  for (const auto& table : std::span(_skim_tables).subspan(first_table_))
    if (inclusive ? table->_end_time >= time_of_day : table->_end_time > time_of_day) return *table;
  THROW_FATAL_ERROR("GetSkimTableForTime failure:  time=(" << time << "," << time_of_day << ")");
}

std::int32_t Network_Skimmer::Get_Zone_IDX(const Activity_Location* location) {
  if (!location) THROW_FATAL_ERROR("Location is invalid. Address == " << location);
  return Get_Zone_IDX(location->_zone);
}

std::int32_t Network_Skimmer::Get_Zone_IDX(const Zone* zone) {
  if (!zone) THROW_FATAL_ERROR("Zone is invalid. Address == " << zone);
  return zone->_internal_id;
}

float Network_Skimmer::_Get_TTime(const Zone* origin, const Zone* destination, Vehicle_Type_Keys mode,
                                  float time) const {
  return seconds_between(Get_Zone_IDX(origin), Get_Zone_IDX(destination), mode, time);
}

float Network_Skimmer::_Get_TTime(const Activity_Location* origin, const Activity_Location* destination,
                                  Vehicle_Type_Keys mode, float time) const {
  return seconds_between(Get_Zone_IDX(origin), Get_Zone_IDX(destination), mode, time);
}

float Network_Skimmer::_Get_TTime(const Link* origin, const Link* destination, Vehicle_Type_Keys mode,
                                  float time) const {
  // A negative index would be fatal in the table's bounds check; a link that has one just can't be
  // reached.
  if (origin->zone_index < 0 || destination->zone_index < 0) return unavailable;
  return seconds_between(origin->zone_index, destination->zone_index, mode, time);
}

float Network_Skimmer::seconds_between(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode,
                                       float time) const {
  const Skim_Table& table = _GetSkimTableForTime(time);
  if (is_transit(mode)) {
    const Transit_LOS* const trip = table.by_transit(origin, destination, mode);
    if (!trip) return std::numeric_limits<float>::infinity();
    return trip->ivttime + trip->wait_time + trip->walk_acc_egr_time + trip->auto_acc_egr_time;
  }

  // This lookup comes first because it checks both indices: the taxi case then reads
  // `_zones_by_index` with an origin that lies within the table.
  const Auto_LOS road = table.by_car(origin, destination);
  switch (mode) {
    case Vehicle_Type_Keys::TAXI:
      return road._auto_ttime + network_._zones_by_index[origin]->_tnc_wait_time;
    case Vehicle_Type_Keys::BIKE:
      return road.time_at(cycling_miles_per_hour);
    case Vehicle_Type_Keys::WALK:
      return road.time_at(walking_miles_per_hour, walked_share_of_distance);
    default:
      return road._auto_ttime;
  }
}

void Network_Skimmer::_Get_Locations_Within_Range(std::vector<Zone*>& zones, const Activity_Location* origin,
                                                  float time, float low, float high, Vehicle_Type_Keys mode,
                                                  bool ascending) const {
  // The table appends to what it is given, so old entries have to go first.
  zones.clear();
  _GetSkimTableForTime(time)._Get_Locations_Within_Range(zones, Get_Zone_IDX(origin), low, high, mode, ascending);
}

template <class Place>
float Network::Get_TTime_impl(const Place* origin, const Place* destination, Vehicle_Type_Keys mode, float time,
                              bool averaged, bool transit_access_as_egress) const {
  // Only the very same object takes no time. Two locations of one zone still get the table's value
  // from that zone to itself.
  if (origin == destination) return 0;
  mode = way_back_if(transit_access_as_egress, mode);
  return averaged ? seconds_to_arrive(*_skimming_faculty, origin, destination, mode, time)
                  : _skimming_faculty->_Get_TTime(origin, destination, mode, time);
}

// The template's body is in this source file, so other files can link only to the kinds of place
// instantiated here.
template float Network::Get_TTime_impl(const Activity_Location*, const Activity_Location*, Vehicle_Type_Keys, float,
                                       bool, bool) const;
template float Network::Get_TTime_impl(const Zone*, const Zone*, Vehicle_Type_Keys, float, bool, bool) const;
template float Network::Get_TTime_impl(const Link*, const Link*, Vehicle_Type_Keys, float, bool, bool) const;

LOS_Value Network::_Get_Mode_LOS(const Activity_Location* origin, const Activity_Location* destination,
                                 Vehicle_Type_Keys mode, float time, bool from_arrival,
                                 bool drive_transit_as_return) const {
  if (from_arrival) {
    const float seconds =
        seconds_to_arrive(*_skimming_faculty, origin, destination, way_back_if(drive_transit_as_return, mode), time);
    // Turns the arrival into a departure, but not one before time 0: a trip of 900 s that arrives
    // at 600 is looked up at 0. Without a usable time the arrival itself serves for the lookup.
    if (is_usable(seconds)) time = std::max(time - seconds, 0.0f);
  }
  // Transit needs the whole cell. For the other modes only the part by car is filled, and the
  // transit values stay as `LOS_Value` sets them.
  if (is_transit(mode)) return _skimming_faculty->_Get_LOS(origin, destination, time);
  LOS_Value cell;
  static_cast<Auto_LOS&>(cell) = _skimming_faculty->_GetSkimTableForTime(time).by_car(
      Network_Skimmer::Get_Zone_IDX(origin), Network_Skimmer::Get_Zone_IDX(destination));
  return cell;
}

std::pair<float, float> Network::_Get_GenCost_Statistics(const Zone* origin, const Zone* destination,
                                                         Vehicle_Type_Keys mode, float start_hour, float end_hour,
                                                         float value_of_time) const {
  float sum = 0;
  float count = 0;
  float shortest = unavailable;
  float longest = 0;
  for (float hour = start_hour; hour < end_hour; ++hour, ++count) {
    const float minutes = _skimming_faculty->_Get_TTime(origin, destination, mode, hour * 3600.0f) / 60.0f;
    const float cost = _skimming_faculty->_Get_LOS(origin, destination, hour * 3600.0f)._cost(mode);
    // `value_of_time` is money per hour, so a cost of 5 at 20 an hour adds 15 minutes. The
    // shortest and longest times leave the cost out.
    sum = sum + minutes + cost / value_of_time * 60.0f;
    shortest = std::min(shortest, minutes);
    longest = std::max(longest, minutes);
  }
  // An unreachable pair has no spread.
  if (std::abs(sum) < std::numeric_limits<float>::min() || !std::isfinite(sum)) return {unavailable, 0.0f};
  // A sum that isn't 0 means that at least one hour was counted, so `count` isn't 0 here. Times of
  // 20 and 30 minutes without costs give a mean of 25 and a spread of 0.4.
  const float mean = sum / count;
  return {mean, (longest - shortest) / mean};
}
