/*
 * Works out a road link's state at the start of a run from its geometry, speeds and capacity and
 * from the scenario. Travel times become whole numbers of intervals, which then set the length of
 * the departure rings. The shape of the diagram is computed only if the scenario asks for the
 * piecewise-linear one.
 */
#include "traffic_simulator/traffic/Link_Traffic.h"

#include <algorithm>
#include <cmath>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace Link_Components::Implementations {
namespace {

using namespace velmora;

int whole_intervals(float seconds, const Link& link, const Scenario& scenario) {
  constexpr float most = 1e6;  // each interval takes a slot in a ring
  // With intervals of 6 s, 13 s become 3 intervals, and 0 s are raised to 1 so that no ring is
  // empty.
  const float intervals = std::ceil(seconds / static_cast<float>(scenario.simulation_interval_length_in_second));
  // Negated so that a NaN fails too, before the cast to int.
  if (!(intervals <= most))
    THROW_FATAL_ERROR(link.key() << " is too long for its speed and capacity: traffic takes " << seconds << " s.");
  return std::max(1, static_cast<int>(intervals));
}

float jam_storage(const Link& link, const Scenario& scenario) {
  // Pocket lanes count only for their share of the length. A link of a quarter mile with 2 lanes
  // and one pocket lane of 330 ft has 2.25 lanes. At a jam density of 200 that is 112.5 vehicles;
  // a scale factor of 0.01 leaves 1.125, which is raised to 2.
  const float pocket_share = link.pocket_length / meters_to_feet(link.length);
  const float lanes = pocket_share * static_cast<float>(link.pocket_lanes) + static_cast<float>(link.num_lanes);
  const float vehicles = lanes * meters_to_miles(link.length) * link.jam_density;
  return std::max(static_cast<float>(vehicles * scenario.traffic_scale_factor), 2.0f);
}

float capacity_adjustment(Types::Link_Type_Keys type, const Scenario& scenario) {
  if (type == Types::FREEWAY || type == Types::EXPRESSWAY) return scenario.capacity_adjustment_highway;
  return type == Types::ARTERIAL ? scenario.capacity_adjustment_arterial : 1;
}

// The share of its capacity that incidents leave the link when the run starts.
float first_incident_scale(const Link& link) {
  // The first incident in the list that covers time 0 decides alone, and others don't add to it.
  // One that ends at 0 no longer counts.
  if (link.extras)
    for (const Types::TrafficIncident& incident : link.extras->traffic_incidents)
      if (incident.start_time <= 0 && 0 < incident.end_time) return incident.capacity_scale;
  return 1;
}

float first_capacity(const Link& link, const Scenario& scenario) {
  // The flow rate is for one lane and an hour: 1800 on 2 lanes with intervals of 6 s gives 6
  // vehicles, before the scale factors.
  const float lane_seconds =
      static_cast<float>(scenario.simulation_interval_length_in_second) * static_cast<float>(link.num_lanes);
  const double scale = capacity_adjustment(link.link_type, scenario) * scenario.traffic_scale_factor;
  return lane_seconds * link.maximum_flow_rate / 3600 * static_cast<float>(scale) * first_incident_scale(link);
}

}  // namespace

Link_Traffic::Link_Traffic(const Link& link, const Network& network) {
  const Scenario& scenario = the_scenario();
  link_bwtt = link.whole_seconds_at(to_meters_per_second(link.backward_wave_speed));
  link_fftt_intervals = whole_intervals(link.link_fftt, link, scenario);
  link_bwtt_intervals = whole_intervals(link_bwtt, link, scenario);
  current_backward_wave_speed = link.backward_wave_speed;
  // Must precede `lay_out_pockets`, which reads it: at 0, speed would set no lower bound on the
  // pocket length.
  lagrangian_sub_step_length = sub_step_length(scenario);
  if (scenario.piecewise_linear_fd) shape_diagram(link, scenario);
  lay_out_pockets(link, network);

  // The link is still empty, so its whole storage is open to entering vehicles.
  vehicle_storage = link_supply = jam_storage(link, scenario);
  link_capacity = first_capacity(link, scenario);

  upstream_departed_ring.resize(link_fftt_intervals);
  downstream_departed_ring.resize(link_bwtt_intervals);
  entries_by_assignment_interval.resize(scenario.num_assignment_intervals);
  delay_by_assignment_interval.resize(scenario.num_assignment_intervals);
}

void Link_Traffic::shape_diagram(const Link& link, const Scenario& scenario) {
  const float beta = scenario.beta_piecewise_linear_fd;
  const float gamma = scenario.gamma_piecewise_linear_fd;
  const float speed = to_meters_per_second(link.free_flow_speed);
  if (link.traffic_flow_model == Types::Traffic_Flow_Model::LAGRANGIAN) {
    const float wave = to_meters_per_second(link.backward_wave_speed);
    const auto density =
        static_cast<float>(to_per_meter(link.jam_density) * scenario.traffic_scale_factor * link.num_lanes);
    // The peak of a triangular diagram: a density of 0.25 vehicles a metre, a speed of 20 m/s and
    // a wave of 5 m/s give 1 vehicle a second.
    const float capacity = density * speed * wave / (speed + wave);
    const float critical_density = capacity / speed;
    pwl_fd_offset = gamma * critical_density * (beta - 1);
    // Comes to the free-flow speed divided by beta: 20 m/s and a beta of 1.25 give 16 m/s.
    pwl_fd_speed = capacity * gamma / (critical_density * gamma + pwl_fd_offset);
  } else {
    const float flow = link.maximum_flow_rate / 3600;
    // The slope from gamma times the critical density, at that share of the flow, to beta times
    // it, at full flow. Beta and gamma must differ. With 1.2 and 0.8 it is half the free-flow
    // speed.
    pwl_fd_speed = speed * (1 - gamma) / (beta - gamma);
    pwl_fd_offset = (flow - beta * pwl_fd_speed * to_per_mile(flow / speed)) / pwl_fd_speed;
  }
}

void Link_Traffic::lay_out_pockets(const Link& link, const Network& network) {
  using namespace Turn_Movement_Components::Types;
  left_pocket_lanes = link.left_pocket_lanes;
  right_pocket_lanes = link.right_pocket_lanes;
  for (const Turn_Movement* movement : link.outbound_turn_movements) {
    // A U-turn uses the pocket of the turn across traffic, so it too makes sure of a lane there.
    const auto turn =
        movement->movement_type == U_TURN ? network._junction_rules.non_driving_side_turn : movement->movement_type;
    if (turn == LEFT_TURN) left_pocket_lanes = std::max(left_pocket_lanes, 1);
    if (turn == RIGHT_TURN) right_pocket_lanes = std::max(right_pocket_lanes, 1);
  }
  // No vehicle may leap over the pockets in one sub-step.
  const float sub_step_distance = to_meters_per_second(link.free_flow_speed) * lagrangian_sub_step_length;
  // The longest wins: a pocket of 30 m grows to 40 m where vehicles cover 20 m/s in sub-steps of 2
  // s.
  pocket_length_meters =
      std::max({feet_to_meters(link.pocket_length), sub_step_distance, the_scenario().minimum_pocket_length_lc});
}

}  // namespace Link_Components::Implementations
