/*
 * Puts a tally of faults into one warning line. Without faults it writes nothing, and a zero `all`
 * leaves out the total.
 */
#include "core/Faults.h"

#include <string>

#include "core/Logging.h"

namespace velmora {

void Faults::warn(std::string_view fault, std::string_view kind, std::string_view advice, std::size_t all) const {
  if (count_ == 0) return;
  Log::warnStream() << count_ << (all > 0 ? " of " + std::to_string(all) : "") << ' ' << fault << ", " << kind << ' '
                    << first_ << " for one: " << advice;
}

}  // namespace velmora
