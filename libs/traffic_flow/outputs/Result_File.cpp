/*
 * Stores the measures of links and turns in an HDF5 file, with a row for each assignment interval
 * and a column for each link or turn. Two arrays pair the name of a table with the function that
 * computes its values, and both the layout and the writing run through them. The constructor lays
 * out the groups once, after which each interval fills one row in every table of a group. Each of
 * these calls opens the file under a lock and closes it again. A column means the same link or
 * turn throughout, so the order of both lists must not change after the layout.
 */
#include "traffic_flow/outputs/Result_File.h"

#include <algorithm>
#include <cstddef>
#include <filesystem>
#include <iterator>
#include <span>

#include "core/Day_Length.h"
#include "core/Fatal_Error.h"
#include "core/Spin_Lock.h"
#include "repository/HDF5_Read_Write.h"
#include "repository/Row_Tables.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_flow/Turn_Traffic.h"
#include "traffic_flow/measures/Delay_Series.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

constexpr char link_group[] = "link_moe";
constexpr char turn_group[] = "turn_moe";
constexpr char by_entry_table[] = "turn_penalty_by_entry";

// Names a table and the function that takes its value from one link record or turn. Plain function
// pointers let the arrays below be constants.
template <class Source>
struct Measure {
  const char* table;
  float (*value)(const Source&);
};

// The member is a template argument, so each one yields a function of its own that fits
// Measure::value. Whole numbers become floats.
template <auto member, class Source>
float field(const Source& source) {
  return static_cast<float>(source.*member);
}

// The model has no spread within an interval, but readers of the file expect these tables.
template <class Source>
float no_deviation(const Source&) {
  return 0;
}

// Converts from vehicles per mile: a mile is 25146 / 15625 = 1.609344 km, so 100 per mile become
// about 62.1 per kilometer. The density has to come first, as 15625 / 25146 alone would be an
// integer division with the result 0.
float density_per_kilometer(const Link_MOE_Data& moe) { return moe.link_density * 15625 / 25146; }

// An entry's place in the array also ties it to its value when a row is written, so an entry added
// here is both laid out and filled.
constexpr Measure<Link_MOE_Data> link_measures[] = {
    {"link_travel_time", field<&Link_MOE_Data::link_travel_time>},
    {"link_travel_time_standard_deviation", no_deviation},
    {"link_queue_length", field<&Link_MOE_Data::link_queue_length>},
    {"link_travel_delay", field<&Link_MOE_Data::link_travel_delay>},
    {"link_travel_delay_standard_deviation", no_deviation},
    {"link_speed", field<&Link_MOE_Data::link_speed>},
    {"link_density", density_per_kilometer},
    {"link_in_flow_rate", field<&Link_MOE_Data::link_in_flow_rate>},
    {"link_out_flow_rate", field<&Link_MOE_Data::link_out_flow_rate>},
    {"link_in_volume", field<&Link_MOE_Data::link_in_volume>},
    {"link_out_volume", field<&Link_MOE_Data::link_out_volume>},
    {"link_speed_ratio", field<&Link_MOE_Data::link_speed_ratio>},
    {"link_in_flow_ratio", field<&Link_MOE_Data::link_in_flow_ratio>},
    {"link_out_flow_ratio", field<&Link_MOE_Data::link_out_flow_ratio>},
    {"link_density_ratio", field<&Link_MOE_Data::link_density_ratio>},
    {"link_travel_time_ratio", field<&Link_MOE_Data::link_travel_time_ratio>},
    {"num_vehicles_in_link", field<&Link_MOE_Data::num_vehicles_in_link>},
    {"volume_cum_MDT", field<&Link_MOE_Data::volume_cum_MDT>},
    {"volume_cum_HDT", field<&Link_MOE_Data::volume_cum_HDT>},
    {"entry_queue_length", field<&Link_MOE_Data::entry_queue_length>},
};

template <auto penalty>
float link_and_turn_time(const Turn_Traffic& turn) {
  // A free-flow time of 20 s and a penalty of 5 s give 25 s.
  return turn.movement->inbound_link->link_fftt + turn.*penalty;
}

