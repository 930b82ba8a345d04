// How signals and signs reach the traffic. They write `green_time`, `protected_green` and `signal_priority` into the
// traffic state of their node's movements, and keep the control's `current_control_plan` that of the time of day.
#pragma once

#include "core/Model.h"

namespace velmora {

// Schedules every control that has movements to serve, once these have their traffic state.
void start_controls(Network& network);

// Gives the movements of a signal their green for the current simulation interval. The engine doesn't run pre-timed
// signals, so whoever reads the green calls this first, for one node on one thread. Does nothing at other nodes.
void update_signal(const Intersection& node);

// Hands a signal that has phases to a host, or takes it back.
void set_api_control(Intersection_Control& control, bool on);

}  // namespace velmora
