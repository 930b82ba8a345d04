#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <ranges>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Finding.h"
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

constexpr float morning = 8 * 3600;  // by the clock

// Every row of a table, in the order of `key`.
template <class Record, class Key>
std::vector<Record> read_sorted(const io::Database& db, const char* table, Key key) {
  std::vector<Record> rows;
  LogarithmicCountingLogger progress(10000, 0);
  io::for_each_row<Record>(db, table, [&](const Record& row) {
    rows.push_back(row);
    progress.increment();
  });
  if (!std::ranges::is_sorted(rows, {}, key)) std::ranges::stable_sort(rows, {}, key);
  Log::info("Done.");
  return rows;
}

// The rules and prices of all facilities, as the database has them.
class Tariffs {
 public:
  explicit Tariffs(const io::Database& db)
      : rules_(read_sorted<io::Parking_Rule>(db, "Parking_Rule", rule_order)),
        prices_(read_sorted<io::Parking_Pricing>(db, "Parking_Pricing", price_order)) {
    constexpr int hour = 3600;
    const auto lasts = [](const io::Parking_Pricing& price) {
      return price.entry_end - std::int64_t{price.entry_start} >= hour;
    };
    if (!prices_.empty() && std::ranges::none_of(prices_, lasts))
      Log::warn(
          "No price in the Parking_Pricing table holds for an hour, and nobody parks where none holds: "
          "\"entry_start\" and \"entry_end\" are seconds from the start of the run.");
    if (const auto empty = std::ranges::find_if(
            prices_, [](float price) { return std::isnan(price); }, &io::Parking_Pricing::price);
        empty != prices_.end())
      Log::warnStream() << "Parking_Pricing " << empty->parking
                        << ", column \"price\": it is empty, and so nobody parks there. Write 0 where parking is free.";
    const auto takes_an_hour = [](const io::Parking_Rule& rule) { return rule.max_duration >= hour; };
    if (!rules_.empty() && std::ranges::none_of(rules_, takes_an_hour))
      Log::warn(
          "No rule in the Parking_Rule table takes a stay of an hour, so that hardly anybody parks: its durations are "
          "seconds.");
  }

  // The facility's rules, in memory of the network. Of two with one priority the later row holds.
  std::span<const Parking_Rule> rules_of(int parking, Network& network) const {
    const Table_Row place = {"Parking", parking};
    const auto rows = std::ranges::equal_range(rules_, parking, {}, &io::Parking_Rule::parking);
    if (rows.empty())
      THROW_FATAL_ERROR(place.at("parking") << "Parking: No rules by parking for parking uuid " << parking);
    const auto prices = std::ranges::equal_range(prices_, parking, {}, &io::Parking_Pricing::parking);
    if (prices.empty())
      THROW_FATAL_ERROR(place.at("parking") << "Parking: No pricing rules defined for parking uuid " << parking);

    const std::span<Parking_Rule> rules = network.make_array<Parking_Rule>(rows.size());
    std::size_t count = 0;
    for (const io::Parking_Rule& row : rows) {
      if (count > 0 && rules[count - 1].rule_priority == row.rule_priority) --count;
      rules[count++] = make_rule(row, prices, network);
    }
    return rules.first(count);
  }

 private:
  static std::pair<int, int> rule_order(const io::Parking_Rule& row) { return {row.parking, row.rule_priority}; }

  static std::tuple<int, int, int, int, float> price_order(const io::Parking_Pricing& row) {
    return {row.parking, row.parking_rule, row.entry_start, row.entry_end,
            std::isnan(row.price) ? unavailable_cost : row.price};
  }

  static Parking_Rule make_rule(const io::Parking_Rule& row, std::span<const io::Parking_Pricing> facility_prices,
                                Network& network) {
    const Table_Row place = {"Parking_Rule", row.parking_rule};
    if (row.rule_type < Parking_Rule::flat || row.rule_type > Parking_Rule::year)
      THROW_FATAL_ERROR(place.at("rule_type") << "Uknown parking rule type: " << row.rule_type);
    const auto prices =
        std::ranges::equal_range(facility_prices, row.parking_rule, {}, &io::Parking_Pricing::parking_rule);
    if (prices.empty())
      THROW_FATAL_ERROR(place.at("parking_rule") << "Parking: No pricing defined for parking rule " << row.parking_rule
                                                 << " at parking " << row.parking);

    const std::span<Price_Window> windows = network.make_array<Price_Window>(prices.size());
    std::ranges::transform(prices, windows.begin(), [](const io::Parking_Pricing& price) {
      if (price.price < 0)
        THROW_FATAL_ERROR(Table_Row("Parking_Pricing", price.parking).at("price")
                          << "a price can't be negative, but is " << price.price << '.');
      return Price_Window{static_cast<float>(price.entry_start), static_cast<float>(price.entry_end), price.price};
    });
    return {.id = row.parking_rule,
            .rule_type = static_cast<Parking_Rule::Type>(row.rule_type),
            .rule_priority = row.rule_priority,
            .min_cost = row.min_cost,
            .min_duration = row.min_duration / 3600.0f,
            .max_duration = row.max_duration / 3600.0f,
            .prices = windows};
  }

