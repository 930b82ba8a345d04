/*
 * Loads the turn penalties that an earlier run measured, and finds the row for a time of day. The
 * reader compares link and turn ids with the network, checks the table's shape and attributes
 * before its values are read, and then copies it step by step into the order of the road graph's
 * turns. Lookups use `record_count` as the length of a row, so it has to equal the graph's turn
 * count. The reader and `bin` share one convention: the row after the last holds only `none`.
 */
#include "routing/road/Historical_Times.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <string>
#include <utility>

#include "core/Day_Length.h"
#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Huge_Pages.h"
#include "core/Logging.h"
#include "core/Process_Measurements.h"
#include "core/Time_Utilities.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

// A small file can claim any number of rows, and all of them would be read. No run lasts longer than this.
constexpr std::int64_t latest_end_time = 14 * seconds_per_day;

// One group of the file: a table with a column for each record, and the records' ids.
struct Measure {
  const char* kind;
  const char* group;
  const char* table;
  const char* ids;
  const char* key;  // of the scenario that has a run write the group
};
constexpr Measure link_times = {"Link", "link_moe", "link_travel_time", "link_uids",
                                "output_link_moe_for_assignment_interval"};
constexpr Measure turn_penalties = {"Turn", "turn_moe", "turn_penalty_by_entry", "turn_uids",
                                    "output_turn_movement_moe_for_assignment_interval"};

class History_File {
 public:
  explicit History_File(const std::filesystem::path& path)
      : name_(path.string()), file_(HDF5_Read_Write::Open_For_Reading(path)) {}

  // Ids may be stored as a row or as a column: 1 x 500 and 500 x 1 both give 500.
  std::size_t id_count(const Measure& measure) const {
    const auto [rows, cols] = shape_of(measure, measure.ids);
    return rows * cols;
  }

  // The file has to list exactly these ids, in this order.
  void check_ids(const Measure& measure, std::span<const int> expected) const {
    if (const std::size_t count = id_count(measure); count != expected.size())
      THROW_FATAL_ERROR("There is a " << measure.kind << " UID mismatch between MOE data " << count
                                      << " and existing network (" << expected.size() << ")" << remedy());
    const std::vector<int> ids = HDF5_Read_Write::Read_Matrix_Into_Array<int>(file_, measure.group, measure.ids);
    const auto [ours, theirs] = std::ranges::mismatch(expected, ids);
    if (ours == expected.end() || theirs == ids.end()) return;
    Log::errorStream() << "from supply: \n" << *ours;
    Log::errorStream() << "from moe   : \n" << *theirs;
    THROW_FATAL_ERROR("There is a " << measure.kind << " UID mismatch between MOE data and existing network"
                                    << remedy());
  }

  // The array without its values, once table and attributes are known to fit `records`.
  H5_Data_Array checked_layout(const Measure& measure, std::size_t records) const {
    const auto [rows, cols] = shape_of(measure, measure.table);
    const std::int64_t claimed_records = attribute(measure, "num_records", 0);
    const std::int64_t start_time = attribute(measure, "start_time", 0);
    const std::int64_t time_step = attribute(measure, "timestep", 1);
    attribute(measure, "num_timesteps", 0);  // the steps of a day; the rows are those of the run

    if (cols != records || claimed_records != static_cast<std::int64_t>(records))
      THROW_FATAL_ERROR(name_ << ": \"" << measure.table << "\" has " << cols << " columns and \"num_records\" is "
                              << claimed_records << ", but \"" << measure.ids << "\" lists " << records << " ids.");
    // The number of steps that fit before the limit. From 25,200 s on in steps of 900 s that is
    // (1,209,600 - 25,200) / 900 = 1,316. A start past the limit gives 0, and then no row count
    // passes. The step is at least 1, so the division is defined.
    const std::int64_t most_rows = std::max<std::int64_t>(latest_end_time - start_time, 0) / time_step;
    if (rows == 0 || rows > static_cast<std::size_t>(most_rows))
      THROW_FATAL_ERROR(name_ << ": \"" << measure.table << "\" has " << rows << " steps of " << time_step << " s from "
                              << start_time << " s on. It needs one at least, and must end by " << latest_end_time
                              << " s.");
    if (rows * cols > physical_memory() / sizeof(float))
      THROW_FATAL_ERROR(name_ << ": \"" << measure.table << "\" has " << rows << " steps of " << cols
                              << " values, which don't fit this machine's memory.");
    // The checks above keep these casts in range. The end is exclusive: four steps of 900 s from
    // 25,200 s on end at 28,800 s.
    return {.record_count = static_cast<std::uint32_t>(records),
            .start_time = static_cast<std::uint32_t>(start_time),
            .time_step = static_cast<std::uint32_t>(time_step),
            .end_time = static_cast<std::uint32_t>(start_time + static_cast<std::int64_t>(rows) * time_step),
            .values = {}};
  }

