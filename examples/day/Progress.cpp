/*
 * Prints a line of traffic counts at each full hour of the clock and at the end of the run. The
 * constructor loads the first event, and each event prints and then asks for the next.
 * `printed_until_` and `printed_at_` carry the simulated and real time of the last line over, for
 * the speed and for the choice of hour.
 */
#include "Progress.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <string>

#include "core/Clock.h"
#include "core/Sub_Iterations.h"
#include "core/Time_Utilities.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace day {
namespace {

using velmora::Seconds;

constexpr float hour = 3600;

// The peak isn't known beforehand, so the scale is logarithmic: two marks for each doubling.
std::string bar_for(int vehicles) {
  // 1 vehicle gives 2 marks, 3 give 4 and 1023 give 20. A count below 0 is taken as 0, for which
  // the bar is empty.
  return std::string(static_cast<std::size_t>(2 * std::log2(1.0 + std::max(vehicles, 0))), '#');
}

}  // namespace

Progress::Progress() {
  std::printf("clock drives begun       ended  x real time  on the road\n");
  Load_Event(&Hourly_Conditional, end_of_hour());
}

void Progress::Hourly_Conditional(Progress* progress, velmora::Event_Response& response) {
  progress->print_line();
  if (progress->printed_until_ < velmora::End_Time_t().value()) response.next_revision = progress->end_of_hour();
}

velmora::Revision Progress::end_of_hour() const {
  const float start = the_scenario().start_time_in_seconds;
  // With a start at 7:30 (27000) and nothing printed yet, this is 8 * 3600 - 27000 = 1800, which
  // is 8:00 on the clock.
  const float full_hour = (std::floor((start + printed_until_) / hour) + 1) * hour - start;
  const std::uint32_t end = velmora::Time_To_Timestep(Seconds(std::min(full_hour, velmora::End_Time_t().value())));
  const std::uint32_t soonest = velmora::Time_To_Timestep(Seconds(printed_until_)) + 1;
  // One step before `end`, because print_line counts the running step as done. `soonest` keeps the
  // event from landing on a step that has had its line.
  return velmora::Revision::raw(std::max(end, soonest) - 1, velmora::sub_iteration::host);
}

void Progress::print_line() {
  const auto& counts = the_network().counts;
  const float now = velmora::Future_Time(velmora::Milliseconds(velmora::miliseconds_per_iteration)).value();
  const Clock::time_point wall = Clock::now();
  const double speed = (now - printed_until_) / std::chrono::duration<double>(wall - printed_at_).count();
  const int on_the_road = counts.network_in_network_vehicles.thread_safe_sum();
  const std::string clock = velmora::convert_seconds_to_hhmmss(velmora::clock_time(the_scenario(), now));
  std::printf("%s %12d %11d %12.0f %12d %s\n", clock.substr(0, clock.rfind(':')).c_str(),
              counts.network_cumulative_departed_vehicles.thread_safe_sum(),
              counts.network_cumulative_arrived_vehicles.thread_safe_sum(), speed, on_the_road,
              bar_for(on_the_road).c_str());
  std::fflush(stdout);
  printed_until_ = now;
  printed_at_ = wall;
}

}  // namespace day
