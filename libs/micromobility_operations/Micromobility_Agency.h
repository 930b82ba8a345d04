#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "traffic_simulator/places/Point_Index.h"
#include "transit_agencies_operations/Fleet.h"

namespace velmora::io {
struct Vehicle;
}

namespace Fleet_Components::Implementations {

template <>
class Micromobility_Fleet_Implementation<MasterType_IntegratedModel> final
    : public Component<Micromobility_Fleet, Fleet_Implementation> {};

}  // namespace Fleet_Components::Implementations

namespace Micromobility_Agency_Components::Implementations {

// An operator of shared bicycles or scooters. It knows where its dockless e-scooters stand, and gives each to one
// traveller at a time; any thread may claim and park them. It is never scheduled.
template <>
class Micromobility_Agency_Implementation<MasterType_IntegratedModel> final
    : public Component<Micromobility_Agency, Execution_Object> {
 public:
  // Seconds from reaching an e-scooter until riding off.
  static constexpr float pickup_time = 30;

  // Its e-scooters in one zone.
  struct Zone_Use {
    std::vector<Micromobility_Vehicle*> vehicles;  // those that stand there, in the order in which they came
    std::int32_t pickups = 0;                      // by the zone in which the traveller was
  };

  Micromobility_Agency_Implementation();
  ~Micromobility_Agency_Implementation();

  // A new e-scooter that stands at `location`, before the world turns. That zone is then one in which travellers
  // consider e-scooters, but they ride only those of the network's first agency. Its row of "Vehicle" has to be stored.
  Micromobility_Vehicle& add_escooter(std::shared_ptr<io::Vehicle> row, Activity_Location& location);

  // The free e-scooter nearest to a traveller, which nobody else can have until it is parked again; or null, if none is
  // nearer than so many metres.
  Micromobility_Vehicle* claim_nearest(const Activity_Location& origin,
                                       double reach = std::numeric_limits<double>::infinity());
  // Offers an e-scooter at its `_location`; it is fatal if it has none.
  void park(Micromobility_Vehicle& escooter);

  // By zone index; empty without e-scooters. Not for use while the world turns.
  std::span<const Zone_Use> zones() const { return zones_; }

  Micromobility_Fleet _fleet;
  int _uuid = -1;
  int _internal_id = -1;  // position in the network's `_micromobility_agencies_container`

 private:
  // For the holder of the lock.
  void _insert_escooter_into_rtree(const Micromobility_Vehicle& escooter);
  void _remove_escooter_from_rtree(const Micromobility_Vehicle& escooter);
  void _add_to_current_structure(Micromobility_Vehicle& escooter, int zone);
  void _remove_from_current_structure(const Micromobility_Vehicle& escooter, int zone);

  std::vector<std::unique_ptr<Micromobility_Vehicle>> _vehicles;
  Spin_Lock _lock = 0;  // guards the free e-scooters, in the r-tree and by zone
  Point_Index _escooter_rtree;
  std::vector<Zone_Use> zones_;
};

}  // namespace Micromobility_Agency_Components::Implementations
