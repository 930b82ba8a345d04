// Routes, patterns and trips with their capacities, the trips' interruptions and the patterns' priors.
#include <cmath>
#include <cstddef>

#include "core/Fatal_Error.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Transit_Fares.h"
#include "database_schema/supply/Transit_Service.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace Network_Components::Implementations {

namespace {

// The factor for all capacities of routes, patterns and trips. It is 1, which leaves them as they
// are, unless the scenario scales traffic flow to demand.
double capacity_scale(const Scenario& scenario) {
  return scenario.scale_traffic_flow_to_demand ? scenario.traffic_scale_factor : 1;
}

// Whole places, cut towards zero, and few enough that seats and standing places still add up within an int.
int whole_places(const Table_Row& row, const char* column, double places) {
  constexpr double most = 1e9;
  // Checked before the cast, because converting a double that is out of an int's range is
  // undefined. Two values of at most 1e9 add up to 2e9, which is still below the int limit of
  // 2147483647. The cast then makes 37.5 into 37.
  row.number(column, places, -most, most);
  return static_cast<int>(places);
}

// Gives a pattern or trip the capacities of its record and, where that has none, those of its parent.
// False if there are more seats than places.
template <class Service, class Record, class Parent>
bool set_capacities(Service& service, const Table_Row& row, const Record& record, const Parent& parent, double scale) {
  // Only the record's own numbers are scaled. Those of the parent were scaled when it was read,
  // and scaling them again would apply the factor twice.
  const auto scaled = [scale](int places) { return static_cast<float>(places) * static_cast<float>(scale); };
  const float own_seats = scaled(record.seated_capacity);
  // Seats of 0 or less count as not given. With a scale of 0.25, a record of 40 seats and 100
  // places gives 10 seats and 25 - 10 = 15 standing places. Without seats of its own, under a
  // parent with 12, it gives 12 and 13.
  const float seats = own_seats > 0 ? own_seats : static_cast<float>(parent._seated_capacity);
  const float total = scaled(record.total_capacity);
  // Seats and standing places are cut separately, which can lose a place: 10.5 seats of 25 places
  // become 10 and 14.
  service._seated_capacity = whole_places(row, "seated_capacity", seats);
  service._standing_capacity =
      total > 0 ? whole_places(row, "total_capacity", total - seats) : parent._standing_capacity;
  // Compares the values before they are cut. Without a total there is nothing to compare, so the
  // result is true. The capacities are already stored when this returns false, so the caller has
  // to stop.
  return total <= 0 || seats <= total;
}

}  // namespace

// Routes are the top of the chain of capacities: patterns fall back on them, and trips on
// patterns. They need the agencies, and must themselves be read before the patterns.
void Network_DB_Reader::_read_transit_route_data(Database& db) {
  Network& network = *_network_reference;
  Types::Network_IO_Maps& maps = network._network_io_maps;
  const double scale = capacity_scale(the_scenario());
  LogarithmicCountingLogger progress(10, -1);
  io::for_each_row<io::Transit_Routes>(db, "Transit_Routes", [&](const auto& record) {
    const Table_Row row{"Transit_Routes", record.route_id};
    Transit_Route* const route = network.make<Transit_Route>();
    route->_uuid = record.route_id;
    route->_internal_id = progress.increment();
    route->_agency = &row.find(maps.transit_agency_id_to_ptr_map, "agency_id", record.agency_id, "Transit_Agencies");
    route->_type = record.type;
    const double seats = record.seated_capacity;
    route->_seated_capacity = whole_places(row, "seated_capacity", seats * scale);
    // The table gives the total, while the route keeps only the standing part. With 60 places, 20
    // of them seats, and a scale of 0.5, the route gets 10 seats and 20 standing places.
    // Subtracting as doubles can't overflow.
    route->_standing_capacity = whole_places(row, "total_capacity", (record.total_capacity - seats) * scale);
    maps.transit_route_id_to_ptr_map.assign(record.route_id, route);
    network._transit_routes_container.push_back(route);
  });
}

