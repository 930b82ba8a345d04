#pragma once

#include <memory>
#include <span>
#include <vector>

#include "core/Mean.h"
#include "core/Model.h"
#include "traffic_flow/Traffic_Interval.h"
#include "traffic_flow/Vehicle_Queue.h"
#include "traffic_flow/link/Kinematic_Wave.h"
#include "traffic_flow/link/Mesoscopic_Queues.h"
#include "traffic_flow/measures/Link_Measures.h"

namespace velmora {

struct Intersection_Traffic;
class Lanes;
class Link_Conditions;

// The traffic of a road link during a run. It counts the vehicles that enter and leave, which tells how many more fit
// in. The vehicles on the road are with its flow model. It belongs to the district of its downstream node, which visits
// it only when it has work.
struct Link_Traffic {
  using Car = std::unique_ptr<Queued_Vehicle>;
  using Interval = Traffic_Interval;

  // Needs the link's turn movements and its free-flow time. `end` is the node at its downstream end.
  Link_Traffic(Link& road, Intersection_Traffic& end, Traffic_District& home, Network& network);
  Link_Traffic(Link_Traffic&&) noexcept;  // a vector asks for it, but links never move
  ~Link_Traffic();

  // For travellers and controllers ------------------------------------------------------------------------------------

  // Starts the trip of a vehicle whose plan is routed and begins on this link; for any thread. It waits until the link
  // has room, drives, and is unloaded once. Vehicles that come at the same revision line up by their ids.
  void _accept_vehicle_from_origin(Vehicle& vehicle);

  // In vehicles an hour and lane: what the road carries under the weather and accidents of the moment, and how much of
  // it a ramp meter lets through. The latter is set by one thread, before the interval's flows are worked out.
  float full_flow_rate() const;
  void set_maximum_flow_rate(float rate);

  // Has its costs worked out and handed to routing at the end of the assignment interval; for any thread.
  void publish_again();

  // Null until something has happened to the road.
  const Link_Conditions* conditions_if_any() const { return conditions_.get(); }

  // The vehicles on the road, without those that wait to start. They are counted anew: fatal if `counts` has another
  // number, as in the middle of an interval.
  int _get_number_of_vehicles_in_link() const;

  // Whether it has lost all its lanes. Nobody enters it then.
  bool is_closed() const;
  // How many vehicles may enter from upstream in an interval, if nothing changes before it starts. Vehicles that wait
  // to start on the link have precedence.
  float link_supply(int interval) const;

  // Empties the link and its turns when the run ends, on one thread. The vehicles aren't unloaded, and no count moves.
  struct Vehicles_Left {
    std::vector<Vehicle*> at_origin;
    std::vector<Vehicle*> on_the_road;
  };
  Vehicles_Left take_vehicles();

  // For the steps of an interval, in their order ----------------------------------------------------------------------

  // What events and overrides do to the road; made on first use.
  Link_Conditions& conditions();
  // Works the capacity out anew, as incidents begin and end by the clock.
  void refresh_capacity();
  // Gives the turns the room of so many lanes, at least one; and the link, unless it has more.
  void set_room(int lanes);

  // Puts a vehicle that was handed over at `time` into the origin queue.
  void line_up(Vehicle& vehicle, float time);

  // Takes a vehicle that comes from upstream or from its origin. `entered` is the link on which its plan has it now: if
  // that isn't this one, its trip ends. Returns its record; null if its trip has ended or if it first looks for
  // parking. For the thread of the upstream node.
  const Queued_Vehicle* _accept_vehicle_from_network(Car car, const Link* entered, Interval interval);
  // Ends the trip of a vehicle that congestion sent here; for any thread.
  void accept_removed_vehicle(Car car);
  // A car that has looked for parking drives on, or its trip ends.
  void end_parking_search(Car car, Interval interval);
  // Count a vehicle that crosses the node at the start of the link, that joins the queue of its turn, and that leaves
  // this queue.
  void count_entry(const Queued_Vehicle& car);
  void count_in_turn() { ++counts_.vehicles_in_turns; }
  void count_exit(const Queued_Vehicle& car);
  // One that has left the queue of its turn, because its route has changed, joins that of its new one.
  void change_turn(Car car);
  // A vehicle has driven the length of the link, up to the pockets.
  void count_delay(const Queued_Vehicle& car, Interval interval);
  // The whole seconds by which a vehicle on the link is later, at the start of an interval, than at free flow.
  float delay_of(const Queued_Vehicle& car, Interval interval) const;
  // Whether that is "maximum_link_delay_ratio" free-flow times or more.
  bool has_waited_too_long(const Queued_Vehicle& car, Interval interval) const;
  // Ends a trip on this link.
  void _vehicle_arrived(Car car);

