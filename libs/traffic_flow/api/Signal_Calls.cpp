// What the traffic API tells of signals, and lets a host do with them.
#include <algorithm>
#include <vector>

#include "core/Day_Length.h"
#include "core/Refusal.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/api/Calls.h"
#include "traffic_flow/control/Node_Control.h"
#include "traffic_flow/control/Signal_Timing.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

constexpr int none = -1;

const Intersection& node_of(int junction) {
  const Intersection* const node = network_to_ask().get_intersection_by_uuid(junction, /*allow_missing=*/true);
  if (!node) THROW_REFUSAL("Intersection does not exist!: " << junction);
  return *node;
}

// The plan in effect at a junction; null unless it has phases.
const Control_Plan* plan_with_phases(int junction) {
  const Intersection_Control* const control = node_of(junction).intersection_control;
  if (!control) return nullptr;
  const Control_Plan& plan = control->timing ? control->timing->plan_by_now() : *control->current_control_plan;
  return plan.phases.empty() ? nullptr : &plan;
}

// The same, but null where the world has no workers, so that no cycle runs.
const Control_Plan* running_plan(int junction) {
  const Control_Plan* const plan = plan_with_phases(junction);
  return plan && node_of(junction).intersection_control->timing ? plan : nullptr;
}

Intersection_Control& signal_at(int junction) {
  if (!plan_with_phases(junction)) THROW_REFUSAL("Junction " << junction << " has no phases to control.");
  if (!running_plan(junction))
    THROW_REFUSAL("Junction " << junction << " can't be controlled: no cycle runs in a region that was only loaded.");
  return *node_of(junction).intersection_control;
}

template <bool on>
void switch_api_control(int junction) {
  if (plan_with_phases(junction)) set_api_control(signal_at(junction), on);
}

void get_current_plan(int junction, int& cycle_length, int& cycle_end, std::vector<int>& green_times) {
  const Control_Plan* const plan = plan_with_phases(junction);
  cycle_length = plan ? plan->cycle_length : none;
  cycle_end = plan ? plan->cycle_ending_time : none;
  if (!plan) return;
  for (const Phase* phase : plan->phases) green_times.push_back(phase->phase_green_time);
}

void set_next_plan(int junction, int start, std::vector<int> green_times) {
  const Intersection_Control& control = signal_at(junction);
  const std::size_t phases = control.current_control_plan->phases.size();
  const auto fits_a_day = [](int seconds) { return seconds >= 0 && seconds <= seconds_per_day; };
  if (!control.timing->under_api_control())
    THROW_REFUSAL("Junction " << junction << " needs enable_api_control before it takes a next plan.");
  if (start < 0) THROW_REFUSAL("The next plan of junction " << junction << " can't start at " << start << " s.");
  if (green_times.size() < phases || !std::ranges::all_of(green_times, fits_a_day))
    THROW_REFUSAL("The next plan of junction " << junction << " needs " << phases
                                               << " green times, none of them negative or over a day.");
  control.timing->set_next_plan(start, green_times);
}

void switch_to_phase(int junction, int phase) {
  const Intersection_Control& control = signal_at(junction);
  if (phase < 1 || phase > std::ssize(control.current_control_plan->phases))
    THROW_REFUSAL("Junction " << junction << " has no phase " << phase << '.');
  control.timing->_switch_to_phase(phase);
}

void get_traffic_signal_state(int junction, VelmoraSignalState& state) {
  const Control_Plan* const plan = running_plan(junction);
  state = {};
  state.time = Traffic_Interval::current().clock();
  state.phase = state.indication = none;
  if (!plan) return;

  const int index = plan->get_current_phase();
  const Phase& phase = *plan->phases[index];
  const int elapsed = plan->position_in_cycle();
  const int changes[] = {phase.green_starting_time, phase.yellow_starting_time, phase.red_starting_time,
                         phase.end_time()};
  state.phase = index + 1;
  state.indication = (elapsed >= phase.yellow_starting_time) + (elapsed >= phase.red_starting_time);
  state.indication_duration = changes[state.indication + 1] - changes[state.indication];
  state.time_to_change = changes[state.indication + 1] - elapsed;
  state.cycle_length = plan->end_of_last_phase();
  state.cycle_remaining = plan->remaining_cycle_time;
}

void get_junction_configuration(int junction, API_Intersection_Configuration& configuration) {
  _get_intersection_configuration(node_of(junction), configuration);
}

}  // namespace

void register_signal_calls(TrafficAPIFunctions& functions) {
  functions.enable_api_control = switch_api_control<true>;
  functions.disable_api_control = switch_api_control<false>;
  functions.get_current_plan = get_current_plan;
  functions.set_next_plan = set_next_plan;
  functions.switch_to_phase = switch_to_phase;
  functions.get_traffic_signal_state = get_traffic_signal_state;
  functions.get_junction_configuration = get_junction_configuration;
}

}  // namespace velmora
