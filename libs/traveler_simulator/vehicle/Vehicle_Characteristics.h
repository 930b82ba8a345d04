#pragma once

#include <array>

#include "scenario_manager/Vehicle_Attribute_Keys.h"

namespace velmora {

// What all vehicles of a type have in common.
struct Vehicle_Characteristics {
  bool is_automated() const { return automation_level > 0; }

  float operating_cost_per_mile = 0;  // dollars
  int automation_level = 0;           // 0 none, 1 partial, 2 full
  Vehicle_Components::Types::EPA_Vehicle_Class_Keys epa_class =
      Vehicle_Components::Types::EPA_Vehicle_Class_Keys::CAR_MID_SIZE;
  bool connected = false;

  // Electric vehicles only: what the two ways to estimate a link's energy know of the vehicle.
  std::array<float, 4> energy_parameters = {};  // for the regression
  std::array<int, 4> energy_codes = {};         // for the trained model, as are the features
  std::array<float, 16> energy_features = {};
};

}  // namespace velmora
