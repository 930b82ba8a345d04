/*
 * Loads small cities whose databases are changed by SQL and looks for the matching warning in the
 * log. In the main test each row spoils a copy of one sound city, and its text must appear exactly
 * once for the copy and not at all for the sound city. The other tests check a false alarm, a
 * warning that waits for the first request it concerns, and the column named when loading fails.
 */
#include <gmock/gmock.h>

#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"

namespace city {
namespace {

TEST(Warnings, SayOnceWhyARegionCannotAnswer) {
  struct Case {
    const char* sql;
    const char* warning;
    // Serves changes that take a second statement; the default alters nothing.
    const char* more_sql = "SELECT 1";
  };
  // Four by four crossings are joined by 24 streets, thus 48 directed links, on which many counts
  // below rest.
  City sound({.size = 4});
  add_transit(sound, {.rail = {}});
  sound.scenario["node_control_flag"] = "0";
  sound.scenario["simulate_parking"] = "true";
  sound.sql.push_back("UPDATE Parking SET type = 'lot'");
  // A street has two directed links, hence the 2 for link 3. With both bearings at 0, just the 12
  // links of one of the four directions are right and 36 are wrong; with bearing_a set to
  // bearing_b, one direction of each street stays right, hence 24. Dividing coordinates and
  // lengths both by 1e5 keeps them in proportion, so comparing them shows nothing and the warning
  // has to come from the lengths themselves.
  for (const auto& [sql, warning, more_sql] : std::initializer_list<Case>{
           {"DELETE FROM Connection", "48 road links have no turn in the Connection table"},
           {"DELETE FROM Connection WHERE 3 IN (link, to_link)", "2 road links have no turn in the Connection table"},
           {"INSERT INTO Connection (link, dir, to_link, to_dir, type) SELECT link, dir, to_link, to_dir, type"
            " FROM Connection WHERE conn = 2",
            "1 rows of the Connection table name the same two links as an earlier one"},
           {"DELETE FROM Connection WHERE link < 3 AND to_link > 2 OR link > 2 AND to_link < 3",
            "1 of 16 locations lie on roads to which no car gets from the others, or from which none comes back, "
            "location 1 for one"},
           {"DELETE FROM Location_Links WHERE location = 7", "locations have no road in Location_Links"},
           {"UPDATE Transit_Routes SET seated_capacity = 0", "trips have no seats"},
           {"UPDATE Transit_Routes SET total_capacity = 0", "trips have no seats, or no places at all"},
           {"DELETE FROM Transit_Trips", "The Transit_Trips table is empty", "DELETE FROM Transit_Trips_Schedule"},
           {"UPDATE Transit_Trips_Schedule SET arrival = 36000 + 60 * \"index\", departure = 36000 + 60 * \"index\"",
            "transit trips leave at the same time as another of their pattern"},
           {"UPDATE Transit_Trips_Schedule SET arrival = 60 * \"index\", departure = 60 * \"index\"",
            "No transit trip runs later than an hour after midnight"},
           {"UPDATE Transit_Trips_Schedule SET departure = arrival + 60",
            "reach a stop before they leave the last one"},
           {"UPDATE Transit_Stops SET transit_zone_id = 9 WHERE stop_id = (SELECT MIN(stop_id) FROM Transit_Stops)",
            "1 transit stops have a \"transit_zone_id\" that Transit_Zones doesn't have"},
           {"DELETE FROM Transit_Walk WHERE walk_link IN (3000009, 3000010)",
            "2 transit stops are reached by no walkway"},
           {"UPDATE Node SET x = x * 3.28, y = y * 3.28", "48 of 48 links of the Link table are far shorter"},
           {"UPDATE Link SET length = 0 WHERE link = 3", "2 of 48 links of the Link table are far shorter"},
           {"UPDATE Node SET x = x / 1e5 - 87, y = y / 1e5 + 41", "48 of 48 links of the Link table are far longer"},
           {"UPDATE Node SET x = x / 1e5 - 87, y = y / 1e5 + 41", "are less than a metre long on average",
            "UPDATE Link SET length = length / 1e5"},
           {"UPDATE Transit_Walk SET length = length / 1000", "links of the Transit_Walk table are far shorter"},
           {"UPDATE Transit_Bike SET length = length * 3.28", "links of the Transit_Bike table are far longer"},
           {"UPDATE Transit_Pattern_Links SET \"index\" = 1 - \"index\" WHERE \"index\" < 2",
            "transit links don't begin at the stop where the one before them ends"},
           {"UPDATE Transit_Links SET type = 0", "transit links are trams, but their routes aren't"},
           {"UPDATE Location SET walk_link = 0 WHERE location = 7", "1 of 16 locations have no walkway"},
           {"UPDATE Location SET walk_link = link WHERE location = 7", "1 of 16 locations have no walkway"},
           {"UPDATE Location SET bike_link = walk_link WHERE location = 7", "1 of 16 locations have no bikeway"},
           {"DELETE FROM Transit_Walk WHERE walk_link NOT IN (SELECT walk_link FROM Location)",
            "Transit_Walk falls into"},
           {"UPDATE Location SET x = x + 5e5", "16 of 16 locations lie far from their roads"},
           {"UPDATE Zone SET area = area / 1e6", "trips within a zone are far too short"},
           {"UPDATE Zone SET area = area * 10.76", "trips within a zone are far too long"},
           {"DELETE FROM Location_Parking WHERE parking = 1", "1 parking lots stand in no row of Location_Parking"},
           {"UPDATE Link SET fspd_ab = 50 WHERE link = 3", "1 road links are faster than 45 m/s"},
           {"INSERT INTO Toll_Pricing (link, dir, start_time, end_time, price) VALUES (3, 0, 7, 9, 2)",
            "1 tolls hold only in the first seconds of the day, that of link 3"},
           {"UPDATE Link SET bearing_a = bearing_b",
            "24 of 48 road links have a bearing that doesn't lead to their end"},
           {"UPDATE Link SET bearing_a = 0, bearing_b = 0", "36 of 48 road links have a bearing"},
       }) {
    // A warning that the sound city gave as well would prove nothing about the change.
    EXPECT_FALSE(Loaded_City(sound).log.contains(warning)) << warning;
    City city = sound;
    // Appended to the copy's list, so that the sound city's own statements stay in front and no
    // row sees another's change.
    city.sql.insert(city.sql.end(), {sql, more_sql});
    // Once in the log, however many links or rows the change has touched.
    EXPECT_EQ(Loaded_City(city).log.count(warning), 1u) << warning;
  }
}

TEST(Warnings, DoNotTakeStretchedRoadsForFeet) {
  // Stretched roads no longer match their coordinates, much as with a wrong unit, so the log must
  // tell of the stretching and not of a mismatch.
  City city({.size = 4});
  city.scenario["traffic_scale_factor"] = "0.05";
  const Loaded_City loaded(city);
  EXPECT_TRUE(loaded.log.contains("are stretched to"));
  EXPECT_FALSE(loaded.log.contains("coordinates and lengths"));
}

TEST(Warnings, TellTheFirstWalkerThatMultimodalRoutingIsOff) {
  const Loaded_City loaded(City{});
  // The count adds up over one log, so the order matters: the car brings no warning, the first
  // walker one, and the bus after it no second one. Each of them still gets a route.
  for (const auto& [mode, warnings] : {std::pair{QUENDAR_SOV, 0u}, {QUENDAR_WALK, 1u}, {QUENDAR_BUS, 1u}}) {
    EXPECT_FALSE(ask(compute_multimodal_route, 1, 36, 0, mode).links.empty());
    EXPECT_EQ(loaded.log.count("\"multimodal_routing\" is off"), warnings);
  }
}

TEST(Warnings, NameTheColumnThatLeavesNoBackwardWave) {
  for (const std::string column : {"fspd_ba", "cap_ba"}) {
    City city;
    // Either a speed of 2 or a capacity of 99999 makes loading fail, and the message has to name
    // the column that was changed.
    city.sql.push_back("UPDATE Link SET " + column + (column == "cap_ba" ? " = 99999" : " = 2") + " WHERE link = 3");
    // Locals are destroyed in reverse order, so the log capture and the working directory end
    // before the folder does.
    const support::Temporary_Folder folder;
    const support::Working_Directory inside(folder.path());
    const support::Log_Capture log;
    EXPECT_ANY_THROW(quendar::Region(city.write(folder.path())));
    EXPECT_TRUE(log.contains("Link 3, column \"" + column)) << log.text();
  }
}

}  // namespace
}  // namespace city
