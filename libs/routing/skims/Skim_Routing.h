// The agents that grow the trees from which a running world computes its skims.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Router.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/skims/Skim_Locations.h"

namespace velmora {

// Grows one tree a period from one location, on its worker's own labels, and keeps what the skims need of it.
class Skim_Router : public Router {
 public:
  // `locations` has to outlive it.
  Skim_Router(const Skim_Locations& locations, const Activity_Location* origin, Vehicle_Type_Keys mode)
      : _origin(origin), _skim_mode(mode), locations_(locations) {}

  // When to grow the tree of the period between these seconds: by road at a time that depends only on the seed, the
  // origin and the period, by transit in the middle. It is rounded down to an assignment interval, within the period.
  float departure_between(float start, float end) const;

  // Grows the tree, unless the run is being stopped, and leaves the router idle.
  static void Compute_Route_Event_Controller(Skim_Router* router, Event_Response& response);

  // Grows the tree for a departure now, in place of any earlier one.
  virtual void _Compute_Tree() = 0;

  const Activity_Location* const _origin;
  const Vehicle_Type_Keys _skim_mode;

 protected:
  // The routable network to search on. Fatal without one, and without an origin.
  Routable_Network& checked_network() const;

  const Skim_Locations& locations_;
};

// The drive to the first of a location's roads that is reached at all.
struct Skimmed_Drive {
  float seconds;
  float cost;
  float metres;
};

}  // namespace velmora

namespace Routing_Components::Implementations {

template <>
class Skim_Routing_Implementation<MasterType_IntegratedModel> final : public Component<Skim_Routing, Skim_Router> {
 public:
  Skim_Routing_Implementation(const Skim_Locations& locations, const Activity_Location* origin)
      : Velmora_Component(locations, origin, Vehicle_Type_Keys::SOV) {}

  void _Compute_Tree() override;

  // Hands over the drives of a new tree, one for each of the `_skim_origins`; none where it didn't get. Empty if no
  // tree has grown since the last time.
  std::vector<std::optional<Skimmed_Drive>> take_drives() { return std::exchange(drives_, {}); }

 private:
  std::vector<std::optional<Skimmed_Drive>> drives_;
};

}  // namespace Routing_Components::Implementations
