/*
 * Runs the signal of one intersection and writes its green into the traffic of the movements. An
 * update brings the plan to the start of the interval, lets a host's orders or the queues alter
 * the cycle, hands out the green and then moves the plan on to the interval's end. `clock_` tells
 * how far the plan has run: a signal that slept catches up in one step, and a second update in the
 * same interval does nothing. A host's next plan and requested phase wait in their members until
 * an update carries them out.
 */
#include "traffic_flow/control/Signal_Timing.h"

#include <algorithm>
#include <cstddef>

#include "core/Day_Length.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/control/Sign_Green.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

using namespace Intersection_Components::Types;

constexpr int day = seconds_per_day;

int interval_length() { return the_scenario().simulation_interval_length_in_second; }

// The seconds that the longest queue before a phase takes to leave at saturation flow.
int discharge_time(const Phase& phase) {
  const Link_Traffic* longest = nullptr;
  for (const Phase_Movement* served : phase.phase_movements) {
    const Link_Traffic* const road = served->movement->inbound_link->traffic;
    // Of equally long queues the last one counts, so its lanes and flow rate set the time.
    if (!longest || road->counts().queue_length >= longest->counts().queue_length) longest = road;
  }
  if (!longest) return 0;
  // Two lanes at 1800 vehicles an hour make 1 vehicle a second, so a queue of 15 needs 15 s.
  const float rate = static_cast<float>(longest->link->num_lanes) * longest->link->maximum_flow_rate / 3600;
  // Written as a negation, the test also turns away a rate that is not a number.
  if (!(rate > 0)) return 0;
  // The clamp comes before the conversion, as a tiny rate could give a value that doesn't fit an
  // `int`.
  return static_cast<int>(std::clamp<float>(static_cast<float>(longest->counts().queue_length) / rate, 0, day));
}

// The green that a phase in progress at `position` should have, before its minimum and maximum have their say.
int wanted_green(const Phase& phase, int position) {
  const int green = phase.yellow_starting_time - phase.green_starting_time;
  const int discharge = discharge_time(phase);
  // With green from 0 to 30, position 12 and intervals of 6 s, a discharge of 10 s leaves 8 to
  // spare and the green shrinks by 6 to 24. A discharge of 20 s leaves none, and the green grows
  // to 50.
  const int to_spare = phase.yellow_starting_time - position - discharge;
  return to_spare > 0 ? green - std::min(to_spare, interval_length()) : green + discharge;
}

}  // namespace

Signal_Timing::Signal_Timing(Intersection_Control& control)
    : control_(control), clock_(Traffic_Interval::current().clock()) {
  begin_plan();
}

Control_Plan& Signal_Timing::plan() const { return *control_.current_control_plan; }

void Signal_Timing::begin_plan() {
  const int since_start = plan().time_since_start(clock_ % day);
  // Adding a day keeps the start from going negative if the plan began yesterday: at 3600, with
  // 10800 s gone, it is 79200.
  plan()._calculate_green_yellow_red_starting_times_and_green_cycle_ratio((clock_ - since_start + day) % day);
  plan()._advance_signal_control_cycle(since_start, clock_ % day);
}

bool Signal_Timing::change_plan() {
  if (under_api_control_) return false;
  const Control_Plan* const earlier = &plan();
  // Choosing may leave the plan as it is; only a different address counts as a change, and the
  // caller must then call `begin_plan`.
  control_.choose_current_plan(clock_ % day);
  if (&plan() == earlier) return false;
  control_.intersection->traffic->publish_again();
  return true;
}

void Signal_Timing::run_until(int clock) {
  const int elapsed = clock - clock_;
  if (elapsed <= 0) return;
  // Must be set before the next line, because `change_plan` and `begin_plan` read it.
  clock_ = clock;
  // The same plan also begins anew if its start was passed on the way: 3 s since the start and 6 s
  // elapsed means that it lies in between. A host's plan is exempt, or its cycle would be reset by
  // the table's start time.
  if (change_plan() || (!has_hosts_plan_ && plan().time_since_start(clock % day) < elapsed))
    begin_plan();
  else
    plan()._advance_signal_control_cycle(elapsed, clock % day);
}

