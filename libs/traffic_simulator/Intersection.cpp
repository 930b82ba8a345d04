/*
 * Answers two questions about a node from its road links: whether roads lead both in and out, and
 * whether its control plans serve its turns. Both read the road lists, so links and turns have to
 * be attached first.
 */
#include "traffic_simulator/Intersection.h"

#include <algorithm>
#include <ostream>

#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace Intersection_Components::Implementations {

bool Intersection::carries_traffic() const {
  return std::ranges::any_of(road_inbound_links, &Link::is_road) &&
         std::ranges::any_of(road_outbound_links, &Link::is_road);
}

bool Intersection::_Validate_Control(std::ostream& errors) const {
  if (!intersection_control) return true;
  bool valid = true;
  for (const Link* link : road_inbound_links) {
    for (const Turn_Movement* movement : link->outbound_turn_movements) {
      const auto serves = [&](const Control_Plan* plan) { return plan->covers(*movement); };
      // One plan that leaves the turn out is enough to report it. A control without plans passes,
      // since `all_of` holds for an empty list.
      if (std::ranges::all_of(intersection_control->control_plans, serves)) continue;
      errors << "Movement " << movement->dbid << " at signalized intersection " << internal_id
             << " was not found in phasing control plan.\n"
             << link->dbid << '\t' << movement->outbound_link->dbid << '\n';
      valid = false;
    }
  }
  return valid;
}

}  // namespace Intersection_Components::Implementations
