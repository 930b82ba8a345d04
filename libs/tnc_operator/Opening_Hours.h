// What ride-hailing reads off the clock: the hour, by which shifts go, and how late a car may still set out.
#pragma once

#include <cstdint>

namespace velmora {

// The hour on the clock, below 24.
float clock_hour();
// The hours since the clock last showed `hour`, below 24.
float hours_since(float hour);

// From this iteration on no car sets out: it couldn't enter the traffic and leave it again before the run ends.
std::uint32_t closing_iteration();
// Whether no car sets out at this iteration, because it is the closing one or later, or the world has stopped.
bool is_too_late(std::uint32_t iteration);

}  // namespace velmora
