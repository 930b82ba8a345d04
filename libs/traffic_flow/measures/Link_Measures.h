// What a road link did in an assignment interval.
#pragma once

#include <atomic>
#include <vector>

#include "core/Model.h"

namespace velmora {

// Times are seconds, rates vehicles an hour and lane, and ratios those to the link's free flow, capacity or jam.
struct Link_MOE_Data {
  float link_travel_time = 0;
  float link_queue_length = 0;
  float link_travel_delay = 0;
  float link_speed = 0;    // metres a second
  float link_density = 0;  // vehicles a mile and lane
  float link_in_flow_rate = 0;
  float link_out_flow_rate = 0;
  float link_in_volume = 0;
  float link_out_volume = 0;
  float link_speed_ratio = 0;
  float link_in_flow_ratio = 0;
  float link_out_flow_ratio = 0;
  float link_density_ratio = 0;
  float link_travel_time_ratio = 0;
  float num_vehicles_in_link = 0;
  float entry_queue_length = 0;
  float volume_cum_MDT = 0;  // trucks since the start of the run
  float volume_cum_HDT = 0;
  float vehicle_miles = 0;
  float vehicle_hours = 0;
};

// The few counts from which a link's record follows. A link that nobody uses needn't touch them.
class Link_Measures {
 public:
  // Takes the link's state at the end of the current simulation interval. It holds until the next call.
  void count_interval(int queue_length, int vehicles_in_link);

  // Keep a vehicle out of the volumes that congestion took off the link, or sent to it. The latter is for any thread.
  void leave_out_exit() { ++running_.out_volume; }
  void leave_out_entry() { std::atomic_ref(running_.in_volume).fetch_add(1, std::memory_order_relaxed); }

  // Ends the assignment interval, once the link's turns have their penalties, and adds the link's vehicle miles and
  // hours to the network's. A second call in the same interval does nothing.
  void close_assignment_interval(const Link& link);

  // The record of the assignment interval that was closed in the current simulation interval.
  Link_MOE_Data record(const Link& link) const;

  // The outflow of the assignment interval before the current one, as a share of the link's capacity.
  float link_out_flow_ratio(const Link& link) const;

  // How many vehicles may have come from upstream in the last simulation interval; kept for a file that tells it.
  float link_supply = 0;

 private:
  struct Counts {
    int in_volume = 0;
    int out_volume = 0;
    int queue_sum = 0;  // over simulation intervals
    int vehicle_sum = 0;
  };

  void sum_up_to(int simulation_interval);

  int queue_length_ = 0;
  int vehicles_ = 0;
  int summed_intervals_ = 0;
  Counts running_;  // its volumes are the link's cumulative counts when the interval began, and those left out
  Counts closed_;
  int closed_interval_ = -1;
};

// What a road does in the simulation interval that ends: its times, density, queue and volumes, of simulated vehicles.
// The volumes are right if the run shows its turns in every interval.
Link_MOE_Data realtime_record(const Link& link);

// The `link_speed` of that record.
float realtime_speed(const Link& link);

// A record for each link of a network, by its internal id; zero for those that are no roads.
using Link_Records = std::vector<Link_MOE_Data>;

}  // namespace velmora
