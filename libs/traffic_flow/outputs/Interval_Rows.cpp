/*
 * Turns the state of the network's nodes, links and turn movements into rows of text for one
 * simulation interval. Each writer gets a stream from its caller, walks one container of the
 * network and keeps nothing between calls. Most fields go through a helper that puts a comma after
 * each, so a writer that wants no comma at the end of its row sends the last field to the stream
 * directly. Links without traffic and nodes without a control get no row, whereas the writers for
 * turn movements need traffic state on the movements that they visit.
 */
#include "traffic_flow/outputs/Interval_Rows.h"

#include <algorithm>
#include <cmath>
#include <ostream>
#include <string>

#include "core/Time_Utilities.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/control/Node_Control.h"
#include "traffic_flow/control/Signal_Timing.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

using namespace Intersection_Components::Types;

// Writes each with a comma after it.
template <class... Fields>
void write_fields(std::ostream& out, const Fields&... fields) {
  ((out << fields << ','), ...);
}

std::string clock_text(double seconds) { return convert_seconds_to_hhmmss(seconds); }

float interval_length() { return static_cast<float>(the_scenario().simulation_interval_length_in_second); }

// Vehicles an hour and lane, of those that passed in a simulation interval.
float flow_rate(const Turn_Traffic& turn) {
  // Three vehicles in an interval of 6 s on 2 lanes give 3 * 3600 / 6 / 2 = 900. A turn with no
  // lanes counts as having one, which avoids a division by zero.
  return static_cast<float>(turn.transfered_veicles) * 3600 / interval_length() /
         static_cast<float>(std::max(turn.num_turn_lanes, 1));
}

// The length is in meters: 500 m at 50 mph, which is 22.35 m/s, take about 22.4 s.
float seconds_at(const Link& link, float mph) { return link.length / to_meters_per_second(mph); }

// Rounds up, and gives at least 1: with intervals of 6 s, 22.4 s become 4 intervals, and 0 s
// become 1.
float whole_intervals(float seconds) { return std::max(std::ceil(seconds / interval_length()), 1.0f); }

void write_cycle(std::ostream& out, const Control_Plan& plan) {
  const int start = plan.cycle_starting_time;
  // The number of phases comes last here, so that a reader knows how many groups of five fields
  // follow.
  write_fields(out, plan.cycle_index, plan.cycle_ending_time - start, clock_text(start),
               clock_text(plan.cycle_ending_time), plan.phases.size());
  int index = 0;
  // The times of a phase count from the start of the cycle: a green that starts at 30 in a cycle
  // that starts at 3600 is written as the clock time of second 3630.
  for (const Phase* phase : plan.phases)
    write_fields(out, index++, clock_text(start + phase->green_starting_time),
                 clock_text(start + phase->yellow_starting_time), clock_text(start + phase->red_starting_time),
                 clock_text(start + phase->end_time()));
}

}  // namespace

void _write_node_control_state(std::ostream& out, const Network& network, Traffic_Interval interval) {
  const std::string clock = clock_text(interval.clock());
  for (const Intersection* node : network._intersections_container) {
    const Intersection_Control* const control = node->intersection_control;
    if (!control) continue;
    // A control without timing must have a current plan, as the pointer is followed without a
    // check.
    const Control_Plan& plan = control->timing ? control->timing->plan_by_now() : *control->current_control_plan;
    write_fields(out, clock, interval.index, interval.start, node->uuid, plan.control_plan_index,
                 int{plan.control_type}, clock_text(plan.starting_time), clock_text(plan.ending_time),
                 plan.approaches.size());
    // Plans of other types have no cycle to show, so their rows are shorter.
    if (plan.control_type == PRE_TIMED_SIGNAL_CONTROL || plan.control_type == ACTUATED_SIGNAL_CONTROL)
      write_cycle(out, plan);
    out << '\n';
  }
}

void _write_network_link_flow(std::ostream& out, const Network& network, Traffic_Interval interval) {
  const std::string clock = clock_text(interval.clock());
  for (const Link* link : network._links_container) {
    if (!link->traffic) continue;
    const Link_Traffic::Counts& counts = link->traffic->counts();
    // These two are the numbers of simulation intervals that a vehicle at the speed limit and a
    // backward wave need for the length of the link.
    write_fields(out, clock, link->uuid, whole_intervals(seconds_at(*link, link->speed_limit)),
                 whole_intervals(seconds_at(*link, link->backward_wave_speed)), counts.origin_arrived_vehicles,
                 counts.origin_departed_vehicles, counts.destination_arrived_vehicles, counts.upstream_arrived_vehicles,
                 counts.upstream_departed_vehicles(), counts.downstream_arrived_vehicles(),
                 counts.downstream_departed_vehicles);
    // Written apart from the others so that the row ends without a comma.
    out << counts.queue_length << '\n';
  }
}

