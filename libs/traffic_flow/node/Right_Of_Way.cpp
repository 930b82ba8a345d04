#include "traffic_flow/node/Right_Of_Way.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstddef>
#include <utility>

#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

// Where a road lies as seen from a node, in degrees clockwise from north: one that leads there, and one that leads
// away. The latter lies where its own vehicles back arrive, or else straight towards its end.
double direction_of_entry(const Link& road) { return road.bearing + 180.0; }

double direction_of_exit(const Link& road) {
  const Link* back = nullptr;
  for (const Link* other : road.upstream_intersection->road_inbound_links)
    if (other->upstream_intersection == road.downstream_intersection && (!back || other->dbid == road.dbid))
      back = other;
  return back ? direction_of_entry(*back) : road.course();
}

// The rules are drawn for four roads that meet at right angles. Two movements use no more than four, whatever others
// there are: these are drawn so, too, in the order in which they lie round the node.
std::pair<Movement_Key, Movement_Key> drawn_at_right_angles(const Turn_Movement& one, const Turn_Movement& other) {
  const double origin = direction_of_entry(*one.inbound_link);
  const auto place = [&](double direction) {
    const double clockwise = std::fmod(direction - origin, 360);
    return clockwise < 0 ? clockwise + 360 : clockwise;
  };
  const double one_exit = place(direction_of_exit(*one.outbound_link));
  const double other_entry = place(direction_of_entry(*other.inbound_link));
  const double other_exit = place(direction_of_exit(*other.outbound_link));

  std::array roads = {0.0, one_exit, other_entry, other_exit};
  std::ranges::sort(roads);
  const auto count = static_cast<int>(std::ranges::unique(roads).begin() - roads.begin());
  std::array corners = {0, 0, 0, 0};  // in quarters of a turn, each the nearest that leaves room for the others
  for (int i = 1; i < count; ++i)
    corners[i] = std::clamp(static_cast<int>(std::lround(roads[i] / 90)), corners[i - 1] + 1, 4 - count + i);

  const auto key = [&](double entry, double exit) -> Movement_Key {
    constexpr Turn_Movement_Type_Keys turns[] = {U_TURN, LEFT_TURN, THROUGH_TURN, RIGHT_TURN};
    constexpr Turn_Movement_Direction_Keys directions[] = {EASTBOUND, SOUTHBOUND, WESTBOUND, NORTHBOUND};
    const auto corner = [&](double road) { return corners[std::ranges::find(roads, road) - roads.begin()]; };
    return {turns[(corner(exit) - corner(entry) + 4) % 4], directions[corner(entry)]};
  };
  return {key(0, one_exit), key(other_entry, other_exit)};
}

}  // namespace

bool has_to_mind(const Turn_Movement& movement, const Turn_Movement& other) {
  if (movement.movement_type == U_TURN || other.movement_type == U_TURN) return false;
  if (movement.inbound_link == other.inbound_link) return false;
  // Also where the two roads come side by side.
  if (movement.inbound_link->has_stop_sign && movement.outbound_link == other.outbound_link) return true;
  const auto [key, its] = drawn_at_right_angles(movement, other);
  return the_network()._junction_rules.conflicts(key, its);
}

}  // namespace velmora
