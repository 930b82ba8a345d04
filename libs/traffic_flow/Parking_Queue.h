#pragma once

#include <mutex>
#include <vector>

#include "core/Model.h"

namespace velmora {

// The cars that look for parking in an interval. Workers reach them in any order, and which of these is faster must not
// decide who gets the last space: so they look when all have moved, by the ids of their drivers. For any thread.
class Parking_Queue {
 public:
  void add(Vehicle& car);
  // Has all of them look. Whoever calls it next only waits until they have.
  void serve();

 private:
  std::mutex mutex_;
  std::vector<Vehicle*> cars_;
};

}  // namespace velmora
