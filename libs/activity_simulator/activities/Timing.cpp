/*
 * Keeps an activity's start and duration within one horizon as they are set, which also bounds
 * their sum.
 */
#include "activity_simulator/activities/Timing.h"

#include <algorithm>

#include "activity_simulator/activities/Activity_Types.h"
#include "core/Clock.h"

namespace velmora {
namespace {

constexpr float fallback_duration = 300;

}  // namespace

float end_of_plans() { return std::max(End_Time_t().value(), Activity_Components::Types::end_of_planning_day); }

void Timing::start_at(float time) {
  if (time > end_of_plans())
    start = 2 * end_of_plans();
  else if (time != 0 && time < now())
    start = Future_Time(Seconds(1)).value();
  else
    start = time;
}

// The negative case comes before the cap: with a start of 500, `end_at(100)` asks for -400 and
// gets 300.
void Timing::last_for(float seconds) { duration = std::min(seconds < 0 ? fallback_duration : seconds, end_of_plans()); }

}  // namespace velmora
