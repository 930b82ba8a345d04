#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

#include "routing/skims/Skim_Routing.h"
#include "routing/skims/Skim_Timetable.h"
#include "routing/skims/Transit_Skim_Graph.h"
#include "traffic_simulator/skims/LOS_Value.h"

namespace velmora {

// The trips of one tree to the locations of one zone, added up.
struct Transit_Sums {
  std::int32_t zone;  // its index
  std::int32_t count;
  Transit_LOS sums;  // times in minutes
};

// The graphs on which the trees of each mode grow. Each is made for its first tree, when it is known already where
// people find their parked cars.
class Transit_Skim_Graphs {
 public:
  // To be called before the trees of a period grow, with the crowds that are expected then.
  void renew_timetable();

  const Skim_Timetable& timetable() const { return *timetable_; }
  // The locations have to be the same each time. For any thread.
  const Transit_Skim_Graph& of(Vehicle_Type_Keys mode, Transit_Skim_Graph::Locations locations);

 private:
  struct Slot {
    std::once_flag made;
    std::optional<Transit_Skim_Graph> graph;
  };
  std::array<Slot, skimmed_transit_modes.size()> graphs_;
  std::optional<Skim_Timetable> timetable_;
};

}  // namespace velmora

namespace Routing_Components::Implementations {

// The tree of one transit mode, from all valid locations of the origin's zone at once. Only trips count that are mostly
// by transit and take less than half a day.
template <>
class Multimodal_Skim_Routing_Implementation<MasterType_IntegratedModel> final
    : public Component<Multimodal_Skim_Routing, Skim_Router> {
 public:
  // `graphs` has to outlive it.
  Multimodal_Skim_Routing_Implementation(const Skim_Locations& locations, Transit_Skim_Graphs& graphs,
                                         const Activity_Location* origin, Vehicle_Type_Keys mode)
      : Velmora_Component(locations, origin, mode), graphs_(graphs) {}

  // Leaves at `_departure_time` if that is later than now. Fatal without "multimodal_routing".
  void _Compute_Tree() override;

  // The drives that show whether a trip is mostly by transit: those of the period for which the tree grows.
  const Skim_Table* _drives = nullptr;

  // Stands for a tree that would find no trip.
  void forgo_tree() { sums_.emplace(); }

  // Hands over the sums of a new tree, for the zones that it reached; nothing if none has grown since the last time.
  std::optional<std::vector<Transit_Sums>> take_sums() { return std::exchange(sums_, std::nullopt); }

 private:
  Transit_Skim_Graphs& graphs_;
  std::optional<std::vector<Transit_Sums>> sums_;
};

}  // namespace Routing_Components::Implementations

namespace velmora {

// Whether trees of the mode can find any trip in the global network, which has to be multimodal: there is a line to
// board, and for ride-hailing an operator who offers the first or last mile.
bool is_worth_skimming(Vehicle_Type_Keys mode);

// The second by which half of that network's transit trips have started; 0 without any.
float middle_of_timetable();

// How many of that network's transit trips start in a period at whose `middle` the day's service hasn't begun yet, or
// is over; 0 if it isn't, and if they are less than a tenth of all.
std::size_t trips_missed_by_skims(float start, float middle, float end);

}  // namespace velmora
