#pragma once

#include <span>

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Routable_Agent.h"
#include "routing/Router.h"
#include "routing/multimodal/Multimodal_Path.h"
#include "routing/road/Road_Path.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Routing_Components::Implementations {

// Routes a movement plan between its locations, or else its links, and writes the result into it: at once, or as an
// event of the engine.
template <>
class Routing_Implementation<MasterType_IntegratedModel> final : public Component<Routing_Request, Router> {
 public:
  // Routes a plan that leaves at `departure`, at once and on the calling thread; false if there is no route.
  static bool find_route(Movement_Plan& plan, float departure);

  // For a host: the event by which the engine routes the plan in the sub-iteration `location_route`, between its
  // locations, or `link_route`, between its links. It comes once.
  static void Compute_Route_Condition(Routing_Request* request, Event_Response& response);

  // Routes the plan on the calling thread; its `valid_trajectory` says whether there is a route.
  void _Compute_Route();
  // The same from its origin link to the end of its destination link. If it has one location, a drive may take any road
  // there. A plan whose mode can use no link at one of the ends stays as it is.
  void _Compute_LinkBased_Route();

  Movement_Plan* _movement_plan = nullptr;
  Trip_Types _trip_type = {};  // only for messages
  bool _force_static_routing = false;
  // A car trip without a route is fatal, unless it is a taxi's or a traveller's, or this is set.
  bool _allow_no_route = false;
  // A multimodal search does without estimate and scan limit, to check what these do to its answer.
  bool _search_exhaustively = false;

 private:
  // Whether the plan's mode asks for the multimodal graph, and the scenario has one. Warns once if it hasn't.
  bool searches_multimodally() const;
  void Compute_Auto_Route();
  void Compute_MM_Route();
  // Whether one ride-hailing operator serves both ends of the trip.
  bool is_served_by_an_operator() const;
  // Writes a path into the plan; false if it is no trip of the plan's mode.
  bool accept_multimodal_path(const Multimodal_Path& path);

  // The two kinds of search between links; false if there is no path.
  bool route_links_by_road(std::span<Link* const> origins, std::span<Link* const> destinations);
  bool route_links_multimodally(std::span<Link* const> origins, std::span<Link* const> destinations);
  void accept_link_path(std::span<const Path_Step> path);

  // Each origin is entered after its loading delay.
  const Road_Path& search_roads(const Routable_Agent& agent, std::span<Link* const> origins,
                                std::span<Link* const> destinations) const;
  // Enters the travel times of a route into the plan, or that there is none.
  void mark_routed(float travel_time);
  void mark_unrouted();
  // Marks a trip by road as unrouted; false if the run can't go on without its route.
  bool accept_lack_of_road_route();
  // The mode that says which kind of multimodal route wasn't found.
  static Vehicle_Type_Keys failure_of(Vehicle_Type_Keys mode);
};

}  // namespace Routing_Components::Implementations
