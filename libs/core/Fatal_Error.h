#pragma once

#include <sstream>
#include <stdexcept>
#include <string>

namespace velmora {

// What a fatal error throws. When it is caught, the log already has the message, the place and the stack.
class Fatal_Error : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// Logs the error with its place and the stack, resets the signal handlers, and throws a `Fatal_Error`.
[[noreturn, gnu::cold]] void throw_fatal_error(const char* file, int line, const std::string& message);

}  // namespace velmora

// Ends the current operation. The message is a chain of stream insertions: `"Link " << id << " has no lanes."`.
#define THROW_FATAL_ERROR(message)                       \
  ::velmora::throw_fatal_error(__FILE__, __LINE__, [&] { \
    std::ostringstream fatal_text;                       \
    fatal_text << message;                               \
    return fatal_text.str();                             \
  }())
