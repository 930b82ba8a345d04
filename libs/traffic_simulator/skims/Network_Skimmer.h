#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "traffic_simulator/skims/LOS_Value.h"
#include "traffic_simulator/skims/Skim_Table.h"

namespace velmora {
class Skim_Update_Cycle;
}  // namespace velmora

namespace Network_Skimming_Components::Implementations {

// Travel times and costs between zones, by time of day. Any thread may look them up. Times are seconds from the start
// of the run, and wrap after a day. A null location or zone is fatal.
template <>
class Basic_Network_Skimming_Implementation<MasterType_IntegratedModel> final
    : public Component<Network_Skimmer, Execution_Object> {
 public:
  // The network and its scenario have to outlive the skimmer.
  explicit Basic_Network_Skimming_Implementation(const Network& network) : network_(network) {}

  // Sets up a table for each period, read from the scenario's files as the two switches say.
  void _Initialize();

  // The table of the period that holds `time`, or the earliest that is left if that one has been released. With
  // `inclusive`, a period holds its end rather than its start. Valid until the iteration ends.
  const Skim_Table& _GetSkimTableForTime(float time, bool inclusive = false) const;

  static std::int32_t Get_Zone_IDX(const Activity_Location* location);
  static std::int32_t Get_Zone_IDX(const Zone* zone);

  // The values of all modes between two locations or two zones.
  template <class Place>
  LOS_Value _Get_LOS(const Place* origin, const Place* destination, float time) const {
    return _GetSkimTableForTime(time).cell(Get_Zone_IDX(origin), Get_Zone_IDX(destination));
  }

  // The seconds that a trip takes; at least `unavailable` where there is none, as from a link without a zone.
  float _Get_TTime(const Zone* origin, const Zone* destination, Vehicle_Type_Keys mode, float time) const;
  float _Get_TTime(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                   float time) const;
  float _Get_TTime(const Link* origin, const Link* destination, Vehicle_Type_Keys mode, float time) const;

  // The indexes of the zones that take at least `low` and less than `high` minutes, the nearest first. Allocates
  // nothing, and is valid until the iteration ends.
  std::span<const std::int32_t> zones_within_range(const Activity_Location* origin, float time, float low, float high,
                                                   Vehicle_Type_Keys mode) const {
    return _GetSkimTableForTime(time).zones_within_range(Get_Zone_IDX(origin), low, high, mode);
  }
  // Fills `zones` with those zones, in that order or the opposite one.
  void _Get_Locations_Within_Range(std::vector<Zone*>& zones, const Activity_Location* origin, float time, float low,
                                   float high, Vehicle_Type_Keys mode, bool ascending) const;

  // In seconds.
  float period_start(std::size_t index) const { return index == 0 ? 0 : period_end(index - 1); }
  float period_end(std::size_t index) const;

  // Releases the earliest table unless it is the only one. Fatal before the last iteration of its period.
  void _Free_Skim_Table();
  // To be called in a later iteration than that of their release, when no thread reads them any more.
  void delete_released_tables();

  bool _read_skims = false;
  bool _read_transit_skims = false;
  bool _write_skims = false;

  std::vector<float> _update_intervals;         // the periods' ends, in minutes
  std::vector<Owned<Skim_Table>> _skim_tables;  // by period; null once deleted
  Skim_Update_Cycle* _update_cycle = nullptr;   // what the skimmer's event drives, in a world with workers

 private:
  void read_tables();
  void create_tables();
  float seconds_between(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode, float time) const;

  const Network& network_;
  std::atomic<std::size_t> first_table_ = 0;  // those before it are released
};

}  // namespace Network_Skimming_Components::Implementations
