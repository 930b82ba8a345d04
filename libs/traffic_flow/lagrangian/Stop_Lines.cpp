// A Lagrangian node's sub-step: which of the vehicles at its stop lines may cross.
#include <algorithm>

#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/control/Node_Control.h"
#include "traffic_flow/lagrangian/Lanes.h"

namespace velmora {
namespace {

float step_capacity(const Outbound_Inbound_Movements& exit) {
  return Traffic_Interval::for_a_sub_step(exit.outbound_link->lanes->_get_prevailing_upstream_capacity());
}

// Protected movements go first. The others wait for a gap in all that conflict.
void serve_at_signal(Turns ready, int step) {
  for (std::uint8_t priority = Turn_Traffic::protected_priority; priority < Turn_Traffic::red_priority; ++priority)
    for (Turn_Traffic* turn : ready)
      if (turn->signal_priority == priority && turn->can_pass() &&
          (priority == Turn_Traffic::protected_priority || !turn->is_held(step)))
        turn->exit->pass(*turn, 1);
}

bool may_go(const Turn_Traffic& turn) { return !turn.served_this_step && turn.can_pass(); }

bool has_passed(const Turn_Traffic* turn) { return turn->served_vehicles > 0; }

void stop_conflicting_movements(const Turn_Traffic& turn) {
  for (Turn_Traffic* other : turn.conflicting_movements) other->served_this_step = true;
}

// Whether a movement may go while the lead of its group waits. It may cross the lead's way only while that is barred,
// as by those who stand in the road ahead.
bool may_overtake(const Turn_Traffic& turn, const Turn_Traffic& lead, int step) {
  if (turn.exit == lead.exit || turn.is_held(step) || std::ranges::any_of(turn.conflicting_movements, has_passed))
    return false;
  return !turn.conflicts_with(lead) || !lead.exit->has_room() ||
         std::ranges::any_of(lead.conflicting_movements, has_passed);
}

// The lead passes on round the group until it reaches a movement that has to wait. False if none has to. Who waits for
// a closed road to open doesn't lead, so that the others needn't wait for that.
bool serve_leads(Node_Group& group) {
  for (std::size_t visits = 0; visits < group.movements.size(); ++visits, group.advance()) {
    Turn_Traffic& lead = group.lead();
    if (may_go(lead)) {
      lead.exit->pass(lead, 1);
      stop_conflicting_movements(lead);
    }
    lead.served_this_step = true;
    if (lead.allowed_vehicles > 0 && !lead.exit->outbound_link->is_closed()) return true;
  }
  return false;
}

// Without a sign no movement conflicts with another.
void serve(Node_Group& group, int step) {
  for (Turn_Traffic* turn : group.movements)
    if (turn->allowed_vehicles > 0 && turn->is_held(step)) turn->served_this_step = true;
  if (!serve_leads(group)) return;
  for (std::size_t places = 1; places < group.movements.size(); ++places) {
    Turn_Traffic& turn = group.follower(places);
    if (may_go(turn)) {
      if (may_overtake(turn, group.lead(), step)) turn.exit->pass(turn, 1);
      stop_conflicting_movements(turn);
    }
    turn.served_this_step = true;
  }
}

}  // namespace

void Intersection_Traffic::run_sub_step(Links links, std::vector<Turn_Traffic*>& ready, int step, Interval interval) {
  // Drivers brake for a red light long before they are ready to cross.
  if (node_model_type == Node_Model::signalized) update_signal(*intersection);
  ready.clear();
  for (const Link_Traffic* link : links) link->lanes->count_demand(ready, step);
  sort_by_position(ready);
  if (!ready.empty()) _process_pockets(ready, step);
  for (Link_Traffic* link : links) link->lanes->_run_step(step, interval);
  for (Turn_Traffic* turn : ready) turn->served_vehicles = 0;
}

void Intersection_Traffic::_process_pockets(Turns ready, int step) {
  for_each_exit(ready, [&](Outbound_Inbound_Movements& exit, Turns) {
    const bool has_credit = exit.supply_credit.open(step, step_capacity(exit)) >= 1;
    const Link_Traffic& link = *exit.outbound_link;
    exit.node_supply_available = has_credit && !link.is_closed() && link.lanes->has_room_at_entrance() ? 1 : 0;
    exit.node_supply_used = 0;
  });
  for (Turn_Traffic* turn : ready) turn->open_step(step, Interval::for_a_sub_step(turn->capacity_of_own_lanes()));

  if (node_model_type == Node_Model::signalized) serve_at_signal(ready, step);
  for (Node_Group& group : node_groups) serve(group, step);

  for_each_exit(ready, [](Outbound_Inbound_Movements& exit, Turns) {
    exit.supply_credit.close(step_capacity(exit), exit.node_supply_used);
  });
  for (Turn_Traffic* turn : ready) turn->close_step(step, Interval::for_a_sub_step(turn->capacity_of_own_lanes()));
}

}  // namespace velmora
