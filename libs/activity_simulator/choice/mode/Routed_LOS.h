// A trip's level of service from routes of its own, in place of the skims between its zones. Each route leaves so that
// by the skims it arrives on time, and is searched on the calling thread.
#pragma once

#include "activity_simulator/choice/mode/Travel_Context.h"

namespace velmora {

// Puts the time and the tolls of the drive into the trip's `los`; false if there is no route.
bool Update_Auto_LOS_From_Router(Travel_Context& trip);

// The same for a transit mode's record. False also if the skims don't have the mode, or if the route doesn't use it.
bool Update_LOS_From_Router(Travel_Context& trip, Vehicle_Type_Keys mode);

}  // namespace velmora
