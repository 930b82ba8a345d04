#include "tnc_operator/vehicle/Car_Description.h"

#include <cmath>
#include <limits>

namespace velmora {

bool Driver_Settings::ends_shift(float hour, float end_hour, float revenue) const {
  constexpr float midnight = 24;
  const float end = start_hour + hours;
  if (end > end_hour && end > midnight) return hour < start_hour && hour > end - midnight;
  const bool has_target = std::abs(revenue_target) >= std::numeric_limits<float>::min();
  return hour > end && end < end_hour && has_target && revenue >= revenue_target;
}

}  // namespace velmora
