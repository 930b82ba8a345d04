#pragma once

namespace velmora {

// When an activity takes place, in seconds from the start of the run. The functions keep it within the run.
struct alignas(8) Timing {
  float end() const { return start + duration; }

  // Keeps the duration. A start that has passed, but for 0, becomes a second from now; one after the end of the run
  // becomes twice that end.
  void start_at(float time);
  // A negative duration becomes five minutes, and none is longer than the run.
  void last_for(float seconds);
  // Keeps the start.
  void end_at(float time) { last_for(time - start); }

  float start = 0;
  float duration = 0;
};

}  // namespace velmora
