#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/skims/LOS_Value.h"

namespace Network_Skimming_Components::Implementations {

// The level of service between all zones in one period. It takes memory only for what has been set, so that a day of
// untouched tables costs nothing. Zones are given by their index; one outside the table is fatal. Any number of threads
// may read while none writes.
template <>
class Skim_Table_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Skim_Table, velmora::Data_Object> {
 public:
  // A table in which no zone can be reached. `zones` has to outlive it.
  Skim_Table_Implementation(std::span<Zone* const> zones, float start_time, float end_time);

  LOS_Value cell(std::int32_t origin, std::int32_t destination) const;
  Auto_LOS by_car(std::int32_t origin, std::int32_t destination) const;
  // Null where the mode doesn't connect the two.
  const Transit_LOS* by_transit(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode) const;

  void set(std::int32_t origin, std::int32_t destination, const Auto_LOS& values);
  void set(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode, const Transit_LOS& values);

  // Where the distance within a zone is 0 or absurd, estimates it from the zone's area. Without a usable area it is
  // unavailable.
  void repair_intrazonal_distances();

  // Appends the zones that take at least `low` and less than `high` minutes from `origin`, ordered by that time.
  // Walking counts as ten times the time by car, cycling as three times.
  void _Get_Locations_Within_Range(std::vector<Zone*>& zones, std::int32_t origin, float low, float high,
                                   Vehicle_Type_Keys mode, bool ascending) const;

  const float _start_time;  // seconds; the period doesn't include its end
  const float _end_time;

 private:
  // The records of one mode from one origin.
  struct Transit_Row {
    std::vector<std::uint32_t> number;  // by destination: position in `records` plus 1, or 0; empty without records
    std::vector<Transit_LOS> records;
  };

  void check(std::int32_t origin, std::int32_t destination) const;

  std::span<Zone* const> zones_;
  // Each of these is empty until a value is set in it.
  std::vector<Auto_LOS> within_zones_;
  std::vector<Auto_LOS> between_zones_;  // row-major; the diagonal isn't used
  std::array<std::vector<Transit_Row>, skimmed_transit_modes.size()> transit_rows_;
};

}  // namespace Network_Skimming_Components::Implementations
