// The links of each pattern and the stop times of each trip. The rows of both tables may come in any order.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Faults.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Transit_Service.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace Network_Components::Implementations {

namespace {

// The lists of a table whose rows each give one position of a list, in a single array.
template <class Value>
class Indexed_Lists {
 public:
  // All lists start out empty. The expected number of values only saves reallocations, and more or
  // fewer may come.
  Indexed_Lists(std::size_t lists, std::size_t expected_values) : extents_(lists) { values_.reserve(expected_values); }

  // Reads the table. `parse(record)` gives a row's list and value; `fail(list, index)` reports a gap or a repeat.
  // As a rule the rows of a list follow each other by index. Only where they don't, the database sorts them by `key`,
  // as numbers even if they are stored as texts.
  template <class Record, class Parse, class Fail>
  void read(const io::Database& db, const char* table, const std::string& key, Parse parse, Fail fail) {
    // First pass, in the order in which the database gives the rows. It succeeds if they happen to
    // be grouped by list and counted up from 0, and then no sorting is needed.
    bool in_order = true;
    io::for_each_row<Record>(db, table, [&](const Record& record) {
      // After the first row out of place the rest are passed over unparsed, since their values
      // would be thrown away anyway.
      if (!in_order) return;
      const auto [list, value] = parse(record);
      in_order = append(list, record.index, value);
    });
    if (in_order) return;

    // The second pass starts from scratch. Values and extents must be reset together, as the
    // extents point into the values.
    values_.clear();
    std::ranges::fill(extents_, Extent{});
    // Now the rows of a list are neighbours in rising order, so a refusal means a real gap or
    // repeat. Rows from the first pass are parsed again, so `parse` must give the same result
    // twice, and its progress count covers both passes.
    const auto append_or_fail = [&](const Record& record) {
      const auto [list, value] = parse(record);
      if (append(list, record.index, value)) return;
      const Error_Context context("they count from 0, and none may be left out or repeated");
      // Has to throw. If it returned, the read would go on with the row missing from its list.
      fail(list, record.index);
    };
    io::for_each_row<Record>(db, table, append_or_fail, "ORDER BY " + key + " + 0, \"index\" + 0");
  }

  // A view into the shared array, valid as long as this object lives. A list without rows gives an
  // empty span.
  std::span<const Value> list(int i) const { return std::span(values_).subspan(extents_[i].first, extents_[i].size); }

 private:
  // Where a list starts in the array and how many values it has.
  struct Extent {
    std::size_t first = 0;
    std::size_t size = 0;
  };

  // Adds a value only if it is the next of its list and the list is the last in the array. After
  // list 0 index 0 and list 1 index 0, a row for list 0 index 1 is refused: that list ends at 0 +
  // 1, but the array already holds 2 values.
  bool append(int list, int index, Value value) {
    Extent& extent = extents_[list];
    if (extent.size == 0) extent.first = values_.size();
    // The index is signed and the size is not. A plain comparison would convert a negative index
    // to a huge number, while this one compares the true values.
    if (std::cmp_not_equal(index, extent.size) || extent.first + extent.size != values_.size()) return false;
    values_.push_back(value);
    ++extent.size;
    return true;
  }

