/*
 * Gives a test city its charging stations by queueing SQL statements in city.sql, which have to
 * run in the order they were added. The plug types come first: two tables are dropped there and
 * made anew without keys, and station rows queued earlier would be lost with them. Stations then
 * refer to the plug types by number.
 */
#include "city/Charging.h"

#include <sstream>
#include <string>
#include <vector>

namespace city {
namespace {

// Rows are written as statements: the records of these tables have keys that real files repeat.
template <class First, class... Rest>
void insert(City& city, const char* table_and_columns, First first, Rest... rest) {
  std::ostringstream statement;
  // Values are streamed as they are, so a text must bring its own SQL quotes, as 'grid' does.
  statement << "INSERT INTO " << table_and_columns << " VALUES (" << first;
  ((statement << ", " << rest), ...);
  city.sql.push_back(statement.str() + ')');
}

}  // namespace

void add_plug_types(City& city) {
  city.scenario["EV_charging"] = "true";
  city.sql.insert(city.sql.end(), {"DROP TABLE EV_Charging_Station_Plugs", "DROP TABLE EV_Charging_Station_Pricing",
                                   "CREATE TABLE EV_Charging_Station_Plugs (Station_ID INTEGER, plug_type INTEGER, "
                                   "plug_count INTEGER)",
                                   "CREATE TABLE EV_Charging_Station_Pricing (Station_ID INTEGER, time_hour INTEGER, "
                                   "unit_price REAL)"});
  int type = 0;
  for (const int power : plug_powers)
    insert(city, "EV_Charging_Station_Plug_Types (plug_type_id, power_level, power_source)", ++type, power, "'grid'");
}

void add_station(City& city, const Station& station) {
  constexpr int zone_of_location = -1;
  insert(city, "EV_Charging_Stations (ID, Station_Type, location, zone)", station.id, station.type, station.location,
         zone_of_location);
  insert(city, "EV_Charging_Station_Service_Bays (Station_ID, service_bay_count)", station.id, station.service_bays);
  // The tables count plug types from 1, so plugs[0] belongs to type 1 with its 3,600 watts. A
  // count of 0 gets a row too.
  for (std::size_t type = 0; type < station.plugs.size(); ++type)
    insert(city, "EV_Charging_Station_Plugs", station.id, type + 1, station.plugs[type]);
  for (int hour = 1; hour <= 24; ++hour) insert(city, "EV_Charging_Station_Pricing", station.id, hour, station.price);
}

void add_charging(City& city) {
  add_plug_types(city);
  const Grid& grid = city.grid;
  const int zones = static_cast<int>(city.rows<io::Zone>().size());
  for (int y = 0; y < grid.size; y += grid.zone_size) {
    for (int x = 0; x < grid.size; x += grid.zone_size) {
      const int zone = grid.zone(x, y);
      add_station(city, {.id = zone, .location = grid.location(x, y), .plugs = {0, 4, 2}});
      // Adding the number of zones keeps a depot's id clear of the public ones: with zones 1 to
      // 16, the depot of zone 5 is station 21.
      if (zone % 4 == 1)
        add_station(city, {zones + zone, grid.location(x, y), Station::for_fleets, {0, 0, 8}, 2, 0.15});
    }
  }
}

}  // namespace city
