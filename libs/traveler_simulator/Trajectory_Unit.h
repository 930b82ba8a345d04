#pragma once

#include <cstdint>

#include "core/Model.h"
#include "scenario_manager/Scenario_Types.h"
#include "traveler_simulator/Multimodal_Trajectory_Unit.h"

namespace Movement_Plan_Components::Implementations {

// One link of a trip: what was planned for it and what happened on it. A value, which lies in its plan's array.
// Times are seconds.
template <>
class Trajectory_Unit_Implementation<MasterType_IntegratedModel> final {
 public:
  Link* link = nullptr;
  Turn_Movement* next_turn = nullptr;  // into the next unit's link; null unless both are roads

  float est_time = 0;                       // planned for this link, with the turn into it
  float estimated_link_accepting_time = 0;  // from the vehicle's departure until it is entered
  float enter_time = 0;
  float delayed_time = 0;

  // Electric vehicles only.
  float energy_before = 0;  // watt-hours
  float energy_used = 0;
  float soc_before = 0;  // percent

  std::int32_t switch_number = 0;  // how often the plan had been routed anew when this unit was added
  Scenario_Components::Types::Cause_For_Enroute_Switching switch_cause = {};

  Multimodal_Part multimodal = {};  // empty on a trip by road
};

}  // namespace Movement_Plan_Components::Implementations
