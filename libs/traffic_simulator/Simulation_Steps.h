// Whether the world can run, the length of its steps, and the time on the clock.
#pragma once

#include "core/Model.h"

namespace velmora {

// Only a world with workers can turn, so only there is traffic state worth its memory.
bool world_can_run();

// The iteration at which the first simulation interval ends.
int first_interval_iteration(const Scenario& scenario);

// The iterations from one simulation interval to the next, at least 1.
int interval_iterations(const Scenario& scenario);

// The seconds of one Lagrangian sub-step.
float sub_step_length(const Scenario& scenario);

// The clock `elapsed` seconds after the start of the scenario, in seconds from the midnight before that start.
float clock_time(const Scenario& scenario, float elapsed);
// The same from the last midnight: below a day.
float time_of_day(const Scenario& scenario, float elapsed);
// For what comes round every day: the seconds since a clock that shows `time` last showed `moment`. Both count from a
// midnight, and the answer is less than a day.
float time_since(float moment, float time);
// The seconds from the start of the scenario until the clock first shows `clock`, a time of day.
float first_time_at(const Scenario& scenario, float clock);

}  // namespace velmora
