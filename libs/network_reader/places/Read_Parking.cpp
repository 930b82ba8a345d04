// The tables Parking_Rule, Parking_Pricing, Parking and Location_Parking.
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <tuple>
#include <vector>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Faults.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Locations.h"
#include "database_schema/supply/Parking.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Zone.h"

using namespace velmora;

using namespace Parking_Components::Implementations;

namespace {

// Holds a whole table in memory, in the order it is read, because tariffs have to be sorted and
// searched by facility. Record has to be the row type of the named table.
template <class Record>
std::vector<Record> read_rows(const io::Database& db, const char* table) {
  std::vector<Record> rows;
  LogarithmicCountingLogger progress(10000, 0);
  io::for_each_row<Record>(db, table, [&](const Record& row) {
    rows.push_back(row);
    progress.increment();
  });
  Log::info("Done.");
  return rows;
}

// What all facilities charge, those of one facility side by side.
struct Tariffs {
  std::vector<io::Parking_Rule> rules;      // by priority
  std::vector<io::Parking_Pricing> prices;  // by rule, and then by time
};

Tariffs read_tariffs(const io::Database& db) {
  Tariffs all = {read_rows<io::Parking_Rule>(db, "Parking_Rule"),
                 read_rows<io::Parking_Pricing>(db, "Parking_Pricing")};
  // The sort is stable so that rows of equal priority keep the order they were read in, by which
  // make_rules lets the later one win.
  std::ranges::stable_sort(all.rules, {}, [](const auto& row) { return std::tuple(row.parking, row.rule_priority); });
  std::ranges::stable_sort(all.prices, {}, [](const auto& row) {
    // Used for ordering only: the row keeps its own price. fmin returns the number when the other
    // is NaN, so an empty price sorts as unavailable_cost, together with any price above it.
    const float price = std::fmin(row.price, unavailable_cost);  // an empty cell is NaN, which has no place in an order
    return std::tuple(row.parking, row.parking_rule, row.entry_start, row.entry_end, price);
  });
  return all;
}

// Builds one rule from its row. The prices passed in must be those of one facility, sorted by
// rule, because the binary search below relies on that order.
Parking_Rule make_rule(const io::Parking_Rule& row, std::span<const io::Parking_Pricing> prices, Network& network) {
  const Table_Row place = {"Parking_Rule", row.parking_rule};
  // Checked before the cast below, so that only values from flat to year become a Type.
  if (row.rule_type < Parking_Rule::flat || row.rule_type > Parking_Rule::year)
    THROW_FATAL_ERROR(place.at("rule_type") << "Uknown parking rule type: " << row.rule_type);
  const auto own = std::ranges::equal_range(prices, row.parking_rule, {}, &io::Parking_Pricing::parking_rule);
  if (own.empty())
    THROW_FATAL_ERROR(place.at("parking_rule") << "Parking: No pricing defined for parking rule " << row.parking_rule
                                               << " at parking " << row.parking);

  // The rule keeps only a view of its windows, so they are made by the network rather than held in
  // a local vector that would end with this call.
  const std::span<Price_Window> windows = network.make_array<Price_Window>(own.size());
  std::ranges::transform(own, windows.begin(), [](const io::Parking_Pricing& it) {
    return Price_Window{static_cast<float>(it.entry_start), static_cast<float>(it.entry_end), it.price};
  });
  // Durations are divided by 3600, so 5400 becomes 1.5, while the windows keep the unit of the
  // table.
  return {.id = row.parking_rule,
          .rule_type = static_cast<Parking_Rule::Type>(row.rule_type),
          .rule_priority = row.rule_priority,
          .min_cost = row.min_cost,
          .min_duration = row.min_duration / 3600.0f,
          .max_duration = row.max_duration / 3600.0f,
          .prices = windows};
}

// Of two rules with one priority the later row holds.
std::span<const Parking_Rule> make_rules(int parking, const Tariffs& tariffs, Network& network) {
  const Table_Row place = {"Parking", parking};
  // The binary search works because read_tariffs sorts by parking first; the rows found are then
  // in order of priority.
  const auto rows = std::ranges::equal_range(tariffs.rules, parking, {}, &io::Parking_Rule::parking);
  if (rows.empty())
    THROW_FATAL_ERROR(place.at("parking") << "Parking: No rules by parking for parking uuid " << parking);
  const auto prices = std::ranges::equal_range(tariffs.prices, parking, {}, &io::Parking_Pricing::parking);
  if (prices.empty())
    THROW_FATAL_ERROR(place.at("parking") << "Parking: No pricing rules defined for parking uuid " << parking);

  const std::span<Parking_Rule> rules = network.make_array<Parking_Rule>(rows.size());
  std::size_t count = 0;
  for (const io::Parking_Rule& row : rows) {
    // Steps back so that the new rule overwrites the previous one. Priorities 1, 2, 2, 3 fill
    // slots 0, 1, 1, 2, and three rules are returned. The overwritten rule has still been built,
    // so it too needs a valid type and prices.
    if (count > 0 && rules[count - 1].rule_priority == row.rule_priority) --count;
    rules[count++] = make_rule(row, prices, network);
  }
  return rules.first(count);
}

// The result is never below 1: with a factor of 0.25, 10 spaces give 2.5 and so 2, while 3 spaces
// give 0.75 and so 1.
std::int32_t scaled_capacity(int spaces, double traffic_scale_factor) {
  const auto scaled = static_cast<float>(spaces * traffic_scale_factor);
  // The limit is compared as a double because a float would round it up to 2147483648, which
  // doesn't fit the result.
  return scaled > 1 ? static_cast<std::int32_t>(std::min<double>(scaled, std::numeric_limits<std::int32_t>::max())) : 1;
}

void attach_to_links(Parking& parking, const io::Parking& row, Network& network) {
  const Table_Row place = {"Parking", row.parking};
  // Room for both directions; only the slots filled below are passed on, so _links holds no null.
  const std::span<Link*> directions = network.make_array<Link*>(2);
  std::size_t count = 0;
  for (const int direction : {0, 1})
    if (Link* const link = network.get_link_ptr({static_cast<int>(row.link), direction}, true))
      directions[count++] = link;
  if (count == 0)
    THROW_FATAL_ERROR(place.at("link") << "Parking: Bad linkage from parkink to link. Neither direction exist.");
  parking._links = directions.first(count);
  for (Link* link : parking._links) link->parking_facilities.push_back(&parking);

  if (!the_scenario().multimodal_routing || row.walk_link == 0) return;
  parking._walk_link = &place.link(network, "walk_link", row.walk_link, 0);
  parking._walk_link->parking_facilities.push_back(&parking);
}

void add_facility(const io::Parking& row, const Tariffs& tariffs, Network& network) {
  const Table_Row place = {"Parking", row.parking};
  Parking& parking = *network.make<Parking>();
  parking._uuid = row.parking;
  // The index in the container, since the facility is appended only further down. The cost lists
  // made by costs_of_stay are looked up by it.
  parking._internal_id = static_cast<std::int32_t>(network._parking_container.size());
  attach_to_links(parking, row, network);
  parking._zone = &place.zone(network, row.zone);
  parking._capacity = scaled_capacity(row.space, the_scenario().traffic_scale_factor);
  parking._parking_rules = make_rules(row.parking, tariffs, network);
  parking._offset = static_cast<float>(row.offset);
  parking._walk_offset = static_cast<float>(row.walk_offset);
  parking._num_escooters = row.num_escooters;
  parking._close_time = static_cast<float>(row.close_time);
  parking._parking_type = place.converted("type", row.type, Parking_Components::Types::parkingTypeFromString);

  parking._zone->_parking_facilities.push_back(&parking);
  network._parking_container.push_back(&parking);
  // By now the facility is in the lists of its links and its zone, so a repeated id can't just be
  // skipped here and ends the run.
  if (!network._parking_id_to_ptr_map.insert(row.parking, &parking))
    THROW_FATAL_ERROR(place.at("parking") << "an earlier row has the same id.");
}

void read_facilities(const io::Database& db, Network& network) {
  // The tariffs come first, since each facility picks its rules from them as it is added. They can
  // go afterwards, as make_rule copies what it needs.
  const Tariffs tariffs = read_tariffs(db);
  LogarithmicCountingLogger progress(1000, 0);
  Faults without_space;
  io::for_each_row<io::Parking>(db, "Parking", [&](const io::Parking& row) {
    add_facility(row, tariffs, network);
    if (row.space < 1) without_space.note(row.parking);
    progress.increment();
  });
  without_space.warn("rows of the Parking table have no \"space\"", "parking",
                     "each counts as a single space. Fill it, or leave out the row of a closed one.");
  Log::info("Done.");
}

// By facility. A facility may serve many locations.
std::vector<float> costs_of_stay(const Network& network, float start_time, float hours) {
  std::vector<float> costs;
  // The result is indexed by _internal_id. Working out the costs once per facility spares a
  // calculation for each row or location that uses them.
  for (const Parking* parking : network._parking_container) costs.push_back(parking->_get_cost(start_time, hours));
  return costs;
}

// Free is what costs nothing for a day that begins with the run.
void link_parking_to_locations(const io::Database& db, const Network& network) {
  Log::info("Linking Parking to Locations...");
  const std::vector<float> costs_of_a_day = costs_of_stay(network, now(), 24);
  LogarithmicCountingLogger progress(100000, 0);
  io::for_each_row<io::Location_Parking>(db, "Location_Parking", [&](const io::Location_Parking& row) {
    const Table_Row place = {"Location_Parking", row.location};
    Parking* const parking = place.blaming("parking", [&] { return network.get_parking_by_uuid(row.parking); });
    Activity_Location& location = place.location(network, row.location);

    // The facility and its distance go into matching lists in step, so an index means the same
    // facility in both. The verdict is per facility and thus the same for all its locations.
    const bool is_free = costs_of_a_day[parking->_internal_id] <= 0;
    (is_free ? location._free_parking_facilities : location._paid_parking_facilities).push_back(parking);
    (is_free ? location._free_parking_distances : location._paid_parking_distances)
        .push_back(static_cast<float>(row.distance));
    progress.increment();
  });
}

// The mean price of an hour in the morning over the spaces that are open then, of which those of free facilities cost
// nothing. Without any, the price from the Location table stays.
void average_parking_cost(Activity_Location& location, const std::vector<float>& costs_of_an_hour) {
  float revenue = 0;
  float spaces = 0;
  for (const auto* facilities : {&location._paid_parking_facilities, &location._free_parking_facilities}) {
    const bool is_paid = facilities == &location._paid_parking_facilities;
    for (const Parking* parking : *facilities) {
      const float price = costs_of_an_hour[parking->_internal_id];
      // Not open at that hour, so neither its price nor its spaces count.
      if (price >= unavailable_cost) continue;
      const auto capacity = static_cast<float>(parking->_capacity);
      // Free spaces count here but add no revenue: 100 spaces at 3 and 50 free ones give 300 / 150
      // = 2.
      spaces += capacity;
      if (is_paid) revenue += price * capacity;
    }
  }
  // Every capacity is at least 1, so zero means that no facility is open, and the division is
  // skipped.
  if (spaces > 0) location._avg_parking_cost = revenue / spaces;
}

}  // namespace

// Facilities must be read before they can be linked, and linked before the averages, which go
// through the lists that the linking fills. The locations, zones and links have to be in the
// network already.
void Network_DB_Reader::_read_parking_data(Database& db) {
  read_facilities(db, *_network_reference);
  link_parking_to_locations(db, *_network_reference);
  const std::vector<float> costs_of_an_hour =
      costs_of_stay(*_network_reference, first_time_at(the_scenario(), 8 * 3600), 1);
  for (Activity_Location* location : _network_reference->_activity_locations_container)
    average_parking_cost(*location, costs_of_an_hour);
}
