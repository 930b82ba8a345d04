/*
 * Groups the turn movements of an intersection by road and settles which node model serves them.
 * The work has two phases, because the state of a turn movement depends on the model chosen here,
 * while conflicts and groups are written into that state. So the constructor runs once the links
 * have their traffic state, and `relate_movements` once the movements have theirs.
 */
#include "traffic_simulator/traffic/Intersection_Traffic.h"

#include <algorithm>
#include <cstddef>

#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/traffic/Link_Traffic.h"
#include "traffic_simulator/traffic/Turn_Traffic.h"

namespace Intersection_Components::Implementations {
namespace {

using namespace Turn_Movement_Components::Types;

// Keeps the order of the movements: A with two lanes and B with one give A, A, B. A movement
// without lanes drops out.
std::vector<Turn_Movement*> once_a_lane(std::span<Turn_Movement* const> movements) {
  std::vector<Turn_Movement*> sequence;
  for (Turn_Movement* movement : movements) sequence.insert(sequence.end(), movement->num_turn_lanes, movement);
  return sequence;
}

Node_Model choose_model(const Intersection& intersection, const std::vector<Inbound_Outbound_Movements*>& approaches) {
  // A signal outranks stop signs. Without road approaches both counts are 0, and the test for no
  // signs comes first, so the result is uncontrolled and not all-way stop. Three signs on four
  // approaches still make a two-way stop.
  if (Types::is_signal(intersection.current_control_type)) return Node_Model::signalized;
  const auto signs =
      std::ranges::count_if(approaches, [](const auto* approach) { return approach->inbound_link->has_stop_sign; });
  if (signs == 0) return Node_Model::uncontrolled;
  return signs == std::ssize(approaches) ? Node_Model::all_way_stop : Node_Model::two_way_stop;
}

// Roads without a sign go first; on each kind of road, turns across traffic go last.
std::size_t rank_at_two_way_stop(const Turn_Movement& movement, const Junction_Rules& rules) {
  const bool crosses = movement.movement_type == rules.non_driving_side_turn || movement.movement_type == U_TURN;
  // Gives 0 to 3, which serves as an index into the four groups: a through movement from a road
  // with a sign gets 2, a U-turn from one without gets 1.
  return (movement.inbound_link->has_stop_sign ? 2 : 0) + (crosses ? 1 : 0);
}

Movement_Key key_of(const Turn_Movement& movement) { return {movement.movement_type, movement.movement_direction}; }

}  // namespace

Intersection_Traffic::Intersection_Traffic(const Intersection& intersection, Network& network)
    : lagrangian_sub_step_length(velmora::sub_step_length(the_scenario())) {
  for (Link* link : intersection.road_inbound_links) {
    if (!link->is_road()) continue;
    auto* const group = inbound_outbound_movements.emplace_back(network.make<Inbound_Outbound_Movements>());
    group->inbound_link = link;
    group->outbound_turn_movements = link->outbound_turn_movements;
  }
  for (Link* link : intersection.road_outbound_links) {
    if (!link->is_road()) continue;
    auto* const group = outbound_inbound_movements.emplace_back(network.make<Outbound_Inbound_Movements>());
    group->outbound_link = link;
    group->inbound_turn_movements = link->inbound_turn_movements;
    group->priority_sequence = once_a_lane(link->inbound_turn_movements);
    // Copied once, so a later change of the link's capacity doesn't reach this group.
    group->outbound_capacity = link->traffic->link_capacity;
    turn_movements.insert(turn_movements.end(), link->inbound_turn_movements.begin(),
                          link->inbound_turn_movements.end());
  }

  node_model_type = choose_model(intersection, inbound_outbound_movements);
  const bool lagrangian = intersection.traffic_flow_model == Link_Components::Types::Traffic_Flow_Model::LAGRANGIAN;
  use_signalized_node_model = node_model_type == Node_Model::signalized;
  // Stops take the general model whatever the flow model is, signals never do. An uncontrolled
  // intersection without Lagrangian flow leaves both flags false.
  use_general_node_model = node_model_type == Node_Model::uncontrolled ? lagrangian : !use_signalized_node_model;
}

void Intersection_Traffic::relate_movements(const Network& network) {
  // Asks about ordered pairs, a movement with itself included: 12 movements make 144 questions.
  // The lists are appended to, so a second call would double their entries.
  for (const Turn_Movement* movement : turn_movements)
    for (Turn_Movement* other : turn_movements)
      if (network._junction_rules.conflicts(key_of(*movement), key_of(*other)))
        movement->traffic->conflicting_movements.push_back(other);
  if (use_general_node_model) form_node_groups(network);
}

void Intersection_Traffic::form_node_groups(const Network& network) {
  const bool ranked = node_model_type == Node_Model::two_way_stop;
  node_groups.resize(ranked ? 4 : 1);
  for (Turn_Movement* movement : turn_movements) {
    auto& group = node_groups[ranked ? rank_at_two_way_stop(*movement, network._junction_rules) : 0];
    // Read before the push, the size is the movement's position: the third in its group gets 2.
    movement->traffic->node_group_index = ranked ? static_cast<int>(group.size()) : 0;
    group.push_back(movement);
  }
  for (const auto& group : node_groups) weighted_node_groups.push_back(once_a_lane(group));
  // One cursor for each group, starting at 0.
  group_cursors.resize(node_groups.size());
}

}  // namespace Intersection_Components::Implementations
