#pragma once

#include <cstdint>
#include <limits>

#include "core/Revision.h"

namespace velmora {

// One simulation interval. All of its traffic moves in a single iteration, one second before its end. What is recorded
// of vehicles has the time of that iteration, `now()`. The flow models reckon as if it were the interval's `start`.
struct Traffic_Interval {
  // An index that no run reaches.
  static constexpr int never = std::numeric_limits<int>::max();

  // The interval whose traffic moves now, or moved last; before any has moved, the first.
  static Traffic_Interval current();
  // The index of the first interval that starts at `time` or later.
  static int first_from(float time);
  // When a step of the interval with this index runs.
  static Revision revision_of(int index, std::uint32_t sub_iteration);

  // Seconds from the start of the run.
  float end() const;
  // The second of the clock at which it starts, which goes on beyond midnight.
  int clock() const;
  int assignment_interval() const;
  bool ends_assignment_interval() const;
  // The number of one of its Lagrangian sub-steps among all of the run.
  int step(int sub_step) const;
  // The part that one of these has of an interval's capacity.
  static float for_a_sub_step(float capacity);

  int index = 0;
  float start = 0;  // seconds from the start of the run
};

}  // namespace velmora
