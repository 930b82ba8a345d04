#pragma once

#include <cmath>
#include <limits>

namespace velmora {

// Whether two numbers are the same but for the rounding of their last digit. No infinity equals another.
inline bool nearly_equal(float a, float b) {
  using Limits = std::numeric_limits<float>;
  return std::abs(a - b) < Limits::epsilon() * std::abs(a + b) || std::abs(a - b) < Limits::min();
}

}  // namespace velmora
