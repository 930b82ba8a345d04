// The energy that an electric vehicle uses on a link.
#pragma once

#include <array>

#include "core/Model.h"
#include "traffic_simulator/Energy_Model.h"
#include "traveler_simulator/vehicle/Vehicle_Characteristics.h"

namespace velmora {

// The watt-hours for the plan's current link, which there has to be, if it is left now: by a regression, or with
// "use_ML_model_for_battery_discharge" by the energy model or, with "EV_fixed_consumption" too, by the mile.
float energy_on_current_link(const Movement_Plan& plan, const Vehicle_Characteristics& vehicle);

// What the energy model is told of the vehicle, of that link and of the roads before and after it.
std::array<float, Energy_Model::feature_count> energy_features(const Movement_Plan& plan,
                                                               const Vehicle_Characteristics& vehicle);

}  // namespace velmora
