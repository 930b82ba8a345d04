#include "activity_simulator/activities/Timing.h"

#include <algorithm>

#include "core/Clock.h"

namespace velmora {
namespace {

constexpr float fallback_duration = 300;

}  // namespace

void Timing::start_at(float time) {
  const float end_of_run = End_Time_t().value();
  if (time > end_of_run)
    start = 2 * end_of_run;
  else if (time != 0 && time < now())
    start = Future_Time(Seconds(1)).value();
  else
    start = time;
}

void Timing::last_for(float seconds) {
  duration = std::min(seconds < 0 ? fallback_duration : seconds, End_Time_t().value());
}

}  // namespace velmora