void Signal_Timing::_intersection_control_update() {
  const int start = Traffic_Interval::current().clock();
  // After an update `clock_` stands at the interval's end, so this interval is done.
  if (clock_ > start) return;
  run_until(start);
  // Read only now, since catching up may have changed the plan.
  const auto type = plan().control_type;
  if (under_api_control_)
    _api_control_control_state_update();
  else if (type == ACTUATED_SIGNAL_CONTROL)
    _actuated_signal_control_response();

  if (under_api_control_ || type == PRE_TIMED_SIGNAL_CONTROL || type == ACTUATED_SIGNAL_CONTROL)
    _calculate_turn_movement_green_time();
  else
    give_green_without_signal(control_);
  run_until(start + interval_length());
}

const Control_Plan& Signal_Timing::plan_by_now() {
  const Traffic_Interval interval = Traffic_Interval::current();
  const auto step = Traffic_Interval::revision_of(interval.index, sub_iteration::intersection_control);
  // Once the control step of this interval has passed, the full update is due, including the
  // green. Before that the plan may only reach the interval's start, or the update still to come
  // would be skipped.
  if (World::Instance().revision() > step)
    _intersection_control_update();
  else
    run_until(interval.clock());
  return plan();
}

std::optional<int> Signal_Timing::next_interval_to_step() const {
  // The index of the interval that begins at `clock_`, which is the next one after an update.
  const int next = (clock_ - Traffic_Interval().clock()) / interval_length();
  if (under_api_control_ || plan().control_type == ACTUATED_SIGNAL_CONTROL) return next;
  // A lone pre-timed plan needs no events, as whoever reads its green updates it first.
  if (control_.control_plans.size() == 1) return std::nullopt;
  int to_next_start = day;
  for (const Control_Plan* other : control_.control_plans)
    to_next_start = std::min(to_next_start, day - other->time_since_start(clock_ % day));
  // Picks the interval whose run to its end reaches the next plan's start. With 6 s intervals, a
  // start in 12 s gives (12 - 1) / 6 = 1 interval later, and one in 6 s gives 0.
  return next + (to_next_start - 1) / interval_length();
}

void Signal_Timing::_calculate_turn_movement_green_time() {
  // Clearing comes first: the loop below takes a green above 0 as already given, and movements
  // that no phase serves must end with none.
  for (const Link* link : control_.intersection->road_inbound_links)
    for (const Turn_Movement* movement : link->outbound_turn_movements) movement->traffic->green_time = 0;

  // A movement keeps the green of the first phase that gives it any.
  const int from = plan().position_in_cycle();
  for (const Phase* phase : plan().phases) {
    const int green = phase->green_between(from, from + interval_length());
    for (const Phase_Movement* served : phase->phase_movements) {
      Turn_Traffic& turn = *served->movement->traffic;
      turn.protected_green = served->movement_priority_type == Intersection_Control_Components::Types::PROTECTED;
      if (turn.green_time > 0) continue;
      turn.green_time = static_cast<float>(green);
      turn.signal_priority = turn.protected_green ? Turn_Traffic::protected_priority : Turn_Traffic::permitted_priority;
      if (green == 0) turn.signal_priority = Turn_Traffic::red_priority;
    }
  }

  // What the next cycle has of the interval counts as green time, but opens nothing yet.
  const int into_next_cycle = interval_length() - plan().remaining_cycle_time;
  if (into_next_cycle <= 0) return;
  // The first phase adds its seconds to whatever its movements have; later phases add only where
  // there is still no green.
  for (const Phase* phase : plan().phases)
    for (const Phase_Movement* served : phase->phase_movements)
      if (float& green = served->movement->traffic->green_time; green == 0 || phase == plan().phases.front())
        green += static_cast<float>(phase->green_between(0, into_next_cycle));
}

void Signal_Timing::_actuated_signal_control_response() {
  const auto& phases = plan().phases;
  const int position = plan().position_in_cycle();
  // Past the last green there is nothing left to stretch. The test also ensures that the search
  // below finds a phase.
  if (phases.empty() || position >= phases.back()->yellow_starting_time) return;
  const auto current =
      std::ranges::find_if(phases, [&](const Phase* phase) { return phase->yellow_starting_time >= position; });
  const Phase& phase = **current;
  // The minimum is applied last, so it prevails if it exceeds the maximum.
  const int green =
      std::max(std::min(wanted_green(phase, position), phase.maximum_green_time), phase.minimum_green_time);
  // The shift of the yellow: green from 10 to 40 that should last 36 s gives +6, and a negative
  // value shortens it.
  plan().stretch_green(current - phases.begin(), phase.green_starting_time + green - phase.yellow_starting_time);
}

