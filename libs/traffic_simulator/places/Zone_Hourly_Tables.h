// What shared vehicles were like in each zone and hour, which choices take into account with "tnc_feedback".
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace velmora {

// By zone index and hour of the run. Empty until the host fills it, from what it knows of earlier days.
template <class Value>
using By_Zone_And_Hour = std::vector<std::array<Value, 24>>;

// The column for a time in seconds of the run, not of the clock. The last holds from then on.
constexpr std::size_t hour_of_run(float time) { return static_cast<std::size_t>(std::clamp(time / 3600, 0.0f, 23.0f)); }

struct Ride_Success {
  float share = 1;  // of the attempts that got a ride
  std::int32_t attempts = 0;
};

struct Zone_Hourly_Tables {
  // Hailed rides to transit from the zone, and from transit to it.
  By_Zone_And_Hour<Ride_Success> first_mile;
  By_Zone_And_Hour<Ride_Success> last_mile;
  // By origin zone index, the minutes that pooling added to a ride to each zone.
  std::vector<By_Zone_And_Hour<float>> pooled_extra_time;
  By_Zone_And_Hour<std::int32_t> escooters;  // how many were at hand
};

}  // namespace velmora
