// What the multimodal searches for a plan share, at its start and on the way.
#pragma once

#include <vector>

#include "core/Model.h"
#include "routing/multimodal/Multimodal_Path.h"

namespace velmora {

// The links on which a trip by `mode` reaches the plan's destination or, on the way back to a car, its parking place.
std::vector<Candidate> destinations_of(const Movement_Plan& plan, Vehicle_Type_Keys mode);

// The mode by which to search for a trip by `mode`: the way back to a parked car is a transit trip that ends there.
Vehicle_Type_Keys search_mode(Vehicle_Type_Keys mode);

}  // namespace velmora
