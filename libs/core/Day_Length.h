#pragma once

namespace velmora {

// A run may last longer than a day.
inline constexpr int seconds_per_day = 86400;

}  // namespace velmora
