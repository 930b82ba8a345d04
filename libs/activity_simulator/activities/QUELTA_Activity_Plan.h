#pragma once

#include "activity_simulator/activities/Activity_Plan.h"
#include "activity_simulator/activities/Attribute_Model.h"

namespace Activity_Components::Implementations {

// A plan whose start, location and mode the person's choosers decide, in an order of its own.
template <>
class QUELTA_Activity_Plan_Implementation<MasterType_IntegratedModel> final
    : public Component<QUELTA_Activity_Plan, Activity_Plan> {
 public:
  using Velmora_Component::Velmora_Component;

  // Draws `_meta_attributes` and `_horizons` for its type, with the person's engine.
  void _Set_Meta_Attributes();
  // Has all stages run in iteration `step`, or a second from now if that is later: the start first, the route last, and
  // the others in the order of their keys.
  void _Set_Attribute_Planning_Times(std::uint32_t step);

  Planning_Horizons _horizons;
  // Whether the plan was made with them: then the start-time stage leaves them as they are.
  bool _start_is_given = false;
  bool _duration_is_given = false;

 private:
  void choose(Stage stage) override;
  void choose_location();
  void choose_mode();
  void _Start_Time_Planning_Event_Handler();
  // Cuts off what comes before the run or after its planning day. Says why if too little is left.
  PLANNING_STATUS fit_into_planning_day();
  float earliest_arrival() const;
  void plan_route_shortly_before_departure();
};

}  // namespace Activity_Components::Implementations
