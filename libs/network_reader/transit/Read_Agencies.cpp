// Transit agencies with their fare zones and fares, and micromobility agencies.
#include <cmath>
#include <limits>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Micromobility.h"
#include "database_schema/supply/Transit_Fares.h"
#include "io/Tables.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Agency.h"

namespace Network_Components::Implementations {

namespace {

// Looks up each fare's agency, so the agencies must be in the map already. Fare and agency end up
// linked both ways: the fare points to its agency, and the agency lists the fare.
void read_fare_attributes(const io::Database& db, Network& network) {
  Types::Network_IO_Maps& maps = network._network_io_maps;
  LogarithmicCountingLogger progress(100, -1);
  io::for_each_row<io::Transit_Fare_Attributes>(db, "Transit_Fare_Attributes", [&](const auto& record) {
    const Table_Row row{"Transit_Fare_Attributes", record.fare_id};
    Transit_Fare* const fare = network.make<Transit_Fare>();
    fare->_uuid = record.fare_id;
    fare->_internal_id = progress.increment();
    fare->_agency = &row.find(maps.transit_agency_id_to_ptr_map, "agency_id", record.agency_id, "Transit_Agencies");
    // A negative price is refused, and so is one too large for the float that the fare tables are
    // made of.
    fare->_price = row.number("price", record.price, 0, std::numeric_limits<float>::max());
    fare->_currency = record.currency;
    fare->_payment_method = record.payment_method;
    fare->_transfer = record.transfer;
    if (!std::isnan(record.transfer_duration))  // NULL grants no time
      fare->_transfer_duration = row.number("transfer_duration", record.transfer_duration);
    maps.transit_fare_id_to_ptr_map.assign(record.fare_id, fare);
    fare->_agency->_fares.push_back(fare);
  });
}

// A rule leaves a column out by NULL or, since the schema forbids that, by a 0 that names nothing.
template <class Object>
Object* find_if_given(const Table_Row& row, const Id_Map<Object>& objects, const char* column,
                      const odb::nullable<long long>& id, const char* table) {
  if (id.null()) return nullptr;
  // An id of 0 is looked up without complaint and gives null unless an object really has that id.
  // Another id that isn't in the map stops the read, with the column and the table named.
  return *id == 0 ? objects.find(0) : &row.find(objects, column, *id, table);
}

// Writes the fare's price into its agency's table of zone pairs. The rule must have both zones,
// and the table must have been sized before.
void enter_zone_fare(const Table_Row& row, const Transit_Fare_Rule& rule) {
  Transit_Agency& agency = *rule._fare->_agency;
  const auto position = [&](const char* column, const Transit_Zone& zone) {
    // A zone's internal id is a position among the zones of its own agency. Used on another
    // agency's table, it would hit the wrong cell or none at all, so a foreign zone stops the
    // read.
    if (zone._agency != &agency)
      THROW_FATAL_ERROR(row.at(column) << "fare zone " << zone._uuid << " belongs to agency " << zone._agency->_uuid
                                       << ", the fare to agency " << agency._uuid << '.');
    return zone._internal_id;
  };
  const int origin = position("origin", *rule._origin_zone);
  const int destination = position("destination", *rule._destination_zone);
  // Only this direction is set: a fare from zone 0 to zone 2 says nothing about 2 to 0. If several
  // rules name the same pair, the last one read counts.
  agency._zone_fares(origin, destination) = rule._fare->_price;
  // Tells _read_transit_fare_data that this agency charges by zones, so it doesn't build boarding
  // fares for it.
  agency._has_zone_fares = true;
}

// Runs after read_fare_attributes, whose map of fares it looks up. Rules have no id of their own
// in the table, so the running number serves as their key in the map.
void read_fare_rules(const io::Database& db, Network& network) {
  Types::Network_IO_Maps& maps = network._network_io_maps;
  LogarithmicCountingLogger progress(100, -1);
  io::for_each_row<io::Transit_Fare_Rules_Row>(db, "Transit_Fare_Rules", [&](const auto& record) {
    const Table_Row row{"Transit_Fare_Rules of fare", record.fare_id};
    const auto zone = [&](const char* column, const odb::nullable<long long>& id) {
      return find_if_given(row, maps.transit_zone_id_to_ptr_map, column, id, "Transit_Zones");
    };
    Transit_Fare_Rule* const rule = network.make<Transit_Fare_Rule>();
    rule->_internal_id = progress.increment();
    rule->_fare = &row.find(maps.transit_fare_id_to_ptr_map, "fare_id", record.fare_id, "Transit_Fare_Attributes");
    rule->_route = find_if_given(row, maps.transit_route_id_to_ptr_map, "route_id", record.route_id, "Transit_Routes");
    rule->_origin_zone = zone("origin", record.origin);
    rule->_destination_zone = zone("destination", record.destination);
    rule->_contains_zone = zone("contains", record.contains);
    maps.transit_fare_rule_id_to_ptr_map.assign(rule->_internal_id, rule);
    rule->_fare->_fare_rules.push_back(rule);
    // A rule with only one of the two zones, or with neither, stays in the fare's list but puts no
    // price in the table of zone pairs.
    if (rule->_origin_zone && rule->_destination_zone) enter_zone_fare(row, *rule);
  });
}

}  // namespace

// Agencies come first, because each zone looks up its agency and is handed over to it. Stops,
// routes and fares look up what is entered here, so they have to be read later.
void Network_DB_Reader::_read_transit_agency_data(Database& db) {
  Network& network = *_network_reference;
  Types::Network_IO_Maps& maps = network._network_io_maps;

  LogarithmicCountingLogger agencies(10000, -1);
  io::for_each_row<io::Transit_Agencies>(db, "Transit_Agencies", [&](const auto& record) {
    Transit_Agency* const agency = network.make<Transit_Agency>();
    agency->_uuid = record.agency_id;
    agency->_internal_id = agencies.increment();
    maps.transit_agency_id_to_ptr_map.assign(record.agency_id, agency);
    network._transit_agencies_container.push_back(agency);
  });

  LogarithmicCountingLogger zones(1, -1);
  io::for_each_row<io::Transit_Zones>(db, "Transit_Zones", [&](const auto& record) {
    // This number is only for progress. It isn't used as the zone's internal id, which has to
    // count within one agency and not over the whole table.
    zones.increment();
    const Table_Row row{"Transit_Zones", record.transit_zone_id};
    Transit_Zone* const zone = network.make<Transit_Zone>();
    zone->_uuid = record.transit_zone_id;
    maps.transit_zone_id_to_ptr_map.assign(record.transit_zone_id, zone);
    row.find(maps.transit_agency_id_to_ptr_map, "agency_id", record.agency_id, "Transit_Agencies").add_zone(*zone);
  });
}

// Order matters throughout: tables sized, fares read, rules read, and only then the choice between
// zone and boarding fares.
void Network_DB_Reader::_read_transit_fare_data(Database& db) {
  Network& network = *_network_reference;
  // Sized once all zones are known and before a rule writes to it. An agency with 3 zones gets a
  // table of 3 by 3, one without zones an empty one.
  for (Transit_Agency* agency : network._transit_agencies_container)
    agency->_zone_fares = matrix<float>(agency->_zones.size(), agency->_zones.size());
  read_fare_attributes(db, network);
  read_fare_rules(db, network);

  Log::info("Constructing boarding-based fare data for agencies");
  // A single rule with both zones is enough to keep an agency out of this step, since the flag is
  // set at the first price entered.
  for (Transit_Agency* agency : network._transit_agencies_container)
    if (!agency->_has_zone_fares) agency->build_boarding_fares();
}

// Has to run before the docks are read. They look up their agency with a plain find, which would
// leave them without one and raise no error.
void Network_DB_Reader::_read_micromobility_agency_data(Database& db) {
  Network& network = *_network_reference;
  LogarithmicCountingLogger progress(1, -1);
  io::for_each_row<io::Micromobility_Agencies>(db, "Micromobility_Agencies", [&](const auto& record) {
    Micromobility_Agency* const agency = network.make<Micromobility_Agency>();
    agency->_uuid = record.agency_id;
    agency->_internal_id = progress.increment();
    network._network_io_maps.micromobility_agency_id_to_ptr_map.assign(record.agency_id, agency);
    network._micromobility_agencies_container.push_back(agency);
  });
}

}  // namespace Network_Components::Implementations
