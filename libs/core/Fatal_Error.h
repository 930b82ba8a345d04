#pragma once

#include <sstream>
#include <string>

namespace velmora {

// Logs the error with its place and the stack, then throws a std::runtime_error that carries the message.
[[noreturn, gnu::cold]] void throw_fatal_error(const char* file, int line, const std::string& message);

}  // namespace velmora

// Ends the current operation. The message is a chain of stream insertions: `"Link " << id << " has no lanes."`.
#define THROW_FATAL_ERROR(message)                       \
  ::velmora::throw_fatal_error(__FILE__, __LINE__, [&] { \
    std::ostringstream fatal_text;                       \
    fatal_text << message;                               \
    return fatal_text.str();                             \
  }())
