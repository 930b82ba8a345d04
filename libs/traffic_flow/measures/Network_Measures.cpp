/*
 * Gathers what the network's vehicles did and writes it to the outputs that the run has asked for.
 * Travel and trips are added to slots by thread and summed when a total is wanted. After the
 * traffic has moved, the realtime records are renewed; at the end of an assignment interval the
 * links are closed, too, and their records go to the zones, the result file, the link groups and
 * the network file. The constructor settles which records are kept at all.
 */
#include "traffic_flow/measures/Network_Measures.h"

#include <algorithm>
#include <cstddef>
#include <utility>

#include "core/Side_By_Side.h"
#include "core/Time_Utilities.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_flow/outputs/Analyze_Link_Group.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

constexpr std::size_t links_at_a_time = 4096;

struct Mean_Column {
  float Link_MOE_Data::*measure;
  const char* unit = "";
};

constexpr Mean_Column network_means[] = {
    {&Link_MOE_Data::link_travel_time, " s"}, {&Link_MOE_Data::link_speed, " mps"},
    {&Link_MOE_Data::link_density},           {&Link_MOE_Data::link_in_flow_rate},
    {&Link_MOE_Data::link_out_flow_rate},     {&Link_MOE_Data::link_in_volume},
    {&Link_MOE_Data::link_out_volume},        {&Link_MOE_Data::link_travel_time_ratio},
    {&Link_MOE_Data::link_speed_ratio},       {&Link_MOE_Data::link_density_ratio},
    {&Link_MOE_Data::link_in_flow_ratio},     {&Link_MOE_Data::link_out_flow_ratio},
};

// `realtime_record` fills each of these measures. It leaves the flow rates and their ratios at
// zero, so they aren't listed.
constexpr Mean_Column realtime_means[] = {
    {&Link_MOE_Data::link_travel_time, " s"}, {&Link_MOE_Data::link_speed, " mps"},
    {&Link_MOE_Data::link_density},           {&Link_MOE_Data::link_in_volume},
    {&Link_MOE_Data::link_out_volume},        {&Link_MOE_Data::link_travel_time_ratio},
    {&Link_MOE_Data::link_speed_ratio},       {&Link_MOE_Data::link_density_ratio},
    {&Link_MOE_Data::link_queue_length},
};

// Works out the record of each road anew, of several at a time.
template <class Record_Of>
void renew(Link_Records& records, const Network& network, Record_Of record_of) {
  // The range is that of the records, so an empty vector visits no link. An index belongs to one
  // link and one batch, which lets threads write without a lock. A link without traffic keeps its
  // zero record.
  run_side_by_side(records.size(), links_at_a_time, [&](std::size_t first, std::size_t end) {
    for (std::size_t i = first; i < end; ++i)
      if (const Link& link = *network._links_container[i]; link.traffic) records[i] = record_of(link);
  });
}

// The record is valid only after the close. A link that was already closed in this interval isn't
// counted twice, since a second close returns at once.
Link_MOE_Data closed_record(const Link& link) {
  link.traffic->measures.close_assignment_interval(link);
  return link.traffic->measures.record(link);
}

// Over the roads: no other link has a travel time.
void write_means(std::ostream& out, std::span<const Mean_Column> columns, const Link_Records& records) {
  // Records of other links add zero to the sum and are left out of the divisor: speeds of 10 and
  // 20 and a zero record give 15. Without roads the divisor is 1 and the mean 0. Long or busy
  // links weigh no more than others.
  const auto roads = std::ranges::count_if(records, [](const auto& moe) { return moe.link_travel_time > 0; });
  for (const auto& [measure, unit] : columns) {
    double sum = 0;
    for (const Link_MOE_Data& moe : records) sum += moe.*measure;
    out << sum / static_cast<double>(std::max<std::ptrdiff_t>(roads, 1)) << unit << ',';
  }
}

}  // namespace

// There is one slot more than there are threads, so `__thread_id` may run up to `num_threads()`
// itself.
Network_Measures::Network_Measures(Network& network)
    : network_(network), travel_by_thread_(World::Instance().num_threads() + 1) {
  const Scenario& scenario = the_scenario();
  const Run_Files& files = the_run_files();
  if (files.analyze_link_groups_file.is_open()) _analyze_link_groups_container = _read_analyze_link_groups(network);

  const bool has_outputs = !scenario.output_result_h5_name.empty();
  const bool writes_links = scenario.output_link_moe_for_assignment_interval;
  const bool writes_turns = scenario.output_turn_movement_moe_for_assignment_interval;
  // Whenever there is a delay series there is a result file, too; `close` relies on it and doesn't
  // check.
  if (has_outputs && writes_turns) delay_series_.emplace(network);
  if (has_outputs && (writes_links || writes_turns)) result_file_.emplace(network);
  // `writes_links` needs the records even without a result file, because `add_speeds_to_zones`
  // looks links up in them.
  if (writes_links || files.network_moe_file.is_open() || !_analyze_link_groups_container.empty())
    link_records_.resize(network._links_container.size());
  if (files.realtime_network_moe_file.is_open() || files.realtime_link_moe_file.is_open())
    realtime_records_.resize(network._links_container.size());
}

