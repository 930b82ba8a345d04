#pragma once

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Routable_Agent.h"
#include "routing/Router.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Routing_Components::Implementations {

// Routes a movement plan between its locations and writes the result into it: at once, or as an event of the engine.
template <>
class Routing_Implementation<MasterType_IntegratedModel> final : public velmora::Component<Routing_Request, Router> {
 public:
  // The sub-iterations for which an owner may load `Compute_Route_Condition`.
  static constexpr int location_route_sub_iteration = 3;
  static constexpr int link_route_sub_iteration = 4;

  // Routes the plan, and parks the request at the end of the run.
  static void Compute_Route_Condition(Routing_Request* request, velmora::Event_Response& response);

  // Routes the plan on the calling thread; its `valid_trajectory` says whether there is a route.
  void _Compute_Route();

  Movement_Plan* _movement_plan = nullptr;
  Trip_Types _trip_type = {};  // only for messages
  bool _force_static_routing = false;
  // A traveller's car trip without a route is fatal. A host may ask for any pair, and sets this.
  bool _allow_no_route = false;

 private:
  void Compute_Auto_Route();

  // The plan's traveller and vehicle as a search sees them.
  velmora::Routable_Agent search_agent() const;
  // Enters the travel times of a route into the plan, or that there is none.
  void mark_routed(float travel_time);
  void mark_unrouted();
};

}  // namespace Routing_Components::Implementations
