// The structure of a node: its exits, its conflicts and the groups of its model.
#include "traffic_flow/Intersection_Traffic.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

// The vectors passed in are local to their callers, so a span of them would dangle; the copy lies
// in an array made by the network.
template <class Value>
std::span<Value> kept_by(Network& network, const std::vector<Value>& values) {
  const std::span<Value> copy = network.make_array<Value>(values.size());
  std::ranges::copy(values, copy.begin());
  return copy;
}

// Signals win over signs. Only roads count: three signed out of four make a two-way stop, four out
// of four an all-way stop. The test for no signs comes first, or a node without inbound roads
// would pass for an all-way stop.
Node_Model choose_model(const Intersection& node) {
  if (Intersection_Components::Types::is_signal(node.current_control_type)) return Node_Model::signalized;
  const auto signs = std::ranges::count_if(node.road_inbound_links,
                                           [](const Link* link) { return link->is_road() && link->has_stop_sign; });
  if (signs == 0) return Node_Model::uncontrolled;
  const bool all = signs == std::ranges::count_if(node.road_inbound_links, &Link::is_road);
  return all ? Node_Model::all_way_stop : Node_Model::two_way_stop;
}

// Roads without a sign go first; on each kind of road, turns across traffic go last.
std::uint8_t rank_at_two_way_stop(const Turn_Movement& movement, const Junction_Rules& rules) {
  return (movement.inbound_link->has_stop_sign ? 2 : 0) + (rules.crosses_traffic(movement.movement_type) ? 1 : 0);
}

// Its direction counts from the node's first road, not from north: so roads at right angles have different ones, also
// where they run diagonally.
Movement_Key key_of(const Turn_Traffic& turn) {
  const Link &road = *turn.inbound->link, &first = *turn.inbound->node->inbound_links.front().link;
  // Each remainder lies between -359 and 359, so 720 keeps the difference from going negative: 45
  // against a first road of 315 gives 450 and thus 90.
  return {turn.movement_type, direction_of_bearing((road.bearing % 360 - first.bearing % 360 + 720) % 360)};
}

}  // namespace

Intersection_Traffic::Intersection_Traffic(const Intersection& node)
    : intersection(&node), intersection_type(node.intersection_type), node_model_type(choose_model(node)) {}

// The exits come first, since the other two steps walk the `turn_movements` that they fill. Nodes
// with stop signs get groups, uncontrolled ones only in the Lagrangian model, and signals none.
void Intersection_Traffic::relate_movements(Network& network) {
  find_exits(network);
  if (node_model_type != Node_Model::uncontrolled) find_conflicts(network);
  const bool lagrangian = intersection->traffic_flow_model == Link_Components::Types::Traffic_Flow_Model::LAGRANGIAN;
  if (node_model_type == Node_Model::uncontrolled ? lagrangian : node_model_type != Node_Model::signalized)
    form_node_groups(network);
}

// Lays the turns out exit by exit, so those of one exit are a single stretch of the array: exits
// with 3 and 2 movements get positions 0 to 2 and 3 to 4. The room is counted from the inbound
// links but filled from the outbound ones, so both must list the same movements.
void Intersection_Traffic::find_exits(Network& network) {
  std::size_t count = 0;
  for (const Link_Traffic& link : inbound_links) count += link.turns.size();
  const std::span<Turn_Traffic*> all = network.make_array<Turn_Traffic*>(count);
  turn_movements = all;

  int position = 0;
  for (const Link* link : intersection->outbound_links) {
    if (link->inbound_turn_movements.empty()) continue;
    auto* const exit = network.make<Outbound_Inbound_Movements>();
    exit->outbound_link = link->traffic;
    exit->inbound_turn_movements = all.subspan(position, link->inbound_turn_movements.size());
    for (const Turn_Movement* movement : link->inbound_turn_movements) {
      movement->traffic->exit = exit;
      movement->traffic->position = position;
      all[position++] = movement->traffic;
    }
  }
}

void Intersection_Traffic::find_conflicts(Network& network) {
  std::vector<Turn_Traffic*> others;
  for (Turn_Traffic* turn : turn_movements) {
    others.clear();
    const Movement_Key key = key_of(*turn);
    for (Turn_Traffic* other : turn_movements)
      if (network._junction_rules.conflicts(key, key_of(*other))) others.push_back(other);
    turn->conflicting_movements = kept_by(network, others);
  }
}

// A group's index is its rank, from 0 for turns from roads without a sign that don't cross traffic
// to 3 for those from signed roads that do. Other nodes have a single group, which needs `rank` to
// be still 0. Turns without lanes join none.
void Intersection_Traffic::form_node_groups(Network& network) {
  const bool ranked = node_model_type == Node_Model::two_way_stop;
  std::vector<std::vector<Turn_Traffic*>> groups(ranked ? 4 : 1);
  for (Turn_Traffic* turn : turn_movements) {
    if (ranked) turn->rank = rank_at_two_way_stop(*turn->movement, network._junction_rules);
    if (turn->num_turn_lanes > 0) groups[turn->rank].push_back(turn);
  }
  node_groups = network.make_array<Node_Group>(groups.size());
  for (std::size_t i = 0; i < groups.size(); ++i) node_groups[i].movements = kept_by(network, groups[i]);
}

void Intersection_Traffic::publish_again() const {
  for (Link_Traffic& link : inbound_links) link.publish_again();
}

// Turns of the same exit end up side by side, because `find_exits` numbers them exit by exit.
void sort_by_position(std::span<Turn_Traffic*> turns) { std::ranges::sort(turns, {}, &Turn_Traffic::position); }

}  // namespace velmora
