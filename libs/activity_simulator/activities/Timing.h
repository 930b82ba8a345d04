#pragma once

namespace velmora {

// The last second for which plans are made: a day from the start of the run, or the run's end if that comes later.
float end_of_plans();

// When an activity takes place, in seconds from the start of the run. The functions keep it within that time.
struct alignas(8) Timing {
  float end() const { return start + duration; }

  // Keeps the duration. A start that has passed, but for 0, becomes a second from now; one after `end_of_plans`
  // becomes twice that.
  void start_at(float time);
  // A negative duration becomes five minutes, and none is longer than `end_of_plans`.
  void last_for(float seconds);
  // Keeps the start.
  void end_at(float time) { last_for(time - start); }

  float start = 0;
  float duration = 0;
};

}  // namespace velmora
