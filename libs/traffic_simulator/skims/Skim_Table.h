#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/skims/LOS_Value.h"
#include "traffic_simulator/skims/Skim_Row.h"

namespace Network_Skimming_Components::Implementations {

// The level of service between all zones in one period. Zones are given by their index; one outside the table is fatal.
// Any number of threads may read it, also while one fills it.
template <>
class Skim_Table_Implementation<MasterType_IntegratedModel> final : public Component<Skim_Table, Data_Object> {
 public:
  // A table in which no zone can be reached, and which takes next to no memory. `zones` has to outlive it.
  Skim_Table_Implementation(std::span<Zone* const> zones, float start_time, float end_time);

  // Puts new values in place, all at once; tables may share them. Returns those from before, which the caller keeps for
  // as long as another thread may be reading them.
  std::shared_ptr<const Skim_Rows> fill(std::shared_ptr<const Skim_Rows> rows);

  bool is_filled() const { return rows_.load(std::memory_order_acquire); }

  LOS_Value cell(std::int32_t origin, std::int32_t destination) const;
  Auto_LOS by_car(std::int32_t origin, std::int32_t destination) const;
  // Starts to fetch the same from memory. A region's table is far larger than the caches, and fetches can overlap.
  void prefetch_by_car(std::int32_t origin, std::int32_t destination) const;
  // Null where the mode doesn't connect the two. Valid until the iteration ends.
  const Transit_LOS* by_transit(std::int32_t origin, std::int32_t destination, Vehicle_Type_Keys mode) const;

  // The zones that take at least `low` and less than `high` minutes from `origin`, the nearest first. Walking counts as
  // ten times the time by car, cycling as three times. Allocates nothing, and is valid until the iteration ends.
  std::span<const std::int32_t> zones_within_range(std::int32_t origin, float low, float high,
                                                   Vehicle_Type_Keys mode) const;
  // Appends those zones, in that order or the opposite one.
  void _Get_Locations_Within_Range(std::vector<Zone*>& zones, std::int32_t origin, float low, float high,
                                   Vehicle_Type_Keys mode, bool ascending) const;

  const float _start_time;  // seconds; the period doesn't include its end
  const float _end_time;

 private:
  // Null in a table that nothing has filled.
  const Skim_Row* checked_row(std::int32_t origin, std::int32_t destination) const;
  Auto_LOS road_in(const Skim_Row* row, std::int32_t origin, std::int32_t destination) const;

  std::span<Zone* const> zones_;
  std::vector<std::int32_t> all_zones_;  // by index: their order in a table that isn't filled
  std::shared_ptr<const Skim_Rows> owned_rows_;
  std::atomic<const Skim_Row*> rows_ = nullptr;  // the same, for readers
};

}  // namespace Network_Skimming_Components::Implementations
