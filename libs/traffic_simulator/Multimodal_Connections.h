// How a traveller gets from one link to the next when every mode counts. Only turns between roads are stored; the
// other connections, many millions in a large region, follow from the node at which two links meet.
#pragma once

#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"

namespace Link_Components {

// Whether a link that ends at a node leads on to one that starts there without a turn movement: any two do, unless
// both are roads or one of them is a restricted lane.
inline bool connects_without_turn(const Link& inbound, const Link& outbound) {
  return !(inbound.is_road() && outbound.is_road()) && !inbound.general_purpose_link && !outbound.general_purpose_link;
}

// Calls `visit(Link& next, const Turn_Movement* turn)` for each link that may follow `link`. First come its turns onto
// roads, then, with a null `turn`, the other links that leave its downstream node, the way back included, in the
// network's order. Searches break ties by this order.
template <class Visit>
void for_each_successor(const Link& link, Visit&& visit) {
  for (const Turn_Movement* turn : link.outbound_turn_movements) visit(*turn->outbound_link, turn);
  for (Link* next : link.downstream_intersection->outbound_links)
    if (connects_without_turn(link, *next)) visit(*next, static_cast<const Turn_Movement*>(nullptr));
}

}  // namespace Link_Components
