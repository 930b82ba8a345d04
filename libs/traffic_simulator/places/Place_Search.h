// What the network needs to find the places nearest to a point.
#pragma once

#include <map>
#include <mutex>
#include <optional>

#include "core/Model.h"
#include "traffic_simulator/places/Parking_Type.h"
#include "traffic_simulator/places/Point_Index.h"

namespace Network_Components::Implementations {

// A position in metres, and the zone in which it lies.
struct XYZone {
  float x = 0;
  float y = 0;
  Zone* zone = nullptr;
};

// The position as a point; fatal unless it is finite.
Point cartesian_from_x(const XYZone* position);

}  // namespace Network_Components::Implementations

namespace velmora {

// All threads share these. Each is built by the first search that needs it, so a host that only routes has none.
struct Place_Indexes {
  std::once_flag locations_built;
  std::optional<Point_Index> locations;

  std::once_flag parking_built;
  std::optional<Point_Index> parking;
  std::map<Parking_Components::Types::PARKING_TYPE, Point_Index> parking_by_type;
};

}  // namespace velmora
