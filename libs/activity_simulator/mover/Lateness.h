// What becomes of the day when somebody reaches an activity at another time than planned.
#pragma once

#include "core/Model.h"

namespace velmora {

// Moves the start of an activity. It still ends when it was to end, or when the next trip leaves. A stop to charge ends
// as much later as it starts, if there is time. Only if too little would be left of an activity do others give way:
// those after it are moved behind it, and those of which too little would be left are dropped. For the person's turn.
void start_at(Activity_Plan& activity, float start);

// Plans the trip to an activity anew, to leave `origin` at `departure` or later. If that makes it later, it starts so.
// For the person's turn.
void leave_from(Activity_Location* origin, float departure, Activity_Plan& activity);

}  // namespace velmora
