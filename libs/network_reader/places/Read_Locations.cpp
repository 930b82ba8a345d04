/*
 * Reads the land uses and the activity locations and ties each location to its zone, walkway,
 * bikeway and roads. A location is first added with an internal id equal to its position in the
 * network's list, and the later steps rely on that position. Once all are in, the road links are
 * read, the attribute columns are put in the same order, the zones get their school weights from
 * them, and a zone left without locations stops the run. The land use map supplies the text for
 * the message about land uses without roles.
 */
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <iomanip>
#include <map>
#include <ranges>
#include <set>
#include <string>
#include <vector>

#include <sqlite3.h>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "core/Text_Forms.h"
#include "database_schema/supply/Locations.h"
#include "io/Inspection.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

using namespace velmora;

using namespace Network_Components::Implementations;
using Activity_Location_Components::Types::LAND_USE;
using Activity_Location_Components::Types::landUseFromString;

namespace {

// Where along a walkway or bikeway a location lies, and how far from it.
struct Access_Columns {
  Link_Components::Types::Link_Type_Keys link_type;
  const char* link_column;
  unsigned link;  // 0 for none
  double offset;
  double setback;
};

Access_Links attach(const Network& network, Activity_Location& location, const Access_Columns& columns) {
  if (columns.link == 0) return {};

  const Table_Row place = {"Location", location._uuid};
  Link& forward = place.link(network, columns.link_column, columns.link, 0);
  if (forward.link_type != columns.link_type) return {};  // along a street one would walk as fast as a car

  // A NULL offset or setback gives the least distance.
  const auto offset = static_cast<float>(columns.offset);
  const auto setback = static_cast<float>(columns.setback);
  // std::max returns its first argument when the comparison with NaN is false, so the 1.0f has to
  // stay first. With offset 30, setback 5 and length 100, the start is 35 away and the end 75.
  const float from_start = std::max(1.0f, offset + setback);
  const float to_end = std::max(1.0f, forward.length - offset + setback);
  // Both distances are at least 1, so an infinite one can't be cancelled out in the sum.
  if (!std::isfinite(from_start + to_end))
    THROW_FATAL_ERROR(place.at(columns.link_column) << "its offset or setback is infinite.");

  Access_Links access(std::max(0.0f, setback));
  access.add(&forward, to_end, from_start);
  // The opposite direction swaps the two distances, since its start is the other's end. It may be
  // missing, and link-based routing does without it.
  if (!the_scenario().use_link_based_routing)
    if (Link* const backward = network.get_link_ptr({forward.dbid, 1}, true)) access.add(backward, from_start, to_end);
  for (Link* link : access.links()) link->activity_locations.push_back(&location);
  return access;
}

Activity_Location& add_location(Network& network, const io::Location& row) {
  const Table_Row place = {"Location", row.location};
  Activity_Location& location = *network.make<Activity_Location>();
  location._uuid = row.location;
  // Taken before the location is appended below, so it is the index in the container; nothing may
  // be appended to that in between.
  location._internal_id = static_cast<std::int32_t>(network._activity_locations_container.size());
  location._popsyn_region = row.popsyn_region;
  location._x = static_cast<float>(row.x);
  location._y = static_cast<float>(row.y);
  location._county = row.county;
  location._avg_parking_cost = static_cast<float>(row.avg_parking_cost);
  location._stop_flag = row.Stop_Flag != 0;
  location._res_charging = static_cast<float>(row.res_charging);
  location._land_use = place.converted("land_use", row.land_use, landUseFromString);
  const XYZone position = {location._x, location._y};
  // The result is dropped, so the call matters only for a position that can't be converted. The
  // blame goes to x if that isn't finite, otherwise to y.
  place.converted(std::isfinite(position.x) ? "y" : "x", &position, cartesian_from_x);

  if (the_scenario().multimodal_routing) {
    using namespace Link_Components::Types;
    location._walk_access =
        attach(network, location, {WALK, "walk_link", row.walk_link, row.walk_offset, row.walk_setback});
    location._bike_access =
        attach(network, location, {BIKEWAY, "bike_link", row.bike_link, row.bike_offset, row.bike_setback});
  }

  place.zone(network, row.zone).add_location(location);
  network._activity_locations_container.push_back(&location);
  if (!network._network_io_maps.location_id_to_ptr_map.insert(row.location, &location))
    THROW_FATAL_ERROR(place.at("location") << "an earlier row has the same id.");
  return location;
}

// The attribute table comes sorted by id; this puts its rows in the order of the locations.
void match_attributes_to_locations(Network& network) {
  // A sorted copy of the pointers; the container itself keeps its order, on which the internal ids
  // depend.
  std::vector<Activity_Location*> by_id = network._activity_locations_container;
  std::ranges::stable_sort(by_id, {}, &Activity_Location::_uuid);

  const std::vector<float>& ids = network._location_attributes.at("location");
  if (ids.size() != by_id.size())
    THROW_FATAL_ERROR("location_attributes, column \"location\": Location attributes not defined for all locations, "
                      << "expected: " << by_id.size() << ", found: " << ids.size());
  // Both lists ascend, so the first mismatch tells what is wrong. For locations 1, 2, 4, the ids
  // 1, 3, 4 show that 2 has no row, while 1, 1, 4 show a repeated 1.
  for (std::size_t row = 0; row < ids.size(); ++row) {
    // The column holds floats, so the id is rounded the same way before the two are compared.
    const auto expected = static_cast<float>(by_id[row]->_uuid);
    if (ids[row] > expected)
      THROW_FATAL_ERROR("location_attributes, column \"location\": no row has the id " << by_id[row]->_uuid << '.');
    if (ids[row] != expected)
      THROW_FATAL_ERROR("location_attributes, column \"location\": the id " << std::setprecision(10) << ids[row]
                                                                            << " is repeated or no location's.");
  }

  for (std::vector<float>& column : network._location_attributes | std::views::values) {
    // The copy is needed because a value may be written to a row that hasn't been read yet. If id
    // 10 is at position 1 and id 20 at position 0, the sorted values a, b become b, a.
    const std::vector<float> sorted = column;
    for (std::size_t row = 0; row < sorted.size(); ++row) column[by_id[row]->_internal_id] = sorted[row];
  }
}

// The name that a table gives a column, whose case doesn't matter, as in all SQL.
std::string name_among(const std::map<std::string, io::ColumnInfo>& columns, const char* column) {
  for (const std::string& name : columns | std::views::keys)
    if (sqlite3_stricmp(name.c_str(), column) == 0) return name;
  return column;
}

void read_location_attributes(const io::Database& db, Network& network) {
  const auto columns = io::get_column_info(db, "location_attributes");  // of a table or a view
  if (columns.empty()) return Log::notice("No location_attributes table found, skipping.");
  std::map<std::string, std::vector<float>>& attributes = network._location_attributes;
  attributes = io::read_table_as_df(db, "location_attributes", name_among(columns, "location"));
  if (attributes.empty()) return Log::notice("No data in location_attributes, skipping.");
  // Later lookups use these exact spellings. The copy under the plain name must exist before the
  // matching below, so that it is reordered as well.
  for (const char* column : {"location", "enrolments"})
    if (const std::string name = name_among(columns, column); name != column) attributes[column] = attributes.at(name);

  match_attributes_to_locations(network);
  Log::notice("Loaded the following location attributes: " + to_string_container(attributes | std::views::keys, ", "));
}

void weigh_schools(const Network& network) {
  // Indexed by the internal id of a location, which holds only once match_attributes_to_locations
  // has run.
  const std::vector<float> enrolments =
      getOrThrow(network._location_attributes, "enrolments",
                 "Error: location attribute 'enrolments' not found, required for school choice");
  for (Zone* zone : network._zones_by_index) zone->Update_School_Weights(enrolments);
}

void refuse_zones_without_locations(const Network& network) {
  // Collects all such zones before throwing, so that one run names them all.
  std::string message;
  for (const Zone* zone : network._zones_by_index)
    if (zone->_activity_locations.empty())
      message += "Zone '" + std::to_string(zone->_uuid) + "' has no activity locations.";
  if (!message.empty()) THROW_FATAL_ERROR(message);
}

}  // namespace

