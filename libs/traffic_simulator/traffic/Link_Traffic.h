#pragma once

#include <atomic>
#include <vector>

#include "core/Model.h"

namespace Link_Components::Implementations {

// The state of a road link in a run, as it is before the first vehicle.
struct Link_Traffic {
  // Needs the link's turn movements and its free-flow time.
  Link_Traffic(const Link& link, const Network& network);

  float link_bwtt = 0;          // whole seconds that a backward wave takes, at least 1
  int link_fftt_intervals = 0;  // free-flow and backward-wave time in simulation intervals, rounded up
  int link_bwtt_intervals = 0;
  float current_backward_wave_speed = 0;  // mph
  float lagrangian_sub_step_length = 0;   // seconds

  // The congested branch of a piecewise-linear fundamental diagram.
  float pwl_fd_offset = 0;
  float pwl_fd_speed = 0;

  // The pockets as vehicles use them: a turn has a pocket even where the database gives none.
  int left_pocket_lanes = 0;
  int right_pocket_lanes = 0;
  float pocket_length_meters = 0;

  float vehicle_storage = 0;  // vehicles in a jam, at least 2
  float link_supply = 0;      // vehicles that may still enter in this interval
  float link_capacity = 0;    // vehicles an interval

  // Cumulative departures, one slot for each of the last free-flow or backward-wave intervals.
  std::vector<int> upstream_departed_ring;
  std::vector<int> downstream_departed_ring;

  std::vector<int> entries_by_assignment_interval;
  std::vector<float> delay_by_assignment_interval;

  // What events do to the link. A notification only stores the event and marks it as pending; several
  // may arrive at once.
  float weather_speed_factor = 1;
  float weather_capacity_factor = 1;
  float accident_speed_factor = 1;
  float accident_capacity_factor = 1;
  std::atomic<Weather_Network_Event*> weather_event = nullptr;
  std::atomic<Accident_Network_Event*> accident_event = nullptr;
  std::atomic<bool> weather_event_pending = false;
  std::atomic<bool> accident_event_pending = false;

 private:
  void shape_diagram(const Link& link, const Scenario& scenario);
  void lay_out_pockets(const Link& link, const Network& network);
};

}  // namespace Link_Components::Implementations
