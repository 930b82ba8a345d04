/*
 * Reports the totals of the whole network, as a line of text for the log and as a row of the
 * summary CSV. Both read the shared counters and the network's measures, which must exist by then,
 * and change neither. Simulated numbers are divided by the traffic scale factor to give real ones,
 * with vehicle, passenger, freight and decision counts rounded to whole numbers.
 */
#include "traffic_flow/outputs/Run_Summary.h"

#include <cmath>
#include <cstdint>
#include <iomanip>
#include <ostream>
#include <sstream>

#include "core/Process_Measurements.h"
#include "core/Time_Utilities.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Network.h"

namespace velmora {
namespace {

// With a factor of 0.05, 50 simulated vehicles stand for 1000. The factor must not be 0.
double real(double simulated) { return simulated / the_scenario().traffic_scale_factor; }

// Rounded: the factor has single precision, so that a car at 0.05 stands for 19.9999997.
std::int64_t real(const Thread_Counter& counter) { return std::llround(real(counter.thread_safe_sum())); }

template <class... Counters>
void write_counts(std::ostream& out, const Counters&... counters) {
  ((out << real(counters) << ','), ...);
}

}  // namespace

std::string progress_line(const Network& network, Traffic_Interval interval) {
  constexpr int width = 7;
  const Traffic_Counts& counts = network.counts;
  // A stream of its own keeps the number format set below from affecting other output. The
  // precision lasts for the whole line, while a width holds for one value and is set again each
  // time.
  std::ostringstream line;
  line << convert_seconds_to_hhmmss(interval.clock()) << std::fixed << std::setprecision(2)
       << ", departed=" << std::setw(width) << real(counts.network_cumulative_departed_vehicles)
       << ", arrived=" << std::setw(width) << real(counts.network_cumulative_arrived_vehicles)
       << ", in_network=" << std::setw(width) << real(counts.network_in_network_vehicles)  //
       << ", VMT=" << std::setw(width) << real(network._measures->_network_vmt())          //
       << ", VHT=" << std::setw(width) << real(network._measures->_network_vht());
  return line.str();
}

void _write_output_summary(std::ostream& out, const Network& network, Traffic_Interval interval) {
  const Traffic_Counts& counts = network.counts;
  const Network_Measures& measures = *network._measures;
  out << convert_seconds_to_hhmmss(interval.clock()) << ',';
  // The order of these and the following fields is that of the file's columns, so a new one must
  // not be put in between without changing the header.
  write_counts(out, counts.network_cumulative_loaded_vehicles, counts.network_cumulative_departed_vehicles,
               counts.network_cumulative_arrived_vehicles, counts.network_in_network_vehicles,
               counts.network_cumulative_switched_decisions);
  // Distances and hours are scaled but not rounded. The hours are the cumulative ones, whereas the
  // progress line shows _network_vht().
  out << real(measures._network_vmt()) << ',' << real(measures._network_cumulative_vht()) << ',';
  write_counts(out, counts.network_cumulative_departed_passengers, counts.network_cumulative_arrived_passengers,
               counts.network_in_network_passengers, counts.network_cumulative_departed_freight,
               counts.network_cumulative_arrived_freight, counts.network_in_network_freight);
  // An average is the same for simulated and real traffic, so it is not scaled.
  out << measures.average_travel_time() << ',';
  write_counts(out, counts.network_cumulative_delay_induced_switches,
               counts.network_cumulative_realtime_induced_switches, counts.network_cumulative_its_induced_switches);

  // The processor time used since the measures took their starting value, not the time on the wall
  // clock.
  const double elapsed = get_current_cpu_time_in_seconds() - measures._start_cpu_time;
  const std::size_t bytes = getCurrentRSS();
  // An elapsed time of 75.25 s appears both as a clock text and as 75250 ms. Memory is given in
  // units of a million bytes and as a percentage: 2.5 billion bytes of 16 billion give 2500 and
  // 15.625. The stream is flushed after each row, so the file can be followed during the run.
  out << convert_seconds_to_hhmmss(elapsed) << ',' << static_cast<std::int64_t>(elapsed * 1000) << ','
      << interval.clock() << ',' << bytes / 1'000'000 << ','
      << 100 * static_cast<double>(bytes) / static_cast<double>(physical_memory()) << std::endl;
}

}  // namespace velmora
