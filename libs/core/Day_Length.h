#pragma once

namespace velmora {

// After so many seconds the clock shows the same time again. A run may be longer.
inline constexpr int seconds_per_day = 86400;

}  // namespace velmora
