/*
 * Turns a link's vehicle counts and the penalties of its turns into travel times, speeds, flows
 * and densities. Queue and vehicle counts are summed by how long they held, so an unchanged link
 * costs nothing. Closing an assignment interval moves the running sums to the closed ones, from
 * which the record is made, so the close has to come first. The realtime figures bypass these sums
 * and read the traffic as it stands.
 */
#include "traffic_flow/measures/Link_Measures.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/Mean.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

// From here on a penalty says that a turn is closed, not how long it takes.
constexpr float closed_turn_penalty = 99999.984f;

// The penalty may be a free function or a member function, as `std::invoke` calls either. One
// closed turn beside three of 10 s would lift the mean to some 25,000 s.
template <class Penalty>
float mean_over_open_turns(const Link& link, Penalty penalty) {
  Mean<float> mean;
  for (const Turn_Traffic& turn : link.traffic->turns)
    if (const float seconds = std::invoke(penalty, turn); seconds < closed_turn_penalty) mean.add(seconds);
  return mean.value();
}

// The penalty of a turn that has just been closed still tells how long vehicles wait.
float penalty_now(const Turn_Traffic& turn) {
  return turn.is_closed() ? Turn_Traffic::closed_penalty : turn.turn_penalty();
}

// With the times and speeds that a delay gives.
Link_MOE_Data delayed_by(const Link& link, float delay) {
  // On 500 m at 20 m/s, with a `link_fftt` of 25 s, a delay of 15 s gives 40 s, a time ratio of
  // 1.6, a speed of 12.5 m/s and a speed ratio of 0.625.
  const float free_speed = to_meters_per_second(link.base_free_flow_speed);
  Link_MOE_Data moe;
  moe.link_travel_delay = delay;
  moe.link_travel_time = delay + link.link_fftt;
  moe.link_travel_time_ratio = moe.link_travel_time / (link.length / free_speed);
  moe.link_speed = miles_to_meters(meters_to_miles(link.length) / moe.link_travel_time);
  moe.link_speed_ratio = moe.link_speed / free_speed;
  return moe;
}

// With those of the current simulation interval.
Link_MOE_Data delayed_now(const Link& link) { return delayed_by(link, mean_over_open_turns(link, penalty_now)); }

// A link that is closed still has the vehicles that were on it.
float lanes_of(const Link& link) { return static_cast<float>(std::max(link.num_lanes, 1)); }

float lane_miles_of(const Link& link) {
  const Link_Traffic& traffic = *link.traffic;
  const int pockets = traffic.lanes ? traffic.left_pocket_lanes + traffic.right_pocket_lanes : 0;
  return (lanes_of(link) * link.length + static_cast<float>(pockets) * traffic.pocket_length_meters) /
         meters_in_a_jam_mile;
}

// Of real vehicles for simulated ones.
float unscaled(float vehicles) { return static_cast<float>(vehicles / the_scenario().traffic_scale_factor); }

// Thirty simulated vehicles in 900 s on two lanes are 60 an hour and lane, and with a scale factor
// of 0.5 they stand for 120.
float flow_rate(const Link& link, int volume) {
  const auto seconds = static_cast<float>(the_scenario().assignment_interval_length_in_second);
  return unscaled(static_cast<float>(volume) * 3600 / seconds / lanes_of(link));
}

float mean_of(int sum_over_intervals) {
  return static_cast<float>(sum_over_intervals) /
         static_cast<float>(the_scenario().num_simulation_intervals_per_assignment_interval);
}

}  // namespace

// Adds the state that has held since the last sum, once for each simulation interval before the
// given one. The cap keeps a long gap from adding more than one assignment interval's worth.
void Link_Measures::sum_up_to(int simulation_interval) {
  const int most = the_scenario().num_simulation_intervals_per_assignment_interval;
  const int intervals = std::min(simulation_interval - std::exchange(summed_intervals_, simulation_interval), most);
  running_.queue_sum += intervals * queue_length_;
  running_.vehicle_sum += intervals * vehicles_;
}

// The old state has to be summed before it is overwritten: a queue of 3 noted in interval 10 that
// becomes 5 in interval 14 adds 4 times 3, and the 5 counts from interval 14 on.
void Link_Measures::count_interval(int queue_length, int vehicles_in_link) {
  if (queue_length == queue_length_ && vehicles_in_link == vehicles_) return;
  sum_up_to(Traffic_Interval::current().index);
  queue_length_ = queue_length;
  vehicles_ = vehicles_in_link;
}

