// A turn's queue, and how vehicles leave it.
#include "traffic_flow/Turn_Traffic.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <utility>

#include "core/Fatal_Error.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/Traffic_Draws.h"
#include "traffic_flow/measures/Delay_Series.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

using namespace Link_Components::Types;
using Intersection_Components::Types::NO_CONTROL;
using Scenario_Components::Types::RngType;

// The seconds for which a vehicle that has passed keeps conflicting movements waiting.
double conflict_seconds(const Turn_Movement& movement, Node_Model model) {
  const Scenario& scenario = the_scenario();
  if (model == Node_Model::all_way_stop) return scenario.threshold_conflicting_all_stop_seconds;
  if (model == Node_Model::signalized) return scenario.threshold_conflicting_signalized_seconds;
  return scenario.threshold_conflicting_two_way_stop_seconds / std::sqrt(std::max(movement.num_turn_lanes, 1));
}

int conflict_window_size(const Turn_Movement& movement, Node_Model model) {
  constexpr double most = 1e6;
  const Scenario& scenario = the_scenario();
  const double intervals =
      conflict_seconds(movement, model) / scenario.traffic_scale_factor / scenario.simulation_interval_length_in_second;
  double steps = std::max(std::ceil(static_cast<float>(intervals)), 1.0f);
  if (movement.inbound_link->traffic_flow_model == Traffic_Flow_Model::LAGRANGIAN)
    steps *= scenario.lagrangian_coordinates_sub_steps;
  if (!(steps <= most))
    THROW_FATAL_ERROR("The \"threshold_conflicting_...\" keys and \"traffic_scale_factor\" make turns look back "
                      << steps << " steps.");
  return static_cast<int>(steps);
}

int pocket_size(Link_Type_Keys type) {
  const Scenario& scenario = the_scenario();
  if (is_highway(type) || is_ramp(type)) return scenario.pocket_size_expressway;
  return type == ARTERIAL ? scenario.pocket_size_arterial : scenario.pocket_size_local;
}

int queue_capacity_of(const Turn_Movement& movement) {
  const double vehicles = static_cast<double>(pocket_size(movement.inbound_link->link_type)) * movement.num_turn_lanes *
                          the_scenario().traffic_scale_factor;
  return static_cast<int>(std::clamp<double>(vehicles, 1, most_vehicles));
}

float toll_for(Vehicle_Type_Keys mode, const Link& link) {
  if (mode == Vehicle_Type_Keys::MD_TRUCK) return link.toll_medium_duty;
  return mode == Vehicle_Type_Keys::HD_TRUCK ? link.toll_heavy_duty : link.toll_auto;
}

}  // namespace

Turn_Traffic::Turn_Traffic(Turn_Movement& turn, Link_Traffic& from)
    : inbound(&from),
      queue_capacity(queue_capacity_of(turn)),
      num_turn_lanes(turn.num_turn_lanes),
      movement_type(turn.movement_type),
      allowed(turn.movement_rule == Turn_Movement_Components::Types::ALLOWED),
      movement(&turn),
      conflict_window_size_(conflict_window_size(turn, from.node->node_model_type)) {}

void Turn_Traffic::_accept_vehicle(std::unique_ptr<Queued_Vehicle> car, const Queued_Vehicle* behind) {
  waiting_vehicles.insert_before(behind, std::move(car));
  inbound->count_in_turn();
}

float Turn_Traffic::capacity_of_link() const {
  return inbound->_get_capacity(waiting_vehicles.empty() ? 0 : waiting_vehicles.front()->spacing_shift);
}

float Turn_Traffic::capacity_of_own_lanes() const {
  return capacity_of_link() / static_cast<float>(std::max(inbound->link->num_lanes, 1)) *
         static_cast<float>(std::max(num_turn_lanes, 1));
}

