#pragma once

#include <cstddef>
#include <exception>
#include <memory>
#include <string>
#include <string_view>

namespace support {

// Collects everything that is logged while it lives, a line "PRIORITY message" an event.
class Log_Capture {
 public:
  Log_Capture();
  ~Log_Capture();

  std::string text() const;
  bool contains(std::string_view part) const { return count(part) > 0; }
  std::size_t count(std::string_view part) const;

 private:
  struct Sink;
  std::unique_ptr<Sink> sink_;
};

// The text of the exception that `action` throws, or "(nothing was thrown)".
template <class Action>
std::string error_of(Action action) {
  const Log_Capture quiet;
  try {
    action();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "(nothing was thrown)";
}

}  // namespace support

// Expects that `statement` throws, with `part` in the message. Needs <gmock/gmock.h>.
#define EXPECT_FATAL(statement, part) EXPECT_THAT(::support::error_of([&] { statement; }), ::testing::HasSubstr(part))
