#pragma once

#include <functional>
#include <map>
#include <mutex>

#include "core/Model.h"

namespace velmora {

// The vehicles that the traffic API knows, by their API ids: each from its first departure until it is destroyed. For
// any thread.
class Vehicle_Map {
 public:
  static Vehicle_Map& instance();

  void add(Vehicle& vehicle);
  void remove(const Vehicle& vehicle);

  // Null for an unknown id.
  Vehicle* find(int api_id) const;
  // In the order of the ids. `visit` must not use the map.
  void for_each(const std::function<void(const Vehicle&)>& visit) const;

 private:
  mutable std::mutex mutex_;
  std::map<int, Vehicle*> vehicles_;
};

}  // namespace velmora
