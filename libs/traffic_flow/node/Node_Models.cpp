// A mesoscopic node's step, and who may pass in it at signals and stop signs.
#include <algorithm>

#include "scenario_manager/Scenario.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/control/Node_Control.h"
#include "traffic_simulator/Link.h"

namespace velmora {
namespace {

// Protected movements go first. The others wait for a gap in those that conflict and go before them.
void _compute_signalized_intersection_flows(Turns busy, int step) {
  for (std::uint8_t priority = Turn_Traffic::protected_priority; priority < Turn_Traffic::red_priority; ++priority) {
    const auto goes_first = [&](const Turn_Traffic* other) {
      return other->signal_priority < priority && other->holds_others(step);
    };
    for (Turn_Traffic* turn : busy) {
      if (turn->signal_priority != priority || !turn->can_pass()) continue;
      if (priority > Turn_Traffic::protected_priority && std::ranges::any_of(turn->conflicting_movements, goes_first))
        continue;
      turn->exit->pass(*turn, std::min(static_cast<int>(turn->exit->node_supply_available), turn->allowed_vehicles));
    }
  }
}

// Who has waited too long for its equals goes, and those in its way wait. Else a road that is never empty would hold
// the others for good.
void let_the_overdue_go(Turns turns, int step) {
  for (Turn_Traffic* turn : turns)
    if (turn->served_this_step && turn->can_pass()) turn->note_wait(step);
  for (Turn_Traffic* turn : turns) {
    if (!turn->can_pass() || !turn->is_overdue(step) || turn->gives_way(step)) continue;
    turn->served_this_step = false;
    for (Turn_Traffic* other : turn->conflicting_movements) {
      if (other->rank != turn->rank || other->allowed_vehicles == 0 || other->is_overdue(step)) continue;
      other->served_this_step = true;
      other->note_wait(step);
    }
  }
}

// The lanes of the group take turns, a vehicle each, until none can go on.
void serve(Node_Group& group, int step) {
  const Turns turns = group.movements;
  if (std::ranges::none_of(turns, [](const Turn_Traffic* turn) { return turn->allowed_vehicles > 0; })) return;
  for (Turn_Traffic* turn : turns) turn->served_this_step = turn->is_held(step);
  let_the_overdue_go(turns, step);
  for (; !std::ranges::all_of(turns, &Turn_Traffic::served_this_step); group.advance_lane()) {
    Turn_Traffic& turn = group.lead();
    if (turn.served_this_step) continue;
    if (turn.can_pass())
      turn.exit->pass(turn, 1);
    else
      turn.served_this_step = true;
  }
}

}  // namespace

void let_through_queues(Turns turns, int step, Traffic_Interval interval) {
  for (Turn_Traffic* turn : turns) {
    if (turn->rank == 0 || !turn->can_pass()) continue;
    if (turn->is_let_in(step, interval)) turn->exit->pass(*turn, 1);
    turn->note_wait(step);
  }
}

void Intersection_Traffic::_turn_movement_flow_calculation(Links links, Turns busy, Interval interval) {
  for (Turn_Traffic* turn : busy) {
    turn->update_capacity();
    turn->demand = static_cast<float>(turn->waiting_vehicles.size());
  }
  if (node_model_type == Node_Model::uncontrolled)
    compute_uncontrolled_flows(links, busy, interval);
  else
    compute_controlled_flows(busy, interval);
  for (Turn_Traffic* turn : busy) turn->count_transfers(interval);
}

void Intersection_Traffic::compute_controlled_flows(Turns busy, Interval interval) {
  const int step = interval.index;
  for_each_exit(busy, [&](Outbound_Inbound_Movements& exit, Turns) {
    const Link_Traffic& link = *exit.outbound_link;
    exit.node_supply_available = std::min(exit.supply_credit.open(step, link._get_capacity()), link.link_supply(step));
    exit.node_supply_used = 0;
  });
  if (node_model_type == Node_Model::all_way_stop)
    pass_one_by_one(busy, interval);
  else
    pass_in_one_step(busy, interval);
  for_each_exit(busy, [](Outbound_Inbound_Movements& exit, Turns) {
    exit.supply_credit.close(exit.outbound_link->_get_capacity(), exit.node_supply_used);
  });
}

void Intersection_Traffic::pass_in_one_step(Turns busy, Interval interval) {
  const int step = interval.index;
  for (Turn_Traffic* turn : busy) turn->open_step(step, turn->capacity);
  if (node_model_type == Node_Model::signalized) {
    update_signal(*intersection);
    _compute_signalized_intersection_flows(busy, step);
  }
  if (node_model_type == Node_Model::two_way_stop) let_through_queues(busy, step, interval);
  for (Node_Group& group : node_groups) serve(group, step);
  for (Turn_Traffic* turn : busy) turn->close_step(step, turn->capacity);
}

// Those who cross each other's way do so one after the other, more than once in an interval. If all of them passed in
// the same step, such a stop would delay nobody.
void Intersection_Traffic::pass_one_by_one(Turns busy, Interval interval) {
  const int sub_steps = the_scenario().lagrangian_coordinates_sub_steps;
  const auto is_empty = [](const Turn_Traffic* turn) { return turn->demand == 0; };
  for (int i = 0; i < sub_steps && !std::ranges::all_of(busy, is_empty); ++i) {
    const int step = interval.step(i);
    for (Turn_Traffic* turn : busy) turn->open_step(step, Interval::for_a_sub_step(turn->capacity));
    for (Node_Group& group : node_groups) serve_in_order_of_arrival(group, step);
    for (Turn_Traffic* turn : busy) {
      turn->close_step(step, Interval::for_a_sub_step(turn->capacity));
      turn->demand -= turn->flow;
    }
  }
  for (Turn_Traffic* turn : busy) {
    const auto waiting = static_cast<float>(turn->waiting_vehicles.size());
    turn->flow = waiting - turn->demand;
    turn->demand = waiting;
    turn->served_vehicles = 0;
  }
}

}  // namespace velmora