// "outbound" and "cv" are what connected vehicles have reported.
constexpr Measure<Turn_Traffic> turn_measures[] = {
    {"turn_penalty", field<&Turn_Traffic::avg_turn_penalty>},
    {"turn_penalty_sd", no_deviation},
    {"inbound_turn_travel_time", link_and_turn_time<&Turn_Traffic::avg_turn_penalty>},
    {"outbound_turn_travel_time", link_and_turn_time<&Turn_Traffic::outbound_avg_turn_penalty>},
    {"turn_flow_rate", field<&Turn_Traffic::previous_run_flow>},
    {"turn_flow_rate_cv", field<&Turn_Traffic::previous_outbound_delay_count>},
    {"turn_penalty_cv", field<&Turn_Traffic::outbound_avg_turn_penalty>},
    {"total_delay_interval", field<&Turn_Traffic::previous_inbound_delay_sum>},
};

template <class Write>
void in_result_file(Write write) {
  const std::filesystem::path& name = the_scenario().output_result_h5_name;
  // Taken before the file is opened and held until it is closed, so that others who take this lock
  // do not meet a file that is half written.
  const ScopedLock lock(the_run_files().result_file_lock);
  try {
    // Opens an existing file with its contents kept, so later calls find the tables that the
    // constructor laid out.
    h5::File file(name, h5::File::read_write_or_create);
    write(file);
    // Closed inside the try block, so that an error on closing is reported like one on writing.
    file.close();
  } catch (const h5::Error& error) {
    THROW_FATAL_ERROR("Failed to write " << name << ": " << error.what());
  }
}

// Intervals of 300 s give 86400 / 300 = 288.
int steps_of_a_day() { return seconds_per_day / the_scenario().assignment_interval_length_in_second; }

// Those of a day, and more for a run past midnight.
std::size_t rows_by_the_clock() {
  const Scenario& scenario = the_scenario();
  // The last second that belongs to the run: an end at 86400 with intervals of 300 s gives 86399 /
  // 300 + 1 = 288 rows, not 289. An end at 90000 gives 300.
  const int last_second = static_cast<int>(scenario.end_time_in_seconds) - 1;
  return std::max(steps_of_a_day(), last_second / scenario.assignment_interval_length_in_second + 1);
}

template <class Object, class Value, class Owner>
void write_list(h5::File& file, const char* group, const char* name, const std::vector<Object*>& objects,
                Value Owner::*member) {
  // The values follow the order of the objects, which is that of the columns, so entry i names
  // column i. Their type is that of the member.
  std::vector<Value> values;
  for (const Object* object : objects) values.push_back(object->*member);
  HDF5_Read_Write::Write_Array(file, group, name, values, 0, values.size());
}

template <class Measures, class Count>
void lay_out_group(h5::File& file, const char* group, const Measures& measures, Count records) {
  const Scenario& scenario = the_scenario();
  // Every table gets its full number of rows now, so that the rows can later be written in place.
  for (const auto& measure : measures)
    Row_Tables(file, group, records, scenario.deflate_level).create(measure.table, rows_by_the_clock());
  HDF5_Read_Write::Write_Attribute(file, group, "timestep", scenario.assignment_interval_length_in_second);
  HDF5_Read_Write::Write_Attribute(file, group, "start_time", static_cast<int>(scenario.start_time_in_seconds));
  HDF5_Read_Write::Write_Attribute(file, group, "num_timesteps", steps_of_a_day());
  // Passed on in the caller's type, which is a size_t for links and an int for turns.
  HDF5_Read_Write::Write_Attribute(file, group, "num_records", records);
}

void lay_out_links(h5::File& file, const std::vector<const Link*>& roads) {
  lay_out_group(file, link_group, link_measures, roads.size());
  write_list(file, link_group, "link_uids", roads, &Link::uuid);
  write_list(file, link_group, "link_lengths", roads, &Link::length);
  const auto offset = static_cast<unsigned>(the_scenario().restricted_lanes_link_id_offset);
  HDF5_Read_Write::Write_Attribute(file, link_group, "restricted_lanes_link_id_offset", offset);
  // An id offset of 1000 gives a uuid offset of 2000.
  HDF5_Read_Write::Write_Attribute(file, link_group, "restricted_lanes_link_uuid_offset", 2 * offset);
  HDF5_Read_Write::Create_Group(file, "paths");
}