  std::vector<Extent> extents_;
  std::vector<Value> values_;
};

Table_Row pattern_link_row(std::int64_t pattern_id) { return {"Transit_Pattern_Links of pattern", pattern_id}; }

// Gives the links of each pattern by the pattern's internal id. Table and link must agree on the
// pattern, so a row can't claim a link of another one.
Indexed_Lists<Link*> read_pattern_links(const io::Database& db, const Network& network) {
  LogarithmicCountingLogger progress(10000);
  const auto parse = [&](const io::Transit_Pattern_Links& record) {
    progress.increment();
    const Table_Row row = pattern_link_row(record.pattern_id);
    const Transit_Pattern& pattern = row.find(network._network_io_maps.transit_pattern_id_to_ptr_map, "pattern_id",
                                              record.pattern_id, "Transit_Patterns");
    Link& link = row.link(network, "transit_link", record.transit_link, 0);
    // Walkways and bikeways have no pattern, which is how they are told apart here. The check also
    // protects the message below, which reads the link's pattern.
    if (!link.pattern) THROW_FATAL_ERROR(row.at("transit_link") << "link " << link.dbid << " is no transit link.");
    if (link.pattern != &pattern)
      THROW_FATAL_ERROR(row.at("transit_link")
                        << "The pattern link on link table:" << link.pattern->_uuid
                        << " does not match the pattern on the pattern links table: " << pattern._uuid);
    return std::pair(pattern._internal_id, &link);
  };
  const auto fail = [&](int pattern, int index) {
    // The list number is a position in the container of patterns. It is turned back into the uuid,
    // which the user can find in the database.
    const Table_Row row = pattern_link_row(network._transit_patterns_container[pattern]->_uuid);
    THROW_FATAL_ERROR(row.at("index") << "The pattern " << row.id << " has an index inconsistency: " << index);
  };
  Indexed_Lists<Link*> links(network._transit_patterns_container.size(), 0);
  links.read<io::Transit_Pattern_Links>(db, "Transit_Pattern_Links", "pattern_id", parse, fail);
  return links;
}

// A link that its pattern doesn't list has no place in the timetable, so nobody may ride it.
void detach_unlisted_links(const Network& network) {
  Faults unlisted;
  for (Link* link : network._links_container) {
    if (!link->pattern) continue;
    const std::vector<Link*>& listed = link->pattern->_pattern_links;
    // An index alone doesn't prove that a link is listed, so the link at that position is
    // compared. A pattern without links is tested first, as it has no position to look at.
    if (!listed.empty() && listed[link->index_along_pattern] == link) continue;
    unlisted.note(link->dbid);
    link->pattern = nullptr;
  }
  unlisted.warn("transit links stand in no row of Transit_Pattern_Links", "link",
                "nothing runs on them. List them for their pattern, or delete them from Transit_Links.");
}

Table_Row schedule_row(std::int64_t trip_id) { return {"Transit_Trips_Schedule of trip", trip_id}; }

// What the trips and their patterns promise, within reason: no row has backed it yet.
std::size_t expected_stop_times(const Network& network) {
  std::size_t count = 0;
  // A pattern of 9 links has 10 stops, hence the 1. The links of the patterns must be in place,
  // otherwise each trip would count for only one.
  for (const Transit_Vehicle_Trip* trip : network._transit_vehicle_trips_container)
    count += trip->_pattern->_pattern_links.size() + 1;
  return std::min<std::size_t>(count, 1 << 24);
}

Indexed_Lists<Stop_Time> read_stop_times(const io::Database& db, const Network& network) {
  constexpr double latest = 1e9;  // the difference of any two times still fits an int
  // Times are kept relative to the start of the scenario. With a start of 18000, an arrival at
  // 18600 becomes 600 and one at 17900 becomes -100.
  const double start = std::trunc(the_scenario().start_time_in_seconds);
  // The trip of the latest row parsed. Rows of a trip mostly follow each other, so remembering it
  // saves a lookup for each of them.
  const Transit_Vehicle_Trip* trip = nullptr;
  LogarithmicCountingLogger progress(1000);
  const auto parse = [&](const io::Transit_Trips_Schedule& record) {
    progress.increment();
    const Table_Row row = schedule_row(record.trip_id);
    if (!trip || trip->_uuid != record.trip_id)
      trip = &row.find(network._network_io_maps.transit_trip_id_to_ptr_map, "trip_id", record.trip_id, "Transit_Trips");
    const auto seconds = [&](const char* column, double time) {
      return static_cast<int>(row.number(column, time - start, -latest, latest));
    };
    return std::pair(trip->_internal_id,
                     Stop_Time{seconds("arrival", record.arrival), seconds("departure", record.departure)});
  };
  // Runs right after the offending row was parsed, so `trip` is set and belongs to that row.
  const auto fail = [&](int number, int index) {
    THROW_FATAL_ERROR(schedule_row(trip->_uuid).at("index")
                      << "The trip " << number << " has an index inconsistency: " << index << '\n');
  };
  Indexed_Lists<Stop_Time> times(network._transit_vehicle_trips_container.size(), expected_stop_times(network));
  times.read<io::Transit_Trips_Schedule>(db, "Transit_Trips_Schedule", "trip_id", parse, fail);
  return times;
}

void log_trip(const Transit_Vehicle_Trip& trip) {
  Log::errorStream() << "Trip ID: " << trip._uuid;
  Log::errorStream() << "Pattern ID: " << trip._pattern->_uuid;
}

// The last stop of a trip has no link leading away from it. Its index equals the number of links,
// so it must not be used to look one up.
void log_stop(const Transit_Vehicle_Trip& trip, std::size_t stop) {
  const std::vector<Link*>& links = trip._pattern->_pattern_links;
  Log::errorStream() << "Internal sequence number (0 start): " << stop;
  Log::errorStream() << "Link ID: " << (stop < links.size() ? std::to_string(links[stop]->dbid) : "none (last stop)");
}

// A pattern of n links joins n + 1 stops. A trip without any rows has 0 stops and is refused too,
// even if its pattern has no links, as that still asks for one stop.
void check_number_of_stops(const Transit_Vehicle_Trip& trip, std::size_t stops) {
  const std::size_t links = trip._pattern->_pattern_links.size();
  if (stops == links + 1) return;
  Log::error("Inconsistency between at least two of the following:");
  Log::error("Number of links of the pattern; number of arrival times, or departure times of the trip!");
  log_trip(trip);
  Log::errorStream() << "Links sequence size of the pattern: " << links;
  Log::errorStream() << "Arrival times sequence size of the trip: " << stops;
  // Arrivals and departures come from the same rows, so their numbers are always equal.
  Log::errorStream() << "Departure times sequence size of the trip: " << stops;
  THROW_FATAL_ERROR(schedule_row(trip._uuid).at("index") << "the trip has " << stops << " stops, its pattern "
                                                         << trip._pattern->_uuid << " has " << links + 1 << '.');
}

// One of the two columns of times, with its words in messages.
struct Time_Column {
  const char* column;
  const char* title;
  // Pointer to the member that holds this time, so that one loop can check and print both columns.
  int Stop_Time::*time;
};
constexpr Time_Column time_columns[] = {{"arrival", "Arrival", &Stop_Time::arrival},
                                        {"departure", "Departure", &Stop_Time::departure}};

[[noreturn]] void fail_early_departure(const Transit_Vehicle_Trip& trip, std::size_t stop, Stop_Time at_stop) {
  Log::error("Departure before arrival error!");
  log_trip(trip);
  log_stop(trip, stop);
  for (const Time_Column& column : time_columns) Log::errorStream() << column.title << ": " << at_stop.*column.time;
  THROW_FATAL_ERROR(schedule_row(trip._uuid).at("departure") << "Departure before arrival error! At index " << stop);
}

// Logs the two neighbouring stops with the times of the column at fault. The stop given is the
// earlier one, so there must be another after it.
[[noreturn]] void fail_sequence(const Transit_Vehicle_Trip& trip, std::span<const Stop_Time> times, std::size_t stop,
                                const Time_Column& column) {
  Log::errorStream() << column.title << " sequence timing error!";
  log_trip(trip);
  for (const std::size_t i : {stop, stop + 1}) {
    log_stop(trip, i);
    Log::errorStream() << column.title << ": " << times[i].*column.time;
  }
  THROW_FATAL_ERROR(schedule_row(trip._uuid).at(column.column)
                    << column.title << " sequence timing error! Index " << stop + 1 << " is not later than " << stop);
}

// A vehicle may leave a stop in the second it arrives, but each column has to rise strictly from
// stop to stop. Arrivals of 100, 160 and 160 fail at the last pair, which is reported as index 2
// not being later than 1.
void check_order_of_times(const Transit_Vehicle_Trip& trip, std::span<const Stop_Time> times) {
  for (std::size_t stop = 0; stop < times.size(); ++stop) {
    if (times[stop].arrival > times[stop].departure) fail_early_departure(trip, stop, times[stop]);
    // The last stop has no successor, and the comparison below would read past the end.
    if (stop + 1 == times.size()) break;
    for (const Time_Column& column : time_columns)
      if (times[stop].*column.time >= times[stop + 1].*column.time) fail_sequence(trip, times, stop, column);
  }
}

}  // namespace

