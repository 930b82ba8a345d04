#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <numeric>

namespace velmora {

// What has become of the activities that people planned: each was carried out or refused, or is still ahead. The stays
// at home that come about in between aren't counted. Any thread may count.
struct Plan_Counts {
  using Count = std::atomic<std::int64_t>;

  std::int64_t still_ahead() const {
    return std::accumulate(refused.begin(), refused.end(), made - carried_out, std::minus<std::int64_t>());
  }

  Count made = 0;
  Count carried_out = 0;
  std::array<Count, 11> refused = {};  // by `PLANNING_STATUS`
};

}  // namespace velmora
