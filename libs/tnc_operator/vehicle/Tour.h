#pragma once

#include <cstddef>
#include <vector>

#include "core/Allocation.h"
#include "core/Model.h"
#include "database_schema/demand/Shared_Mobility.h"
#include "tnc_operator/TNC_Operator_Types.h"
#include "tnc_operator/vehicle/TNC_Status.h"
#include "transit_agencies_operations/Passenger.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {

// The way of a ride-hailing car from one stop to the next, and its row of "TNC_Trip".
struct Leg {
  // A leg that starts now. Its row says that it starts and ends at `place`, until it has driven elsewhere. `request` is
  // null unless the leg leads to a pickup or a drop-off.
  Leg(const TNC_Vehicle& car, Type_Vehicle_TNC_Action action, Place place, const TNC_Request* request);
  Leg(Leg&&) noexcept;
  ~Leg();

  // Gives it a plan, which is yet to be routed. Without a location at either end it leads from link to link.
  void _create_tnc_movement_plan(TNC_Vehicle& car, Place from, Place to);
  // The plan won't be driven.
  void drop_route();
  // The same, and the leg ends now at the place where it began.
  void end_undriven_at(Place place);
  // From now on it leads to this stop.
  void serve(Type_Vehicle_TNC_Action action, const TNC_Request& request);
  // Completes the row, once the plan has arrived, and records the path if that is sampled.
  void _extract_tnc_trip_info_from_movement_plan(const TNC_Vehicle& car);

  io::TNC_Trip record;
  Owned<Movement_Plan> plan;  // null for a stop without driving
  Artificial_Trip artificial = Artificial_Trip::no;
};

// The legs of a car since it was last idle.
class Tour {
 public:
  Leg& add(Leg leg) { return legs_.emplace_back(std::move(leg)); }
  void drop_last() { legs_.pop_back(); }
  // Has the rows of the legs written, and forgets the legs.
  void hand_in();

  std::size_t size() const { return legs_.size(); }
  Leg& last() { return legs_.back(); }

  // How the ride of a party that has been on board from `first_leg` on ends with the last leg.
  Ride_End end_of_ride(std::size_t first_leg) const;
  // The links that were driven from `first_leg` on. One that ends a leg and starts the next appears once. Planned times
  // run on from leg to leg.
  std::vector<Trajectory_Unit> _stitch_movement_plans(std::size_t first_leg) const;

 private:
  std::vector<Leg> legs_;
};

}  // namespace velmora