// Needs the patterns and the transit links. Stop times and priors rely on its result, so they are
// read later.
void Network_DB_Reader::_add_transit_links_based_on_patterns(Database& db) {
  const Network& network = *_network_reference;
  const Indexed_Lists<Link*> links = read_pattern_links(db, network);
  for (Transit_Pattern* pattern : network._transit_patterns_container) {
    for (Link* link : links.list(pattern->_internal_id)) {
      // Taken before the push_back, so the number of links so far is the position this link is
      // about to get.
      link->index_along_pattern = pattern->_number_of_links();
      pattern->_pattern_links.push_back(link);
    }
    // One row for each hour and one column for each link, so it has to wait until the list of
    // links is complete.
    pattern->_prior_alpha = matrix<float>(Transit_Pattern::prior_hours, pattern->_pattern_links.size());
    pattern->_prior_beta = pattern->_prior_alpha;
  }
  // Only after all patterns have their links, or the links of patterns still to come would look
  // unlisted and lose their pattern.
  detach_unlisted_links(network);
}

// Checks each trip against its pattern, then hands the trips over grouped by pattern. It needs the
// links of the patterns, which give the number of stops to expect.
void Network_DB_Reader::_read_transit_schedule_data(Database& db) {
  const Network& network = *_network_reference;
  const Indexed_Lists<Stop_Time> stop_times = read_stop_times(db, network);
  std::vector<std::vector<Transit_Pattern::Run>> runs(network._transit_patterns_container.size());
  for (Transit_Vehicle_Trip* trip : network._transit_vehicle_trips_container) {
    const std::span<const Stop_Time> times = stop_times.list(trip->_internal_id);
    check_number_of_stops(*trip, times.size());
    check_order_of_times(*trip, times);
    // The span points into stop_times, which ends with this method. What set_trips wants to keep
    // beyond that has to be copied.
    runs[trip->_pattern->_internal_id].push_back({trip, times});
  }
  // Patterns without trips are included and get an empty list. Each list is moved out, so it can
  // be handed over only once.
  for (Transit_Pattern* pattern : network._transit_patterns_container)
    pattern->set_trips(std::move(runs[pattern->_internal_id]));
}

}  // namespace Network_Components::Implementations