void Network_DB_Reader::_read_land_use(Database& db) {
  std::int64_t number = 0;  // the table's key is the text itself
  io::for_each_row<io::Land_Use>(db, "Land_Use", [&](const io::Land_Use& row) {
    const Table_Row place = {"Land_Use row", ++number};
    const LAND_USE land_use = place.converted("land_use", row.land_use, landUseFromString);
    // Two texts that convert to the same land use share one entry, and the later row wins.
    _network_reference->_network_io_maps.land_use_map[land_use] = row;
  });
}

void Network_DB_Reader::_read_activity_location_data(Database& db) {
  Network& network = *_network_reference;
  // A set, so each such land use is reported once, however many locations have it.
  std::set<LAND_USE> without_roles;
  LogarithmicCountingLogger progress(10000, 0);
  io::for_each_row<io::Location>(db, "Location", [&](const io::Location& row) {
    const LAND_USE land_use = add_location(network, row)._land_use;
    if (!roles_of(land_use).any()) without_roles.insert(land_use);
    progress.increment();
  });
  // The map lookup adds a default entry if Land_Use had no row for this value.
  for (const LAND_USE land_use : without_roles)
    Log::debugStream() << "Don't know how to allocate a location with land use: " << static_cast<int>(land_use) << ", "
                       << network._network_io_maps.land_use_map[land_use].land_use;

  _read_location_links(db);
  read_location_attributes(db, network);
  weigh_schools(network);
  refuse_zones_without_locations(network);
  Log::info("Done.");
}
