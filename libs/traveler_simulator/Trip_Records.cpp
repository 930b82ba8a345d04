/*
 * Builds the rows of finished trips and decides which of them get a path. Road trips come in
 * through `_Add_Trip_Record`, which works out the gap, lets `is_path_sampled` judge by it, stores
 * the path if so, and then writes the row with the path's id. Trips by several modes come in
 * through `_Add_MM_Trip_Record`, which has its own rule for paths and overwrites some fields. Both
 * share `_populate_trip_record`, and both need a plan whose arrival time is already set.
 */
#include "traveler_simulator/Trip_Records.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/skims/LOS_Value.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"
#include "traveler_simulator/vehicle/Vehicle_Draws.h"

namespace velmora {
namespace {

// Trips of this mode are written with 0 for origin and destination, even if the plan has both.
constexpr auto mode_without_places = static_cast<Vehicle_Type_Keys>(22);

// Ends the run if the type was never set, since the row would carry a meaningless type.
// `operation` only names the caller in the message.
void check_trip_type(const Movement_Plan& plan, const char* operation) {
  if (plan.trip_type != Trip_Types::NULL_TRIP) return;
  THROW_FATAL_ERROR("Attempting to write NULLTRIP to database for movement_plan uuid '"
                    << plan.uuid << "' in " << operation
                    << ". Check movement plan allocations and make sure trip_type is being explicitly set.");
}

Artificial_Trip artificial_trip(const Movement_Plan& plan) {
  return plan.vehicle ? plan.vehicle->artificial_trip : Artificial_Trip::no;
}

// The trips that came close to their plan keep their paths for the next run.
bool is_drawn_by_gap(const Movement_Plan& plan, float gap, const Scenario& scenario) {
  // Trips without a routed time or with an artificial end are kept out before the draw, whatever
  // their gap.
  if (plan.routed_travel_time <= 0 || artificial_trip(plan) != Artificial_Trip::no) return false;
  // `gap` is a copy, so the weight bears on the draw alone and not on the recorded gap. A weight
  // of 0.5 turns 0.4 into 0.2 and makes the path likelier to be kept.
  if (scenario.time_dependent_routing_weight_factor_affects_choice)
    gap *= scenario.time_dependent_routing_weight_factor;
  // The draw is keyed by the vehicle, or by the traveller if there is none, and by the whole
  // second of departure.
  const std::int32_t who = plan.vehicle ? plan.vehicle->vehicle_id : plan.traveler_id;
  return gap <= draw(Vehicle_Draw::path_by_gap, who, static_cast<std::int64_t>(plan.departed_time));
}

}  // namespace

io::Trip _populate_trip_record(const Movement_Plan& plan, int path_id, float gap) {
  const float day_start = the_scenario().start_time_in_seconds;
  // Gives 0 for a place that is null, so that a plan without an origin or destination can still be
  // written.
  const auto id_of = [&plan](const Activity_Location* location) {
    return location && plan.mode() != mode_without_places ? location->_uuid : 0;
  };
  // Any negative `path_id` becomes -1. Times are shifted by the start of the run: a departure at
  // 3600 in a run that starts at 18000 is written as 21600. The toll is 0 for a multimodal trip,
  // whatever the plan holds.
  return {.path = std::max(path_id, -1),
          .tour = plan.tour,
          .trip = plan.traveler_id,
          .start = plan.departed_time + day_start,
          .end = plan.arrival_time + day_start,
          .experienced_gap = gap,
          .origin = id_of(plan.origin_location),
          .destination = id_of(plan.destination_location),
          .purpose = plan.purpose,
          .mode = static_cast<int>(plan.mode()),
          .vehicle = plan.vehicle ? plan.vehicle->record : nullptr,
          .passengers = plan.passengers,
          .type = static_cast<int>(plan.trip_type),
          .travel_distance = plan.length,
          .skim_travel_time = recorded_skim_time(plan),
          .routed_travel_time = plan.routed_travel_time,
          .access_egress_ovtt = plan.access_egress_ovtt,
          .toll = is_multimodal(plan.mode()) ? 0 : plan.tolls_act,
          .has_artificial_trip = static_cast<int>(artificial_trip(plan)),
          .number_of_switches = plan.number_of_switches,
          .monetary_cost = plan.total_money,
          .initial_energy_level = plan.initial_energy_level,
          .final_energy_level = plan.final_energy_level};
}

float recorded_gap(const Movement_Plan& plan) {
  // The constant 1 is also what `is_path_sampled` then gets to draw by.
  return the_scenario().time_dependent_routing_use_msa ? 1 : plan._calculate_gap();
}

float recorded_skim_time(const Movement_Plan& plan) {
  return plan.skim_travel_time < unavailable ? plan.skim_travel_time : 0;
}

// The checks go from the general to the particular: the scenario's switch and a completed path
// come first, and in `convergence_mode` the draw alone decides, so that `asked` has no effect
// there.
bool is_path_sampled(const Movement_Plan& plan, float gap, bool asked) {
  const Scenario& scenario = the_scenario();
  if (!scenario.write_vehicle_trajectory || !plan.is_on_last_unit()) return false;
  if (scenario.convergence_mode) return is_drawn_by_gap(plan, gap, scenario);
  return asked ||
         (scenario.EV_charging && scenario.EV_write_all_trajectories && plan.vehicle && plan.vehicle->powertrain);
}

}  // namespace velmora

namespace Demand_Components::Implementations {

void Demand::_Add_Trip_Record(Movement_Plan& plan, bool record_path) {
  // In `convergence_mode` the work goes on with closed records, so paths are still sampled and
  // handed to `add_path_record`.
  if (!records_->is_open() && !the_scenario().convergence_mode) return;
  check_trip_type(plan, "_Add_Trip_Record");
  const float gap = recorded_gap(plan);
  // The path goes first because the row needs its id; -1 means that it has none.
  const int path_id = is_path_sampled(plan, gap, record_path) ? add_path_record(plan) : -1;
  records_->add(_populate_trip_record(plan, path_id, gap));
}

void Demand::_Add_MM_Trip_Record(const Movement_Plan& plan, bool record_path) {
  // Stands before the test for open records, so an unset type is fatal even in a run that writes
  // none.
  check_trip_type(plan, "_Add_MM_Trip_Record");
  if (!records_->is_open()) return;
  const Scenario& scenario = the_scenario();
  // Takes the plan's own gap, whatever `time_dependent_routing_use_msa` says, and no road path:
  // the multimodal one has a field of its own.
  io::Trip trip = _populate_trip_record(plan, -1, plan._calculate_gap());
  trip.path_multimodal =
      add_mm_path_record(plan, (record_path && scenario.write_vehicle_trajectory) || scenario.write_transit_trajectory);
  // These three replace what the plan said, so they must follow `_populate_trip_record`.
  trip.type = static_cast<int>(Trip_Types::ABM);
  trip.purpose = 0;
  trip.has_artificial_trip = 0;
  records_->add(std::move(trip));
}

}  // namespace Demand_Components::Implementations
