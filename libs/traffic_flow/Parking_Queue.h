#pragma once

#include <mutex>
#include <vector>

#include "core/Model.h"

namespace velmora {

// The cars that look for parking in an interval. Workers reach them in any order, which must not decide who gets the
// last space. So they wait until all vehicles have moved, then look one after the other, by the ids of their drivers.
// For any thread.
class Parking_Queue {
 public:
  void add(Vehicle& car);
  // Has all of them look. Every district calls it: the first call does the work, and the others wait for that.
  void serve();

 private:
  std::mutex mutex_;
  std::vector<Vehicle*> cars_;
};

}  // namespace velmora
