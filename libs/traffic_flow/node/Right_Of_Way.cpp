#include "traffic_flow/node/Right_Of_Way.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

// From 0 to below 360 degrees.
double within_a_circle(double degrees) {
  const double rest = std::fmod(degrees, 360);
  return rest < 0 ? rest + 360 : rest;
}

// How far round it is from one direction to another, if both lie within a circle.
double clockwise(double from, double to) { return to < from ? to - from + 360 : to - from; }

double direction_of_origin(const Link& road) {
  return within_a_circle(180 + (road.has_sound_bearings() ? road.bearing : road.course()));
}

double direction_of_exit(const Link& road) {
  return within_a_circle(road.has_sound_bearings() ? 180.0 + road.bearing_back : road.course());
}

// The directions of a divided road lie side by side, and tables don't always have them in order.
bool is_one_road(double origin, double exit) {
  constexpr double close = 15;
  const double degrees = clockwise(origin, exit);
  return std::min(degrees, 360 - degrees) <= close;
}

// The rules are drawn for four roads that meet at right angles. Two movements use no more than four, whatever others
// there are: these are drawn so, too, in the order in which they lie round the node.
std::pair<Movement_Key, Movement_Key> drawn_at_right_angles(const Way& one, const Way& other) {
  const auto place = [&](double direction) { return clockwise(one.origin, direction); };
  const auto place_of_exit = [&](double exit) {
    for (const double origin : {one.origin, other.origin})
      if (is_one_road(origin, exit)) return place(origin);
    return place(exit);
  };
  const double one_exit = place_of_exit(one.exit), other_origin = place(other.origin),
               other_exit = place_of_exit(other.exit);

  std::array roads = {0.0, one_exit, other_origin, other_exit};
  std::ranges::sort(roads);
  const auto count = static_cast<int>(std::ranges::unique(roads).begin() - roads.begin());
  std::array corners = {0, 0, 0, 0};  // in quarters of a turn, each the nearest that leaves room for the others
  for (int i = 1; i < count; ++i)
    corners[i] = std::clamp(static_cast<int>(std::lround(roads[i] / 90)), corners[i - 1] + 1, 4 - count + i);

  const auto key = [&](double origin, double exit) -> Movement_Key {
    constexpr Turn_Movement_Type_Keys turns[] = {U_TURN, LEFT_TURN, THROUGH_TURN, RIGHT_TURN};
    constexpr Turn_Movement_Direction_Keys directions[] = {EASTBOUND, SOUTHBOUND, WESTBOUND, NORTHBOUND};
    const auto corner = [&](double road) { return corners[std::ranges::find(roads, road) - roads.begin()]; };
    return {turns[(corner(exit) - corner(origin) + 4) % 4], directions[corner(origin)]};
  };
  return {key(0, one_exit), key(other_origin, other_exit)};
}

}  // namespace

Way::Way(const Turn_Movement& turn)
    : movement(&turn), origin(direction_of_origin(*turn.inbound_link)), exit(direction_of_exit(*turn.outbound_link)) {}

bool is_way_back(const Link& road, const Link& other) {
  return is_one_road(direction_of_origin(other), direction_of_exit(road));
}

bool has_to_mind(const Way& way, const Way& other) {
  const Turn_Movement &movement = *way.movement, &its = *other.movement;
  if (movement.movement_type == U_TURN || its.movement_type == U_TURN) return false;
  if (movement.inbound_link == its.inbound_link) return false;
  // Also where the two roads come side by side.
  if (movement.inbound_link->has_stop_sign && movement.outbound_link == its.outbound_link) return true;
  const auto [key, its_key] = drawn_at_right_angles(way, other);
  return the_network()._junction_rules.conflicts(key, its_key);
}

}  // namespace velmora