void Turn_Traffic::update_capacity() {
  const bool keeps_to_own_lanes =
      movement_type != Turn_Movement_Components::Types::THROUGH_TURN && inbound->node->intersection_type != NO_CONTROL;
  capacity = keeps_to_own_lanes ? capacity_of_own_lanes() : capacity_of_link();
}

void Turn_Traffic::set_lanes(int lanes) {
  movement->set_lanes(lanes);
  num_turn_lanes = lanes;
  queue_capacity = queue_capacity_of(*movement);
  conflict_window_size_ = conflict_window_size(*movement, inbound->node->node_model_type);
}

void Turn_Traffic::clear_flows() {
  update_capacity();
  demand = supply = flow = 0;
  transfered_veicles = 0;
}

// A turn in no phase of its signal is always open.
float Turn_Traffic::green_share() const {
  if (inbound->node->node_model_type != Node_Model::signalized) return 1;
  if (green_time == 0 && signal_priority != red_priority) return 1;
  return green_time / static_cast<float>(the_scenario().simulation_interval_length_in_second);
}

void Turn_Traffic::open_step(int step, float step_capacity) {
  allowed_vehicles = static_cast<int>(std::min(capacity_credit_.open(step, step_capacity), demand));
  served_vehicles = 0;
  served_this_step = false;
  supply = 0;
}

void Turn_Traffic::close_step(int step, float step_capacity) {
  flow = static_cast<float>(served_vehicles);
  if (served_vehicles > 0) {
    holds_others_until_ = step + conflict_window_size_;
    waits_since_ = -1;
  } else if (allowed_vehicles > 0 && waits_since_ < 0) {
    waits_since_ = step;
  }
  allowed_vehicles = 0;
  capacity_credit_.close(step_capacity, served_vehicles, green_share());
}

bool Turn_Traffic::is_held(int step, bool if_equal) const {
  return std::ranges::any_of(conflicting_movements, [&](const Turn_Traffic* other) {
    return (other->rank < rank || (if_equal && other->rank == rank)) && other->holds_others(step);
  });
}

bool Turn_Traffic::conflicts_with(const Turn_Traffic& other) const {
  return std::ranges::find(conflicting_movements, &other) != conflicting_movements.end();
}

bool Turn_Traffic::can_pass() const { return allowed_vehicles > 0 && exit->has_room(); }

void Turn_Traffic::_update_flow() {
  const Scenario& scenario = the_scenario();
  flow = std::min(supply, demand);
  const bool is_shut = capacity == 0 && inbound->node->intersection_type != NO_CONTROL;
  if (scenario.maximum_flow_rate_constraints_enforced || is_shut) flow = std::min(flow, capacity);
  if (scenario.rng_type != RngType::DETERMINISTIC) return;

  // Rounds up, and takes what was too much from the next intervals.
  const float balance = flow_remainder_ + flow;
  const float whole = std::trunc(balance);
  flow = balance < 0 ? 0 : std::min(demand, balance - whole > negligible_fraction ? whole + 1 : whole);
  flow_remainder_ = balance - flow;
}

void Turn_Traffic::count_transfers(Interval interval) {
  int count = static_cast<int>(flow);
  const float fraction = flow - static_cast<float>(count);
  if (fraction > 0 && fraction > draw(Traffic_Draw::transfer, movement->internal_id, interval.index)) ++count;
  transfered_veicles = std::min(count, waiting_vehicles.size());
}

void Turn_Traffic::_transfer_vehicles(Interval interval) {
  if (transfered_veicles == 0) {
    _push_delayed_vehicles_from_network(interval);
    note_penalty(head_delay(interval), interval);
    return;
  }

  const float delays_before = inbound_delay_sum;
  for (int i = 0; i < transfered_veicles; ++i) {
    std::unique_ptr<Queued_Vehicle> car = waiting_vehicles.pop_front();
    if (car->connected && inbound->link->has_road_side_unit) report_delays(*car, interval);
    move_on(std::move(car), interval);
  }
  note_penalty((inbound_delay_sum - delays_before) / static_cast<float>(transfered_veicles), interval);
}