  // Starts as many waiting vehicles as there is room for.
  void _origin_link_loading(Interval interval, int sub_step);
  // For the flow model, which does that: how many vehicles fit in beside those that came from upstream in this
  // interval; and the start of the first that waits. Returns its record, or null if its trip has ended at once.
  float room_for_origin(Interval interval) const;
  const Queued_Vehicle* load_vehicle(Interval interval, int step);

  // Ends an interval in which something happened. Returns the next in which the downstream node has work with it.
  int _network_state_update(Interval interval);

  // Ends an assignment interval: delays, tolls and turn costs go to routing. Then, when all links of its node have
  // published, it begins the next.
  void publish(Interval interval);
  void start_assignment_interval();

  // Vehicles an interval, if each took this many metres more than a car.
  float _get_capacity(float spacing_shift = 0) const;
  // What is left of it beside so many lanes in which vehicles stand.
  float capacity_beside_blocked_lanes(float blocked) const;
  const Kinematic_Wave& wave() const { return wave_; }
  bool has_vehicles() const { return counts_.vehicles_in_link > 0 || !origin_vehicle_queue_.empty(); }

  // State -------------------------------------------------------------------------------------------------------------

  struct Counts {
    int vehicles_in_turns = 0;  // those that are in the queues of their turns now

    // At the end of the last interval.
    int vehicles_in_link = 0;
    int queue_length = 0;  // those of them that would have left by now at free flow

    // Since the start of the run.
    int origin_arrived_vehicles = 0;       // came to start here
    int origin_departed_vehicles = 0;      // those of them that have started
    int upstream_arrived_vehicles = 0;     // came over the node at the start of the link
    int downstream_departed_vehicles = 0;  // left over the node at its end
    int destination_arrived_vehicles = 0;  // ended their trips here
    int medium_trucks_entered = 0;
    int heavy_trucks_entered = 0;
    // All that have come onto the road, less those whose trips have ended on it.
    int upstream_departed_vehicles() const {
      return upstream_arrived_vehicles + origin_departed_vehicles - destination_arrived_vehicles;
    }
    int downstream_arrived_vehicles() const { return downstream_departed_vehicles + queue_length; }
  };
  const Counts& counts() const { return counts_; }

  // Those that wait to start.
  const Vehicle_Queue& origin_vehicle_queue() const { return origin_vehicle_queue_; }

  // The mean seconds of delay in the last assignment interval: of all that drove the link, and as connected vehicles
  // reported it.
  float average_delay() const { return average_delay_; }
  float cv_average_delay() const { return cv_average_delay_; }

  Link* const link;
  Intersection_Traffic* const node;  // at its downstream end
  Traffic_District* const district;
  std::span<Turn_Traffic> turns;  // those of the link's `outbound_turn_movements`

  // The pockets as vehicles use them: a turn has a pocket even where the database gives none.
  const int left_pocket_lanes;
  const int right_pocket_lanes;
  const float pocket_length_meters;
  const bool shares_capacity;  // its turns compete for its lanes: a street that lacks a pocket
  float vehicle_storage;       // vehicles in a jam, at least 2

  // The vehicles on the road are with the flow model of the run, which is one of these two.
  Mesoscopic_Queues queues;
  std::unique_ptr<Lanes> lanes;  // null in the mesoscopic model
  Flow_Model* const model;

  Link_Measures measures;

 private:
  float automated_share() const;  // of the vehicles on the link
  void count_arrival(const Queued_Vehicle& car);
  void count_vehicles(int interval);
  void note_spill_back(Interval interval);
  void tell_travellers(Interval interval);
  void average_delays(Interval interval);
  float congestion_toll(Interval interval);
  bool update_tolls(Interval interval);

  Counts counts_;
  Vehicle_Queue origin_vehicle_queue_;
  float link_capacity_ = 0;  // vehicles an interval

  // Seconds of delay in this assignment interval, and the means of the last.
  Mean<float> delay_;
  float average_delay_ = 0;
  float cv_average_delay_ = 0;

  Kinematic_Wave wave_;  // of `upstream_departed_vehicles` and `downstream_departed_vehicles`
  int upstream_arrived_before_interval_ = 0;
  int cacc_vehicles_in_link_ = 0;
  bool told_travellers_ = false;  // of a queue at the origin or of gridlock
  int congestion_toll_last_count_ = 0;
  int congestion_toll_last_interval_ = 0;
  std::unique_ptr<Link_Conditions> conditions_;  // null until something happens to the road
};

}  // namespace velmora

using velmora::Link_Traffic;
