/*
 * Checks how charging stations are read from the supply database: how they are sorted into
 * indexes, how their plugs are scaled, and which rows cause a warning or stop the load. Each test
 * starts from a valid city and spoils it with SQL statements, which are applied when the city is
 * loaded.
 */
#include <gmock/gmock.h>

#include "Charging_City.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/Charging_Network.h"

namespace {

using city::Station;
using testing::HasSubstr;
using velmora::Station_Index;

TEST(StationReading, FilesStationsByTypeAndScalesTheirPlugs) {
  city::City city = Charging_City::plan();
  city.scenario["traffic_scale_factor"] = "0.25";
  city::add_station(city, {.id = 7, .location = 1, .plugs = {0, 3, 5}});
  city::add_station(city, {8, 2, Station::for_fleets});
  city::add_station(city, {9, 3, Station::for_fleets, {4, 4, 0}});
  city::add_station(city, {10, 36, Station::for_freight});
  city::add_station(city, {.id = 11, .location = 4});
  city.sql.push_back("DELETE FROM Location_Links WHERE location = 4");
  city.sql.push_back("INSERT INTO EV_Charging_Station_Plugs VALUES (10, 1, 6)");
  city.sql.push_back("UPDATE EV_Charging_Station_Plug_Types SET power_level = 3.6 WHERE plug_type_id = 1");
  city.sql.push_back("INSERT INTO EV_Charging_Station_Plugs (Station_ID, plug_type, plug_count) VALUES (70, 3, 1)");
  const city::Loaded_City loaded(city);
  const Charging_Network& stations = *loaded.network()._charging;

  // Asks for five stations, more than any index holds here, so the answer is the whole index,
  // nearest first.
  const auto ids = [&](Station_Index index) {
    std::vector<int> found;
    for (const EV_Charging_Station* station : stations.nearest(index, {0, 0}, 5)) found.push_back(station->_uuid);
    return found;
  };
  EXPECT_THAT(ids(Station_Index::open_to_public), testing::ElementsAre(7));
  EXPECT_THAT(ids(Station_Index::private_fleet), testing::ElementsAre(8));
  // Station 9 has no fast plug, so it is missing from the fleet index but still listed here.
  // Freight stations are kept out, and so is station 11, whose location has lost its links.
  EXPECT_THAT(ids(Station_Index::all), testing::ElementsAre(7, 8, 9));
  EXPECT_THAT(ids(Station_Index::freight), testing::ElementsAre(10));
  EXPECT_THAT(loaded.log.text(), HasSubstr("no row in EV_Charging_Stations, station 70 for one"));
  EXPECT_THAT(loaded.log.text(), HasSubstr("Skipping 1 private EVCS due to lack of DCFC plugs."));
  EXPECT_THAT(loaded.log.text(), HasSubstr("1 rows of EV_Charging_Station_Plugs name a plug type"));
  EXPECT_THAT(loaded.log.text(), HasSubstr("has only 3.6 W"));
  // Scaled by 0.25 and rounded up: 3 plugs become 1 and 5 become 2.
  EXPECT_EQ(stations.at(0).plug_count(), 1 + 2);
  EXPECT_EQ(stations.at(3).zone, stations.at(3).location->_zone) << "it names no zone of its own";
}

TEST(StationReading, RefusesWhatCannotBeUsed) {
  // The messages name the table, the row and the column. Plug types have to be numbered from 1
  // without a gap: with type 1 deleted, two are left, and number 3 is out of range.
  for (const auto& [sql, message] : std::initializer_list<std::pair<const char*, const char*>>{
           {"UPDATE EV_Charging_Station_Plugs SET plug_type = 4", R"(EV_Charging_Station_Plugs 7, column "plug_type")"},
           {"UPDATE EV_Charging_Station_Plugs SET plug_count = -1",
            R"(EV_Charging_Station_Plugs 7, column "plug_count")"},
           {"UPDATE EV_Charging_Station_Pricing SET time_hour = 0",
            R"(EV_Charging_Station_Pricing 7, column "time_hour")"},
           {"DELETE FROM EV_Charging_Station_Plug_Types WHERE plug_type_id = 1",
            R"(Plug_Types 3, column "plug_type_id")"},
           {"UPDATE EV_Charging_Stations SET location = 99", R"(EV_Charging_Stations 7, column "location")"},
           {"DELETE FROM EV_Charging_Stations", "EVCSs is empty or unable to build RTree. Fix input."},
       }) {
    city::City city = Charging_City::plan();
    city::add_station(city, {.id = 7, .location = 1});
    city.sql.push_back(sql);
    // Has its own capture, because the constructor throws and leaves no city whose log could be
    // read.
    const support::Log_Capture log;
    EXPECT_THROW(city::Loaded_City{city}, std::runtime_error) << sql;
    EXPECT_THAT(log.text(), HasSubstr(message));
  }
}

}  // namespace
