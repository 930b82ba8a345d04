// What a signal or sign does during one period of the day. The network owns all of it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "core/Component.h"
#include "core/Day_Length.h"
#include "core/Model.h"
#include "traffic_simulator/Intersection.h"

namespace Intersection_Control_Components::Types {

using Intersection_Components::Types::Intersection_Control_Type_Keys;

enum Movement_Priority_Type_Keys : std::uint8_t { PROTECTED = 1, PERMITTED = 2, STOP_PERMIT = 3 };

enum Approach_Type_Keys : std::uint8_t { MAJOR_APPROACH = 1, MINOR_APPROACH = 2 };

}  // namespace Intersection_Control_Components::Types

namespace Intersection_Control_Components::Implementations {

// A road into a controlled intersection.
template <>
class Approach_Implementation<MasterType_IntegratedModel> final : public Component<Approach, Data_Object> {
 public:
  Link* inbound_link = nullptr;
  Types::Approach_Type_Keys approach_type = Types::MAJOR_APPROACH;
  float green_cycle_ratio = 0;  // each movement's share of green, summed over the phases; for a host to read
};

// A turn movement that has green in a phase.
template <>
class Phase_Movement_Implementation<MasterType_IntegratedModel> final : public Component<Phase_Movement, Data_Object> {
 public:
  Turn_Movement* movement = nullptr;
  Types::Movement_Priority_Type_Keys movement_priority_type = Types::PROTECTED;
};

// One step of a signal's cycle. Times are seconds.
template <>
class Phase_Implementation<MasterType_IntegratedModel> final : public Component<Phase, Data_Object> {
 public:
  int end_time() const { return red_starting_time + phase_red_time; }

  // How much of its green lies between two places in the cycle.
  int green_between(int from, int to) const;

  int phase_number = 0;  // from 1; 0 for a phase that the Phasing table doesn't mention
  int minimum_green_time = 0;
  int maximum_green_time = 0;
  int phase_green_time = 0;
  int phase_yellow_time = 0;
  int phase_red_time = 0;
  std::vector<Phase_Movement*> phase_movements;

  // From the start of the cycle, once that is laid out.
  int green_starting_time = 0;
  int yellow_starting_time = 0;
  int red_starting_time = 0;
};

template <>
class Control_Plan_Implementation<MasterType_IntegratedModel> final : public Component<Control_Plan, Data_Object> {
 public:
  // Whether one of its phases serves the movement.
  bool covers(const Turn_Movement& movement) const;

  // The seconds since it last started, at a time of day.
  int time_since_start(int time_of_day) const;

  // The seconds that its phases take by their planned times.
  int planned_cycle_length() const;

  // Lays out the phases and begins a first cycle, at the second `start` of the day.
  void _calculate_green_yellow_red_starting_times_and_green_cycle_ratio(int start);

  // Lets the seconds pass, through as many cycles as they take, until the time of day `until`.
  void _advance_signal_control_cycle(int seconds, int until);

  // Jumps to where so many seconds of the cycle remain.
  void jump_to_remaining(int seconds);

  // Lengthens the green of a phase, or shortens it, and with it the cycle.
  void stretch_green(std::size_t phase, int seconds);

  // Where the last phase ends. That is the length of every cycle but the first, which takes `cycle_length`.
  int end_of_last_phase() const { return phases.empty() ? 0 : phases.back()->end_time(); }
  int position_in_cycle() const { return end_of_last_phase() - remaining_cycle_time; }

  // The index of the phase in progress; 0 without phases.
  int get_current_phase() const;

  Types::Intersection_Control_Type_Keys control_type = Intersection_Components::Types::NO_CONTROL;
  float starting_time = 0;  // seconds of the day
  float ending_time = seconds_per_day;

  // Signals only.
  int control_plan_index = 0;  // the number of its phasing plan
  int cycle_index = 0;         // until its first cycle starts, the number of its timing plan; then that of the cycle
  int cycle_length = 0;        // seconds
  int offset = 0;              // seconds
  std::vector<Phase*> phases;

  // The cycle in progress. A pre-timed signal only brings it up to date when somebody asks.
  int cycle_starting_time = 0;  // seconds of the day
  int cycle_ending_time = 0;
  int remaining_cycle_time = 0;  // at the start of the next simulation interval

  std::vector<Approach*> approaches;  // one for each inbound road; none without a signal or sign
};

}  // namespace Intersection_Control_Components::Implementations
