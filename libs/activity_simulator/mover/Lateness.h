#pragma once

#include "core/Model.h"

namespace velmora {

// When an activity ends that its person reaches only now, after its start: when it was to end, or when the next trip
// leaves. Only if too little would be left of it does it end later. Then the activities after it are moved behind it,
// and those of which too little would be left are dropped. For the person's turn.
float end_when_late(const Activity_Plan& activity);

}  // namespace velmora
