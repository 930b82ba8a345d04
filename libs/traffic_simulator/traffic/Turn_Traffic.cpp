/*
 * Sets up a turn movement's penalty, queue capacity, conflict window and time series before the
 * first vehicle. The window's length follows from the node model at the end of the inbound link,
 * so that intersection's traffic state must exist first. The series start at full length and
 * filled with zeros, ready to be indexed by interval.
 */
#include "traffic_simulator/traffic/Turn_Traffic.h"

#include <algorithm>
#include <cmath>
#include <cstddef>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/traffic/Intersection_Traffic.h"

namespace Turn_Movement_Components::Implementations {
namespace {

using namespace Link_Components::Types;
using Intersection_Components::Implementations::Node_Model;

// The seconds for which a vehicle that has passed keeps conflicting movements waiting.
double conflict_seconds(const Turn_Movement& movement, const Scenario& scenario) {
  const Node_Model model = movement.inbound_link->downstream_intersection->traffic->node_model_type;
  if (model == Node_Model::all_way_stop) return scenario.threshold_conflicting_all_stop_seconds;
  if (model == Node_Model::signalized) return scenario.threshold_conflicting_signalized_seconds;
  // Serves two-way stops and uncontrolled intersections alike. Four lanes halve the time, and a
  // count of 0 is treated as 1.
  return scenario.threshold_conflicting_two_way_stop_seconds / std::sqrt(std::max(movement.num_turn_lanes, 1));
}

std::size_t conflict_window_size(const Turn_Movement& movement, const Scenario& scenario) {
  constexpr double most = 1e6;
  // A smaller scale factor lengthens the window: 6 s at a factor of 0.25 with intervals of 6 s
  // make 4 steps, and 3 Lagrangian sub-steps turn them into 12.
  const double intervals = conflict_seconds(movement, scenario) / scenario.traffic_scale_factor /
                           scenario.simulation_interval_length_in_second;
  // Narrowing to float first drops tiny rounding errors, so 3.0000000001 gives 3 and not 4.
  double steps = std::max(std::ceil(static_cast<float>(intervals)), 1.0f);
  if (movement.inbound_link->traffic_flow_model == Traffic_Flow_Model::LAGRANGIAN)
    steps *= scenario.lagrangian_coordinates_sub_steps;
  // Also stops a NaN, as from 0 s over a factor of 0.
  if (!(steps <= most))
    THROW_FATAL_ERROR("The \"threshold_conflicting_...\" keys and \"traffic_scale_factor\" make turns look back "
                      << steps << " steps.");
  return static_cast<std::size_t>(steps);
}

int pocket_size(Link_Type_Keys type, const Scenario& scenario) {
  if (is_highway(type) || is_ramp(type)) return scenario.pocket_size_expressway;
  return type == ARTERIAL ? scenario.pocket_size_arterial : scenario.pocket_size_local;
}

}  // namespace

Turn_Traffic::Turn_Traffic(const Turn_Movement& movement, const Scenario& scenario)
    : turn_penalty(movement.movement_rule == Types::PROHIBITED ? prohibited_penalty : 0),
      conflict_window(conflict_window_size(movement, scenario)),
      turn_penalty_by_simulation_interval(scenario.num_simulation_intervals_per_assignment_interval),
      raw_turn_penalty_by_simulation_interval(scenario.num_simulation_intervals_per_assignment_interval),
      entering_count_by_assignment_interval(scenario.num_assignment_intervals),
      delay_by_assignment_interval(scenario.num_assignment_intervals),
      turn_time_profile(scenario.num_assignment_intervals),
      turn_penalty_by_assignment_interval(scenario.num_assignment_intervals) {
  const double vehicles = static_cast<double>(pocket_size(movement.inbound_link->link_type, scenario)) *
                          movement.num_turn_lanes * scenario.traffic_scale_factor;
  // Limited while still a double, so the cast can't overflow. It cuts off fractions: 25 vehicles,
  // one lane and a factor of 0.25 give 6.
  queue_capacity = static_cast<int>(std::clamp(vehicles, 1.0, 1e9));
}

}  // namespace Turn_Movement_Components::Implementations