  // Calls `take(row, values)` for each time step.
  template <class Take>
  void for_each_step(const Measure& measure, Take take) const {
    HDF5_Read_Write::Read_Rows(file_, measure.group, measure.table, take);
  }

 private:
  HDF5_Read_Write::Matrix_Shape shape_of(const Measure& measure, const char* table) const {
    const Error_Context context("the run that wrote the file needs \"" + std::string(measure.key) +
                                "\", and must not have been killed");
    return HDF5_Read_Write::Read_Matrix_Shape(file_, measure.group, table);
  }

  // `least` makes the result fit for its use: 1 for a step that will divide, 0 for a time that
  // becomes unsigned.
  int attribute(const Measure& measure, const char* name, int least) const {
    int value = 0;
    HDF5_Read_Write::Read_Attribute(file_, measure.group, name, value);
    if (value < least)
      THROW_FATAL_ERROR(name_ << ": \"" << name << "\" of \"" << measure.group << "\" is " << value
                              << ", but must be at least " << least << ".");
    return value;
  }

  std::string remedy() const {
    return ". " + name_ + " comes from a run with other roads or turns: name the results of one with these.";
  }

  std::string name_;
  h5::File file_;
};

// Ids of the roads alone, in the network's own order, as `check_ids` compares place by place.
std::vector<int> road_link_codes(const Network& network) {
  std::vector<int> codes;
  for (const Link* link : network._links_container)
    if (link->is_road()) codes.push_back(link->uuid);
  return codes;
}

std::vector<int> turn_ids(const Network& network) {
  std::vector<int> ids;
  for (const Turn_Movement* movement : network._turn_movements_container) ids.push_back(movement->dbid);
  return ids;
}

// For each turn the internal id of its movement, which is its column in the file.
By_Turn<std::uint32_t> columns_of_turns(const Link_Graph& roads) {
  // The entries are numbered as they are added, so this walk must follow the order in which
  // `roads` numbers its turns.
  By_Turn<std::uint32_t> columns;
  columns.reserve(roads.turn_count());
  for (const Edge edge : roads.edges())
    for (const Turn_Movement* movement : roads.link(edge)->outbound_turn_movements)
      columns.push_back(static_cast<std::uint32_t>(movement->internal_id));
  return columns;
}

// The last row stands for the hours that the file lacks.
void read_in_order_of_turns(const History_File& file, const Link_Graph& roads, H5_Data_Array& history) {
  const By_Turn<std::uint32_t> columns = columns_of_turns(roads);
  const std::size_t steps = (history.end_time - history.start_time) / history.time_step;
  // One more row than the file has: 96 steps of 1,000 turns need 97,000 values.
  reserve_huge(history.values, (steps + 1) * columns.size());
  history.least.assign(columns.size(), std::numeric_limits<float>::infinity());
  // Starts with the length of the table; the values read can then only turn it off.
  history.is_whole = history.end_time - history.start_time >= seconds_per_day;
  file.for_each_step(turn_penalties, [&](std::size_t, std::span<const float> in_file) {
    const std::size_t first = history.values.size();
    history.values.resize(first + columns.size());
    auto least = history.least.begin();
    std::ranges::transform(columns, history.values.begin() + static_cast<std::ptrdiff_t>(first), [&](auto column) {
      const bool is_known = column < in_file.size() && std::isfinite(in_file[column]);
      const float value = is_known ? in_file[column] : H5_Data_Array::none;
      // A missing value is `none`, for which the comparison is false, so it clears the flag as a
      // negative one does. In the minimum below, `none` has to be the second argument: `std::min`
      // then keeps the first.
      history.is_whole &= value >= 0;
      *least = std::min(*least, value);
      ++least;
      return value;
    });
  });
  history.values.resize(history.values.size() + columns.size(), H5_Data_Array::none);
}

