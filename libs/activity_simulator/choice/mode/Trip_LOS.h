#pragma once

#include "activity_simulator/choice/mode/Travel_Context.h"

namespace velmora {

// Fills in the trip's level of service, and its distances on foot and by bicycle. They are those of the skims, with
// "use_router_on_mode_choice" those of routes, or while the destination is open the averages of the origin's zone.
// Whoever would drive, but finds no route, can't.
void find_level_of_service(const Activity_Plan& plan, Travel_Context& trip);

}  // namespace velmora
