// How much of a window a schedule leaves free. Time at home counts as free.
#include <algorithm>

#include "activity_simulator/schedule/Person_Scheduler.h"

namespace Person_Components::Implementations {
namespace {

float minutes(float seconds) { return seconds / 60; }

bool is_busy(const Activity_Plan& plan) { return plan._activity_type != ACTIVITY_TYPES::HOME; }

bool is_busy_after(const Activity_Plan* plan, float time) { return plan && is_busy(*plan) && plan->end_time() > time; }

}  // namespace

void Person_Scheduler::_Schedule_Gaps_In_Range(float start, float end,
                                               std::vector<std::pair<float, float>>& gaps) const {
  gaps.clear();
  if (start >= end) return;
  const Activity_Plan* const previous = _previous_activity_plan_by_time(start, true);
  if (is_busy_after(previous, end)) return;
  gaps.emplace_back(minutes(is_busy_after(previous, start) ? previous->end_time() : start), minutes(end));

  const Activity_Plan* plan = previous ? _next_activity_plan(previous) : _next_activity_plan_by_time(start, true);
  for (; plan && plan->start_time() <= end; plan = _next_activity_plan(plan)) {
    if (!is_busy(*plan)) continue;
    gaps.back().second = minutes(plan->start_time());
    if (gaps.back().first > gaps.back().second) gaps.pop_back();
    if (plan->end_time() > end) return;
    gaps.emplace_back(minutes(plan->end_time()), minutes(end));
  }
}

std::vector<std::pair<float, float>> Person_Scheduler::_Schedule_Gaps_In_Range(float start, float end) const {
  std::vector<std::pair<float, float>> gaps;
  _Schedule_Gaps_In_Range(start, end, gaps);
  return gaps;
}

float Person_Scheduler::_Percent_Free_Time_In_Schedule(float start, float end) const {
  if (start >= end) return 0;
  const Activity_Plan* const previous = _previous_activity_plan_by_time(start, true);
  float busy = is_busy_after(previous, start) ? minutes(std::min(previous->end_time(), end)) - minutes(start) : 0;

  const Activity_Plan* plan = _next_activity_plan_by_time(start, true);
  for (; plan && plan->start_time() <= end; plan = _next_activity_plan(plan)) {
    if (!is_busy(*plan)) continue;
    if (plan->end_time() > end) {
      busy += minutes(end) - minutes(plan->start_time());
      break;
    }
    busy += minutes(plan->duration());
  }
  return busy / (minutes(end) - minutes(start));
}

}  // namespace Person_Components::Implementations
