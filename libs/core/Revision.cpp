/*
 * Checks and prints points of simulated time.
 */
#include "core/Revision.h"

#include <stdexcept>

namespace velmora {

Revision::Revision(int iteration, int sub_iteration) : sub_iteration(sub_iteration), iteration(iteration) {
  // The tests read the signed parameters, which hide the unsigned members here; a member would
  // hold -1 as 4294967295 and never be negative.
  if (iteration < 0) throw std::runtime_error("bad iteration " + std::to_string(iteration));
  if (sub_iteration < 0) throw std::runtime_error("bad subiteration " + std::to_string(sub_iteration));
}

std::string to_string(const Revision& revision) {
  return "Rev(" + std::to_string(revision.iteration) + "," + std::to_string(revision.sub_iteration) + ")";
}

}  // namespace velmora
