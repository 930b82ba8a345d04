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

constexpr int no_zone = -1;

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

  io::for_each_row<io::Transit_Stops>(db, "Transit_Stops", [&](const auto& record) {
    progress.increment();
    const Table_Row row{"Transit_Stops", record.stop_id};
    Intersection* const stop = add_place(network, row, record, record.zone == 0 ? no_zone : record.zone);
    stop->transit_agency =
        &row.find(maps.transit_agency_id_to_ptr_map, "agency_id", record.agency_id, "Transit_Agencies");
    if (record.transit_zone_id != 0)
      stop->transit_zone =
          &row.find(maps.transit_zone_id_to_ptr_map, "transit_zone_id", record.transit_zone_id, "Transit_Zones");
    maps.stop_id_to_node_map.assign(record.stop_id, stop);
  });

  io::for_each_row<io::Micromobility_Docks_Row>(db, "Micromobility_Docks", [&](const auto& record) {
    progress.increment();
    const Table_Row row{"Micromobility_Docks", record.dock_id};
    Intersection* const dock = add_place(network, row, record, record.zone.null() ? no_zone : *record.zone);
    dock->micromobility_agency =
        &row.find(maps.micromobility_agency_id_to_ptr_map, "agency_id", record.agency_id, "Micromobility_Agencies");
    dock->regular_docks = record.regular_docks;
    dock->charging_docks = record.charging_docks;
    maps.dock_id_to_node_map.assign(record.dock_id, dock);
  });
}

void Network_DB_Reader::_check_zones_of_stops_and_docks() const {
  const Network& network = *_network_reference;
  for (const Intersection* place : network._intersections_container) {
    if (place->zone == no_zone || !(place->transit_agency || place->micromobility_agency)) continue;
    const Table_Row row{place->transit_agency ? "Transit_Stops" : "Micromobility_Docks", place->dbid};
    row.zone(network, place->zone);
  }
}

}  // namespace Network_Components::Implementations
