/*
 * Makes an Intersection from each row of the table Node and adds it to the network, which has to
 * happen before links are read, as these look up their end nodes.
 */
#include "core/Progress_Counter.h"
#include "database_schema/supply/Roads.h"
#include "io/Inspection.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Network.h"

namespace Network_Components::Implementations {

void Network_DB_Reader::_read_intersection_data(Database& db) {
  _network_reference->reserve_intersections(io::count_table(db, "Node"));
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Node>(db, "Node", [&](const io::Node& record) {
    progress.increment();
    const Table_Row row{"Node", record.node};
    Intersection* const node = _network_reference->make<Intersection>();
    node->dbid = node->uuid = record.node;
    node->x = row.number("x", record.x);
    node->y = row.number("y", record.y);
    // Stays the table's id. A link takes it over from its upstream node, and _read_zone_data
    // matches it to a zone.
    node->zone = record.zone;
    node->traffic_flow_model = the_scenario().traffic_model;
    _network_reference->add_intersection(node);
  });
}

}  // namespace Network_Components::Implementations
