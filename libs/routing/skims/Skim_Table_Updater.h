#pragma once

#include <span>
#include <sstream>
#include <string>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "routing/skims/Multimodal_Skim_Routing.h"
#include "routing/skims/Skim_Routing.h"
#include "traffic_simulator/skims/Skim_Locations.h"
#include "traffic_simulator/skims/Skim_Row.h"

namespace velmora {

// The routers whose trees make up the row of one zone.
struct Zone_Routers {
  std::vector<Owned<Skim_Routing>> _skim_routers;
  std::vector<Owned<Multimodal_Skim_Routing>> _transit_skim_routers;  // one a mode, or none
};

// What the skims are measured with.
struct Skim_Trees {
  Skim_Locations locations;
  Transit_Skim_Graphs transit_graphs;
  std::vector<Zone_Routers> routers;  // by zone index
  bool with_transit = false;          // else every transit mode keeps its values
};

}  // namespace velmora

namespace Network_Skimming_Components::Implementations {

// Turns trees into the rows of a share of the zones; there is one for each worker thread. A pair of zones gets the mean
// over its pairs of locations, if enough of them were connected, averaged with its values from the skim files. A zone
// keeps its values by a mode for which no tree has grown since the last update.
template <>
class Skim_Table_Updater_Implementation<MasterType_IntegratedModel> final
    : public Component<Skim_Table_Updater, Execution_Object> {
 public:
  // For the zones whose index leaves `partition` when divided by `partitions`. `trees` has to outlive it.
  Skim_Table_Updater_Implementation(const Skim_Trees& trees, int partition, int partitions)
      : trees_(trees), partition_(partition), partitions_(partitions) {}

  // Fills its zones' `rows` as the next values of `table`, which it leaves as it is.
  void update(const Skim_Table& table, Skim_Rows& rows);
  // Has that done later in this iteration.
  void dispatch(const Skim_Table& table, Skim_Rows& rows);

  // A line for each pair of locations that no road connected in the latest update.
  std::string errors() const { return errors_.str(); }

 private:
  using Trips = std::vector<Skim_Row::Transit_Trip>;

  static void Skim_Updater_Conditional(Skim_Table_Updater* updater, Event_Response& response);

  void _Update_LOS_For_Partition();
  std::vector<Auto_LOS> roads_from(const Zone& zone);
  void set_transit_from(const Zone& zone, Skim_Row& row) const;
  Trips measured_trips(const Zone& zone, Vehicle_Type_Keys mode, std::span<const Transit_Sums> measured) const;
  Trips earlier_trips(const Zone& zone, Vehicle_Type_Keys mode) const;

  const Skim_Trees& trees_;
  const int partition_;
  const int partitions_;
  const Skim_Table* table_ = nullptr;
  std::span<Skim_Row> rows_;
  std::ostringstream errors_;
};

}  // namespace Network_Skimming_Components::Implementations
