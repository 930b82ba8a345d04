#pragma once

#include "core/Model.h"

namespace Person_Components::Implementations {

// When an activity ends that its person reaches only now, after its start. It keeps its duration if the next trip
// leaves it the time, and is else cut, down to its shortest. If that isn't enough, the activities after it are moved
// behind it, and those of which too little would be left are dropped. For the person's turn.
float end_when_late(const Activity_Plan& activity);

}  // namespace Person_Components::Implementations
