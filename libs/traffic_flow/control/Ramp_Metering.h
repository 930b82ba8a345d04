#pragma once

#include "core/Component.h"
#include "core/Day_Length.h"
#include "core/Model.h"
#include "traffic_flow/Traffic_Interval.h"

namespace Ramp_Metering_Components::Implementations {

// Limits the flow from an on-ramp by the occupancy of the freeway link that it feeds.
template <>
class Ramp_Metering_Implementation<MasterType_IntegratedModel> final
    : public Component<Ramp_Metering, Execution_Object> {
 public:
  static constexpr float _minimum_ramp_flow_rate = 0.15f;  // vehicles an hour and lane
  static constexpr float _average_vehicle_length = 20;     // feet

  Ramp_Metering_Implementation(int id, Link& ramp, Link& freeway);

  // Switches it on and schedules its event.
  void _Initialize();

  int _ramp_meter_id;  // position in the network's `_ramp_metering_container`
  Link* _on_ramp_link;
  Link* _downstream_link;
  bool _enabled = false;
  float _downstream_link_length_ft;
  int _starting_time = 0;  // seconds of the day
  int _ending_time = seconds_per_day;
  int _updating_interval = 60;  // seconds
  float _regulator_gain;        // vehicles an hour and lane, for an occupancy error of 1
  float _target_occupancy = 0.2f;
  float _occupancy_sum = 0;  // since the last update

 private:
  static void Ramp_Metering_Conditional(Ramp_Metering* meter, Event_Response& response);

  // Measures once, and sets the ramp's rate if an updating interval ends.
  void _ramp_metering_update(Traffic_Interval interval);
};

}  // namespace Ramp_Metering_Components::Implementations

namespace velmora {

// Puts a meter on every ramp that comes from a street and leads nowhere but onto a freeway or expressway.
void create_ramp_meters(Network& network);

}  // namespace velmora
