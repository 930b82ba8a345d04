#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "core/Allocation.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traveler_simulator/vehicle/Vehicle_Characteristics.h"

namespace day {

// A row of the table "Trip" that hasn't begun.
struct Vehicle_Trip {
  float departure;  // seconds from the start of the run
  std::int32_t id;
  std::int32_t origin;  // positions among the network's locations
  std::int32_t destination;
  Vehicle_Type_Keys mode;
};

// An agent of the host's own that starts its share of the trips, each at its time. There are several, so that the
// workers share the routing.
class Trip_Starter final : public velmora::Component<Trip_Starter, velmora::Execution_Object> {
 public:
  // Takes every `stride`th of the trips from the `first` on. They are sorted by departure, and outlive it.
  Trip_Starter(const std::vector<Vehicle_Trip>& trips, std::size_t first, std::size_t stride);
  ~Trip_Starter() override;

  int trips_without_route() const { return trips_without_route_; }

 private:
  static void Departure_Conditional(Trip_Starter* starter, velmora::Event_Response& response);
  velmora::Revision next_departure() const;
  void start_next_trip();
  void release_arrived_vehicles();

  const std::vector<Vehicle_Trip>& trips_;
  std::size_t next_;
  std::size_t stride_;
  std::map<Vehicle_Type_Keys, velmora::Vehicle_Characteristics> kinds_;
  std::vector<std::unique_ptr<Vehicle>> vehicles_;
  std::size_t vehicles_kept_ = 0;  // by the last release
  int trips_without_route_ = 0;
};

// The rows of the input demand database's table "Trip" that name no person: each is a vehicle of its "mode", which is
// routed when it leaves its "origin" for its "destination" at the clock time "start".
class Vehicle_Trips {
 public:
  // Reads and schedules them, for a region that is about to run. A bad row is a fatal error.
  Vehicle_Trips();

  // Says which rows weren't driven, if any.
  void print_summary() const;

 private:
  std::vector<Vehicle_Trip> trips_;
  int trips_outside_run_ = 0;
  std::int64_t trips_of_persons_ = 0;
  std::vector<velmora::Owned<Trip_Starter>> starters_;
};

}  // namespace day