void _write_network_link_turn_time(std::ostream& out, const Network& network, Traffic_Interval interval) {
  const std::string clock = clock_text(interval.clock());
  for (const Turn_Movement* movement : network._turn_movements_container) {
    const Link& inbound = *movement->inbound_link;
    // Both links of a movement and the movement itself must have traffic state here, unlike in the
    // loops over links, which skip those without it.
    const Link_Traffic& from = *inbound.traffic;
    const Link_Traffic& to = *movement->outbound_link->traffic;
    const Link_Traffic::Counts &from_counts = from.counts(), &to_counts = to.counts();
    const Turn_Traffic& turn = *movement->traffic;
    // The signal is updated before the turn's green time and capacity are written. As "turn" is a
    // reference, the fields below show the state after the update.
    update_signal(*inbound.downstream_intersection);
    const float fftt = seconds_at(inbound, inbound.speed_limit);
    // The free-flow time is given exactly and then rounded up to whole intervals: 22.4 s is
    // followed by 24 s if an interval has 6 s.
    write_fields(out, clock, interval.clock(), inbound.downstream_intersection->uuid, movement->dbid, inbound.uuid,
                 movement->outbound_link->uuid, fftt, interval_length() * whole_intervals(fftt),
                 from.measures.link_supply, to.measures.link_supply, from_counts.origin_arrived_vehicles,
                 to_counts.origin_arrived_vehicles, from_counts.origin_departed_vehicles,
                 to_counts.origin_departed_vehicles);
    out << turn.turn_penalty() << " s,";
    write_fields(out, turn.green_time, turn.capacity, turn.demand, turn.supply, turn.flow, turn.transfered_veicles,
                 turn.avg_turn_penalty);
    out << movement->avg_link_turn_time << '\n';
  }
}

void write_realtime_links(std::ostream& out, const Network& network, Traffic_Interval interval) {
  for (const Link* link : network._links_container) {
    if (!link->traffic) continue;
    // The records are indexed by internal_id, not by the position in the container or the uuid.
    const auto& moe = network._measures->realtime_records()[link->internal_id];
    write_time_and_link(out, interval.clock(), *link);
    out << moe.link_travel_time << " s," << moe.link_travel_delay << " s," << moe.link_queue_length << ','
        << moe.link_speed << " mps,";
    write_fields(out, moe.link_density, moe.link_in_volume, moe.link_out_volume, moe.link_travel_time_ratio,
                 moe.link_speed_ratio);
    out << moe.link_density_ratio << '\n';
  }
}

void write_realtime_turns(std::ostream& out, const Network& network, Traffic_Interval interval) {
  const std::string clock = clock_text(interval.clock());
  for (const Turn_Movement* movement : network._turn_movements_container) {
    const Link& inbound = *movement->inbound_link;
    const Turn_Traffic& turn = *movement->traffic;
    const float penalty = turn.turn_penalty();
    write_fields(out, clock, interval.clock(), movement->dbid, inbound.uuid, movement->outbound_link->uuid,
                 inbound.downstream_intersection->uuid);
    // The travel times add the delay at the turn to the link's free-flow time: 20 s and a penalty
    // of 5 s give 25 s. The first one uses the turn's penalty of now, the second the average of
    // the outbound reports.
    out << penalty << " s,0 s," << inbound.link_fftt + penalty << " s,"
        << inbound.link_fftt + turn.outbound_avg_turn_penalty << " s," << flow_rate(turn) << '\n';
  }
}

void write_network_snapshot(std::ostream& out, const Network& network, Traffic_Interval interval) {
  // The function is called for every simulation interval, but writes just at the last one of an
  // assignment interval. The time it puts at the head is the end of that interval: a clock of 3894
  // s and a length of 6 s give 3900.
  if (!interval.ends_assignment_interval()) return;
  // The header has no line end.
  out << '\n'
      << interval.clock() + the_scenario().simulation_interval_length_in_second << "\t "
      << network._max_free_flow_speed_mph;
  for (const Link* link : network._links_container) {
    if (!link->traffic) continue;
    // Each line begins with its line end, so the text stops without one, ready for the next
    // snapshot. The number of turns closes the link's line and says how many turn lines belong to
    // it.
    out << '\n'
        << link->uuid << "\t " << link->dbid << "\t " << link->direction << "\t " << link->link_fftt << "\t "
        << link->traffic->turns.size();
    for (const Turn_Traffic& turn : link->traffic->turns)
      out << '\n' << turn.movement->dbid << "\t " << turn.movement->avg_link_turn_time;
  }
}

void write_time_and_link(std::ostream& out, int clock, const Link& link) {
  // Leaves a comma at the end, so that the caller goes on with the next field at once. The braces
  // make the link type print as a number, and would not compile if the conversion could lose a
  // value.
  write_fields(out, clock_text(clock), clock, link.uuid, link.dbid, link.direction, link.upstream_intersection->uuid,
               link.downstream_intersection->uuid, int{link.link_type});
}

}  // namespace velmora
