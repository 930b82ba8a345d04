#pragma once

#include "core/World.h"

namespace Person_Components::Implementations {

// Seconds from the start of the run.
inline float now() { return velmora::Current_Time_t().value(); }

}  // namespace Person_Components::Implementations
