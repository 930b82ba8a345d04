// What a turn costs: the delay of the moment, and that of an assignment interval, by which travellers choose routes.
#include <algorithm>
#include <cmath>
#include <utility>

#include "core/Mean.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/measures/Delay_Series.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

using namespace Intersection_Components::Types;
using namespace Link_Components::Types;

// Seconds. Routing never sees more than this of a control alone.
constexpr float longest_control_penalty = 600;

// Streets do, and ramps that don't lead onto a freeway.
bool minds_control(const Turn_Movement& movement) {
  const Link_Type_Keys from = movement.inbound_link->link_type;
  if (from != RAMP) return is_street(from);
  const Link_Type_Keys to = movement.outbound_link->link_type;
  return to != FREEWAY && to != EXPRESSWAY;
}

float green_seconds(const Control_Plan& plan, const Turn_Movement& movement) {
  int green = 0;
  for (const Phase* phase : plan.phases)
    for (const Phase_Movement* served : phase->phase_movements)
      if (served->movement->dbid == movement.dbid) green += phase->maximum_green_time;
  return static_cast<float>(green);
}

float sixth_power(float x) { return x * x * x * x * x * x; }

}  // namespace

float Turn_Traffic::turn_penalty() const { return allowed ? faded_penalty(Interval::current()) : prohibited_penalty; }

float Turn_Traffic::faded_penalty(Interval interval) const {
  const int elapsed = (interval.index - penalty_interval_) * the_scenario().simulation_interval_length_in_second;
  return std::max(penalty_ - static_cast<float>(elapsed), 0.0f);
}

void Turn_Traffic::note_penalty(float seconds, Interval interval) {
  if (seconds == 0) return;
  penalty_ = std::max(faded_penalty(interval), std::round(seconds));
  penalty_interval_ = interval.index;
}

bool Turn_Traffic::is_closed() const { return inbound->is_closed() || exit->outbound_link->is_closed(); }

float Turn_Traffic::control_penalty() const {
  const Intersection_Control_Type_Keys type = inbound->node->intersection_type;
  if (type < ALL_WAY_STOP_SIGN || !minds_control(*movement)) return 0;
  return is_signal(type) ? _compute_signal_penalty() : _compute_sign_penalty();
}

// Two regressions on cycle, green and degree of saturation: the wait at red, and the wait in the queue.
float Turn_Traffic::_compute_signal_penalty() const {
  constexpr float least = 8;
  const Control_Plan& plan = *inbound->node->intersection->intersection_control->current_control_plan;
  const auto cycle = static_cast<float>(plan.cycle_length);
  const float green = green_seconds(plan, *movement);
  const float saturation = inbound->measures.link_out_flow_ratio(*inbound->link);
  const float green_share = cycle > 0 ? green / cycle : 0;
  const float uniform = 0.35f * cycle + 6.8f * saturation - 0.39f * green - 4.5f;
  const float overflow = 2.7f * sixth_power(saturation) * saturation * saturation - 7.3f * green_share + 3.4f;
  return std::max(std::max(uniform, 0.0f) + std::max(overflow, 0.0f), least);
}

// By the traffic that has to be minded, not by the "threshold_conflicting_..." keys, for which vehicles really wait.
float Turn_Traffic::_compute_sign_penalty() const {
  const bool is_thru = movement_type == Turn_Movement_Components::Types::THROUGH_TURN;
  const bool crosses = the_network()._junction_rules.crosses_traffic(movement_type);
  if (inbound->node->intersection_type != TWO_WAY_STOP_SIGN) return crosses ? 8 : 6;

  // A base in seconds, and a steep rise with the vehicles an hour that the movement has to mind.
  const auto penalty = [](float base, float conflicting) {
    return std::min(5 * sixth_power((conflicting + 300) / 1100) + base, 3600.0f);
  };
  const bool is_minor = inbound->link->has_stop_sign;
  if (is_thru && !is_minor) return penalty(0, 0);
  const Scenario& scenario = the_scenario();
  const auto per_hour =
      static_cast<float>(3600.0 / scenario.assignment_interval_length_in_second / scenario.traffic_scale_factor);
  float conflicting = 0;
  for (const Turn_Traffic* other : conflicting_movements)
    conflicting += per_hour * static_cast<float>(other->previous_run_flow) /
                   std::sqrt(static_cast<float>(std::max(other->num_turn_lanes, 1)));
  if (is_minor) return penalty(crosses ? 10.0f : is_thru ? 6.0f : 8.0f, conflicting);
  return penalty(crosses ? 6 : 3, conflicting);
}

// What those who passed, and those who still wait, have lost here.
float Turn_Traffic::measured_delay(Interval interval) const {
  return std::max({inbound->average_delay(), Mean{inbound_delay_sum, run_flow}.value(), head_delay(interval)});
}

// The same as far as connected vehicles tell.
float Turn_Traffic::reported_delay(Interval interval) const {
  if (outbound_delay_count == 0) return inbound->cv_average_delay();
  const Queued_Vehicle* waiting = waiting_vehicles.first_connected();
  if (!waiting) waiting = inbound->model->first_connected_to_turn();
  return std::max({inbound->cv_average_delay(), Mean{outbound_delay_sum, outbound_delay_count}.value(),
                   waiting ? inbound->delay_of(*waiting, interval) : 0});
}

bool Turn_Traffic::_update_state(Interval interval) {
  const float of_control = control_penalty();
  const float capped = std::min(of_control, longest_control_penalty);
  note_control_penalty(*movement, capped);

  const auto before = std::tuple(avg_turn_penalty, outbound_avg_turn_penalty, avg_link_turn_time);
  const bool closed = is_closed();
  avg_turn_penalty = closed ? closed_penalty : std::max(capped, measured_delay(interval));
  outbound_avg_turn_penalty = closed ? closed_penalty : std::max(of_control, reported_delay(interval));
  avg_link_turn_time = avg_turn_penalty + inbound->link->link_fftt;
  return before != std::tuple(avg_turn_penalty, outbound_avg_turn_penalty, avg_link_turn_time);
}

void Turn_Traffic::start_assignment_interval() {
  previous_run_flow = std::exchange(run_flow, 0);
  previous_inbound_delay_sum = std::exchange(inbound_delay_sum, 0.0f);
  previous_outbound_delay_count = std::exchange(outbound_delay_count, 0);
  outbound_delay_sum = 0;
}

}  // namespace velmora
