/*
 * Sets the green of movements at nodes where no signal runs. `give_green_without_signal` first
 * gives each movement the whole interval, or nothing if it is prohibited, and under a yield sign
 * then cuts that down and decides who is protected. The second step scales what the first wrote,
 * so they can't be swapped.
 */
#include "traffic_flow/control/Sign_Green.h"

#include <algorithm>

#include "scenario_manager/Scenario.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

using namespace Link_Components::Types;
using namespace Turn_Movement_Components::Types;

constexpr float yielding_u_turn_share = 0.8f;

void _calculate_turn_movement_green_time_no_control(const Turn_Movement& movement) {
  const int seconds = movement.movement_rule == PROHIBITED ? 0 : the_scenario().simulation_interval_length_in_second;
  movement.traffic->green_time = static_cast<float>(seconds);
  movement.traffic->protected_green = false;
}

// The minor approaches share the interval.
void _calculate_turn_movement_green_time_yield_control(const Turn_Movement& movement, const Control_Plan& plan) {
  auto& turn = *movement.traffic;
  const auto approach = std::ranges::find(plan.approaches, movement.inbound_link, &Approach::inbound_link);
  // A link that isn't among the plan's approaches keeps its whole green.
  if (approach != plan.approaches.end()) {
    turn.protected_green = (*approach)->approach_type == Intersection_Control_Components::Types::MAJOR_APPROACH;
    if (!turn.protected_green) {
      const auto minor = std::ranges::count(plan.approaches, Intersection_Control_Components::Types::MINOR_APPROACH,
                                            &Approach::approach_type);
      // With an interval of 6 s and two minor approaches, a movement gets 3 s and a U-turn 2.4 s.
      turn.green_time *= (movement.movement_type == U_TURN ? yielding_u_turn_share : 1) / static_cast<float>(minor);
    }
  }
  // The link type has the last word on protection, whatever the approach says. It doesn't give
  // back green that was cut above.
  const Link_Type_Keys type = movement.inbound_link->link_type;
  if (type == FREEWAY || type == EXPRESSWAY) turn.protected_green = true;
  if (type == RAMP) turn.protected_green = false;
}

}  // namespace

void give_green_without_signal(const Intersection_Control& control) {
  const Control_Plan& plan = *control.current_control_plan;
  for (const Link* link : control.intersection->road_inbound_links) {
    for (const Turn_Movement* movement : link->outbound_turn_movements) {
      _calculate_turn_movement_green_time_no_control(*movement);
      // Under other control types the full interval stands and nothing is protected.
      if (plan.control_type == Intersection_Components::Types::YIELD_SIGN)
        _calculate_turn_movement_green_time_yield_control(*movement, plan);
    }
  }
}

}  // namespace velmora
