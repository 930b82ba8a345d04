#include "traffic_simulator/control/Control_Plan.h"

#include <algorithm>

namespace Intersection_Control_Components::Implementations {

bool Control_Plan::covers(const Turn_Movement& movement) const {
  return std::ranges::any_of(phases, [&](const Phase* phase) {
    return std::ranges::count(phase->phase_movements, &movement, &Phase_Movement::movement) > 0;
  });
}

}  // namespace Intersection_Control_Components::Implementations
