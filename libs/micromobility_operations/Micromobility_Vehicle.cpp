/*
 * Takes an e-scooter through one ride at a time. `plan_trip` has the route found and keeps the
 * plan, `_schedule_trip` uses it up and opens a trip record, and `put_back` closes the record and
 * returns the vehicle to its agency. `_schedule_trip` dereferences the plan without a check, so
 * each call needs a `plan_trip` before it. Without a valid route no record is opened, and
 * `put_back` then just parks the vehicle where it stood.
 */
#include "micromobility_operations/Micromobility_Vehicle.h"

#include <utility>

#include "core/Clock.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/Trip_Records.h"

namespace Vehicle_Components::Implementations {
namespace {

const velmora::Vehicle_Characteristics escooter_characteristics;

double clock_now() { return clock_time(the_scenario(), now()); }

// Nothing holds a ride up, so its plan is complete before it begins.
void ride_as_routed(Movement_Plan& ride) {
  for (Trajectory_Unit& unit : ride.trajectory_container) unit.enter_time = unit.multimodal->est.start_time;
  // The ride counts as being on its last unit: 4 for a route of five.
  ride.current_trajectory_index = std::ssize(ride.trajectory_container) - 1;
  // Counts from the departure given to `plan_trip`, not from the clock: 1000 and a route of 240
  // seconds give 1240, even if the rider starts later.
  ride.arrival_time = ride.departed_time + ride.routed_time_to_arrival();
}

}  // namespace

Micromobility_Vehicle::Micromobility_Vehicle_Implementation(Micromobility_Agency& agency, std::int32_t internal_id,
                                                            std::shared_ptr<io::Vehicle> row,
                                                            Activity_Location& location)
    : Vehicle(static_cast<std::int32_t>(row->vehicle_id), velmora::Vehicle_Use::other, escooter_characteristics, row),
      _internal_id(internal_id),
      _location(&location),
      _agency(agency) {}

Micromobility_Vehicle::~Micromobility_Vehicle_Implementation() = default;

void Micromobility_Vehicle::plan_trip(Activity_Location& destination, float departure) {
  planned_ride_ = std::make_unique<Movement_Plan>();
  Movement_Plan& ride = *planned_ride_;
  ride.mode(Vehicle_Type_Keys::BIKE);
  ride.vehicle = this;
  ride.origin_location = _location;
  ride.destination_location = &destination;
  ride.departed_time = departure;
  Routing_Request::find_route(ride, departure);
}

std::optional<float> Micromobility_Vehicle::_schedule_trip(std::shared_ptr<io::Person> rider) {
  // Moving the plan out frees it on either return, so a second call needs a new plan.
  const std::unique_ptr<Movement_Plan> ride = std::move(planned_ride_);
  if (!ride->valid_trajectory) return std::nullopt;
  ride_as_routed(*ride);
  _create_trip_record(*ride, Types::MM_Status::ridden, std::move(rider));
  // Set as the ride starts, not as it ends. The agency finds free e-scooters by this field, so the
  // vehicle has to be claimed by now.
  _location = ride->destination_location;
  return ride->routed_time_to_arrival();
}

void Micromobility_Vehicle::put_back() {
  if (_trip_record) {
    _trip_record->end = clock_now();
    // The exchange empties the member, so that another `put_back` without a ride adds no second
    // row.
    the_demand().records().add(*std::exchange(_trip_record, std::nullopt));
  }
  // Last, because once it is parked another thread may claim the e-scooter and start a ride that
  // writes the same members.
  _agency.park(*this);
}

void Micromobility_Vehicle::_create_trip_record(Movement_Plan& ride, Types::MM_Status status,
                                                std::shared_ptr<io::Person> rider) {
  _trip_record = {
      .start = clock_now(), .vehicle = record, .status = static_cast<int>(status), .person = std::move(rider)};
  // Otherwise the row keeps only its times, vehicle, status and person; `put_back` still adds it.
  if (the_scenario().write_demand_to_database || the_scenario().convergence_mode)
    _extract_mm_trip_info_from_movement_plan(ride);
}

void Micromobility_Vehicle::_extract_mm_trip_info_from_movement_plan(Movement_Plan& ride) {
  using namespace Demand_Components::Implementations;
  // Only the path depends on sampling; the fields below are filled for each ride that gets here.
  if (is_path_sampled(ride, recorded_gap(ride), records_path)) _trip_record->path = the_demand().add_path_record(ride);
  _trip_record->origin = ride.origin_location->_uuid;
  _trip_record->destination = ride.destination_location->_uuid;
  _trip_record->travel_distance = ride.length;
  _trip_record->skim_travel_time = recorded_skim_time(ride);
  _trip_record->routed_travel_time = ride.routed_travel_time;
}

}  // namespace Vehicle_Components::Implementations
