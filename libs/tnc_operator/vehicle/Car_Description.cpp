/*
 * Decides from the clock and the shift's takings whether a driver stops work.
 */
#include "tnc_operator/vehicle/Car_Description.h"

#include <cmath>
#include <limits>

#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {

bool Driver_Settings::ends_shift(float hour, float revenue) const {
  if (time_since(3600 * start_hour, 3600 * hour) <= 3600 * hours) return false;
  // A start at 20 for 8 hours gives 28, past midnight: such a shift ends whatever the takings.
  const bool is_at_night = start_hour + hours > 24;
  const bool has_target = std::abs(revenue_target) >= std::numeric_limits<float>::min();
  return is_at_night || (has_target && revenue >= revenue_target);
}

}  // namespace velmora
