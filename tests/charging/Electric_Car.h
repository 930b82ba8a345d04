#pragma once

#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

// A car with a battery of 60 kWh, which it charges to 80 % and likes to keep above 20 %.
struct Electric_Car : Vehicle {
  using Use = velmora::Vehicle_Use;
  static constexpr velmora::Vehicle_Characteristics type = {};

  Electric_Car(int id, float energy, Use use = Use::household, bool home_charger = false) : Vehicle(id, use, type) {
    make_electric({.capacity = 60'000, .energy = energy, .full_charge_range = 200}, home_charger);
  }
};
