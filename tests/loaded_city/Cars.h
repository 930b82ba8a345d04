#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "core/Allocation.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace city {

// A vehicle with one trip along given links, which remembers how that ended.
class Car : public Vehicle {
 public:
  using Characteristics = velmora::Vehicle_Characteristics;

  Car(int id, const std::vector<int>& link_codes, int departure, Vehicle_Type_Keys mode, const Characteristics& kind);

  float travel_time() const { return plan.arrival_time - plan.departed_time; }
  // When it entered the link at this position of its route.
  float entered(std::size_t position) const { return plan.trajectory_container[position].enter_time; }
  bool has_arrived() const { return ends == 1 && artificial_trip == velmora::Artificial_Trip::no; }

  Movement_Plan plan;
  int ends = 0;

 private:
  void unloaded() override { ++ends; }
};

// Cars that start by themselves, for a region that is about to run.
class Cars {
 public:
  Cars();
  ~Cars();

  // `departure` is a second of the run. `kind` has to outlive the cars.
  Car& add(const std::vector<int>& link_codes, int departure, Vehicle_Type_Keys mode = Vehicle_Type_Keys::SOV,
           const Car::Characteristics& kind = ordinary);
  // Has `look` called when all else of this second of the run is done.
  void at(int second, std::function<void()> look);

  std::deque<Car> all;

 private:
  class Errands;

  static inline const Car::Characteristics ordinary;

  velmora::Owned<Errands> departures_;
  velmora::Owned<Errands> looks_;
};

}  // namespace city
