// The clock of the simulated world. Times are counted from the start of the run; the world moves on in iterations of a
// fixed length.
#pragma once

#include <cstdint>

#include "core/Revision.h"
#include "core/Units.h"

namespace velmora {

// The length of an iteration. Start-up sets it; a running world only reads it.
inline int miliseconds_per_iteration = 1000;

// Sets that length. Less than 1 ms is a fatal error.
void set_miliseconds_per_iteration(int milliseconds);

// The time `later` after the start of an iteration, rounded once.
Seconds Timestep_To_Time(std::uint32_t iteration, Seconds later = Seconds(0));
// The iteration in which `time` falls: 0 if it is negative, that of "never" if it is too late or not finite. The start
// of an iteration gives that iteration, as long as single precision can tell it from its neighbours.
std::uint32_t Time_To_Timestep(Seconds time);
// The revision in whose iteration `time` falls. The sub-iteration is taken unchecked.
Revision Rev(Milliseconds time, int sub_iteration);

// The start of the current iteration; when the run is over, the time that it has reached.
Seconds Current_Time_t();
// The end of the run.
Seconds End_Time_t();
// The time `span` after the start of the current iteration.
Seconds Future_Time(Seconds span);
// The iteration that is reached after `span`; that of "never" if the span is too long or not finite.
Time_Step Future_Step(Seconds span);

// `Current_Time_t` as a plain number of seconds.
inline float now() { return Current_Time_t().value(); }
// The iteration that is reached `seconds` from now, and no earlier than the next.
std::uint32_t iteration_after(float seconds);
// The iteration in which `time` falls, in seconds; the current one if that is over.
std::uint32_t earliest_iteration_at(float time);

}  // namespace velmora
