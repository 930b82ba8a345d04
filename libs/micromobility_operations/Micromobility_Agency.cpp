#include "micromobility_operations/Micromobility_Agency.h"

#include "core/World.h"

namespace Micromobility_Agency_Components::Implementations {

Micromobility_Agency::Micromobility_Agency_Implementation()
    : _mm_trip_records(velmora::World::Instance().num_threads()) {}

}  // namespace Micromobility_Agency_Components::Implementations
