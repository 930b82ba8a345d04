#pragma once

#include <span>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_flow/Credit.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_simulator/Intersection.h"

namespace velmora {

// Movements of one node, in the order of its `turn_movements`.
using Turns = std::span<Turn_Traffic* const>;

enum class Node_Model { all_way_stop, two_way_stop, signalized, uncontrolled };

// Movements with equal rights, which take turns: one of them leads, and then the next.
struct Node_Group {
  Turn_Traffic& lead() const { return *movements[cursor]; }
  // Who comes so many places after the lead.
  Turn_Traffic& follower(std::size_t places) const { return *movements[(cursor + places) % movements.size()]; }
  void advance() {
    cursor = cursor + 1 < movements.size() ? cursor + 1 : 0;
    lane = 0;
  }
  // In the mesoscopic model each lane has a turn of its own.
  void advance_lane() {
    if (++lane >= lead().num_turn_lanes) advance();
  }

  Turns movements;
  std::size_t cursor = 0;
  int lane = 0;  // of the lead
};

// An intersection in a run. Its model is chosen once: a later change of control plan leaves it as it is.
struct Intersection_Traffic {
  using Interval = Traffic_Interval;
  using Links = std::span<Link_Traffic* const>;

  // Chooses the model.
  explicit Intersection_Traffic(const Intersection& node);

  // Finds its exits, the conflicts and the groups of its model. Needs the traffic state of all links and turns.
  void relate_movements(Network& network);

  // Has the costs of its turns published anew, as after a change of signal plan; for any thread.
  void publish_again() const;

  // Mesoscopic: works out how many vehicles may cross the node. `busy` are the movements at which vehicles wait, and
  // `links` those from which they come.
  void _turn_movement_flow_calculation(Links links, Turns busy, Interval interval);

  // Lagrangian: moves the vehicles along these inbound links, and across the node those whose turn it is. `ready` is
  // scratch space.
  void run_sub_step(Links links, std::vector<Turn_Traffic*>& ready, int step, Interval interval);

  const Intersection* const intersection;
  // The control by which capacities and penalties go, and the model that says who passes.
  const Intersection_Components::Types::Intersection_Control_Type_Keys intersection_type;
  const Node_Model node_model_type;
  std::span<Link_Traffic> inbound_links;
  Turns turn_movements;               // by outbound link
  std::span<Node_Group> node_groups;  // served one after the other: four by rank at a two-way stop, else one or none

 private:
  void find_exits(Network& network);
  void find_conflicts(Network& network);
  void form_node_groups(Network& network);

  void compute_uncontrolled_flows(Links links, Turns busy, Interval interval);
  void compute_controlled_flows(Turns busy, int step);
  void _process_pockets(Turns ready, int step);
};

// Sorts movements of one node by their `position`.
void sort_by_position(std::span<Turn_Traffic*> turns);

// Calls `visit(exit, its movements)` for each link that sorted movements lead to.
template <class Visit>
void for_each_exit(Turns turns, Visit visit) {
  for (auto first = turns.begin(), last = first; first != turns.end(); first = last) {
    while (last != turns.end() && (*last)->exit == (*first)->exit) ++last;
    visit(*(*first)->exit, Turns(first, last));
  }
}

}  // namespace velmora

namespace Intersection_Components::Implementations {

// A road out of an intersection as that intersection sees it: the movements that feed it share its room.
template <>
class Outbound_Inbound_Movements_Implementation<MasterType_IntegratedModel> final
    : public Component<Outbound_Inbound_Movements, Data_Object> {
 public:
  // Gives those of its movements that have vehicles their `supply`, by the scenario's "merging_mode".
  void allocate_supply(Turns busy, Traffic_Interval interval);

  // The supply that outputs show for a movement without vehicles. Needs the demand of the others.
  float supply_without_demand(const Turn_Traffic& turn, Traffic_Interval interval) const;

  // For the node models: lets vehicles of a movement in.
  void pass(Turn_Traffic& turn, int vehicles);
  bool has_room() const { return node_supply_available >= 1; }

  Link_Traffic* outbound_link = nullptr;
  Turns inbound_turn_movements;
  Credit supply_credit;
  float node_supply_available = 0;  // vehicles, in this step
  int node_supply_used = 0;

 private:
  void _supply_allocation_proportion_to_demand(Turns busy, float room) const;
  void _supply_allocation_proportion_to_lane(Turns busy, float room) const;
  void _supply_allocation_based_on_driving_rule(Turns busy, float room) const;
  void _supply_allocation_priority_sequence(Turns busy, float room, int interval);

  int sequence_cursor_ = 0;  // among the lanes of its movements
};

}  // namespace Intersection_Components::Implementations

using velmora::Intersection_Traffic;
