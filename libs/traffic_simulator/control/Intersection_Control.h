#pragma once

#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/control/Control_Plan.h"

namespace velmora {
class Signal_Timing;
}

namespace Intersection_Control_Components::Implementations {

// The signal or the signs of one intersection, or the lack of both. The network's `make` creates it.
template <>
class Intersection_Control_Implementation<MasterType_IntegratedModel> final
    : public Component<Intersection_Control, Execution_Object> {
 public:
  // Becomes the control of `node`, in place of any earlier one. It needs a plan before the simulation is initialised.
  Intersection_Control_Implementation(Network& owner, Intersection& node);

  // Appends a plan for the whole day. Unless it controls nothing, each inbound road gets a new approach.
  Control_Plan& add_plan(Types::Intersection_Control_Type_Keys type);

  // Makes current the plan that started last by this time of day; before the day's first start, the day's last plan
  // still runs. Of plans that start together the first holds.
  void choose_current_plan(int time_of_day);

  Network* network;
  Intersection* intersection;
  std::vector<Control_Plan*> control_plans;
  Control_Plan* current_control_plan = nullptr;  // null until the network's `_simulation_initialize`
  Signal_Timing* timing = nullptr;               // null unless it has phases and the world has workers
};

}  // namespace Intersection_Control_Components::Implementations

namespace velmora {

// Gives every intersection that has no control one that never stops anybody. Routes have no use for these, so nothing
// is made unless the world has workers.
void add_default_controls(Network& network);

}  // namespace velmora
