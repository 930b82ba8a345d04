#pragma once

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Routable_Agent.h"
#include "routing/Router.h"
#include "routing/multimodal/Multimodal_Path.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Routing_Components::Implementations {

// Routes a movement plan between its locations and writes the result into it: at once, or as an event of the engine.
template <>
class Routing_Implementation<MasterType_IntegratedModel> final : public velmora::Component<Routing_Request, Router> {
 public:
  // Routes the plan at `location_route` or `link_route`, and parks the request at the end of the run.
  static void Compute_Route_Condition(Routing_Request* request, velmora::Event_Response& response);

  // Routes the plan on the calling thread; its `valid_trajectory` says whether there is a route.
  void _Compute_Route();

  Movement_Plan* _movement_plan = nullptr;
  Trip_Types _trip_type = {};  // only for messages
  bool _force_static_routing = false;
  // A traveller's car trip without a route is fatal. A host may ask for any pair, and sets this.
  bool _allow_no_route = false;
  // A multimodal search does without estimate and scan limit, to check what these do to its answer.
  bool _search_exhaustively = false;

 private:
  void Compute_Auto_Route();
  void Compute_MM_Route();
  // Writes a path into the plan; false if it is no trip of the plan's mode.
  bool accept_multimodal_path(const velmora::Multimodal_Path& path);

  // The plan's traveller and vehicle as a search sees them.
  velmora::Routable_Agent search_agent() const;
  // Enters the travel times of a route into the plan, or that there is none.
  void mark_routed(float travel_time);
  void mark_unrouted();
};

}  // namespace Routing_Components::Implementations