  std::vector<io::Parking_Rule> rules_;
  std::vector<io::Parking_Pricing> prices_;
};

std::int32_t scaled_capacity(int spaces, double traffic_scale_factor) {
  const auto scaled = static_cast<float>(spaces * traffic_scale_factor);
  return scaled > 1 ? static_cast<std::int32_t>(std::min<double>(scaled, std::numeric_limits<std::int32_t>::max())) : 1;
}

void attach_to_links(Network& network, Parking& parking, const io::Parking& row) {
  const Table_Row place = {"Parking", row.parking};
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

void add_facility(Network& network, const Tariffs& tariffs, const io::Parking& row) {
  const Table_Row place = {"Parking", row.parking};
  Parking& parking = *network.make<Parking>();
  parking._uuid = row.parking;
  parking._internal_id = static_cast<std::int32_t>(network._parking_container.size());
  attach_to_links(network, parking, row);
  parking._zone = &place.zone(network, row.zone);
  parking._capacity = scaled_capacity(row.space, the_scenario().traffic_scale_factor);
  parking._parking_rules = tariffs.rules_of(row.parking, network);
  parking._offset = static_cast<float>(row.offset);
  parking._walk_offset = static_cast<float>(row.walk_offset);
  parking._num_escooters = row.num_escooters;
  parking._close_time = static_cast<float>(row.close_time);
  parking._parking_type = place.converted("type", row.type, Parking_Components::Types::parkingTypeFromString);

  parking._zone->_parking_facilities.push_back(&parking);
  network._parking_container.push_back(&parking);
  if (!network._parking_id_to_ptr_map.insert(row.parking, &parking))
    THROW_FATAL_ERROR(place.at("parking") << "an earlier row has the same id.");
}

// Whether a day there costs nothing, whenever it begins: many kerbs are free by night only.
bool is_free(const Parking& parking) {
  return std::ranges::all_of(parking._parking_rules, [&](const Parking_Rule& rule) {
    return std::ranges::all_of(rule.prices,
                               [&](const Price_Window& price) { return parking._get_cost(price.start, 24) <= 0; });
  });
}

// The nearest first, as drivers try them.
void link_parking_to_locations(const io::Database& db, const Network& network) {
  Log::info("Linking Parking to Locations...");
  std::vector<bool> is_free_facility;
  for (const Parking* parking : network._parking_container) is_free_facility.push_back(is_free(*parking));
  LogarithmicCountingLogger progress(100000, 0);
  io::for_each_row<io::Location_Parking>(db, "Location_Parking", [&](const io::Location_Parking& row) {
    const Table_Row place = {"Location_Parking", row.location};
    Parking* const parking = place.blaming("parking", [&] { return network.get_parking_by_uuid(row.parking); });
    Activity_Location* const location = &place.location(network, row.location);

    const bool free = is_free_facility[parking->_internal_id];
    auto& facilities = free ? location->_free_parking_facilities : location->_paid_parking_facilities;
    auto& distances = free ? location->_free_parking_distances : location->_paid_parking_distances;
    const auto distance = static_cast<float>(row.distance);
    const auto rank = std::ranges::upper_bound(distances, distance) - distances.begin();
    facilities.insert(facilities.begin() + rank, parking);
    distances.insert(distances.begin() + rank, distance);
    progress.increment();
  });
}

// The price of an hour in the morning, over the spaces of a location that are open then. Without any, the price from
// the Location table stays.
void average_parking_costs(const Network& network) {
  std::vector<float> cost_of_an_hour;
  for (const Parking* parking : network._parking_container)
    cost_of_an_hour.push_back(parking->_get_cost(first_time_at(the_scenario(), morning), 1));
  const auto is_open = [&](const Parking* parking) {
    return cost_of_an_hour[parking->_internal_id] < unavailable_cost;
  };

  for (Activity_Location* location : network._activity_locations_container) {
    float revenue = 0;
    float spaces = 0;
    for (const Parking* parking : location->_paid_parking_facilities | std::views::filter(is_open)) {
      revenue += cost_of_an_hour[parking->_internal_id] * static_cast<float>(parking->_capacity);
      spaces += static_cast<float>(parking->_capacity);
    }
    for (const Parking* parking : location->_free_parking_facilities | std::views::filter(is_open))
      spaces += static_cast<float>(parking->_capacity);
    if (spaces > 0) location->_avg_parking_cost = revenue / spaces;
  }
}

}  // namespace

void Network_DB_Reader::_read_parking_data(Database& db) {
  Network& network = *_network_reference;
  const Tariffs tariffs(db);

  LogarithmicCountingLogger progress(1000, 0);
  Finding<Parking> without_space;
  io::for_each_row<io::Parking>(db, "Parking", [&](const io::Parking& row) {
    add_facility(network, tariffs, row);
    if (row.space < 1) without_space.note(network._parking_container.back());
    progress.increment();
  });
  if (without_space.first)
    Log::warnStream() << without_space.count << " rows of the Parking table have no \"space\", parking "
                      << without_space.first->_uuid
                      << " for one: each counts as a single space. Fill it, or leave out the row of a closed one.";
  Log::info("Done.");

  link_parking_to_locations(db, network);
  average_parking_costs(network);
}
