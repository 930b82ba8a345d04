#include "traveler_simulator/vehicle/Vehicle_Map.h"

#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {

// It is never destroyed, because a host's vehicles may outlast any static object.
Vehicle_Map& Vehicle_Map::instance() {
  static Vehicle_Map& map = *new Vehicle_Map;
  return map;
}

void Vehicle_Map::add(Vehicle& vehicle) {
  const std::scoped_lock lock(mutex_);
  vehicles_[vehicle.api_id] = &vehicle;
  vehicle.is_in_vehicle_map = true;
}

void Vehicle_Map::remove(const Vehicle& vehicle) {
  const std::scoped_lock lock(mutex_);
  const auto found = vehicles_.find(vehicle.api_id);
  if (found != vehicles_.end() && found->second == &vehicle) vehicles_.erase(found);
}

Vehicle* Vehicle_Map::find(int api_id) const {
  const std::scoped_lock lock(mutex_);
  const auto found = vehicles_.find(api_id);
  return found == vehicles_.end() ? nullptr : found->second;
}

void Vehicle_Map::for_each(const std::function<void(const Vehicle&)>& visit) const {
  const std::scoped_lock lock(mutex_);
  for (const auto& [id, vehicle] : vehicles_) visit(*vehicle);
}

}  // namespace velmora
