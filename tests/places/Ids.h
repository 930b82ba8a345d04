#pragma once

#include <vector>

#include "traffic_simulator/Link.h"

// The ids of locations, zones or facilities, or the codes of links.
template <class Objects>
std::vector<int> ids(const Objects& objects) {
  std::vector<int> result;
  for (const auto* object : objects) {
    if constexpr (requires { object->uuid; })
      result.push_back(object->uuid);
    else
      result.push_back(object->_uuid);
  }
  return result;
}
