#pragma once

#include <sstream>
#include <string>

namespace velmora {

// How the exception of a refusal begins, and that of a fatal error.
inline constexpr const char* see_logs = "An exception occurred, check your logs: ";

// Logs the reason, and throws it as a `std::runtime_error`.
[[noreturn, gnu::cold]] void throw_refusal(const std::string& reason);

}  // namespace velmora

// Declines what a host has asked for. Unlike a fatal error it leaves all as it was, the signal handlers too. The reason
// is a chain of stream insertions.
#define THROW_REFUSAL(reason) ::velmora::throw_refusal((std::ostringstream() << reason).str())
