// The tables Traffic_Incident and RoadSideUnit.

#include "database_schema/supply/Roadside.h"

#include <limits>

#include "core/Progress_Counter.h"
#include "database_schema/supply/Link_Attributes.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Road_Side_Unit.h"

namespace Network_Components::Implementations {

// Hangs each incident on the link that its row names, so links have to be read first.
void Network_DB_Reader::_read_traffic_incidents_data(Database& db) {
  Network& network = *_network_reference;
  LogarithmicCountingLogger progress(100000);
  io::for_each_row<io::Traffic_Incident>(db, "Traffic_Incident", [&](const io::Traffic_Incident& record) {
    progress.increment();
    const Table_Row row{"Traffic_Incident", record.link};
    Link& link = row.link(network, "link", record.link, record.dir);
    // Zero is the lower bound, so no scale is negative. Above, the only bound is what a float can
    // hold.
    const float scale = row.number("capacity_scale", record.capacity_scale, 0, std::numeric_limits<float>::max());
    // The incident holds the link's id and direction, not a pointer to it. A link may collect
    // several, in the order of the table.
    network.extras_of(link).traffic_incidents.push_back(
        {record.start_time, record.end_time, link.dbid, link.direction, scale});
  });
}

// Makes a unit for each row and ties it to its link both ways: the unit points to the link, and
// the link's extras list the unit.
void Network_DB_Reader::_read_rsu_data(Database& db) {
  Network& network = *_network_reference;
  io::for_each_row<io::RoadSideUnit>(db, "RoadSideUnit", [&](const io::RoadSideUnit& record) {
    Link& link = Table_Row{"RoadSideUnit", record.unit_id}.link(network, "link", record.link, record.dir);
    Road_Side_Unit* const unit = network.make<Road_Side_Unit>();
    unit->link = &link;
    unit->unit_id = record.unit_id;
    unit->position = record.position;
    unit->power = record.power;
    unit->logging_interval_seconds = record.logging_interval_seconds;
    // The flag and the list in the extras belong together; set one without the other and they
    // contradict each other.
    link.has_road_side_unit = true;
    network.extras_of(link).roadside_units.push_back(unit);
  });
}

}  // namespace Network_Components::Implementations
