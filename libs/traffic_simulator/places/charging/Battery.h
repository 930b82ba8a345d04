#pragma once

#include <algorithm>

namespace velmora {

// The battery of an electric vehicle. Energy is watt-hours, a state of charge is percent.
struct Battery {
  float state_of_charge() const { return energy / capacity * 100; }
  // In miles.
  float remaining_range() const { return state_of_charge() * full_charge_range / 100; }
  float target_energy() const {
    return target_state_of_charge >= 100 ? capacity : capacity * target_state_of_charge / 100;
  }
  float reserve_energy() const { return static_cast<float>(0.01 * minimum_state_of_charge * capacity); }
  bool is_full() const { return energy >= capacity; }
  bool holds_target() const { return energy >= target_energy(); }

  // Takes in as much of `watt_hours` as fits.
  void charge(float watt_hours) { energy = std::min(capacity, energy + watt_hours); }

  float capacity = 0;                  // above 0
  float energy = 0;                    // below 0 in a vehicle that has driven further than it could
  float target_state_of_charge = 80;   // where a station stops; in a fleet, that of the operator
  float minimum_state_of_charge = 20;  // what a driver wants to have left after a trip
  float full_charge_range = 0;         // miles; fleet vehicles only
};

}  // namespace velmora
