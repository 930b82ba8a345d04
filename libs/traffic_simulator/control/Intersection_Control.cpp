/*
 * Gives intersections their control, builds its plans and picks the one that applies at a time of
 * day. The constructor hooks the control into its intersection, after which plans are added and
 * one is chosen. Choosing needs at least one plan, and it copies the plan's type to the
 * intersection.
 */
#include "traffic_simulator/control/Intersection_Control.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"

using Intersection_Components::Types::NO_CONTROL;

namespace Intersection_Control_Components::Implementations {

Intersection_Control::Intersection_Control_Implementation(Network& owner, Intersection& node)
    : network(&owner), intersection(&node) {
  node.intersection_control = this;
}

Control_Plan& Intersection_Control::add_plan(Types::Intersection_Control_Type_Keys type) {
  Control_Plan& plan = *control_plans.emplace_back(network->make<Control_Plan>());
  plan.control_type = type;
  if (type == NO_CONTROL) return plan;
  for (Link* link : intersection->road_inbound_links) {
    if (!link->is_road()) continue;
    // The approach belongs to this plan, while the link points to that of the plan added last.
    link->approach = plan.approaches.emplace_back(network->make<Approach>());
    link->approach->inbound_link = link;
  }
  return plan;
}

void Intersection_Control::choose_current_plan(int time_of_day) {
  // Pairs compare by `has_started` first, then by start. With plans from 21600 and 72000, the time
  // 30000 gives the first; at 3600 neither has started, so the later one wins.
  current_control_plan = std::ranges::max(control_plans, {}, [&](const Control_Plan* plan) {
    const float start = std::trunc(plan->starting_time);
    const bool has_started = start <= static_cast<float>(time_of_day);
    return std::pair(has_started, start);
  });
  intersection->current_control_type = current_control_plan->control_type;
}

}  // namespace Intersection_Control_Components::Implementations

namespace velmora {

void add_default_controls(Network& network) {
  if (!world_can_run()) return;
  // The constructor sets the pointer tested here, so a second call leaves these intersections
  // alone.
  for (Intersection* node : network._intersections_container)
    if (!node->intersection_control) network.make<Intersection_Control>(network, *node)->add_plan(NO_CONTROL);
}

}  // namespace velmora
