#include "core/Revision.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "core/Fatal_Error.h"

namespace velmora {

Revision::Revision(int iteration, int sub_iteration) : sub_iteration(sub_iteration), iteration(iteration) {
  if (iteration < 0) throw std::runtime_error("bad iteration " + std::to_string(iteration));
  if (sub_iteration < 0) throw std::runtime_error("bad subiteration " + std::to_string(sub_iteration));
}

std::string to_string(const Revision& revision) {
  return "Rev(" + std::to_string(revision.iteration) + "," + std::to_string(revision.sub_iteration) + ")";
}

void set_miliseconds_per_iteration(int milliseconds) {
  if (milliseconds < 1) THROW_FATAL_ERROR("miliseconds_per_iteration must be at least 1, but is " << milliseconds);
  miliseconds_per_iteration = milliseconds;
}

std::uint32_t Time_To_Timestep(Seconds time) {
  constexpr std::uint32_t never = __revision_omega.iteration;
  const float seconds = time.value();
  if (!std::isfinite(seconds)) return never;
  const double iterations = static_cast<double>(seconds) * 1000 / miliseconds_per_iteration;
  const auto whole = static_cast<std::uint32_t>(std::clamp<double>(iterations, 0, never));
  // The start of an iteration may have been rounded down, into the iteration before it.
  const bool is_next_start = whole < iterations && whole < never && Timestep_To_Time(whole + 1).value() == seconds;
  return whole + is_next_start;
}

Revision Rev(Milliseconds time, int sub_iteration) {
  return Revision::raw(Time_To_Timestep(Seconds(time.value() / 1000.0f)), sub_iteration);
}

}  // namespace velmora
