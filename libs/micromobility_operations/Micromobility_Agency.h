#pragma once

#include <memory>
#include <vector>

#include "core/Component.h"
#include "core/Execution_Object.h"
#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "repository/Random_Engine.h"
#include "transit_agencies_operations/Fleet.h"

namespace velmora::io {
struct MM_Trip;
}

namespace Fleet_Components::Implementations {

template <>
class Micromobility_Fleet_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Micromobility_Fleet, Fleet_Implementation> {
 public:
  RNG_Components::Implementations::RandomEngine _random_engine;
};

}  // namespace Fleet_Components::Implementations

namespace Micromobility_Agency_Components::Implementations {

// An operator of shared bicycles or scooters. It is never scheduled.
template <>
class Micromobility_Agency_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Micromobility_Agency, velmora::Execution_Object> {
 public:
  // An agency with an empty fleet, and a list of trip records for each of the world's workers.
  Micromobility_Agency_Implementation();

  Micromobility_Fleet _fleet;
  int _uuid = -1;
  int _internal_id = -1;  // position in the network's `_micromobility_agencies_container`
  velmora::Spin_Lock _lock;
  RNG_Components::Implementations::RandomEngine _random_engine;
  std::vector<std::vector<std::shared_ptr<velmora::io::MM_Trip>>> _mm_trip_records;
};

}  // namespace Micromobility_Agency_Components::Implementations
