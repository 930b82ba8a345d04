// The structure of a node: its exits, its conflicts and the groups of its model.
#include "traffic_flow/Intersection_Traffic.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "traffic_flow/node/Right_Of_Way.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

template <class Value>
std::span<Value> kept_by(Network& network, const std::vector<Value>& values) {
  const std::span<Value> copy = network.make_array<Value>(values.size());
  std::ranges::copy(values, copy.begin());
  return copy;
}

Node_Model choose_model(const Intersection& node) {
  if (Intersection_Components::Types::is_signal(node.current_control_type)) return Node_Model::signalized;
  const auto signs = std::ranges::count_if(node.road_inbound_links,
                                           [](const Link* link) { return link->is_road() && link->has_stop_sign; });
  if (signs == 0) return Node_Model::uncontrolled;
  const bool all = signs == std::ranges::count_if(node.road_inbound_links, &Link::is_road);
  return all ? Node_Model::all_way_stop : Node_Model::two_way_stop;
}

// Where two roads have no sign, those who drive from one into the other follow the main road, however it bends.
bool follows_main_road(const Turn_Movement& movement) {
  const auto has_no_sign = [](const Link* link) { return link->is_road() && !link->has_stop_sign; };
  const std::span<Link* const> roads = movement.inbound_link->downstream_intersection->road_inbound_links;
  return has_no_sign(movement.inbound_link) && std::ranges::count_if(roads, has_no_sign) == 2 &&
         std::ranges::any_of(roads, [&](const Link* link) {
           return has_no_sign(link) && link != movement.inbound_link && is_way_back(*movement.outbound_link, *link);
         });
}

// Roads without a sign go first; on each kind of road, turns across traffic go last.
std::uint8_t rank_at_two_way_stop(const Turn_Traffic& turn, const Junction_Rules& rules) {
  const bool crosses_traffic = rules.crosses_traffic(turn.movement_type);
  if (turn.inbound->link->has_stop_sign) return crosses_traffic ? 3 : 2;
  const auto follows = [](const Turn_Traffic* other) { return follows_main_road(*other->movement); };
  if (follows(&turn)) return 0;
  return crosses_traffic || std::ranges::any_of(turn.conflicting_movements, follows) ? 1 : 0;
}

}  // namespace

Intersection_Traffic::Intersection_Traffic(const Intersection& node)
    : intersection(&node), intersection_type(node.intersection_type), node_model_type(choose_model(node)) {}

void Intersection_Traffic::relate_movements(Network& network) {
  find_exits(network);
  if (node_model_type != Node_Model::uncontrolled) find_conflicts(network);
  const bool lagrangian = intersection->traffic_flow_model == Link_Components::Types::Traffic_Flow_Model::LAGRANGIAN;
  if (node_model_type == Node_Model::uncontrolled ? lagrangian : node_model_type != Node_Model::signalized)
    form_node_groups(network);
}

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
  std::vector<Way> ways;
  for (const Turn_Traffic* turn : turn_movements) ways.emplace_back(*turn->movement);
  std::vector<Turn_Traffic*> others;
  for (const Way& way : ways) {
    others.clear();
    for (const Way& other : ways)
      if (has_to_mind(way, other)) others.push_back(other.movement->traffic);
    way.movement->traffic->conflicting_movements = kept_by(network, others);
  }
}

void Intersection_Traffic::form_node_groups(Network& network) {
  const bool ranked = node_model_type == Node_Model::two_way_stop;
  std::vector<std::vector<Turn_Traffic*>> groups(ranked ? 4 : 1);
  for (Turn_Traffic* turn : turn_movements) {
    if (ranked) turn->rank = rank_at_two_way_stop(*turn, network._junction_rules);
    if (turn->num_turn_lanes > 0) groups[turn->rank].push_back(turn);
  }
  node_groups = network.make_array<Node_Group>(groups.size());
  for (std::size_t i = 0; i < groups.size(); ++i) node_groups[i].movements = kept_by(network, groups[i]);
}

void Intersection_Traffic::publish_again() const {
  for (Link_Traffic& link : inbound_links) link.publish_again();
}

void sort_by_position(std::span<Turn_Traffic*> turns) { std::ranges::sort(turns, {}, &Turn_Traffic::position); }

}  // namespace velmora
