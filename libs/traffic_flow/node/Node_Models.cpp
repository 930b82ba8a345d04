// A mesoscopic node's step, and who may pass in it at signals and stop signs.
#include <algorithm>

#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/control/Node_Control.h"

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

// At an all-way stop, when a movement has had its turn, the next one that isn't in its way goes along with it.
void let_one_go_along(const Node_Group& group) {
  for (std::size_t places = 1; places < group.movements.size(); ++places) {
    Turn_Traffic& turn = group.follower(places);
    if (turn.served_this_step || !turn.can_pass() || group.lead().conflicts_with(turn)) continue;
    turn.exit->pass(turn, 1);
    return;
  }
}

// The lanes of the group take turns, a vehicle each, until none can go on. Who is overdue doesn't wait for its equals:
// so a road that is never empty lets the others go, too.
void serve(Node_Group& group, bool all_way, int step) {
  const Turns turns = group.movements;
  if (std::ranges::none_of(turns, [](const Turn_Traffic* turn) { return turn->allowed_vehicles > 0; })) return;
  for (Turn_Traffic* turn : turns) turn->served_this_step = turn->is_held(step, /*if_equal=*/!turn->is_overdue(step));
  for (; !std::ranges::all_of(turns, &Turn_Traffic::served_this_step); group.advance_lane()) {
    Turn_Traffic& turn = group.lead();
    if (turn.served_this_step) continue;
    if (turn.can_pass()) {
      turn.exit->pass(turn, 1);
    } else {
      turn.served_this_step = true;
      if (all_way) let_one_go_along(group);
    }
  }
}

}  // namespace

void Intersection_Traffic::_turn_movement_flow_calculation(Links links, Turns busy, Interval interval) {
  for (Turn_Traffic* turn : busy) {
    turn->update_capacity();
    turn->demand = static_cast<float>(turn->waiting_vehicles.size());
  }
  if (node_model_type == Node_Model::uncontrolled)
    compute_uncontrolled_flows(links, busy, interval);
  else
    compute_controlled_flows(busy, interval.index);
  for (Turn_Traffic* turn : busy) turn->count_transfers(interval);
}

void Intersection_Traffic::compute_controlled_flows(Turns busy, int step) {
  for_each_exit(busy, [&](Outbound_Inbound_Movements& exit, Turns) {
    const Link_Traffic& link = *exit.outbound_link;
    exit.node_supply_available = std::min(exit.supply_credit.open(step, link._get_capacity()), link.link_supply(step));
    exit.node_supply_used = 0;
  });
  for (Turn_Traffic* turn : busy) turn->open_step(step, turn->capacity);

  if (node_model_type == Node_Model::signalized) {
    update_signal(*intersection);
    _compute_signalized_intersection_flows(busy, step);
  }
  for (Node_Group& group : node_groups) serve(group, node_model_type == Node_Model::all_way_stop, step);

  for_each_exit(busy, [](Outbound_Inbound_Movements& exit, Turns) {
    exit.supply_credit.close(exit.outbound_link->_get_capacity(), exit.node_supply_used);
  });
  for (Turn_Traffic* turn : busy) turn->close_step(step, turn->capacity);
}

}  // namespace velmora
