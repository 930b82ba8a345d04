/*
 * Reads the tolls by time of day and stores them with the links, in separate schedules for cars,
 * medium and heavy trucks. Rows are first gathered by link, then sorted and checked, since a row
 * by itself shows neither overlaps nor gaps. Overlapping or empty periods end the run, but only
 * after each link has been looked at, so that the log lists them together; gaps are merely logged.
 * Links must have been read before.
 */
#include <algorithm>
#include <cfloat>
#include <compare>
#include <map>
#include <span>
#include <utility>
#include <vector>

#include "core/Day_Length.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Text_Forms.h"
#include "database_schema/supply/Link_Attributes.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace Network_Components::Implementations {
namespace {

// Dollars from `start` until before `end`, in seconds of the day.
struct Toll_Period {
  int start;
  int end;
  float car;
  float medium_duty;
  float heavy_duty;
  // Compares the members in the order they are declared, so sorting goes by start first. Moving
  // start down would break the checks below.
  auto operator<=>(const Toll_Period&) const = default;
};

// Expects periods sorted by start, so that comparing neighbours is enough. A period may begin when
// the last one ends: 0 to 3600 and 3600 to 7200 are in order, but 0 to 3601 would overlap the
// second.
bool are_in_order(std::span<const Toll_Period> periods) {
  const auto is_empty = [](const Toll_Period& period) { return period.start >= period.end; };
  const auto overlap = [](const Toll_Period& early, const Toll_Period& late) { return early.end > late.start; };
  return std::ranges::none_of(periods, is_empty) && std::ranges::adjacent_find(periods, overlap) == periods.end();
}

bool cover_the_day(std::span<const Toll_Period> periods) {
  // Each period has to start where the one before ended, the first at 0. With 0 to 21600 and 21600
  // to 86400 this reaches 86400, a full day; if the second began at 25200, the loop would stop
  // there.
  int reached = 0;
  for (const Toll_Period& period : periods)
    if (std::exchange(reached, period.end) != period.start) return false;
  return reached == seconds_per_day;
}

void store(std::span<const Toll_Period> periods, Link_Extras& extras) {
  for (const Toll_Period& period : periods) {
    const Seconds start(static_cast<float>(period.start));
    const Seconds end(static_cast<float>(period.end));
    extras.toll_by_time_auto.add(start, end, Dollars(period.car));
    extras.toll_by_time_medium_duty.add(start, end, Dollars(period.medium_duty));
    extras.toll_by_time_heavy_duty.add(start, end, Dollars(period.heavy_duty));
  }
}

using Link_List = std::vector<std::pair<int, int>>;

// The log gets the whole list of links, while the fatal error can name just the first. When it is
// raised, gaps go unreported.
void report(const Link_List& out_of_order, const Link_List& with_gaps) {
  if (!out_of_order.empty()) {
    Log::error(
        "Toll_Pricing entries for a link should have end>start for each entry and should not have any overlap between "
        "entries. The following links do not meet these requirements: " +
        to_string_container(out_of_order, ", "));
    THROW_FATAL_ERROR(
        Table_Row("Toll_Pricing", out_of_order.front().first).at("end_time")
        << "Fatal inconsistencies found in link dynamic tolls: the periods of a link and direction may not "
           "overlap, and each has to end after its start.");
  }
  if (with_gaps.empty()) return;
  Log::error(
      "If provided, the Toll_Pricing entries for a link should span the entire period from 00:00:00 (0) to 24:00:00 "
      "(86400) without any gaps.");
  Log::error("The following links had inconsistencies in their tolling schedules:" +
             to_string_container(with_gaps, ", "));
}

}  // namespace

void Network_DB_Reader::_read_toll_data(Database& db) {
  using Vehicle_Components::Types::Vehicle_Type_Keys;
  Network& network = *_network_reference;
  const auto& factors = the_scenario().toll_mdt_hdt_factors;
  // Both factors must be in the scenario, even if the table is empty or has its own prices for
  // trucks.
  const float medium_factor = getOrThrow(factors, Vehicle_Type_Keys::MD_TRUCK, "Missing MDT factor");
  const float heavy_factor = getOrThrow(factors, Vehicle_Type_Keys::HD_TRUCK, "Missing HDT factor");

  std::map<int, std::vector<Toll_Period>> periods_by_link_position;
  io::for_each_row<io::Toll_Pricing>(db, "Toll_Pricing", [&](const io::Toll_Pricing& record) {
    const Table_Row row{"Toll_Pricing", record.link};
    // A search can't cope with roads that pay those who take them.
    const auto toll = [&](const char* column, double dollars) { return row.number(column, dollars, 0, FLT_MAX); };
    // Trucks without a price of their own pay the car's times their factor: 2 dollars and a factor
    // of 1.5 make 3. A price of 0 in the table is kept as given. The key, internal_id, is the
    // link's position in _links_container, which the loop below relies on.
    periods_by_link_position[row.link(network, "link", record.link, record.dir).internal_id].push_back(
        {record.start_time, record.end_time, toll("price", record.price),
         toll("md_price", record.md_price ? *record.md_price : record.price * medium_factor),
         toll("hd_price", record.hd_price ? *record.hd_price : record.price * heavy_factor)});
  });

  Link_List out_of_order;
  Link_List with_gaps;
  for (auto& [position, periods] : periods_by_link_position) {
    Link& link = *network._links_container[position];
    // The table may list periods in any order, but both checks need them sorted.
    std::sort(periods.begin(), periods.end());
    if (!are_in_order(periods)) out_of_order.emplace_back(link.dbid, link.direction);
    if (!cover_the_day(periods)) with_gaps.emplace_back(link.dbid, link.direction);
    // Stored whatever the checks found. Links with gaps keep the periods they have, and for those
    // out of order the report ends the run.
    store(periods, network.extras_of(link));
  }
  report(out_of_order, with_gaps);
}

}  // namespace Network_Components::Implementations
