// When activities of each type start and how long they last, as a survey found them.
#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "activity_simulator/activities/Activity_Types.h"

namespace velmora {

// In seconds from the start of the run.
struct Activity_Timing {
  float start = 0;
  float duration = 0;
};

class Start_Time_Table {
 public:
  // Times are minutes.
  struct Row {
    float start;
    float duration;
    float share;  // of this row and all before it; exactly 1 in the last
  };

  Start_Time_Table() = default;

  // Reads a header, and then lines of activity type (number or name), start, duration and weight, in any order, with
  // commas or tabs between them. A bad line is fatal.
  explicit Start_Time_Table(const std::filesystem::path& file);

  // The row at the share `r` of those that start within a window (seconds). If none does, the window is the whole day.
  // Fatal if the type has no rows.
  const Row& draw(ACTIVITY_TYPES type, float window_start, float window_end, float r) const;

 private:
  std::map<ACTIVITY_TYPES, std::vector<Row>> _start_time_duration_container;  // each by start
};

// Moves a drawn start to the edge of the last free gap that holds the activity. Nothing if no gap does, or if the whole
// window is free, so that the start needn't move. All in minutes.
std::optional<float> start_within_gaps(const Start_Time_Table::Row& drawn,
                                       std::span<const std::pair<float, float>> gaps, float window_start,
                                       float window_end);

}  // namespace velmora
