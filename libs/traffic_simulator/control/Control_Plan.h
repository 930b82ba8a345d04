// What a signal or sign does during one period of the day. The network owns all of it.
#pragma once

#include <cstdint>
#include <vector>

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/Intersection.h"

namespace Intersection_Control_Components::Types {

using Intersection_Components::Types::Intersection_Control_Type_Keys;

enum Movement_Priority_Type_Keys : std::uint8_t { PROTECTED = 1, PERMITTED = 2, STOP_PERMIT = 3 };

enum Approach_Type_Keys : std::uint8_t { MAJOR_APPROACH = 1 };

}  // namespace Intersection_Control_Components::Types

namespace Intersection_Control_Components::Implementations {

// A road into a controlled intersection.
template <>
class Approach_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Approach, velmora::Data_Object> {
 public:
  Link* inbound_link = nullptr;
  Types::Approach_Type_Keys approach_type = Types::MAJOR_APPROACH;
  float green_cycle_ratio = 0;
};

// A turn movement that has green in a phase.
template <>
class Phase_Movement_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Phase_Movement, velmora::Data_Object> {
 public:
  Turn_Movement* movement = nullptr;
  Types::Movement_Priority_Type_Keys movement_priority_type = Types::PROTECTED;
};

// One step of a signal's cycle, with its planned times in seconds.
template <>
class Phase_Implementation<MasterType_IntegratedModel> final : public velmora::Component<Phase, velmora::Data_Object> {
 public:
  int phase_number = 0;  // from 1; 0 for a phase that the Phasing table doesn't mention
  int minimum_green_time = 0;
  int maximum_green_time = 0;
  int phase_green_time = 0;
  int phase_yellow_time = 0;
  int phase_red_time = 0;
  std::vector<Phase_Movement*> phase_movements;
};

template <>
class Control_Plan_Implementation<MasterType_IntegratedModel> final
    : public velmora::Component<Control_Plan, velmora::Data_Object> {
 public:
  static constexpr int seconds_per_day = 86400;

  // Whether one of its phases serves the movement.
  bool covers(const Turn_Movement& movement) const;

  Types::Intersection_Control_Type_Keys control_type = Intersection_Components::Types::NO_CONTROL;
  float starting_time = 0;  // seconds of the day
  float ending_time = seconds_per_day;

  // Signals only.
  int control_plan_index = 0;  // the number of its phasing plan
  int cycle_index = 0;         // until its first cycle starts, the number of its timing plan
  int cycle_length = 0;        // seconds
  int offset = 0;              // seconds
  std::vector<Phase*> phases;

  std::vector<Approach*> approaches;  // one for each inbound road; none without a signal or sign
};

}  // namespace Intersection_Control_Components::Implementations
