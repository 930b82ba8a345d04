// The time as ride-hailing reads it.
#pragma once

#include <cstdint>

namespace velmora {

// Seconds from the start of the run.
float now();
// The hour of the clock, which goes on beyond midnight.
float clock_hour();
// The iteration `seconds` from now, and no earlier than the next.
std::uint32_t iteration_after(float seconds);

// From this iteration on no car sets out: the traffic wouldn't take it in, and hand it back, before the run ends.
std::uint32_t closing_iteration();
// Whether an iteration lies there or later, or the world has stopped.
bool is_too_late(std::uint32_t iteration);

}  // namespace velmora