void lay_out_turns(h5::File& file, const std::vector<Turn_Movement*>& turns) {
  lay_out_group(file, turn_group, turn_measures, static_cast<int>(turns.size()));
  write_list(file, turn_group, "turn_uids", turns, &Turn_Movement::dbid);
}

// One row of each of a group's measures, from `source_of(column)`.
template <class Measures, class Source_Of>
void write_measures(h5::File& file, const char* group, const Measures& measures, std::size_t columns, std::size_t row,
                    Source_Of source_of) {
  // The row is the same in every table. The order of this list is the order of the values asked
  // for below.
  std::vector<Row_Tables::Row> rows;
  for (const auto& measure : measures) rows.push_back({measure.table, row});
  // The callback gets one column at a time, with room for one value from each table. For turns,
  // which have 8 measures, it fills 8 values from one Turn_Traffic.
  Row_Tables(file, group, columns, the_scenario().deflate_level)
      .write(rows, [&](std::size_t column, std::span<float> values) {
        const auto& source = source_of(column);
        for (std::size_t i = 0; i < values.size(); ++i) values[i] = measures[i].value(source);
      });
}

}  // namespace

// Keeps a reference to the network's own container, so the network must outlive this object. The
// roads are copied into a list of their own.
Result_File::Result_File(const Network& network) : turns_(network._turn_movements_container) {
  if (the_scenario().output_link_moe_for_assignment_interval)
    std::ranges::copy_if(network._links_container, std::back_inserter(roads_), &Link::is_road);
  // Without turns there is no group to lay out, and the later calls go by this flag.
  writes_turns_ = the_scenario().output_turn_movement_moe_for_assignment_interval && !turns_.empty();

  // Runs even if neither group is wanted, so the file exists from here on.
  in_result_file([&](h5::File& file) {
    if (!roads_.empty()) lay_out_links(file, roads_);
    if (writes_turns_) lay_out_turns(file, turns_);
  });
}

void Result_File::write_assignment_interval(Traffic_Interval interval, const Link_Records& records) const {
  // The division drops the remainder, so any second within the interval gives its row: 3894 / 300
  // = 12, the row that begins at 3600 s.
  const std::size_t row = interval.clock() / the_scenario().assignment_interval_length_in_second;
  // Both functions return references, so that no record is copied for each column.
  const auto link_record = [&](std::size_t i) -> auto& { return records[roads_[i]->internal_id]; };
  const auto turn_state = [&](std::size_t i) -> auto& { return *turns_[i]->traffic; };
  in_result_file([&](h5::File& file) {
    if (!roads_.empty()) write_measures(file, link_group, link_measures, roads_.size(), row, link_record);
    if (writes_turns_) write_measures(file, turn_group, turn_measures, turns_.size(), row, turn_state);
  });
}

void Result_File::write_penalties_by_entry(const Delay_Series& delays) const {
  // The group exists only if the constructor laid it out.
  if (!writes_turns_) return;
  std::vector<Row_Tables::Row> rows;
  // Here the rows differ and the table stays the same, the reverse of write_measures: 3 intervals
  // give rows 0, 1 and 2.
  for (int i = 0; i < delays.intervals(); ++i) rows.push_back({by_entry_table, rows.size()});
  in_result_file([&](h5::File& file) {
    Row_Tables tables(file, turn_group, turns_.size(), the_scenario().deflate_level);
    // Created here and not with the others, as its length comes from the delays and not from the
    // clock.
    tables.create(by_entry_table, rows.size());
    // One call for each turn fills its whole column, with a value for each interval.
    tables.write(rows,
                 [&](std::size_t i, std::span<float> values) { delays.turn_penalty_by_entry(*turns_[i], values); });
  });
}

}  // namespace velmora
