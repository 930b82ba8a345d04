/*
 * Runs small cities with a few cars and checks what is left at the end: the text files, the result
 * file, the log, the state of the cars and the average speed of a zone. Each test builds its
 * settings with `city_with`, adds cars before `run`, and reads the outputs afterwards. Most
 * expected values follow from a street whose links are 200 m long and take 20 s, in a run that
 * starts at 06:00.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <string>
#include <vector>

#include "city/Transit.h"
#include "core/World.h"
#include "measures/Measured_City.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/places/Zone.h"

namespace {

using namespace measures_test;
using namespace testing;
using velmora::Artificial_Trip;

// A line has one field more than it has commas; a comma inside quotes would count as well.
std::ptrdiff_t fields_of(const std::string& line) { return std::ranges::count(line, ',') + 1; }

TEST(Text_Outputs, HaveTheirRowsForEachInterval) {
  const support::Temporary_Folder inputs;
  // Two groups, with times separated once by a comma and once by a space. The second has no links,
  // so its output is expected to have a heading and no rows.
  const auto groups = inputs.write("groups", "Groups\n2\ntimes\n0, 60\nlinks\n3 9999\ntimes\n0 60\nlinks\n\n");
  Keys keys = {{"analyze_link_groups_file_path_name", quoted(groups.string())}};
  for (const char* key :
       {"write_node_control_state", "write_network_link_flow", "write_network_link_turn_time",
        "output_network_moe_for_assignment_interval", "load_analyze_link_groups_from_file",
        "output_analzye_link_group_moe_for_assignment_interval", "output_network_moe_for_simulation_interval",
        "output_link_moe_for_simulation_interval", "output_turn_movement_moe_for_simulation_interval"})
    keys[key] = "true";
  Measured_City city(city_with(keys));
  city.cars.add(street, 0);
  city.run();

  struct Case {
    const char* file;
    std::size_t rows;
    const char* line;  // or its beginning
  };
  // Ten minutes give 100 rows at steps of 6 s and 10 rows at steps of a minute. Files about links
  // or turns have that many for each of them, as in 100 * 120 for the 120 road links. Clock and
  // seconds agree: 06:00:24 is 6 * 3600 + 24 = 21624.
  for (const Case& row : std::initializer_list<Case>{
           {"summary.csv", 101, "06:09:54,1,1,1,0,0,0.248548,0.0133333,0,0,0,0,0,0,53,"},
           {"moe_network.csv", 10, "06:00:00,21600 s,1,1,1,"},
           {"network_link_flow.csv", 100 * 120, "06:00:24,6,4,9,0,0,0,1,1,0,0,0"},
           {"network_link_turn_time.csv", 100 * city.network()._turn_movements_container.size(), "06:00:24,21624,2,"},
           {"moe_analyze_link_group_0.csv", 20, "06:00:00,21600,6,3,0,2,3,5,20 s,0 s,0 s,0 s,0,10 mps,"},
           {"moe_analyze_link_group_1.csv", 0, "clock,time,link"},
           {"realtime_moe_network.csv", 100, "06:00:06,21606 s,0,0,0,18.3333 s,11.6667 mps,"},
           {"realtime_moe_link.csv", 100 * 120, "06:00:24,21624,6,3,0,2,3,5,20 s,0 s,0,10 mps,8.04672,1,0,1,1,"},
           {"realtime_moe_movement.csv", 100 * city.network()._turn_movements_container.size(),
            "06:00:24,21624,3,2,6,2,0 s,0 s,20 s,20 s,600"},
       }) {
    const std::vector<std::string> lines = city.lines(row.file);
    // The extra line is the heading. This has to be an ASSERT, because `front` and `back` below
    // need a line to look at.
    ASSERT_THAT(lines, SizeIs(1 + row.rows)) << row.file;
    EXPECT_THAT(city.lines(row.file, row.line), Not(IsEmpty())) << row.file;
    // Comparing the last row with the heading shows a column that has a name but no value, or the
    // reverse.
    EXPECT_EQ(fields_of(lines.back()), fields_of(lines.front())) << row.file;
  }
  // At 06:01:06 the run is 66 s old, which is the third field. The cycle from 06:01:00 to 06:02:00
  // has two phases of 30 s, with changes 25 and 28 s into each.
  EXPECT_THAT(city.lines("node_control_state.csv", "06:01:06,11,66,15,"),
              ElementsAre("06:01:06,11,66,15,1,4,00:00:00,24:00:00,4,361,60,06:01:00,06:02:00,2,"
                          "0,06:01:00,06:01:25,06:01:28,06:01:30,1,06:01:30,06:01:55,06:01:58,06:02:00,"));
  EXPECT_THAT(city.lines("network_link_turn_time.csv", "06:00:24,21624,2,4,"),
              ElementsAre(HasSubstr(",0,13.6702,0,0,")))
      << "half of the room on the next link for a turn that nobody takes";
  EXPECT_THAT(city.lines("network_link_turn_time.csv", "06:00:24,21624,2,3,2,6,"),
              ElementsAre(HasSubstr(",26.3403,27.3403,")))
      << "the room on the next link before the car took some of it";
  EXPECT_TRUE(city.log.contains("NOTICE 06:09:54, departed=      1, arrived=      1, in_network=      0, VMT=   0.25"));
}

// At a scale of 0.05 one car stands for 1 / 0.05 = 20, so the single car is counted as 20 in the
// summary.
TEST(Text_Outputs, CountEachCarForAsManyAsItStandsFor) {
  Measured_City city(city_with({{"traffic_scale_factor", "0.05"}}));
  city.cars.add(street, 0);
  city.run();
  EXPECT_THAT(city.lines("summary.csv", "06:09:54,20,20,20,0,"), Not(IsEmpty()));
}

TEST(Text_Outputs, HaveNoTripThatTakesLessThanNoTime) {
  Measured_City city(city_with({{"miliseconds_per_iteration", "6000"},
                                {"traffic_midblock_start_end", "true"},
                                {"traffic_model", quoted("LAGRANGIAN")}}));
  // The car is still added for second 6, but its plan now says 6.6. With iterations of 6 s, that
  // puts the recorded departure between two of them.
  city.cars.add({street[0]}, 6).plan.departed_time += 0.6f;
  city.run();
  EXPECT_THAT(city.lines("summary.csv", "06:09:54,1,1,1,"), Not(IsEmpty()));
  // A comma followed by a minus sign is a field with a negative number.
  EXPECT_THAT(city.lines("summary.csv"), Each(Not(HasSubstr(",-"))));
}

TEST(Text_Outputs, AreAboutRoadsAndNotAboutWalkways) {
  City plan = city_with({{"output_network_moe_for_assignment_interval", "true"},
                         {"write_network_link_flow", "true"},
                         {"ending_time_hh_mm", quoted("06:01")}});
  // Captures the plan by reference, so the second call runs the city with transit added. The
  // prefix "06:" leaves out the headings.
  const auto rows = [&plan] {
    Measured_City city(plan);
    city.run();
    return std::pair(city.lines("moe_network.csv", "06:"), city.lines("network_link_flow.csv", "06:"));
  };
  const auto of_roads = rows();
  add_transit(plan);
  // One minute has one assignment interval and 10 simulation intervals for 120 roads. Equality
  // with the first run shows that transit added no rows and changed none.
  EXPECT_THAT(rows(), AllOf(Pair(SizeIs(1), SizeIs(10 * 120)), of_roads));
}

TEST(Link_Groups, ThatEndEarlyAreRefused) {
  const support::Temporary_Folder inputs;
  // Announces two groups but holds one. The message counts from 0, so its "group 1 of 2" is the
  // second.
  const auto groups = inputs.write("groups", "Groups\n2\ntimes\n0 60\nlinks\n3\n");
  const Keys keys = {{"load_analyze_link_groups_from_file", "true"},
                     {"analyze_link_groups_file_path_name", quoted(groups.string())}};
  EXPECT_FATAL(Measured_City{city_with(keys)}, "groups\": group 1 of 2 has no line with a start and an end time.");
}

TEST(End_Of_The_Run, ComesOnceAndUnloadsEveryVehicleOnce) {
  struct Case {
    const char* why;
    Keys keys;
    int stop;  // the second at which the host stops the world
  };
  for (const Case& row : std::initializer_list<Case>{
           {"mesoscopic", {}, 0},
           {"Lagrangian", {{"traffic_model", quoted("LAGRANGIAN")}}, 0},
           {"with short iterations", {{"miliseconds_per_iteration", "500"}}, 0},
           {"no whole number of intervals", {{"simulation_interval_length_in_second", "7"}}, 0},
           {"stopped by the host", {}, 599},
           {"stopped early", {}, 590},
       }) {
    Measured_City city(city_with(row.keys));
    // A trip along the street takes at least two links of 20 s, so a car from second 560 can't
    // arrive before 600. With 60 cars at once on a single lane, some are under way at the end and
    // others still wait.
    for (int i = 0; i < 60; ++i) city.cars.add(street, 560);
    // In a run to its full length, this car is the one expected to be stuck at its origin. The
    // stopped runs don't have it; there the last of the 60 has to be.
    if (row.stop == 0) city.cars.add(street, 599);
    if (row.stop > 0) city.cars.at(row.stop, [] { velmora::World::Instance().Stop_Mid_Simulation(); });
    city.run();

    // `ends` goes up with every call of `unloaded`, so 1 excludes both a car that was forgotten
    // and one that was unloaded twice.
    EXPECT_THAT(city.cars.all, Each(Field(&Car::ends, 1))) << row.why;
    EXPECT_THAT(city.cars.all, Contains(Field(&Car::artificial_trip, Artificial_Trip::stuck_on_link))) << row.why;
    EXPECT_EQ(city.cars.all.back().artificial_trip, Artificial_Trip::stuck_at_origin) << row.why;
    EXPECT_EQ(city.log.count("cars are printed!"), 1u) << row.why;
    EXPECT_THAT(city.log.text(), Not(HasSubstr("WARN"))) << row.why;
    // The result file has to hold turn measures even when the host stopped the run before its
    // time.
    EXPECT_THAT(city.column("turn_moe", "turn_penalty_by_entry", 0), Not(IsEmpty())) << row.why;
  }
}

TEST(Zones, AverageTheSpeedsOfTheirLinksEveryHour) {
  // The run goes a minute past 07:00, so that a full hour is completed within it.
  Measured_City city(city_with({{"ending_time_hh_mm", quoted("07:01")}}));
  Zone& zone = *city.network()._zones_by_index.front();
  // Replaces the zone's own links by one that the car uses and one that stays empty.
  zone._links = {city.link(street[0]), city.link(grid.eastward(1, 2))};
  city.cars.add(street, 170);
  city.run();
  // 200 m in 20 s is 10 m/s, or 22.37 miles per hour. Had the empty link counted, the average
  // would differ unless its speed were the same.
  EXPECT_NEAR(zone._avg_speed, 22.37, 0.01) << "10 m/s: only the link that had a vehicle counts";
}

}  // namespace
