/*
 * Raises the switch counter from five threads at once, one for each cause, and compares the total
 * and the shares by cause with what was raised.
 */
#include <gmock/gmock.h>

#include <thread>
#include <vector>

#include "support/Log_Capture.h"
#include "traffic_simulator/Traffic_Counts.h"

namespace {

TEST(Traffic_Counts, CountSwitchesByCause) {
  using enum Scenario_Components::Types::Cause_For_Enroute_Switching;
  const support::Log_Capture log;
  velmora::Traffic_Counts counts;
  {
    // Leaving this block destroys the vector, which joins the threads, so the sums below are read
    // when no thread is counting.
    std::vector<std::jthread> threads;
    for (const auto cause : {GRIDLOCK, EXCESSIVE_DELAY, ITS_INFORMED, TNC_REROUTE, MISSED_TRIP})
      threads.emplace_back([&, cause] { counts.increase_network_cumulative_switched_decisions(cause, 0); });
  }
  EXPECT_EQ(counts.network_cumulative_switched_decisions.thread_safe_sum(), 5);
  EXPECT_EQ(counts.network_cumulative_delay_induced_switches.thread_safe_sum(), 2);
  EXPECT_EQ(counts.network_cumulative_its_induced_switches.thread_safe_sum(), 1);
  EXPECT_EQ(log.count("Unknown cause for switching."), 1);
}

}  // namespace
