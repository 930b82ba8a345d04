#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <utility>

namespace velmora {

// Says now and then how far some work is that may keep a user waiting. Work that is over within seconds says nothing.
// For one thread.
class Long_Work {
 public:
  // Gets each line that goes to the log. For a host that speaks to its user itself; it may not throw.
  static inline std::function<void(const std::string& line)> listener;

  // How long the work goes on before the first line, and from each to the next.
  static inline std::chrono::milliseconds between_lines{10'000};

  // `what` begins the line: "Reading the network".
  explicit Long_Work(std::string what) : what_(std::move(what)) {}

  // `share` is 0 to 1.
  void has_done(double share);

 private:
  using Clock = std::chrono::steady_clock;

  const std::string what_;
  Clock::time_point next_line_ = Clock::now() + between_lines;
};

}  // namespace velmora
