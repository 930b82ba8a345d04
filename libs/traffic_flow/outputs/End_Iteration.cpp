/*
 * Runs the work at the two ends of each simulation interval as one network event that keeps
 * rescheduling itself. The first firing in an interval records its start time on the network and
 * asks for a second one at the interval's end. There the measures are calculated, then the rows
 * are written, and the event moves on to the next interval or ends the run. Ending the run takes
 * the remaining vehicles off the links, writes the final summary and closes the outputs. The flag
 * run_has_ended in the measures keeps that from being done twice.
 */
#include "traffic_flow/outputs/End_Iteration.h"

#include <cstddef>
#include <fstream>

#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_flow/outputs/Interval_Rows.h"
#include "traffic_flow/outputs/Run_Summary.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

constexpr int seconds_between_notices = 600;

// Pairs a stream of Run_Files with the function that appends an interval's rows to it. The stream
// is a pointer to a member, as the Run_Files object is looked up only when rows are written.
struct Interval_File {
  std::fstream Run_Files::*stream;
  void (*write)(std::ostream&, const Network&, Traffic_Interval);
};

// A further output for each interval needs just an entry here, provided that its writer has the
// common signature.
constexpr Interval_File interval_files[] = {
    {&Run_Files::node_control_state_file, _write_node_control_state},
    {&Run_Files::network_link_flow_file, _write_network_link_flow},
    {&Run_Files::network_link_turn_time_file, _write_network_link_turn_time},
    {&Run_Files::output_summary_file, _write_output_summary},
    {&Run_Files::realtime_link_moe_file, write_realtime_links},
    {&Run_Files::realtime_movement_moe_file, write_realtime_turns},
    {&Run_Files::output_network_snapshots_file, write_network_snapshot},
};

void _printResults(const Network& network, Traffic_Interval interval) {
  // A clock of 1200 s gives a notice, one of 1206 s a debug message.
  const int priority = interval.clock() % seconds_between_notices == 0 ? log_priority::notice : log_priority::debug;
  // The level is tested first to spare the work of building a line that nobody gets.
  if (Log::is_logged(priority)) Log::log(progress_line(network, interval), priority);
  // An output whose stream is not open is passed over.
  for (const auto& [stream, write] : interval_files)
    if (std::fstream& file = the_run_files().*stream; file.is_open()) write(file, network, interval);
  the_run_files().check_output_text_files();
}

// Those that wait at a turn count with the delay that they have by now.
void note_waiting_vehicles(const Network& network, Traffic_Interval interval) {
  for (const Link* link : network._links_container) {
    if (!link->traffic) continue;
    for (const Turn_Traffic& turn : link->traffic->turns)
      for (const Queued_Vehicle& car : turn.waiting_vehicles)
        note_turn_delay(*turn.movement, car.enter_time, link->traffic->delay_of(car, interval));
  }
}

// Returns how many there were.
std::size_t unload_stuck_vehicles(const Network& network) {
  std::size_t count = 0;
  for (const Link* link : network._links_container) {
    if (!link->traffic) continue;
    // The two lists differ in the reason that their trips end with: vehicles that had yet to
    // start, and those already on the link.
    const auto [at_origin, on_the_road] = link->traffic->take_vehicles();
    for (Vehicle* vehicle : at_origin) vehicle->abandon(Artificial_Trip::stuck_at_origin);
    for (Vehicle* vehicle : on_the_road) vehicle->abandon(Artificial_Trip::stuck_on_link);
    count += at_origin.size() + on_the_road.size();
  }
  return count;
}

void end_run(Network& network, Traffic_Interval interval) {
  Network_Measures& measures = *network._measures;
  // Set before the steps below, so that a later end_traffic only unloads vehicles and does not
  // write and close the outputs again.
  measures.run_has_ended = true;
  Log::infoStream() << "PRINTING ALL THE STUCK CARS... Time:\tStep(" << World::Instance().iteration() << ')';
  // Must come before the unloading, which takes away the vehicles whose delays are noted here.
  if (measures.delay_series()) note_waiting_vehicles(network, interval);
  const std::size_t stuck = unload_stuck_vehicles(network);

  Run_Files& files = the_run_files();
  // After a full run this row follows the one that the last interval has already written, and
  // shows the counts as they stand after the unloading.
  if (files.output_summary_file.is_open()) _write_output_summary(files.output_summary_file, network, interval);
  measures.close();
  Log::notice(progress_line(network, interval));
  Log::infoStream() << stuck << "\t cars are printed!";
  files.close_output_files();
}

void _End_Iteration_Handler(Network& network, Traffic_Interval interval, Event_Response& response) {
  // The measures come first because the rows written next are read from them.
  network._measures->_calculate_moe(interval);
  _printResults(network, interval);
  if (interval.assignment_interval() == 0 && interval.ends_assignment_interval())
    network._routable_networks.front()->count_on_turn_costs();
  // With 4 intervals, index 2 schedules index 3, and index 3 ends the run without setting a next
  // revision.
  if (interval.index + 1 < the_scenario().num_simulation_intervals)
    response.next_revision = Traffic_Interval::revision_of(interval.index + 1, sub_iteration::network);
  else
    end_run(network, interval);
}

void End_Iteration_Conditional(Network* network, Event_Response& response) {
  const Traffic_Interval interval = Traffic_Interval::current();
  // The event fires for sub_iteration::network first and for end_of_interval second, and this test
  // tells the two apart.
  if (World::Instance().sub_iteration() == sub_iteration::end_of_interval)
    return _End_Iteration_Handler(*network, interval, response);
  network->_start_of_current_simulation_interval_relative = interval.start;
  response.next_revision = Traffic_Interval::revision_of(interval.index, sub_iteration::end_of_interval);
}

}  // namespace

void start_measures(Network& network) {
  // The measures must be in place before the event is loaded, as its handler uses them without a
  // check.
  network._measures = network.make<Network_Measures>(network);
  network.Load_Event(End_Iteration_Conditional, Traffic_Interval::revision_of(0, sub_iteration::network));
}

void end_traffic(Network& network) {
  if (!network._measures) return;
  // A run that stopped early still gets its summary and has its files closed. After a finished one
  // there are only vehicles to take off, if the links hold any.
  if (network._measures->run_has_ended)
    unload_stuck_vehicles(network);
  else
    end_run(network, Traffic_Interval::current());
}

}  // namespace velmora
