/*
 * Gathers cars under a lock and lets them look in order.
 */
#include "traffic_flow/Parking_Queue.h"

#include <algorithm>

#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {

void Parking_Queue::add(Vehicle& car) {
  const std::scoped_lock guard(mutex_);
  cars_.push_back(&car);
}

void Parking_Queue::serve() {
  // Held while the cars look, so `look_for_parking` must not call back into this queue.
  const std::scoped_lock guard(mutex_);
  std::ranges::sort(cars_, {}, [](const Vehicle* car) { return car->movement_plan()->traveler_id; });
  for (Vehicle* car : cars_) car->look_for_parking();
  cars_.clear();
}

}  // namespace velmora
