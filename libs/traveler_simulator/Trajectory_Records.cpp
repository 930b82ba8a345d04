// A plan's trajectory as the path writer takes it.
#include <algorithm>
#include <cstdint>
#include <vector>

#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace Demand_Components::Implementations {
namespace {

// Sets the time at which each link was really entered beside the routed one. The latter is counted
// from departure, and `make_unit` leaves it 0 on links that aren't roads.
std::vector<h5::Road_Path_Link> road_links(const Movement_Plan& plan) {
  std::vector<h5::Road_Path_Link> links;
  links.reserve(plan.trajectory_container.size());
  for (const Trajectory_Unit& unit : plan.trajectory_container)
    links.push_back({.link_uuid = unit.link->uuid,
                     .enter_time = unit.enter_time,
                     .energy_used = unit.energy_used,
                     .routed_enter_time = unit.estimated_link_accepting_time});
  return links;
}

std::vector<h5::Road_Path_State> take_states(Vehicle& vehicle) {
  std::vector<Vehicle::State> history = vehicle.take_state_history();
  // Thins the local history in place, by the scenario's threshold of speed, so it must come before
  // the conversion below.
  _filter_lagrangian_trajectory(history, the_scenario().speed_delta_logging);
  std::vector<h5::Road_Path_State> states;
  states.reserve(history.size());
  for (const Vehicle::State& state : history)
    states.push_back({.time_step = static_cast<std::uint32_t>(state.time_step),
                      .link_uuid = static_cast<std::uint32_t>(state.link_id),
                      .speed = state.speed,
                      .position = state.position});
  return states;
}

// `time` is passed separately because its meaning depends on the caller: the start time for a
// single link, the arrival time for a whole route. The two measures of ride-hailing aren't among
// the fields filled here, so the callers add what they need of them.
h5::Multimodal_Measures measures_of(const Path_Measures& measures, float time) {
  return {.generalized_cost = measures.cost,
          .travel_time = measures.time,
          .time = time,
          .bus_wait_time = measures.bus_wait_time,
          .rail_wait_time = measures.rail_wait_time,
          .commuter_rail_wait_time = measures.comm_rail_wait_time,
          .walk_time = measures.walk_time,
          .bike_time = measures.bike_time,
          .bus_in_vehicle_time = measures.bus_ivt_time,
          .rail_in_vehicle_time = measures.rail_ivt_time,
          .commuter_rail_in_vehicle_time = measures.comm_rail_ivt_time,
          .car_time = measures.car_time,
          .wait_count = measures.wait_count,
          .transfer_penalty = measures.transfer_pen,
          .standing_penalty = measures.standing_pen,
          .capacity_penalty = measures.capacity_pen,
          .monetary_cost = measures.monetary_cost};
}

h5::Multimodal_Path_Link multimodal_link(const Trajectory_Unit& unit) {
  h5::Multimodal_Path_Link link = {.link_uuid = unit.link->uuid, .enter_time = unit.enter_time};
  const auto& leg = unit.multimodal;
  // A unit without a multimodal part is still recorded, with its link and enter time alone.
  if (!leg) return link;
  // Off transit there is no trip, and the record keeps its default.
  if (leg->transit_vehicle_trip) link.transit_trip_uuid = static_cast<int>(leg->transit_vehicle_trip->_uuid);
  link.sequence = leg->sequence;
  link.route_measure = leg->est.tnc_count;
  link.routed = measures_of(leg->est, leg->est.start_time);
  link.experienced = measures_of(leg->exp, leg->exp.start_time);
  return link;
}

// Of those who leave a hailed car together each has a path.
std::int64_t key_of(const Movement_Plan& plan) {
  // Leaves the lower 32 bits to the traveller, so that those who share a vehicle get different
  // keys: vehicle 5 with traveller 7 gives 5 * 4294967296 + 7 = 21474836487.
  constexpr std::int64_t travellers = std::int64_t{1} << 32;
  // Without a vehicle the key is negative, and so apart from those with one: traveller 0 gets -1
  // and traveller 7 gets -8. The extra 1 keeps traveller 0 from getting 0, the key of vehicle 0
  // with traveller 0.
  return plan.vehicle ? plan.vehicle->vehicle_id * travellers + plan.traveler_id : -1 - std::int64_t{plan.traveler_id};
}

}  // namespace

int Demand::add_path_record(Movement_Plan& plan) {
  // Links and states are gathered before the lock is taken, which keeps the time under it short.
  // They are named variables because the record refers to them during the call.
  const auto links = road_links(plan);
  const auto states = plan.vehicle ? take_states(*plan.vehicle) : std::vector<h5::Road_Path_State>();
  // A shared lock lets several threads add records at once and keeps them out only while another
  // holds it exclusively.
  const std::shared_lock guard(paths_lock_);
  return plan.path_id = the_run_files().path_writer.add_path_record(
             {.links = links,
              .arrival_time = std::min(plan.arrival_time, plan.left_links_at),
              .routed_travel_time = plan.routed_travel_time,
              .states = states,
              .who = key_of(plan)});
}

int Demand::add_mm_path_record(const Movement_Plan& plan, bool with_links) {
  std::vector<h5::Multimodal_Path_Link> links;
  links.reserve(plan.trajectory_container.size());
  // The links are gathered whatever `with_links` says; the flag is only handed on to the writer.
  for (const Trajectory_Unit& unit : plan.trajectory_container) links.push_back(multimodal_link(unit));

  const auto& totals = plan.mm_path_totals;
  h5::Multimodal_Path path = {.links = links,
                              .current_link_index = plan.current_trajectory_index,
                              .mode = static_cast<int>(plan.mode()),
                              .switches = plan.number_of_switches,
                              .routed = measures_of(totals, totals.arrival_time),
                              .integer_route_measure = totals.tnc_count,
                              .float_route_measure = totals.tnc_wait_time,
                              .start_time_of_day = static_cast<float>(the_scenario().start_time_in_seconds),
                              .who = plan.traveler_id};
  // Replaces the time taken from the totals by the plan's own, which `mark_routed` can also set.
  // It must follow the initialisation above, which fills the field from `totals`.
  path.routed.travel_time = plan.routed_travel_time;
  const std::shared_lock guard(paths_lock_);
  return the_run_files().path_writer.add_mm_path_record(path, with_links);
}

}  // namespace Demand_Components::Implementations