// Reads after the routes, whose capacities fill the gaps, and before the trips and transit links,
// which look patterns up.
void Network_DB_Reader::_read_transit_pattern_data(Database& db) {
  Network& network = *_network_reference;
  Types::Network_IO_Maps& maps = network._network_io_maps;
  const double scale = capacity_scale(the_scenario());
  LogarithmicCountingLogger progress(100, -1);
  io::for_each_row<io::Transit_Patterns>(db, "Transit_Patterns", [&](const auto& record) {
    const Table_Row row{"Transit_Patterns", record.pattern_id};
    Transit_Pattern* const pattern = network.make<Transit_Pattern>();
    pattern->_uuid = record.pattern_id;
    // Internal ids have to match positions in the container filled below, because the timetable
    // code uses them as indexes into it. So each row that takes a number must also be appended.
    pattern->_internal_id = progress.increment();
    pattern->_route = &row.find(maps.transit_route_id_to_ptr_map, "route_id", record.route_id, "Transit_Routes");
    if (!set_capacities(*pattern, row, record, *pattern->_route, scale))
      THROW_FATAL_ERROR(row.at("total_capacity") << "total_capacity < seated_capacity for pattern " << row.id);
    maps.transit_pattern_id_to_ptr_map.assign(record.pattern_id, pattern);
    network._transit_patterns_container.push_back(pattern);
  });
}

// A trip without capacities takes those of its pattern, which may in turn have come from the
// route. If only the route has seats, say 30 after scaling, the trip ends up with 30.
void Network_DB_Reader::_read_transit_vehicle_trip_data(Database& db) {
  Network& network = *_network_reference;
  Types::Network_IO_Maps& maps = network._network_io_maps;
  const double scale = capacity_scale(the_scenario());
  LogarithmicCountingLogger progress(10000, -1);
  io::for_each_row<io::Transit_Trips>(db, "Transit_Trips", [&](const auto& record) {
    const Table_Row row{"Transit_Trips", record.trip_id};
    Transit_Vehicle_Trip* const trip = network.make<Transit_Vehicle_Trip>();
    trip->_uuid = record.trip_id;
    // The position in the container of trips as well. The stop times of a trip are later found by
    // this number.
    trip->_internal_id = progress.increment();
    trip->_direction = record.dir;
    trip->_pattern = &row.find(maps.transit_pattern_id_to_ptr_map, "pattern_id", record.pattern_id, "Transit_Patterns");
    if (!set_capacities(*trip, row, record, *trip->_pattern, scale))
      THROW_FATAL_ERROR(row.at("total_capacity") << "Total capacity must be greater than seated capacity!");
    maps.transit_trip_id_to_ptr_map.assign(record.trip_id, trip);
    network._transit_vehicle_trips_container.push_back(trip);
  });
}

// Appends each row to its trip, so a trip may have several interruptions, in the order in which
// the rows come. The trips must have been read.
void Network_DB_Reader::_read_transit_vehicle_trip_interruption_data(Database& db) {
  Network& network = *_network_reference;
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Transit_Trip_Mods_Row>(db, "Transit_Trip_Mods", [&](const auto& record) {
    progress.increment();
    const Table_Row row{"Transit_Trip_Mods", record.id};
    Transit_Vehicle_Trip& trip =
        row.find(network._network_io_maps.transit_trip_id_to_ptr_map, "trip_id", record.trip_id, "Transit_Trips");
    trip._interruptions.push_back({record.begin, record.end});
  });
}

// Runs after _add_transit_links_based_on_patterns, which gives each pattern its links and sizes
// the two tables written here. Before that, there would be no cells to write to.
void Network_DB_Reader::_read_transit_prior_data(Database& db) {
  const Types::Network_IO_Maps& maps = _network_reference->_network_io_maps;
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Transit_Priors_Row>(db, "Transit_Priors", [&](const auto& record) {
    progress.increment();
    const Table_Row row{"Transit_Priors of pattern", record.pattern_id};
    Transit_Pattern& pattern =
        row.find(maps.transit_pattern_id_to_ptr_map, "pattern_id", record.pattern_id, "Transit_Patterns");
    // The fraction is dropped before the range is checked, so 7.9 falls in hour 7. The value is
    // within the table's rows by the time it becomes an unsigned index.
    const auto hour = static_cast<std::size_t>(
        row.number("arrival_hour", std::trunc(record.arrival_hour), 0, Transit_Pattern::prior_hours - 1));
    // Priors belong to links, not to stops. A pattern of 5 links has 6 stops but takes only the
    // numbers 0 to 4.
    row.number("seq_num", record.seq_num, 0, pattern._number_of_links() - 1);
    // Cells that no row names keep the value the table was made with, and a repeated row replaces
    // the earlier one.
    pattern._prior_alpha(hour, record.seq_num) = row.number("alpha", record.alpha);
    pattern._prior_beta(hour, record.seq_num) = row.number("beta", record.beta);
  });
}

}  // namespace Network_Components::Implementations
