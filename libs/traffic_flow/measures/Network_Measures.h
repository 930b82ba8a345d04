#pragma once

#include <atomic>
#include <iosfwd>
#include <optional>
#include <vector>

#include "core/Model.h"
#include "core/Process_Measurements.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/measures/Delay_Series.h"
#include "traffic_flow/measures/Link_Measures.h"
#include "traffic_flow/outputs/Result_File.h"

namespace velmora {

struct Traffic_Counts;

// What a run measures of the whole network, and the outputs of each assignment interval. Links that nobody uses are
// visited only for an output that lists them.
class Network_Measures {
 public:
  // Needs the routable networks. Creates the result file and the files of the link groups, as the scenario says.
  explicit Network_Measures(Network& network);

  // For any thread: what an assignment interval adds, and a trip that has ended after so many seconds.
  void add_travel(float vehicle_miles, float vehicle_hours);
  void add_trip(float seconds);
  // Null unless the turn measures are written.
  Delay_Series* delay_series() { return delay_series_ ? &*delay_series_ : nullptr; }

  // Counts a simulation interval whose traffic has moved. If it ends an assignment interval, writes its outputs.
  void _calculate_moe(Traffic_Interval interval);

  // What each road did in the simulation interval that was counted last; empty unless an output shows it.
  const Link_Records& realtime_records() const { return realtime_records_; }

  // Writes what only the end of the run can tell, and closes the files of the link groups.
  void close();

  // Of the simulated vehicles, over the links that they had left when the last assignment interval ended.
  double _network_vmt() const;
  double _network_vht() const;
  // The hours that they have spent on the road by now.
  double _network_cumulative_vht() const { return cumulative_vht_; }
  // Seconds from setting out by car to arrival, over the drives that have ended.
  double average_travel_time() const;

  const double _start_cpu_time = get_current_cpu_time_in_seconds();
  bool run_has_ended = false;

 private:
  struct alignas(64) Travel {
    std::atomic<double> miles = 0;
    std::atomic<double> hours = 0;
    std::atomic<double> trip_seconds = 0;
    std::atomic<int> trips = 0;
  };
  struct Vehicle_Counts {
    // Writes what has been counted since the last call.
    void write_growth(std::ostream& out, const Traffic_Counts& counts);

    int loaded = 0;
    int departed = 0;
    int arrived = 0;
  };

  void add_speeds_to_zones() const;
  void write_network_line(int clock);
  void write_realtime_network_line(int clock);

  Network& network_;
  std::vector<Travel> travel_by_thread_;
  double cumulative_vht_ = 0;
  Vehicle_Counts counts_at_last_line_;
  Vehicle_Counts counts_at_last_realtime_line_;

  Link_Records link_records_;  // of an assignment interval; empty unless an output needs them
  Link_Records realtime_records_;
  std::optional<Delay_Series> delay_series_;
  std::optional<Result_File> result_file_;
  std::vector<Analyze_Link_Group*> _analyze_link_groups_container;
};

}  // namespace velmora
