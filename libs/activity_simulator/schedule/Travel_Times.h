// The skimmed times by which persons plan, in seconds. Where there is no way they are the largest float or more.
#pragma once

#include "core/Model.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

// On the way back, who drove to transit rides to the car.
enum class Heading { out, back };

float time_leaving_at(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                      float departure, Heading heading = Heading::out);
float time_arriving_at(const Activity_Location* origin, const Activity_Location* destination, Vehicle_Type_Keys mode,
                       float arrival, Heading heading = Heading::out);

}  // namespace velmora
