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

}  // namespace

void Intersection_Traffic::run_sub_step(Links links, std::vector<Turn_Traffic*>& ready, int step, Interval interval) {
  // Drivers brake for a red light long before they are ready to cross.
  if (node_model_type == Node_Model::signalized) update_signal(*intersection);
  ready.clear();
  for (const Link_Traffic* link : links) link->lanes->count_demand(ready, step);
  sort_by_position(ready);
  if (!ready.empty()) _process_pockets(ready, step, interval);
  for (Link_Traffic* link : links) link->lanes->_run_step(step, interval);
  for (Turn_Traffic* turn : ready) turn->served_vehicles = 0;
}

void Intersection_Traffic::_process_pockets(Turns ready, int step, Interval interval) {
  for_each_exit(ready, [&](Outbound_Inbound_Movements& exit, Turns) {
    const bool has_credit = exit.supply_credit.open(step, step_capacity(exit)) >= 1;
    const Link_Traffic& link = *exit.outbound_link;
    exit.node_supply_available = has_credit && !link.is_closed() && link.lanes->has_room_at_entrance() ? 1 : 0;
    exit.node_supply_used = 0;
  });
  for (Turn_Traffic* turn : ready) turn->open_step(step, Interval::for_a_sub_step(turn->capacity_of_own_lanes()));

  if (node_model_type == Node_Model::signalized) serve_at_signal(ready, step);
  if (node_model_type == Node_Model::two_way_stop) let_through_queues(ready, step, interval);
  for (Node_Group& group : node_groups) serve_in_order_of_arrival(group, step);

  for_each_exit(ready, [](Outbound_Inbound_Movements& exit, Turns) {
    exit.supply_credit.close(step_capacity(exit), exit.node_supply_used);
  });
  for (Turn_Traffic* turn : ready) turn->close_step(step, Interval::for_a_sub_step(turn->capacity_of_own_lanes()));
}

}  // namespace velmora
