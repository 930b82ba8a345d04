/*
 * Connects signals and signs to the event engine. `start_controls` gives a `Signal_Timing` to each
 * traffic-carrying control that has phases and schedules its first event for interval 0. That
 * event updates the timing and asks it when to run next; a control without timing just gets its
 * green. `update_signal` does the same update on demand.
 */
#include "traffic_flow/control/Node_Control.h"

#include <algorithm>

#include "core/Sub_Iterations.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/control/Sign_Green.h"
#include "traffic_flow/control/Signal_Timing.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

Revision step_of(int interval) { return Traffic_Interval::revision_of(interval, sub_iteration::intersection_control); }

void Newells_Conditional(Intersection_Control* control, Event_Response& response) {
  if (!control->timing) return give_green_without_signal(*control);
  control->timing->_intersection_control_update();
  // No answer means that no further event is asked for, as with a single pre-timed plan.
  if (const auto next = control->timing->next_interval_to_step()) response.next_revision = step_of(*next);
}

bool has_phases(const Intersection_Control& control) {
  // One plan with phases is enough, since the current plan can change during the day.
  return std::ranges::any_of(control.control_plans, [](const Control_Plan* plan) { return !plan->phases.empty(); });
}

}  // namespace

void start_controls(Network& network) {
  for (const Intersection* node : network._intersections_container) {
    Intersection_Control* const control = node->intersection_control;
    if (!control || !node->carries_traffic()) continue;
    if (has_phases(*control)) control->timing = network.make<Signal_Timing>(*control);
    control->Load_Event(Newells_Conditional, step_of(0));
  }
}

void update_signal(const Intersection& node) {
  if (node.intersection_control && node.intersection_control->timing)
    node.intersection_control->timing->_intersection_control_update();
}

void set_api_control(Intersection_Control& control, bool on) {
  control.timing->set_api_control(on);
  // A sleeping signal may have no event left, so one is loaded after the switch, when the answer
  // already reflects the new mode.
  if (const auto next = control.timing->next_interval_to_step())
    control.Load_Event(Newells_Conditional, step_of(*next));
}

}  // namespace velmora
