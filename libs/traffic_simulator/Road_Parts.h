#pragma once

#include <vector>

#include "core/Model.h"

namespace velmora {

// The parts of a network that no turn between roads joins, such as an island and its mainland. The one that most
// locations lie in is the main one.
class Road_Parts {
 public:
  // Roads for which `is_missing` holds join nothing.
  Road_Parts(const Network& network, bool (*is_missing)(const Link& road));

  // Whether the main part has a road of the location's.
  bool main_part_has(const Activity_Location& location) const;

 private:
  int find_part(int link);

  std::vector<int> parts_;  // by link; while they are found, a link of the same part
  int main_part_ = 0;
};

}  // namespace velmora
