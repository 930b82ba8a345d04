/*
 * Writes a refusal's reason to the log before throwing, so it is recorded even if the host
 * swallows the exception.
 */
#include "core/Refusal.h"

#include <stdexcept>

#include "core/Logging.h"

namespace velmora {

void throw_refusal(const std::string& reason) {
  Log::error(reason);
  throw std::runtime_error(see_logs + reason);
}

}  // namespace velmora