const Queued_Vehicle* Turn_Traffic::_push_vehicle_to_outbound_link(const Queued_Vehicle& car, Interval interval) {
  ++transfered_veicles;
  note_penalty(car.delay(interval.start, inbound->link->link_fftt), interval);
  return move_on(waiting_vehicles.extract(car), interval);
}

const Queued_Vehicle* Turn_Traffic::move_on(std::unique_ptr<Queued_Vehicle> car, Interval interval) {
  const Link& link = *inbound->link;
  const float delay = car->delay(interval.start, link.link_fftt);
  ++run_flow;
  inbound_delay_sum += delay;
  note_turn_delay(*movement, car->enter_time, delay);
  Movement_Plan& plan = *car->vehicle->movement_plan();
  plan.tolls_act += toll_for(plan.mode(), link);

  Link_Traffic& outbound = *exit->outbound_link;
  inbound->count_exit(*car);
  outbound.count_entry(*car);
  const Link* const entered = car->vehicle->_move_to_next_link();
  return outbound._accept_vehicle_from_network(std::move(car), entered, interval);
}

// A road-side unit hears of all links that the vehicle has driven since it passed the last one.
void Turn_Traffic::report_delays(const Queued_Vehicle& car, Interval interval) const {
  Movement_Plan& plan = *car.vehicle->movement_plan();
  for (; plan.first_unreported_index <= plan.current_trajectory_index; ++plan.first_unreported_index) {
    const Trajectory_Unit& unit = plan.trajectory_container[plan.first_unreported_index];
    if (!unit.next_turn) continue;
    const bool is_current = plan.first_unreported_index == plan.current_trajectory_index;
    const float delay = is_current ? car.delay(interval.start, inbound->link->link_fftt) : unit.delayed_time;
    Turn_Traffic& turn = *unit.next_turn->traffic;
    // Other nodes report to the same turn. Whole seconds add up to the same sum in any order.
    std::atomic_ref(turn.outbound_delay_sum).fetch_add(std::trunc(delay), std::memory_order_relaxed);
    std::atomic_ref(turn.outbound_delay_count).fetch_add(1, std::memory_order_relaxed);
    turn.inbound->publish_again();
  }
}

void Turn_Traffic::turn_away_from_closed_road() {
  for (int count = waiting_vehicles.size(); count > 0; --count) {
    std::unique_ptr<Queued_Vehicle> car = waiting_vehicles.pop_front();
    const bool may_look = !std::exchange(car->has_looked_round, true);
    if (may_look && car->vehicle->find_way_round(*exit->outbound_link->link))
      inbound->change_turn(std::move(car));
    else
      waiting_vehicles.push_back(std::move(car));
  }
}

void Turn_Traffic::_push_delayed_vehicles_from_network(Interval interval) {
  if (exit->outbound_link->is_closed() && !inbound->is_closed()) turn_away_from_closed_road();
  for (int removed = 0; removed < waiting_vehicles.size(); ++removed) {
    if (!inbound->has_waited_too_long(*waiting_vehicles.front(), interval)) return;
    std::unique_ptr<Queued_Vehicle> car = waiting_vehicles.pop_front();
    if (!is_closed()) note_turn_delay(*movement, car->enter_time, car->delay(interval.start, inbound->link->link_fftt));
    inbound->count_exit(*car);
    inbound->measures.leave_out_exit();
    inbound->model->_remove_delayed_vehicle(*car);
    Link_Traffic& last = *car->vehicle->_jump_to_last_road_link()->traffic;
    last.accept_removed_vehicle(std::move(car));
  }
}

float Turn_Traffic::head_delay(Interval interval) const {
  return waiting_vehicles.empty() ? 0 : waiting_vehicles.front()->delay(interval.start, inbound->link->link_fftt);
}

}  // namespace velmora
