#pragma once

#include <array>
#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <vector>

#include "core/Model.h"
#include "traffic_simulator/skims/LOS_Value.h"

namespace velmora {

// The level of service from one zone to all zones, which are given by their index. One thread fills it, roads first;
// from then on any number may read it.
class Skim_Row {
 public:
  // A transit mode's values to one destination.
  struct Transit_Trip {
    std::int32_t destination;
    Transit_LOS values;
  };

  // Takes a value for each zone. That within `origin` is repaired.
  void set_roads(const Zone& origin, std::vector<Auto_LOS> roads);
  // Takes the trips of a mode, at most one to a zone; the other zones it doesn't connect.
  void set_transit(Vehicle_Type_Keys mode, std::span<const Transit_Trip> trips);

  const Auto_LOS& by_car(std::int32_t destination) const { return roads_[destination]; }
  // Null where the mode doesn't connect the two.
  const Transit_LOS* by_transit(std::int32_t destination, Vehicle_Type_Keys mode) const {
    return transit_[transit_slot(mode)].find(destination);
  }

  // The seconds from door to door by a transit mode, or without one by car; `unavailable` where there is no trip.
  float seconds_to(std::int32_t destination, std::optional<Vehicle_Type_Keys> transit_mode) const;
  // All zones by ascending `seconds_to`, then by index; none if the mode leads nowhere. A list is sorted when it is
  // first asked for, in place: most never are.
  std::span<const std::int32_t> _sorted_los(std::optional<Vehicle_Type_Keys> transit_mode) const;

 private:
  struct Sorted_Zones {
    std::vector<std::int32_t> zones;
    std::once_flag sorted;
  };

  struct Transit_Records {
    const Transit_LOS* find(std::int32_t destination) const {
      return records.empty() || number[destination] == 0 ? nullptr : &records[number[destination] - 1];
    }

    std::vector<std::uint32_t> number;  // by destination: position in `records` plus 1, or 0; empty without records
    std::vector<Transit_LOS> records;
    mutable Sorted_Zones order;
  };

  void _Sort_LOS(std::span<std::int32_t> zones, std::optional<Vehicle_Type_Keys> transit_mode) const;

  std::vector<Auto_LOS> roads_;
  mutable Sorted_Zones road_order_;
  std::array<Transit_Records, skimmed_transit_modes.size()> transit_;
};

// A row for each zone.
using Skim_Rows = std::vector<Skim_Row>;

// The drive within a zone, without impossible values. A length of 0, as from a location to itself, or an absurd one is
// replaced by an estimate from the zone's area, which is infinite without a usable area. A time of 0 is replaced by one
// that follows from the length.
Auto_LOS repaired_drive_within(const Zone& zone, Auto_LOS drive);

}  // namespace velmora
