#pragma once

#include <optional>
#include <span>

#include "core/Model.h"

namespace velmora {

// Runs the plans of one signal. Pre-timed cycles are worked out when somebody asks, however long nobody has; an
// actuated signal, and one that a host controls, has to be stepped in every simulation interval.
class Signal_Timing {
 public:
  // Begins the control's current plan, as far into its cycle as the time since the plan's start says.
  explicit Signal_Timing(Intersection_Control& control);

  // Gives the movements their green for the current simulation interval, and moves on to its end: to the next plan, if
  // one starts by then. A second call in the same interval does nothing.
  void _intersection_control_update();

  // The plan in effect, with its cycle brought up to the current interval.
  const Control_Plan& plan_by_now();

  // The next simulation interval in which it needs a step though nobody approaches, if there is any.
  std::optional<int> next_interval_to_step() const;

  // While a host controls it, it keeps its plan whatever the time of day.
  bool under_api_control() const { return under_api_control_; }
  void set_api_control(bool on);

  // Gives each phase a green time, and has the cycle begin anew at `start`: a second of the day or, from the second day
  // on, of the clock, which goes on beyond midnight.
  void set_next_plan(int start, std::span<const int> green_times);

  // If phase number `phase` (from 1) is in progress, it begins again. Otherwise the present green ends; after its
  // yellow and red, a signal under a host's control goes on with that phase, and any other with the next of its plan.
  void _switch_to_phase(int phase);

 private:
  Control_Plan& plan() const;
  void run_until(int clock);
  bool change_plan();
  void begin_plan();
  void _actuated_signal_control_response();
  void begin_plan_if_due();
  void _api_control_control_state_update();
  void begin_green(const Phase& phase);
  void lead_into_requested_phase(int red_left);
  void _calculate_turn_movement_green_time();

  Intersection_Control& control_;
  int clock_;  // the second at which the plan's `remaining_cycle_time` holds
  bool under_api_control_ = false;
  bool has_hosts_plan_ = false;         // whose cycle no longer begins anew when the plan's own start comes round
  std::optional<int> next_plan_start_;  // of the clock
  std::optional<int> requested_phase_;  // index
};

}  // namespace velmora
