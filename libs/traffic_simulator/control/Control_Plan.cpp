/*
 * Lays out the phases of a signal along its cycle and keeps track of where in the cycle it is.
 * Laying out sets the starting times and the first cycle, which the methods for advancing, jumping
 * and stretching then build on. The position isn't stored: it follows from the end of the last
 * phase less the remaining time, so a change to either moves it.
 */
#include "traffic_simulator/control/Control_Plan.h"

#include <algorithm>
#include <cmath>

#include "core/Day_Length.h"
#include "traffic_simulator/Turn_Movement.h"

namespace Intersection_Control_Components::Implementations {

int Phase::green_between(int from, int to) const {
  // The overlap of two intervals, or 0 if they don't meet: green from 10 to 30 seen between 20 and
  // 40 gives 10.
  return std::max(std::min(to, yellow_starting_time) - std::max(from, green_starting_time), 0);
}

bool Control_Plan::covers(const Turn_Movement& movement) const {
  return std::ranges::any_of(phases, [&](const Phase* phase) {
    return std::ranges::count(phase->phase_movements, &movement, &Phase_Movement::movement) > 0;
  });
}

int Control_Plan::time_since_start(int time_of_day) const {
  const int start = static_cast<int>(std::fmod(starting_time, seconds_per_day));
  // Adding a day keeps the result from being negative: in a day of 86400 seconds, a plan from
  // 79200 has run for 10800 at 3600.
  return (time_of_day - start + seconds_per_day) % seconds_per_day;
}

int Control_Plan::planned_cycle_length() const {
  int length = 0;
  for (const Phase* phase : phases)
    length += phase->phase_green_time + phase->phase_yellow_time + phase->phase_red_time;
  return length;
}

void Control_Plan::_calculate_green_yellow_red_starting_times_and_green_cycle_ratio(int start) {
  const bool actuated = control_type == Intersection_Components::Types::ACTUATED_SIGNAL_CONTROL;
  int position = 0;
  for (Phase* phase : phases) {
    phase->green_starting_time = position;
    // An actuated signal starts out with its minimum greens, so its cycle is as long as those make
    // it.
    phase->yellow_starting_time = position + (actuated ? phase->minimum_green_time : phase->phase_green_time);
    phase->red_starting_time = phase->yellow_starting_time + phase->phase_yellow_time;
    position = phase->end_time();
  }
  // With planned times the first cycle may differ from the phases' sum. If they end at 90 and
  // `cycle_length` is 100, the position starts at -10 and the first phase lasts longer.
  remaining_cycle_time = actuated ? position : cycle_length;
  cycle_index = 0;
  cycle_starting_time = start;
  cycle_ending_time = start + remaining_cycle_time;

  for (Approach* approach : approaches) {
    int green = 0;
    for (const Phase* phase : phases)
      for (const Phase_Movement* served : phase->phase_movements)
        if (served->movement->inbound_link == approach->inbound_link) green += phase->green_between(0, position);
    // Movements from the same road add up, so the ratio can exceed 1: three with 30 seconds of
    // green in a cycle of 60 give 1.5. The lower bound of 1 avoids a division by zero.
    approach->green_cycle_ratio = static_cast<float>(green) / static_cast<float>(std::max(remaining_cycle_time, 1));
  }
}

// With 10 seconds left in cycles of 60, letting 75 pass overshoots by 65: the index grows by 2, 55
// seconds remain, and the new cycle started 5 seconds before `until`.
void Control_Plan::_advance_signal_control_cycle(int seconds, int until) {
  remaining_cycle_time -= seconds;
  if (remaining_cycle_time > 0) return;
  const int length = std::max(end_of_last_phase(), 1);
  const int overshoot = -remaining_cycle_time;
  cycle_index += 1 + overshoot / length;
  remaining_cycle_time = length - overshoot % length;
  // The start may lie before midnight, hence the added day; the end is not wrapped and can exceed
  // the day's length.
  cycle_starting_time = (until - overshoot % length + seconds_per_day) % seconds_per_day;
  cycle_ending_time = cycle_starting_time + length;
}

// Moves the start and the end together, so the cycle keeps its length: from 20 to 50 remaining,
// both become 30 seconds later.
void Control_Plan::jump_to_remaining(int seconds) {
  const int shift = seconds - remaining_cycle_time;
  remaining_cycle_time = seconds;
  cycle_starting_time += shift;
  cycle_ending_time += shift;
}

void Control_Plan::stretch_green(std::size_t phase, int seconds) {
  if (seconds == 0) return;
  for (std::size_t i = phase; i < phases.size(); ++i) {
    // The stretched phase keeps its own start of green; the phases after it move as a whole.
    if (i > phase) phases[i]->green_starting_time += seconds;
    phases[i]->yellow_starting_time += seconds;
    phases[i]->red_starting_time += seconds;
  }
  cycle_ending_time += seconds;
  remaining_cycle_time += seconds;
  cycle_length = end_of_last_phase();
}

int Control_Plan::get_current_phase() const {
  // A phase still counts at the second in which it ends: with ends at 30 and 60, position 30 gives
  // index 0 and 31 gives 1. Past the last end the last phase stays current.
  int index = 0;
  while (index + 1 < std::ssize(phases) && phases[index]->end_time() < position_in_cycle()) ++index;
  return index;
}

}  // namespace Intersection_Control_Components::Implementations