void Network_Measures::add_travel(float vehicle_miles, float vehicle_hours) {
  Travel& travel = travel_by_thread_[__thread_id];
  travel.miles.fetch_add(vehicle_miles, std::memory_order_relaxed);
  travel.hours.fetch_add(vehicle_hours, std::memory_order_relaxed);
}

void Network_Measures::add_trip(float seconds) {
  Travel& travel = travel_by_thread_[__thread_id];
  travel.trip_seconds.fetch_add(seconds, std::memory_order_relaxed);
  travel.trips.fetch_add(1, std::memory_order_relaxed);
}

double Network_Measures::average_travel_time() const {
  double seconds = 0;
  int trips = 0;
  for (const Travel& travel : travel_by_thread_) {
    seconds += travel.trip_seconds;
    trips += travel.trips;
  }
  // Before the first trip has ended this gives 0 instead of dividing by zero.
  return seconds / std::max(trips, 1);
}

double Network_Measures::_network_vmt() const {
  double miles = 0;
  for (const Travel& travel : travel_by_thread_) miles += travel.miles;
  return miles;
}

double Network_Measures::_network_vht() const {
  double hours = 0;
  for (const Travel& travel : travel_by_thread_) hours += travel.hours;
  return hours;
}

void Network_Measures::_calculate_moe(Traffic_Interval interval) {
  const Scenario& scenario = the_scenario();
  // The vehicles on the road now, times the interval in hours: 600 of them in 6 s add one hour.
  // Unlike `_network_vht`, this doesn't wait until a vehicle has left its link.
  cumulative_vht_ +=
      network_.counts.network_vht_vehicles.thread_safe_sum() * (scenario.simulation_interval_length_in_second / 3600.0);
  renew(realtime_records_, network_, realtime_record);
  // Written before the links are closed below, so travel that `closed_record` adds shows up only
  // in the next realtime line.
  if (the_run_files().realtime_network_moe_file.is_open()) write_realtime_network_line(interval.clock());
  if (!interval.ends_assignment_interval()) return;

  renew(link_records_, network_, closed_record);
  if (scenario.output_link_moe_for_assignment_interval) add_speeds_to_zones();
  if (result_file_) result_file_->write_assignment_interval(interval, link_records_);
  // The start of the assignment interval: with simulation intervals of 6 s and assignment
  // intervals of 900 s, the one at 894 s ends what began at 0.
  const int began =
      interval.clock() + scenario.simulation_interval_length_in_second - scenario.assignment_interval_length_in_second;
  if (scenario.output_analzye_link_group_moe_for_assignment_interval)
    for (Analyze_Link_Group* group : _analyze_link_groups_container) group->_output_moe(began, link_records_);
  if (the_run_files().network_moe_file.is_open()) write_network_line(began);
}

void Network_Measures::add_speeds_to_zones() const {
  for (Zone* zone : network_._zones_by_index) {
    for (const Link* link : zone->_links) {
      const Link_MOE_Data& moe = link_records_[link->internal_id];
      zone->add_link_speed(*link, static_cast<int>(moe.num_vehicles_in_link), moe.link_speed);
    }
  }
}

void Network_Measures::Vehicle_Counts::write_growth(std::ostream& out, const Traffic_Counts& counts) {
  // The new totals are stored while the old ones are returned, so 1,200 loaded before and 1,500
  // now print 300. Each output needs counts of its own, or one file's line would shorten the
  // growth in the other's.
  const Vehicle_Counts before =
      std::exchange(*this, {.loaded = counts.network_cumulative_loaded_vehicles.thread_safe_sum(),
                            .departed = counts.network_cumulative_departed_vehicles.thread_safe_sum(),
                            .arrived = counts.network_cumulative_arrived_vehicles.thread_safe_sum()});
  out << loaded - before.loaded << ',' << departed - before.departed << ',' << arrived - before.arrived << ',';
}

void Network_Measures::write_network_line(int clock) {
  std::ostream& out = the_run_files().network_moe_file;
  out << convert_seconds_to_hhmmss(clock) << ',' << clock << " s,";
  counts_at_last_line_.write_growth(out, network_.counts);
  write_means(out, network_means, link_records_);
  out << _network_vmt() << ',' << cumulative_vht_ << '\n';
}

void Network_Measures::write_realtime_network_line(int clock) {
  std::ostream& out = the_run_files().realtime_network_moe_file;
  out << convert_seconds_to_hhmmss(clock) << ',' << clock << " s,";
  // This has to come before the totals at the end of the line, which are those that it stores.
  counts_at_last_realtime_line_.write_growth(out, network_.counts);
  write_means(out, realtime_means, realtime_records_);
  out << _network_vmt() << ',' << cumulative_vht_ << ',' << counts_at_last_realtime_line_.loaded << ','
      << counts_at_last_realtime_line_.departed << ',' << network_.counts.network_in_network_vehicles.thread_safe_sum()
      << ',' << counts_at_last_realtime_line_.arrived << '\n';
}

void Network_Measures::close() {
  if (delay_series_) result_file_->write_penalties_by_entry(*delay_series_);
  for (Analyze_Link_Group* group : _analyze_link_groups_container) group->close();
}

}  // namespace velmora
