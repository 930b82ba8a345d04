#pragma once

#include "core/Model.h"

namespace velmora {

// Starts an activity at whose place the person has arrived. If that is early, it ends when it was to end. If it is
// late, it keeps its length if the next trip leaves later than that, and else ends as that leaves. Only if too little
// would be left of it, the activities after it are moved behind it, and those of which too little would be left are
// dropped. For the person's turn.
void start_now(Activity_Plan& activity);

}  // namespace velmora
