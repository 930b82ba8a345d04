// The agents that each grow one one-to-all tree at the start of a run, on their worker's own labels. Unless they say
// otherwise, what they find goes into the graph pool's `tree_results`.
#pragma once

#include <cstdint>
#include <limits>

#include "core/Clock.h"
#include "core/Component.h"
#include "core/Fatal_Error.h"
#include "core/Model.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "routing/Router.h"

namespace velmora {

// `Self` names the function that grows its tree `compute`, and may hide `delay`, `sub_iteration` and `out_of_turn`.
template <class Self, class Origin>
class Tree_Router : public Router {
 public:
  static constexpr float delay = 1;  // seconds
  static constexpr std::uint32_t sub_iteration = velmora::sub_iteration::tree;
  static constexpr const char* out_of_turn = "Should never reach here in routing conditional!";

  // Has the tree grown after its delay.
  void schedule(Origin* origin) {
    _origin = origin;
    _departure_time = now();
    const std::uint32_t iteration = Time_To_Timestep(Seconds(_departure_time + Self::delay));
    Load_Event(&Compute_Route_Event_Controller, Revision::raw(iteration, Self::sub_iteration));
  }

  // Grows the tree, unless the run is being stopped, and parks the router beyond the end of the run.
  static void Compute_Route_Event_Controller(Self* router, Event_Response& response) {
    const World& world = World::Instance();
    if (world.sub_iteration() != Self::sub_iteration) THROW_FATAL_ERROR(Self::out_of_turn);
    if (!world.is_stopping()) (router->*Self::compute)();
    response.next_revision = Revision::raw(world.num_iterations(), sub_iteration::finished);
  }

  Origin* _origin = nullptr;

 protected:
  // The routable network to search on. Fatal without one, and without an origin.
  Routable_Network& checked_network() const {
    _Standard_Routing_Input_Sanity_Checks();
    if (!_origin) THROW_FATAL_ERROR("Origin zone is undefined.");
    return routable_network();
  }
};

}  // namespace velmora

namespace Routing_Components::Implementations {

template <>
class Dijkstra_for_Unparking_Implementation<MasterType_IntegratedModel> final
    : public Component<Dijkstra_for_Unparking, Tree_Router<Dijkstra_for_Unparking, Link>> {
 public:
  // Sets `_has_parking` on the road that is the shortest walk away from a walkway at a stop with parking.
  void _Compute_Unparking_Dijkstra_Tree();

  // Skims that are measured in the first iteration need the marks, or they know no way back to a parked car.
  static constexpr float delay = 0;
  static constexpr auto compute = &Dijkstra_for_Unparking::_Compute_Unparking_Dijkstra_Tree;
};

template <>
class Dijkstra_for_Walk_to_Transit_Implementation<MasterType_IntegratedModel> final
    : public Component<Dijkstra_for_Walk_to_Transit, Tree_Router<Dijkstra_for_Walk_to_Transit, Link>> {
 public:
  // Finds a walkway's `_walk_to_transit_cost`.
  void _Compute_Walk_to_Transit_Dijkstra_Tree();

  static constexpr auto compute = &Dijkstra_for_Walk_to_Transit::_Compute_Walk_to_Transit_Dijkstra_Tree;
  static constexpr const char* out_of_turn = "Dijkstra_for_Walk_to_Transit_Implementation: Should never reach here!";
};

template <>
class Dijkstra_for_Walking_Truncated_Implementation<MasterType_IntegratedModel> final
    : public Component<Dijkstra_for_Walking_Truncated, Tree_Router<Dijkstra_for_Walking_Truncated, Link>> {
 public:
  // Finds a walkway's `_walkable_links`.
  void _Compute_Walking_Truncated_Dijkstra_Tree();

  static constexpr auto compute = &Dijkstra_for_Walking_Truncated::_Compute_Walking_Truncated_Dijkstra_Tree;
  static constexpr const char* out_of_turn = "Dijkstra_for_Walking_Truncated_Implementation: Should never reach here!";
};

template <>
class Dijkstra_for_Driving_Implementation<MasterType_IntegratedModel> final
    : public Component<Dijkstra_for_Driving, Tree_Router<Dijkstra_for_Driving, Link>> {
 public:
  // Finds a road's `_drive_to_parking_cost`.
  void _Compute_Driving_Dijkstra_Tree();

  static constexpr auto compute = &Dijkstra_for_Driving::_Compute_Driving_Dijkstra_Tree;
  static constexpr std::uint32_t sub_iteration = velmora::sub_iteration::driving_tree;
};

template <>
class Dijkstra_for_Heuristics_Implementation<MasterType_IntegratedModel> final
    : public Component<Dijkstra_for_Heuristics, Tree_Router<Dijkstra_for_Heuristics, Zone>> {
 public:
  // Fills a zone's row of the `_zone_heuristic_costs`.
  void _Compute_MM_Dijkstra_Tree();

  static constexpr auto compute = &Dijkstra_for_Heuristics::_Compute_MM_Dijkstra_Tree;
};

template <>
class Driving_Tree_Truncated_Implementation<MasterType_IntegratedModel> final
    : public Component<Driving_Tree_Truncated, Tree_Router<Driving_Tree_Truncated, Link>> {
 public:
  // Finds a link's `_link_to_link_times` and `_link_to_link_parents`, which are empty unless it is a road.
  void _Compute_Driving_Truncated_Tree();

  static constexpr auto compute = &Driving_Tree_Truncated::_Compute_Driving_Truncated_Tree;
  static constexpr const char* out_of_turn = "Driving_Tree_Truncated_Implementation: Should never reach here!";

  float _distance_limit = std::numeric_limits<float>::max();  // metres
};

}  // namespace Routing_Components::Implementations