void Link_Measures::close_assignment_interval(const Link& link) {
  const Traffic_Interval interval = Traffic_Interval::current();
  if (std::exchange(closed_interval_, interval.assignment_interval()) == interval.assignment_interval()) return;
  // The current simulation interval still belongs to the assignment interval that ends, hence the
  // 1.
  sum_up_to(interval.index + 1);
  // The old `running_` holds the cumulative volumes from its beginning, the new one those of now,
  // so the difference is what passed in between. With 100 at the start, 2 left out and 130 now, 28
  // remain.
  closed_ = std::exchange(running_, {.in_volume = link.traffic->counts().upstream_arrived_vehicles,
                                     .out_volume = link.traffic->counts().downstream_departed_vehicles});
  closed_.in_volume = running_.in_volume - closed_.in_volume;
  closed_.out_volume = running_.out_volume - closed_.out_volume;
  if (closed_.out_volume == 0) return;
  const Link_MOE_Data moe = record(link);
  the_network()._measures->add_travel(moe.vehicle_miles, moe.vehicle_hours);
}

Link_MOE_Data Link_Measures::record(const Link& link) const {
  const Link_Traffic& traffic = *link.traffic;
  const float miles = meters_to_miles(link.length);

  Link_MOE_Data moe = delayed_by(link, mean_over_open_turns(link, &Turn_Traffic::avg_turn_penalty));
  moe.link_in_volume = static_cast<float>(closed_.in_volume);
  moe.link_out_volume = static_cast<float>(closed_.out_volume);
  moe.link_in_flow_rate = flow_rate(link, closed_.in_volume);
  moe.link_out_flow_rate = flow_rate(link, closed_.out_volume);
  moe.link_in_flow_ratio = moe.link_in_flow_rate / link.base_maximum_flow_rate;
  moe.link_out_flow_ratio = moe.link_out_flow_rate / link.base_maximum_flow_rate;
  moe.vehicle_miles = miles * moe.link_out_volume;
  moe.vehicle_hours = moe.link_travel_time / 3600 * moe.link_out_volume;
  moe.volume_cum_MDT = static_cast<float>(traffic.counts().medium_trucks_entered);
  moe.volume_cum_HDT = static_cast<float>(traffic.counts().heavy_trucks_entered);

  moe.link_queue_length = unscaled(mean_of(closed_.queue_sum));
  const float vehicles = unscaled(mean_of(closed_.vehicle_sum));
  moe.link_density = vehicles / lanes_of(link) / miles;
  // Pockets count here but not in the density above, so this isn't simply that density over the
  // jam density.
  moe.link_density_ratio = vehicles / lane_miles_of(link) / link.jam_density;
  moe.num_vehicles_in_link = static_cast<float>(traffic.counts().vehicles_in_link);
  moe.entry_queue_length = static_cast<float>(traffic.origin_vehicle_queue().size());
  return moe;
}

float Link_Measures::link_out_flow_ratio(const Link& link) const {
  // Volumes from an older close don't pass for recent ones. In assignment interval 0 the initial
  // -1 passes the test, but the volumes are still zero.
  if (closed_interval_ + 1 != Traffic_Interval::current().assignment_interval()) return 0;
  return flow_rate(link, closed_.out_volume) / link.base_maximum_flow_rate;
}

Link_MOE_Data realtime_record(const Link& link) {
  const Link_Traffic& traffic = *link.traffic;
  Link_MOE_Data moe = delayed_now(link);
  for (const Turn_Movement* movement : link.inbound_turn_movements)
    moe.link_in_volume += static_cast<float>(movement->traffic->transfered_veicles);
  for (const Turn_Traffic& turn : traffic.turns) moe.link_out_volume += static_cast<float>(turn.transfered_veicles);
  moe.link_queue_length = static_cast<float>(traffic.counts().queue_length);
  moe.num_vehicles_in_link = static_cast<float>(traffic.counts().vehicles_in_link);
  moe.link_density = moe.num_vehicles_in_link / meters_to_miles(link.length) / lanes_of(link);
  // The density is of simulated vehicles, so the jam density is scaled to match: 20 a mile and
  // lane against 200 at a factor of 0.25 is 20 / 50 = 0.4.
  moe.link_density_ratio =
      static_cast<float>(moe.link_density / (link.jam_density * the_scenario().traffic_scale_factor));
  return moe;
}

float realtime_speed(const Link& link) { return delayed_now(link).link_speed; }

}  // namespace velmora
