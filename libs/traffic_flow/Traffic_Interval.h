#pragma once

#include <limits>

namespace velmora {

// One simulation interval. The roads work it off in a single iteration, one second before its end.
struct Traffic_Interval {
  // An index that no run reaches.
  static constexpr int never = std::numeric_limits<int>::max();

  // The one that is being worked off, or was last; before the first, the first.
  static Traffic_Interval current();
  // The index of the first interval that starts at `time` or later.
  static int first_from(float time);

  bool ends_assignment_interval() const;
  // The number of one of its Lagrangian sub-steps among all of the run.
  int step(int sub_step) const;

  int index = 0;
  float start = 0;  // seconds from the start of the run
};

}  // namespace velmora
