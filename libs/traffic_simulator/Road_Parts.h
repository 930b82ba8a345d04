#pragma once

#include <cstdint>
#include <vector>

#include "core/Model.h"

namespace velmora {

// The parts of the road network, within each of which every road leads to every other. Nearly all roads lie in one; the
// rest are islands, and exits from which no car comes back. At a location or a car park a car may change from one road
// to another.
class Road_Parts {
 public:
  explicit Road_Parts(const Network& network) : Road_Parts(network, [](const Link&) { return false; }) {}
  // Without the roads for which `is_missing` holds.
  Road_Parts(const Network& network, bool (*is_missing)(const Link& road));

  bool are_together(const Link& a, const Link& b) const { return part_of(a) == part_of(b); }
  // Whether cars get there from the largest part, and back.
  bool largest_has(const Activity_Location& location) const;
  // Whether a car has left the largest part for good, if it stands on `from` and has to get to `to`.
  bool is_cut_off(const Link& from, const Link& to) const;

 private:
  std::int32_t part_of(const Link& road) const;

  std::vector<std::int32_t> parts_;  // by link; a way from one part to another leads to a lower number
  std::int32_t largest_ = 0;
};

}  // namespace velmora
