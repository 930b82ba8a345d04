/*
 * Turns transit stops and micromobility docks into intersections and enters them in the maps
 * through which links find their ends. Both kinds share one helper for position, zone and parking,
 * then get their own agency and details. Agencies and fare zones must be read first, because a
 * missing agency just leaves a null pointer here and a missing fare zone only causes a warning.
 * Zone numbers are stored unchecked at first. A separate pass looks them up afterwards, once the
 * network has its zones.
 */
#include "core/Faults.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Micromobility.h"
#include "database_schema/supply/Transit_Network.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Network.h"

namespace Network_Components::Implementations {

namespace {

// Marks a place without a zone. The later check skips it, so it must differ from the numbers of
// real zones.
constexpr int no_zone = -1;

// Works for both tables, as their records share the names of these columns. The caller settles the
// zone, because each table has its own way to leave it out, and enters the place in the right id
// map.
template <class Record>
Intersection* add_place(Network& network, const Table_Row& row, const Record& record, int zone) {
  Intersection* const place = network.make<Intersection>();
  place->dbid = row.id;
  place->x = row.number("x", record.x);
  place->y = row.number("y", record.y);
  place->zone = zone;
  place->has_parking = record.has_parking != 0;
  network.add_stop_or_dock(place);
  return place;
}

}  // namespace

void Network_DB_Reader::_read_stop_and_dock_data(Database& db) {
  Network& network = *_network_reference;
  Types::Network_IO_Maps& maps = network._network_io_maps;
  LogarithmicCountingLogger progress(10000, -1);

  Faults without_fare_zone;
  io::for_each_row<io::Transit_Stops>(db, "Transit_Stops", [&](const auto& record) {
    progress.increment();
    const Table_Row row{"Transit_Stops", record.stop_id};
    // Stops leave the zone out by 0, docks by NULL.
    Intersection* const stop = add_place(network, row, record, record.zone == 0 ? no_zone : record.zone);
    stop->transit_agency = maps.transit_agency_id_to_ptr_map.find(record.agency_id);
    // An id of 0 means that the stop has no fare zone, which is fine. Only an id that is given but
    // unknown is noted for the warning.
    if (record.transit_zone_id != 0) {
      stop->transit_zone = maps.transit_zone_id_to_ptr_map.find(record.transit_zone_id);
      if (!stop->transit_zone) without_fare_zone.note(record.stop_id);
    }
    maps.stop_id_to_node_map.assign(record.stop_id, stop);
  });
  without_fare_zone.warn("transit stops have a \"transit_zone_id\" that Transit_Zones doesn't have", "stop",
                         "rides from or to them may cost nothing. Add the zone, or correct the id.");

  io::for_each_row<io::Micromobility_Docks_Row>(db, "Micromobility_Docks", [&](const auto& record) {
    progress.increment();
    const Table_Row row{"Micromobility_Docks", record.dock_id};
    Intersection* const dock = add_place(network, row, record, record.zone.null() ? no_zone : *record.zone);
    dock->micromobility_agency = maps.micromobility_agency_id_to_ptr_map.find(record.agency_id);
    dock->regular_docks = record.regular_docks;
    dock->charging_docks = record.charging_docks;
    maps.dock_id_to_node_map.assign(record.dock_id, dock);
  });
}

// Covers places from both tables in one walk over the intersections, and passes over road nodes
// because neither map leads to them.
void Network_DB_Reader::_check_zones_of_stops_and_docks() const {
  const Network& network = *_network_reference;
  const Types::Network_IO_Maps& maps = network._network_io_maps;
  for (const Intersection* place : network._intersections_container) {
    if (place->zone == no_zone) continue;
    // The number alone isn't enough, since a road node, a stop and a dock may share one. Comparing
    // pointers makes sure that the place is the very one entered under that id, so an error names
    // the right table.
    if (maps.stop_id_to_node_map.find(place->dbid) == place)
      Table_Row{"Transit_Stops", place->dbid}.zone(network, place->zone);
    if (maps.dock_id_to_node_map.find(place->dbid) == place)
      Table_Row{"Micromobility_Docks", place->dbid}.zone(network, place->zone);
  }
}

}  // namespace Network_Components::Implementations
