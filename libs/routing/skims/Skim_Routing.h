// The agents that grow the trees from which a running world computes its skims.
#pragma once

#include <unordered_set>

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Router.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Routing_Components::Implementations {

// One tree a period from one location, by one mode.
class Skim_Router : public Router {
 public:
  static void Compute_Route_Event_Controller(Skim_Router* router, velmora::Event_Response& response);

  Network_Skimmer* _skimmer = nullptr;
  Activity_Location* _origin = nullptr;
  Vehicle_Type_Keys _skim_mode = Vehicle_Type_Keys::SOV;
  const std::unordered_set<int>* _destination_links = nullptr;  // link codes; the routers of a mode share them
};

template <>
class Skim_Routing_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Skim_Routing, Skim_Router> {};

template <>
class Multimodal_Skim_Routing_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Multimodal_Skim_Routing, Skim_Router> {};

// Gives the network a router for each tree that its skimmer needs, due at the tree's departure. A world without workers
// needs none.
void schedule_skim_routers(Network& network);

}  // namespace Routing_Components::Implementations
