/*
 * Limits progress lines by a deadline, so `has_done` may be called in a tight loop; a share of
 * 0.256 reads "25 %".
 */
#include "core/Long_Work.h"

#include "core/Logging.h"

namespace velmora {

void Long_Work::has_done(double share) {
  if (Clock::now() < next_line_) return;
  next_line_ = Clock::now() + between_lines;
  const std::string line = what_ + ": " + std::to_string(static_cast<int>(100 * share)) + " % done";
  Log::notice(line);
  if (listener) listener(line);
}

}  // namespace velmora
