/*
 * Checks what becomes of the rows of transit services once a city is loaded: capacities, stop
 * times, the order of trips, priors and interruptions. Tests change the city by SQL, scenario
 * settings or its rows in memory, which has to happen before Loaded_Transit is built from it. Most
 * then only read the loaded objects; the last one also turns the world.
 */
#include <algorithm>
#include <random>

#include "Transit_City.h"
#include "core/Clock.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace city {
namespace {

using testing::ElementsAre;

constexpr int eastbound_bus = pattern(1, 0);
constexpr long long first_bus = trip(eastbound_bus, 0);

TEST(Services, CapacitiesAreScaledAndInherited) {
  City city = transit_city({
      "UPDATE Transit_Routes SET seated_capacity = 41, total_capacity = 80 WHERE route_id = 1",
      "UPDATE Transit_Patterns SET seated_capacity = 30, total_capacity = 30 WHERE pattern_id = 3",
      "UPDATE Transit_Trips SET total_capacity = 100 WHERE trip_id = 200001",
      "UPDATE Transit_Trips SET seated_capacity = 10 WHERE trip_id = 200002",
  });
  city.scenario["scale_traffic_flow_to_demand"] = "true";
  city.scenario["traffic_scale_factor"] = "0.5";
  const Loaded_Transit loaded(city);

  // With a factor of 0.5 the route's 41 seats become 20, and its standing room of 80 - 41 = 39
  // becomes 19, both rounded down. A trip's own total is scaled first and then loses the scaled
  // seats: 100 * 0.5 - 20 = 30.
  const struct {
    const char* why;
    long long trip;
    int seated, standing;
  } cases[] = {{"the route's", 200000, 20, 19},
               {"the pattern's, all seated", 300000, 15, 0},
               {"its own total, the route's seats", 200001, 20, 30},
               {"its own seats, the route's standing room", 200002, 5, 19}};
  for (const auto& [why, id, seated, standing] : cases) {
    EXPECT_EQ(loaded.trip(id)._seated_capacity, seated) << why;
    EXPECT_EQ(loaded.trip(id)._standing_capacity, standing) << why;
  }
}

TEST(Services, StopTimesAreWholeSecondsFromTheStartWhateverTheOrderOfTheRows) {
  City city = transit_city({"UPDATE Transit_Trips_Schedule SET arrival = arrival + 0.6, departure = departure + 0.6"});
  city.scenario["starting_time_hh_mm"] = R"("04:00")";
  std::ranges::shuffle(city.rows<io::Transit_Trips_Schedule>(), std::minstd_rand());
  std::ranges::reverse(city.rows<io::Transit_Pattern_Links>());
  const Loaded_Transit loaded(city);

  const Transit_Vehicle_Trip& second = loaded.trip(first_bus + 1);
  ASSERT_EQ(second._number_of_stops, 6);
  // Times count from 4:00, so the second bus of 5:15:00 starts at 4500. The added 0.6 s must
  // vanish: 4530.6 becomes 4530 at stop 1. The first and the last stop are left out.
  for (int stop = 1; stop < 5; ++stop) {
    EXPECT_EQ(second._scheduled_arrival_times[stop], 4500 + 30 * stop - 10);
    EXPECT_EQ(second._scheduled_departure_times[stop], 4500 + 30 * stop);
    const Link& link = loaded.link(transit_link(eastbound_bus, stop));
    EXPECT_EQ(link.index_along_pattern, stop);
    EXPECT_EQ(second._pattern->_pattern_links.at(stop), &link);
  }
}

TEST(Services, TripsAreInTheOrderOfTheirFirstDeparturesAndEqualOnesAsRead) {
  // Cut to 32 bits this id would equal that of the first bus, so the two stay apart only if ids
  // are kept in full.
  constexpr long long wide_id = (1LL << 32) + first_bus;
  City city =
      transit_city({"UPDATE Transit_Trips_Schedule SET arrival = arrival - 1800, departure = departure - 1800 "
                    "WHERE trip_id = 200002"});
  city.rows<io::Transit_Trips>().push_back({.trip_id = wide_id, .pattern_id = eastbound_bus});
  for (int stop = 0; stop < 6; ++stop)
    city.rows<io::Transit_Trips_Schedule>().push_back({wide_id, stop, 100.0 + stop, 100.0 + stop});
  const Loaded_Transit loaded(city);

  const Transit_Pattern& pattern = loaded.pattern(eastbound_bus);
  std::vector<long long> ids;
  for (const Transit_Vehicle_Trip* trip : std::span(pattern._trips).first(4)) ids.push_back(trip->_uuid);
  // The first departures are 100, 18000, 19800 - 1800 = 18000 and 18900. The two equal ones keep
  // the order in which they were read, so first_bus + 2 overtakes first_bus + 1.
  EXPECT_THAT(ids, ElementsAre(wide_id, first_bus, first_bus + 2, first_bus + 1));
  EXPECT_THAT(pattern._timetable.departures_at(1).first(4), ElementsAre(101, 18030, 18030, 18930));

  // This trip stands at index 3 of the pattern, and what is written through it must show up in the
  // timetable's own row.
  loaded.trip(first_bus + 1)._expected_loads[2] = 55;
  EXPECT_EQ(loaded.pattern(eastbound_bus)._timetable.expected_loads_of(3)[2], 55);
}

// At stop 0 the departures rise: 0, 10, 10, 30. At stop 1 they are 60, 20, 25, 80, so a bisection
// can't rely on them as they stand. For time 21 the answer there is trip 0, for 61 it is trip 3,
// and past the last departure it is 4, the number of trips.
TEST(Timetable, BisectionFindsWhatAScanFindsAlsoWhereTripsOvertake) {
  using velmora::Stop_Time;
  const std::vector<Stop_Time> local{{0, 0}, {50, 60}}, express{{10, 10}, {20, 20}}, twin{{10, 10}, {25, 25}},
      late{{30, 30}, {70, 80}};
  const velmora::Timetable timetable(std::vector<std::span<const Stop_Time>>{local, express, twin, late});
  for (const std::size_t stop : {0, 1}) {
    const std::span<const int> departures = timetable.departures_at(stop);
    for (float time = -1; time < 82; time += 0.5f) {
      const auto scanned = std::ranges::find_if(departures, [&](int departure) { return departure >= time; });
      EXPECT_EQ(timetable.first_trip_from(stop, time), scanned - departures.begin()) << stop << " at " << time;
    }
  }
  EXPECT_EQ(velmora::Timetable().first_trip_from(3, 0), 0);
}

TEST(Services, ALinkThatItsPatternDoesNotListIsNotServed) {
  const Loaded_Transit loaded(transit_city({"INSERT INTO Transit_Links VALUES (77777, 1000013, 1000018, 2, 1000, 3)"}));
  EXPECT_EQ(loaded.link(77777).pattern, nullptr);
  EXPECT_EQ(loaded.log.count("1 transit links stand in no row of Transit_Pattern_Links, link 77777"), 1);
}

TEST(Services, PriorsLandInTheCellOfTheirHourAndLink) {
  City city = transit_city({"INSERT INTO Transit_Priors VALUES (2, 23.9, 0, 4, 1, 1.5, 2.5)"});
  city.routing_model["real_time_load_estimation"] = "true";
  const Loaded_Transit loaded(city);
  EXPECT_EQ(loaded.pattern(2)._prior_alpha(23, 4), 1.5);
  EXPECT_EQ(loaded.pattern(2)._prior_beta(23, 4), 2.5);
  EXPECT_EQ(loaded.pattern(2)._prior_beta(22, 4), 0);
}

City interrupted_city() {
  // The last two interruptions overlap and are not in the order of their times. At 67 the one from
  // 50 has ended at 65, but the one from 60 still holds.
  City city = transit_city(
      {"INSERT INTO Transit_Trip_Mods VALUES (1, 200000, 20, 40), (2, 200000, 60, 70), (3, 200000, 50, 65)"});
  city.scenario["multimodal_trip_interruption_scenario"] = "true";
  return city;
}

TEST(Interruptions, ATripServesNobodyFromTheBeginUntilTheEnd) {
  const Loaded_Transit loaded(interrupted_city());
  for (const auto& [time, serves] : {std::pair{19, true}, {20, false}, {39, false}, {40, true}, {67, false}}) {
    EXPECT_EQ(loaded.trip(first_bus).serves_at(time), serves) << time;
    EXPECT_TRUE(loaded.trip(first_bus + 1).serves_at(time));
  }
}

TEST(Interruptions, TakeWholeIterations) {
  City city = interrupted_city();
  city.scenario["miliseconds_per_iteration"] = "6000";
  const Loaded_Transit loaded(city);
  // With iterations of 6 s both ends are rounded down: 20 to 40 becomes 18 to 36, and 60 to 70
  // becomes 60 to 66.
  for (const auto& [time, serves] :
       {std::pair{17, true}, {18, false}, {35, false}, {36, true}, {65, false}, {66, true}})
    EXPECT_EQ(loaded.trip(first_bus).serves_at(time), serves) << time;
  // The length of an iteration outlives the loaded city, so later tests in this process need it
  // set back to one second.
  velmora::set_miliseconds_per_iteration(1000);
}

TEST(Interruptions, ARunningWorldTakesTheTripOutOfServiceAndBack) {
  // The count includes iteration 0, so a run of 20 ends with iteration 19, just before the
  // interruption, and a run of 21 carries out the one at 20.
  for (const auto& [iterations, in_service] :
       {std::pair{20, true}, {21, false}, {40, false}, {41, true}, {67, false}, {71, true}}) {
    quendar::Start_Settings settings;
    settings.world.num_threads = 1;
    settings.world.num_iterations = iterations;
    const Loaded_Transit loaded(interrupted_city(), settings);
    velmora::World::Instance().Start_Turning(loaded.folder.path());
    EXPECT_EQ(loaded.trip(first_bus)._in_service, in_service) << "after " << iterations << " iterations";
    EXPECT_EQ(loaded.trip(first_bus).serves_at(25), in_service) << "a search knows only what is";
  }
}

}  // namespace
}  // namespace city