void Signal_Timing::begin_plan_if_due() {
  // The start counts as due when it is at most one second ahead of `clock_`.
  if (!next_plan_start_ || *next_plan_start_ > clock_ + 1) return;
  plan().cycle_length = std::max(plan().planned_cycle_length(), 1);
  plan()._calculate_green_yellow_red_starting_times_and_green_cycle_ratio(clock_ % day);
  next_plan_start_.reset();
}

void Signal_Timing::_api_control_control_state_update() {
  // A new plan goes first, as it recalculates the starting times that the switch below relies on.
  begin_plan_if_due();
  if (!requested_phase_) return;
  const Phase& current = *plan().phases[plan().get_current_phase()];
  // `_switch_to_phase` has already ended the old green, so a phase that is green now is one that
  // merely follows in the cycle, and the requested one takes its place.
  if (current.yellow_starting_time > plan().position_in_cycle()) {
    begin_green(*plan().phases[*requested_phase_]);
    requested_phase_.reset();
  } else if (const int left = current.end_time() - plan().position_in_cycle(); left < interval_length()) {
    lead_into_requested_phase(left);
  }
}

void Signal_Timing::begin_green(const Phase& phase) {
  // The position is passed as time left in the cycle; the 1 puts it one second after the green's
  // start.
  plan().jump_to_remaining(plan().end_of_last_phase() - 1 - phase.green_starting_time);
}

// The phases in between get no green: the rest of the present red becomes that before the requested phase.
void Signal_Timing::lead_into_requested_phase(int red_left) {
  const auto& phases = plan().phases;
  // Adding the size before subtracting makes the last phase the predecessor of the first: (0 + 3 -
  // 1) % 3 = 2.
  const Phase& before = *phases[(*requested_phase_ + phases.size() - 1) % phases.size()];
  // Capped at that phase's yellow and red, so that the jump can't land in its green.
  const int lead = std::min(red_left, before.end_time() - before.yellow_starting_time);
  const int position = phases[*requested_phase_]->green_starting_time - lead;
  // A first phase that starts at 0 with a lead of 4 gives -4, which means 4 s before the cycle
  // ends.
  plan().jump_to_remaining(position < 0 ? -position : plan().end_of_last_phase() - position);
}

void Signal_Timing::set_api_control(bool on) {
  // Time up to now is settled under the old mode before the flags change.
  plan_by_now();
  under_api_control_ = on;
  has_hosts_plan_ = false;
  next_plan_start_.reset();
  requested_phase_.reset();
  // Only a signal that is handed back can change here; it returns to the plan for the time of day.
  if (change_plan()) begin_plan();
}

void Signal_Timing::set_next_plan(int start, std::span<const int> green_times) {
  begin_plan_if_due();  // the one before, if the traffic of its first interval hasn't moved yet
  const int clock = Traffic_Interval::current().clock();
  // A start below one day means that second of the current day: at clock 90000, 5000 becomes 86400
  // + 5000 = 91400. Larger values are taken as clock times.
  next_plan_start_ = start < day ? clock - clock % day + start : start;
  has_hosts_plan_ = true;
  // There must be a green time for each phase. The running cycle keeps its starting times until
  // `begin_plan_if_due` recalculates them.
  for (std::size_t i = 0; i < plan().phases.size(); ++i) plan().phases[i]->phase_green_time = green_times[i];
}

void Signal_Timing::_switch_to_phase(int phase) {
  const int index = plan_by_now().get_current_phase();
  const Phase& current = *plan().phases[index];
  // Asking for the phase in progress starts its green again, even out of its yellow or red.
  if (phase - 1 == index) {
    begin_green(current);
    return;
  }
  requested_phase_ = phase - 1;
  // A green is cut short by jumping to its yellow. If yellow or red already runs, it just
  // continues, and the next updates bring in the requested phase.
  if (plan().position_in_cycle() < current.yellow_starting_time)
    plan().jump_to_remaining(plan().end_of_last_phase() - current.yellow_starting_time);
}

}  // namespace velmora
