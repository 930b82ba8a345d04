#pragma once

#include <filesystem>
#include <vector>

#include "city/City.h"
#include "core/Model.h"

// The delays of a day, as traffic has them: long on the way into the centre in the morning and out of it in the
// evening, smooth over time and from street to street, and a little different at each turn.
class Rush_Hours {
 public:
  explicit Rush_Hours(const Network& network);

  // The seconds that a turn costs those who enter its link at this time of day.
  float delay(const Turn_Movement& turn, float clock) const;

  // Makes the delays of this time of day the current ones, by which road searches go unless they use an earlier day's.
  void publish(float clock) const;

  // Writes the delays of the day as the results of an earlier run, in steps of 5 minutes, and has `city` route by them.
  void write(city::City& city, const std::filesystem::path& folder) const;

 private:
  // The delay at the height of each rush hour, as a share of the link's free-flow time.
  struct Peaks {
    float morning;
    float evening;
  };

  const Network& network_;
  std::vector<Peaks> peaks_;  // by link
};
