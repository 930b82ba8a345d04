// Where an empty car goes in the hope of business.
#pragma once

#include <vector>

#include "core/Model.h"
#include "repository/Keyed_Random.h"
#include "tnc_operator/vehicle/Car_Description.h"

namespace velmora {

// A driver's takings, by the zone in which the rides began: a few entries, each zone once.
struct Zone_Revenue {
  int zone;  // index
  float dollars;
};
using Revenue_By_Zone = std::vector<Zone_Revenue>;

void add_fare(Revenue_By_Zone& revenue, int zone, float fare);
float total_of(const Revenue_By_Zone& revenue);

// By zone index, how much each zone draws a car that is in `here`.
std::vector<float> reposition_weights(Reposition_Model model, const Zone& here, const Revenue_By_Zone& revenue);

// A location in a zone that is drawn by these weights. Null if all are 0, or if the location lies on no road.
Activity_Location* draw_location(const std::vector<float>& weights, Keyed_Random& random);

}  // namespace velmora
