// When the agents of the road network act, and whether they ever will.
#pragma once

#include "core/Model.h"

namespace velmora {

// Only a world with workers can turn, so only there is traffic state worth its memory.
bool world_can_run();

// The iteration at which the first simulation interval ends.
int first_interval_iteration(const Scenario& scenario);

// The seconds of one Lagrangian sub-step.
float sub_step_length(const Scenario& scenario);

// The sub-iterations of the agents' first work in a simulation interval.
namespace first_sub_iteration {
inline constexpr int network = 1;
inline constexpr int traffic_management_center = 1;
inline constexpr int link = 2;
inline constexpr int ramp_meter = 7;
inline constexpr int intersection_control = 8;
inline constexpr int intersection = 10;
}  // namespace first_sub_iteration

}  // namespace velmora
