#pragma once

#include "core/Model.h"
#include "routing/Routable_Agent.h"

namespace velmora {

// A plan's traveller and vehicle as a search sees them, before the trip and on the way. With "use_heterogenous_VOT" a
// traveller weighs money by a value of time of their own. The road routes of `quendar.h` have a `host_agent` instead.
Routable_Agent search_agent(const Movement_Plan& plan);

}  // namespace velmora
