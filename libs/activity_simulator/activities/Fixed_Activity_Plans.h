// Plans that follow from what a person is doing. Place, time and mode are known when they are made, so only their
// trips are left to plan. Times are seconds.
#pragma once

#include <optional>

#include "activity_simulator/activities/Activity_Plan.h"

namespace Activity_Components::Implementations {

// A stay at home.
template <>
class QUELTA_At_Home_Activity_Plan_Implementation<MasterType_IntegratedModel> final
    : public Component<QUELTA_At_Home_Activity_Plan, Activity_Plan> {
 public:
  using Velmora_Component::Velmora_Component;

  // The trip is planned after `routing_delay`. If that is 0, it is planned in this iteration: the world goes back to
  // the step in which that happens, if that is over.
  void _Initialize(ACTIVITY_TYPES type, float departure, float start, float duration, Vehicle_Type_Keys mode,
                   float routing_delay);

  std::optional<float> fixed_departure() const override { return _departure_time; }

 private:
  float _departure_time = 0;
};

// A stop at a charging station.
template <>
class QUELTA_Charge_Vehicle_Activity_Plan_Implementation<MasterType_IntegratedModel> final
    : public Component<QUELTA_Charge_Vehicle_Activity_Plan, Activity_Plan> {
 public:
  using Velmora_Component::Velmora_Component;

  // The trip is planned in the next iteration. Until then the person is expected to leave at `departure`.
  void _Initialize_Charge(float departure, float start, float duration, Activity_Location* location);
};

}  // namespace Activity_Components::Implementations
