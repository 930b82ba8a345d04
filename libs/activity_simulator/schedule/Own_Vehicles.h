// What a person came with today. Every choice of a car or a bicycle asks here.
#pragma once

#include "core/Model.h"

namespace velmora {

struct Own_Vehicles {
  bool car = false;
  bool bicycle = false;
};

// Those with which the person can leave `origin` for the plan's activity: at home what the household owns, elsewhere
// only what an earlier trip has left there. A car may also stand within walking distance. For the person's turn.
Own_Vehicles own_vehicles_for(const Activity_Plan& plan, const Activity_Location& origin);

}  // namespace velmora