// Delays go by the clock, but the periods of skims by the time since the start of the run that measured them.
void warn_of_shifted_skims(std::uint32_t began_at) {
  const Scenario& scenario = the_scenario();
  const auto begins_at = static_cast<std::uint32_t>(scenario.start_time_in_seconds);
  // Only the time of day counts: 25,200 s and 111,600 s are both 07:00. A difference is reported,
  // but doesn't stop the run.
  if (!scenario.read_skim_tables || began_at % seconds_per_day == begins_at % seconds_per_day) return;
  Log::warnStream() << "The last run began at " << convert_seconds_to_hhmmss(began_at) << ", this one begins at "
                    << convert_seconds_to_hhmmss(begins_at) << ". Its skims are taken for those of other hours, since "
                    << "their periods count from the start: keep \"starting_time_hh_mm\" from day to day.";
}

}  // namespace
}  // namespace velmora

namespace Routing_Components {

std::uint32_t H5_Data_Array::bin(float time) const {
  constexpr int day = velmora::seconds_per_day;
  const int span = static_cast<int>(end_time - start_time);
  // Converting to int is defined only within its range, hence the limits on both sides; a time
  // that isn't a number becomes 0.
  const auto clock = static_cast<int>(std::min(std::max(0.0f, time + clock_at_start), 2e9f));
  int since_start = clock - static_cast<int>(start_time);
  if (since_start < 0 || since_start >= span) {
    // Repeats by the whole days that the table spans, or by one day if it is shorter. A table of
    // 24 hours from 25,200 s on, asked for 3,600 s, gets -21,600 + 86,400 = 64,800 s, which is
    // step 72 at 900 s each.
    const int period = std::max(span / day, 1) * day;
    since_start = (since_start % period + period) % period;
  }
  // Hours that a short table lacks are cut to its end: two hours from 25,200 s on, asked for
  // 43,200 s, give 18,000 s, cut to 7,200 s. At 900 s a step that is row 8, the one after rows 0
  // to 7.
  return static_cast<std::uint32_t>(std::min(since_start, span)) / time_step;
}

}  // namespace Routing_Components

namespace velmora {

H5_Data_Array read_historical_turn_penalties(const std::filesystem::path& result_database, const Network& network,
                                             const Link_Graph& roads) {
  Log::info("reading historical moes");
  if (result_database.empty())
    THROW_FATAL_ERROR(
        "historical results database name is required for time-dependent routing.  Use the "
        "'historical_results_database_name' key in the scenario file.");
  // The name may carry another extension: `run.db` and `run` both lead to `run.h5`.
  const History_File file(std::filesystem::path(result_database).replace_extension("h5"));

  // No search uses historical link times: they only prove that the file belongs to this network.
  const std::vector<int> links = road_link_codes(network);
  file.check_ids(link_times, links);
  file.checked_layout(link_times, links.size());

  // The file may know only the first of the turns.
  std::vector<int> turns = turn_ids(network);
  // With 1,000 turns here and 950 in the file, the first 950 are compared. With 1,050 in the file
  // all 1,000 stay, and `check_ids` fails on the count.
  turns.resize(std::min(turns.size(), file.id_count(turn_penalties)));
  file.check_ids(turn_penalties, turns);
  H5_Data_Array history = file.checked_layout(turn_penalties, turns.size());
  // From here a row has one value for each turn of the graph, not for each column of the file. The
  // file's own count is kept aside.
  history.known_turns = std::exchange(history.record_count, static_cast<std::uint32_t>(roads.turn_count()));
  read_in_order_of_turns(file, roads, history);
  history.clock_at_start = the_scenario().start_time_in_seconds;
  warn_of_shifted_skims(history.start_time);
  return history;
}

}  // namespace velmora
