#include "core/Fatal_Error.h"

#include <stdexcept>

namespace velmora {

void throw_fatal_error(const char*, int, const std::string& message) {
  throw std::runtime_error("An exception occurred, check your logs: " + message);
}

}  // namespace velmora
