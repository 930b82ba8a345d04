#pragma once

#include <array>
#include <vector>

#include "core/Model.h"

namespace velmora {

// What people expect to pay for parking when they choose a mode. The facilities nearest to each location are looked
// up once, so that a choice searches nothing.
class Parking_Costs {
 public:
  explicit Parking_Costs(const Network& network);

  // The dollars of a stay from `start` (seconds): at the nearest garage or the nearest place on the street, whichever
  // is cheaper and has room, as far as people walk from their car. Without either, the location's average.
  float expected_at(const Activity_Location& destination, float start, float hours) const;

 private:
  struct Nearest {
    const Parking* garage;
    std::array<const Parking*, 3> on_street;  // of each such type, in the order of preference
  };

  std::vector<Nearest> by_location_;
};

}  // namespace velmora
