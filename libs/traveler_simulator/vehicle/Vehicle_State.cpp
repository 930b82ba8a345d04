#include "traveler_simulator/vehicle/Vehicle_State.h"

#include <cmath>
#include <cstddef>

namespace Vehicle_Components::Types {

void _filter_lagrangian_trajectory(std::vector<Vehicle_State>& history, double speed_delta) {
  if (history.empty() || !(speed_delta > 0)) return;
  std::size_t last_kept = 0;
  for (std::size_t i = 1; i < history.size(); ++i) {
    const Vehicle_State& kept = history[last_kept];
    const bool alike = history[i].link_id == kept.link_id && std::abs(history[i].speed - kept.speed) <= speed_delta;
    if (!alike || i + 1 == history.size()) history[++last_kept] = history[i];
  }
  history.resize(last_kept + 1);
}

}  // namespace Vehicle_Components::Types
