// Who goes next where roads have equal rights: at an all-way stop, and in the Lagrangian model wherever no signal is.
#include <algorithm>
#include <tuple>

#include "traffic_flow/Intersection_Traffic.h"

namespace velmora {
namespace {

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

// Among equals who came first leads, and of those who came together another in each step. If turns led by their order,
// some roads would wait several times as long as others where the node is full. For those who give way
// `let_through_queues` notes since when they wait, and only while there is room ahead: else nobody from the main road
// would get into a full one.
void order_by_arrival(Node_Group& group, int step) {
  for (Turn_Traffic* turn : group.movements)
    if (turn->rank == 0 && turn->allowed_vehicles > 0) turn->note_wait(step);
  const auto place = [&](const Turn_Traffic* turn) {
    return std::tuple(turn->waits_since(), (turn->position + step) % std::ssize(group.movements), turn->position);
  };
  std::ranges::sort(group.movements, {}, place);
}

}  // namespace

// Who waits for a closed road to open doesn't lead, or the others would wait for that, too. Without a sign no movement
// conflicts with another.
void serve_in_order_of_arrival(Node_Group& group, int step) {
  order_by_arrival(group, step);
  for (Turn_Traffic* turn : group.movements)
    if (turn->allowed_vehicles > 0 && turn->is_held(step)) turn->served_this_step = true;
  const Turn_Traffic* lead = nullptr;
  for (Turn_Traffic* turn : group.movements) {
    if (may_go(*turn)) {
      if (!lead || may_overtake(*turn, *lead, step)) turn->exit->pass(*turn, 1);
      stop_conflicting_movements(*turn);
    }
    turn->served_this_step = true;
    if (!lead && turn->allowed_vehicles > 0 && !turn->exit->outbound_link->is_closed()) lead = turn;
  }
}

}  // namespace velmora
