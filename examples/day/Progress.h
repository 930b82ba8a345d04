#pragma once

#include <chrono>

#include "core/Component.h"

namespace day {

// An agent of the host's own: prints a line at the end of each simulated hour, and of the run.
class Progress final : public velmora::Component<Progress, velmora::Execution_Object> {
 public:
  // Prints the heading. For a region that is about to run.
  Progress();

 private:
  using Clock = std::chrono::steady_clock;

  static void Hourly_Conditional(Progress* progress, velmora::Event_Response& response);
  // The last iteration of the hour, or of the run, that the next line is about.
  velmora::Revision end_of_hour() const;
  void print_line();

  float printed_until_ = 0;  // seconds from the start
  Clock::time_point printed_at_ = Clock::now();
};

}  // namespace day
