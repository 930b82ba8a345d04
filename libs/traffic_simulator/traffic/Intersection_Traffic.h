#pragma once

#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"

namespace Intersection_Components::Implementations {

// A road into an intersection, and the movements that leave it.
template <>
class Inbound_Outbound_Movements_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Inbound_Outbound_Movements, velmora::Data_Object> {
 public:
  Link* inbound_link = nullptr;
  std::span<Turn_Movement* const> outbound_turn_movements;
};

// A road out of an intersection, and the movements that share its supply.
template <>
class Outbound_Inbound_Movements_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Outbound_Inbound_Movements, velmora::Data_Object> {
 public:
  Link* outbound_link = nullptr;
  std::span<Turn_Movement* const> inbound_turn_movements;
  std::vector<Turn_Movement*> priority_sequence;  // each movement once for each of its lanes
  float outbound_capacity = 0;                    // vehicles an interval
};

enum class Node_Model { all_way_stop, two_way_stop, signalized, uncontrolled };

// The node model of an intersection in a run. It is chosen once: a later change of control plan leaves it as it is.
struct Intersection_Traffic {
  // Groups the movements and chooses the model. Needs the traffic state of the intersection's links.
  Intersection_Traffic(const Intersection& intersection, Network& network);

  // Finds the conflicts and the groups of the model. Needs the traffic state of the movements.
  void relate_movements(const Network& network);

  Node_Model node_model_type = Node_Model::uncontrolled;
  bool use_general_node_model = false;
  bool use_signalized_node_model = false;
  float lagrangian_sub_step_length = 0;  // seconds

  std::vector<Inbound_Outbound_Movements*> inbound_outbound_movements;
  std::vector<Outbound_Inbound_Movements*> outbound_inbound_movements;
  std::vector<Turn_Movement*> turn_movements;  // by outbound link

  // The general model serves one group after the other: four by rank at a two-way stop, else one.
  std::vector<std::vector<Turn_Movement*>> node_groups;
  std::vector<std::vector<Turn_Movement*>> weighted_node_groups;  // each movement once for each of its lanes
  std::vector<int> group_cursors;

 private:
  void form_node_groups(const Network& network);
};

}  // namespace Intersection_Components::Implementations
