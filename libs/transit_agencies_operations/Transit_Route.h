#pragma once

#include <cstdint>

#include "core/Component.h"
#include "core/Model.h"

namespace Transit_Route_Components::Implementations {

// A line as the public knows it. Its capacities hold for every pattern that gives none of its own.
template <>
class Transit_Route_Implementation<MasterType_IntegratedModel> final : public Component<Transit_Route, Data_Object> {
 public:
  std::int64_t _uuid = -1;
  int _internal_id = -1;  // position in the network's `_transit_routes_container`
  Transit_Agency* _agency = nullptr;
  int _type = 0;  // GTFS route type, for a host to read: what runs is told by the types of the links
  int _seated_capacity = 0;
  int _standing_capacity = 0;
};

}  // namespace Transit_Route_Components::Implementations
