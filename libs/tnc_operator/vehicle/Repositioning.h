// Where an empty car goes in the hope of business.
#pragma once

#include <map>
#include <vector>

#include "core/Model.h"
#include "repository/Keyed_Random.h"
#include "tnc_operator/vehicle/Car_Description.h"

namespace Vehicle_Components::Implementations {

// Dollars, by the index of the zone in which the rides began.
using Revenue_By_Zone = std::map<int, float>;

float total_of(const Revenue_By_Zone& revenue);

// By zone index, how much each zone draws a car that is in `here`.
std::vector<float> reposition_weights(Types::Reposition_Model model, const Zone& here, const Revenue_By_Zone& revenue);

// A location in a zone that is drawn by these weights. Null if all are 0, or if that finds no location on a road.
Activity_Location* draw_location(const std::vector<float>& weights, velmora::Keyed_Random& random);

}  // namespace Vehicle_Components::Implementations
