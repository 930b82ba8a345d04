/*
 * Converts between seconds and iterations by `miliseconds_per_iteration`, and takes the current
 * iteration from the world for spans that start now. Times that are too late or not finite become
 * the iteration of `__revision_omega`.
 */
#include "core/Clock.h"

#include <algorithm>
#include <cmath>

#include "core/Fatal_Error.h"
#include "core/World.h"

namespace velmora {

void set_miliseconds_per_iteration(int milliseconds) {
  if (milliseconds < 1) THROW_FATAL_ERROR("miliseconds_per_iteration must be at least 1, but is " << milliseconds);
  miliseconds_per_iteration = milliseconds;
}

Seconds Timestep_To_Time(std::uint32_t iteration, Seconds later) {
  return Seconds(static_cast<float>(static_cast<double>(iteration) * miliseconds_per_iteration / 1000 + later.value()));
}

std::uint32_t Time_To_Timestep(Seconds time) {
  constexpr std::uint32_t never = __revision_omega.iteration;
  const float seconds = time.value();
  if (!std::isfinite(seconds)) return never;
  const double iterations = static_cast<double>(seconds) * 1000 / miliseconds_per_iteration;
  const auto whole = static_cast<std::uint32_t>(std::clamp<double>(iterations, 0, never));
  // The start of an iteration may have been rounded down, into the iteration before it.
  const bool is_next_start = whole < iterations && whole < never && Timestep_To_Time(whole + 1).value() == seconds;
  // With iterations of 100 ms, 0.7 s is stored slightly below 0.7, so `whole` is 6. The start of
  // iteration 7 rounds to the same float, and the result becomes 7.
  return whole + is_next_start;
}

Revision Rev(Milliseconds time, int sub_iteration) {
  return Revision::raw(Time_To_Timestep(Seconds(time.value() / 1000.0f)), sub_iteration);
}

Seconds Current_Time_t() { return Timestep_To_Time(World::Instance().reached_iteration()); }

Seconds End_Time_t() { return Timestep_To_Time(World::Instance().num_iterations()); }

Seconds Future_Time(Seconds span) { return Timestep_To_Time(World::Instance().iteration(), span); }

Time_Step Future_Step(Seconds span) {
  // The sum is formed in 64 bits, since adding the iteration of "never" to the current one could
  // wrap round in 32.
  const std::uint64_t step = std::uint64_t{World::Instance().iteration()} + Time_To_Timestep(span);
  return Time_Step(static_cast<std::uint32_t>(std::min<std::uint64_t>(step, __revision_omega.iteration)));
}

std::uint32_t iteration_after(float seconds) {
  // At iteration 10 of 1000 ms each, a span of 0.4 s would give 10 again; the lower bound makes it
  // 11.
  return std::max<std::uint32_t>(Future_Step(Seconds(seconds)), World::Instance().iteration() + 1);
}

std::uint32_t earliest_iteration_at(float time) {
  return std::max(Time_To_Timestep(Seconds(time)), World::Instance().iteration());
}

}  // namespace velmora
