// How a vehicle that has just entered a link changes the rest of its route. For the thread that moves it.
#pragma once

#include <cstdint>
#include <span>

#include "core/Model.h"
#include "scenario_manager/Scenario_Types.h"

namespace velmora {

// Looks for another route if the trip is far behind its plan, if the next links are slow or locked, or if an informed
// vehicle learns of delays further on. `last_switch_time` is the second of the day at which it last did, or looked
// ahead.
void _check_enroute_switching(const Vehicle& vehicle, std::int32_t& last_switch_time);

// Searches a route to the destination that doesn't use `avoid_links`, and takes it if it is faster, if the cause leaves
// no choice, or if it rests on the reports of connected vehicles; says whether it did. A plan without a destination is
// fatal.
bool _enroute_switching(const Vehicle& vehicle, Scenario_Components::Types::Cause_For_Enroute_Switching cause,
                        std::span<Link* const> avoid_links = {});

// The seconds until the vehicle is expected to enter the last link of its route. Brings the plan's estimates up to
// date.
float _update_eta(const Vehicle& vehicle);

}  // namespace velmora
