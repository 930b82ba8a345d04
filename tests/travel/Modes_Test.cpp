// Out and home again, by each mode.
#include <algorithm>

#include "Morning.h"
#include "activity_simulator/persons/Person.h"
#include "city/Population.h"
#include "io/Tables.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Network.h"

namespace city {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;
using velmora::Own_Car;

// One traveller and the expected trips. The trips are compared as a beginning, so a blank at the
// end, as in "HOV*1 ", demands that another trip follows without saying which.
struct Mode_Case {
  const char* why;
  Point home;
  Outing outing;
  int cars;
  const char* trips;
};

TEST(Modes, EachTakesThePersonOutAndHomeAgain) {
  const Mode_Case cases[] = {
      {"a driver comes back in the car", {0, 0}, {"SOV", {9, 9}}, 1, "SOV SOV"},
      {"without a car one is a passenger", {0, 0}, {"SOV", {9, 9}}, 0, "HOV*1 "},
      {"cycling isn't simulated", {0, 0}, {"BIKE", {9, 9}}, 0, "BIKE*1 BIKE*1"},
      {"the bus runs along row 2", {1, 2}, {"BUS", {22, 2}}, 0, "BUS BUS"},
      {"a trip is named after what it uses", {4, 4}, {"BUS", {20, 4}}, 0, "RAIL RAIL"},
      {"the car waits at the station", {0, 0}, {"PARK_AND_RIDE", {22, 20}}, 1, "PARK_AND_RAIL RAIL_AND_UNPARK"},
      {"there is no e-scooter", {0, 0}, {"MICROM_NODOCK", {9, 9}}, 0, "MICROM_NODOCK*1 "},
      {"no trip leads to where one is", {3, 3}, {"SOV", {3, 3}}, 1, "NO_MOVE*1"},
  };
  Morning morning;
  std::vector<Household*> households;
  // All cases share one city and one run. A household gets as many cars as its case says; its
  // address is kept to look at the person after the run.
  for (const Mode_Case& c : cases)
    households.push_back(&morning.add_household(c.home, {{c.outing}}, std::vector<unsigned>(c.cars, petrol_car)));
  morning.run();

  for (int i = 0; const Mode_Case& c : cases) {
    const Person& person = *households[i]->_persons.front();
    // Each household has one person and they are numbered from 1, so the household at index i
    // belongs to person i + 1. The increment here comes after the index has been used above.
    EXPECT_THAT(morning.trips_of(++i), StartsWith(c.trips)) << c.why;
    EXPECT_EQ(person._current_location, person.home()) << c.why;
    // The car must be back and free where there was one, and no car may turn up where there was
    // none.
    EXPECT_EQ(Own_Car::is_one_free(person._household), c.cars > 0) << c.why;
  }
  expect_books_to_balance();
}

// Nobody waits for the bus there, and all but a few metres of the way lie on the last link.
TEST(Modes, AWalkToTheNextCornerGoesAllTheWayToTheDoor) {
  Morning morning;
  morning.add_household({6, 6}, {{{"BUS", {5, 6}}}});
  morning.run();
  EXPECT_THAT(morning.trips_of(1), StartsWith("WALK*1 "));
  // One block is 200 m, so more than 140 s means slower than about 1.4 m/s. A walk that left out
  // the last link would be over almost at once.
  EXPECT_GT(morning.number(R"(SELECT "end" - start FROM Trip ORDER BY start)"), 140) << "for 200 m";
  EXPECT_LT(morning.number("SELECT experienced_gap FROM Trip ORDER BY start"), 0.01);
}

// Nor does it matter whether there is time to go home before them.
TEST(Modes, AFewStepsOnFootFarFromHomeDoNotMakeAWalkOfTheWayThere) {
  // At 7:40 the person goes on directly; by 9:00 there is time to go home first. From there the
  // second shop is 43 blocks away, far too long for the walk that was planned as one block.
  for (const int start : {at(7, 40), at(9, 0)}) {
    Morning morning;
    for (int i = 0; i < 20; ++i)
      morning.add_household({0, 0}, {{{"HOV", {22, 22}, at(7, 0), 20}, {"WALK", {22, 21}, start, 10}}});
    morning.run();
    // Both outings are shopping, so 20 persons make 40 activities, and nobody has given up on the
    // second.
    EXPECT_EQ(morning.ask("SELECT count(*) FROM Activity WHERE type = 'SHOP-OTHER'"), "40");
    // Mode 8 is walking. The limit of 3000 m lies far above the one block that was meant and far
    // below the 8600 m from home.
    EXPECT_EQ(morning.ask("SELECT count(*) FROM Trip WHERE mode = 8 AND travel_distance > 3000"), "0") << start;
  }
}

TEST(Modes, AFerryIsRiddenLikeABus) {
  City city = morning_city();
  constexpr int bus = 3, ferry = 4;
  // The bus lines become ferries and nothing else changes, so the trips are still expected to be
  // named BUS.
  for (io::Transit_Links& row : city.rows<io::Transit_Links>())
    if (row.type == bus) row.type = ferry;
  Morning morning(city);
  morning.add_household({1, 2}, {{{"BUS", {22, 2}}}});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "BUS BUS");
  // One boarding on the way out and one on the way back.
  EXPECT_EQ(morning.ask("SELECT sum(value_boardings) FROM Transit_Vehicle_links"), "2");
}

TEST(Modes, ABicycleStaysWhereItsRiderLeftIt) {
  Morning morning;
  const Outing by_bicycle = {"BIKE", {9, 9}, at(7, 0), 60};
  // Rides to (9, 9) and goes on as a passenger, so the bicycle is not at hand for the way home.
  // The next person leaves home as a passenger and cannot cycle on from (9, 9).
  morning.add_household({0, 0}, {{by_bicycle, {"HOV", {15, 9}, at(8, 10), 20}}});
  morning.add_household({0, 0}, {{{"HOV", {9, 9}, at(7, 0), 60}, {"BIKE", {10, 9}, at(8, 10), 20}}});
  // Persons 3 and 4 want to cycle at the same moment, but their household has one bicycle. The
  // first of them gets it.
  morning.add_household({0, 0}, {{by_bicycle}, {by_bicycle}})._static_properties.bikes = 1;
  morning.run();
  // Looks for a bicycle trip that follows another trip. The ride out stands at the very beginning,
  // where this text cannot match.
  EXPECT_THAT(morning.trips_of(1), AllOf(StartsWith("BIKE*1 HOV*1 "), Not(HasSubstr("1 BIKE")))) << "left at (9, 9)";
  EXPECT_THAT(morning.trips_of(2), Not(HasSubstr("BIKE"))) << "left at home";
  EXPECT_EQ(morning.trips_of(3), "BIKE*1 BIKE*1");
  EXPECT_THAT(morning.trips_of(4), Not(HasSubstr("BIKE"))) << "there is only one";
}

TEST(Modes, DownTheOwnStreetNobodyIsGivenABicycle) {
  City city = morning_city();
  // Less than the 200 m of one block, so the child cannot simply walk to school.
  city.routing_model["walkThreshold"] = "100";
  for (io::Location_Links& row : city.rows<io::Location_Links>())
    if (row.location == grid.location(1, 0)) row.link = grid.street_of_location(0, 0);
  Morning morning(city);
  morning.add_household({0, 0}, {{{"SCHOOLBUS", {1, 0}, at(7, 0), 30, "SCHOOL"}}});
  morning.run();
  EXPECT_THAT(morning.trips_of(1), StartsWith("SCHOOLBUS*1"));
}

TEST(Modes, TheSchoolBusGoesAsFarAsACar) {
  Morning morning;
  const Point school = {8, 3};
  morning.add_household({0, 0}, {{{"SCHOOLBUS", school, at(7, 0), 200, "SCHOOL"}}, {{"SOV", school, at(7, 0), 200}}},
                        {petrol_car});
  morning.run();
  // One trip each, as both stay until 10:20, and one distinct distance: the school bus is given
  // the way that the car drove.
  EXPECT_EQ(morning.ask("SELECT count(*), count(DISTINCT travel_distance) FROM Trip"), "2|1");
}

TEST(Modes, APlannedWayHomeIsLikeTheWayOut) {
  const Outing next_door = {"WALK", {0, 1}, at(7, 0), 10};
  const Outing in_town = {"BUS", {10, 10}, at(8, 0), 20};
  // Planned with HOV, yet the trips home below follow the way out: on foot after a walk, by bus
  // after a bus ride.
  const Outing at_home = {"HOV", {0, 0}, at(9, 0), 60, "HOME"};
  const Outing at_school = {"SCHOOLBUS", {8, 3}, at(7, 0), 60, "SCHOOL"};
  Morning morning;
  morning.add_household({0, 0}, {{next_door, at_home}, {next_door, in_town, at_home}});
  // The second person of this household is person 4, whom the age of 5 makes dependent on an
  // escort. The first is person 3, who leaves at 7:00 too and so can't take the child then.
  morning.add_household({0, 0}, {{next_door}, {at_school, at_home}})._persons[1]->_static_properties.age = 5;
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "WALK*1 WALK*1");
  EXPECT_EQ(morning.trips_of(2), "WALK*1 BUS BUS") << "nobody who rode on walks back all the way";
  EXPECT_EQ(morning.trips_of(4), "SCHOOLBUS*1 HOV*1") << "a parent was busy, and is free now";
}

TEST(Modes, WhoWalksToLunchWalksBackToWorkWhereTheCarIs) {
  const Point office = {9, 9};
  Morning morning;
  const Outing before = {"SOV", office, at(6, 30), 60, "WORK"};
  const Outing lunch = {"WALK", {9, 10}, at(7, 40), 10, "EAT OUT"};
  // Three ways to go on after lunch, one household for each. The first two lead to work by
  // different planned modes and must give the same trips, because the office is one block away and
  // the car already stands there. The third is no longer work.
  for (const Outing& after : {Outing{"WALK", office, at(8, 0), 30, "WORK"},
                              {"SOV", office, at(8, 0), 30, "WORK"},
                              {"SOV", office, at(8, 0), 30, "SOCIAL"}})
    morning.add_household({0, 0}, {{before, lunch, after}}, {petrol_car});
  morning.run();
  for (const int person : {1, 2}) EXPECT_EQ(morning.trips_of(person), "SOV WALK*1 WALK*1 SOV");
  EXPECT_EQ(morning.trips_of(3), "SOV WALK*1 SOV SOV") << "who means to drive walks to the car, and drives";
  // The latest start of work is the second part, at 8:00 as planned. The walk back must not delay
  // it.
  EXPECT_NEAR(morning.number("SELECT max(start_time) FROM Activity WHERE type = 'WORK'"), at(8, 0), 1);
}

TEST(Modes, WhoDroveToTransitRidesBackToTheCar) {
  Morning morning;
  // The plan for the evening names HOV, but the car at the station has to come home, so the
  // expected return is by rail and then by car.
  const Outing evening_at_home = {"HOV", {0, 0}, at(8, 30), 60, "HOME"};
  const Household& household =
      morning.add_household({0, 0}, {{{"PARK_AND_RIDE", {22, 20}}, evening_at_home}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "PARK_AND_RAIL RAIL_AND_UNPARK");
  // Both trips need a recorded path, the full price of 5.5 and a duration within ten minutes of
  // what the router promised. This catches a return that is recorded but was not really travelled.
  EXPECT_EQ(morning.ask(R"(SELECT count(*) FROM Trip WHERE path_multimodal >= 0 AND monetary_cost = 5.5
                           AND abs("end" - start - routed_travel_time) < 600)"),
            "2");
  EXPECT_TRUE(Own_Car::is_one_free(household));
  expect_books_to_balance();
}

TEST(Modes, WhoDroveToTransitGoesOnInTheCarOnceItIsFetched) {
  const Outing to_the_train = {"PARK_AND_RIDE", {22, 20}, at(7, 0), 20};
  const Outing near_the_car = {"RAIL", {4, 6}, at(7, 50), 10};
  const Outing by_car = {"SOV", {9, 9}, at(8, 10), 20};
  const Outing at_home = {"HOV", {0, 0}, at(8, 20), 60, "HOME"};
  Morning morning;
  // Persons 1 to 4 in this order. All leave a car at the station. The first two mean to drive
  // afterwards, from close to the station or from the far end of the line; the last two finish
  // close to it, without and with a planned HOME.
  morning.add_household({0, 0}, {{to_the_train, near_the_car, by_car}}, {petrol_car});
  morning.add_household({0, 0}, {{to_the_train, by_car}}, {petrol_car});
  morning.add_household({0, 0}, {{to_the_train, near_the_car}}, {petrol_car});
  morning.add_household({0, 0}, {{to_the_train, near_the_car, at_home}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "PARK_AND_RAIL RAIL SOV SOV") << "on foot to the station";
  EXPECT_EQ(morning.trips_of(2), "PARK_AND_RAIL RAIL_AND_UNPARK SOV SOV") << "by train, and by way of home";
  EXPECT_EQ(morning.trips_of(3), "PARK_AND_RAIL RAIL FAIL_MODE2*1") << "no train leads to a car round the corner";
  // Differs from person 3 by the planned HOME alone, and fails under another name for that reason.
  EXPECT_EQ(morning.trips_of(4), "PARK_AND_RAIL RAIL FAIL_ROUTE_DRIVE_FROM_TRANSIT*1") << "to a HOME that was planned";
  expect_books_to_balance();
}

TEST(Modes, WhoFindsNoRoadFromTheStationFailsThereAndTheCarComesHome) {
  City city = morning_city();
  // Removes the turns that lead into the street of the home, so no car can get there, although one
  // can still leave it.
  city.sql.push_back("DELETE FROM Connection WHERE to_link = " + std::to_string(grid.street_of_location(0, 0)));
  Morning morning(city);
  const Outing evening_at_home = {"HOV", {0, 0}, at(8, 30), 60, "HOME"};
  const Household& household =
      morning.add_household({0, 0}, {{{"PARK_AND_RIDE", {22, 20}}, evening_at_home}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "PARK_AND_RAIL FAIL_UNPARK2");
  // The return fails, but the car must not stay lost at the station: the household can use it
  // again.
  EXPECT_TRUE(Own_Car::is_one_free(household));
  expect_books_to_balance();
}

TEST(Modes, NoneIsSimulatedBetweenTwoExternalZones) {
  City city = morning_city();
  for (io::Zone& zone : city.rows<io::Zone>())
    if (zone.zone == grid.zone(0, 0) || zone.zone == grid.zone(9, 9)) zone.area_type = 98;
  Morning morning(city);
  for (const Point place : {Point{9, 9}, Point{15, 15}})
    morning.add_household({0, 0}, {{{"SOV", place}}}, {petrol_car});
  morning.run();
  // Person 1 travels between two external zones, so neither trip is simulated. For person 2 one
  // end is external, which is not enough to skip the simulation.
  EXPECT_EQ(morning.ask("SELECT type, has_artificial_trip FROM Trip ORDER BY person"), "99|1\n99|1\n11|0\n11|0");
}

TEST(Modes, ACarTripWithoutARouteTakesItsExpectedTime) {
  City city = morning_city();
  // No turn leads into the street of the shop any more, but those that lead out of it remain. That
  // is why the way home is an ordinary trip again.
  city.sql.push_back("DELETE FROM Connection WHERE to_link = " + std::to_string(grid.street_of_location(9, 9)));
  Morning morning(city);
  morning.add_household({0, 0}, {{{"SOV", {9, 9}}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV*1 SOV");
  EXPECT_THAT(morning.loaded.log.text(), testing::HasSubstr("Trip advanced to end-point without simulation."));
}

City city_with_escooters() {
  City city = morning_city();
  city.scenario["use_micromobility"] = "true";
  return city;
}

// Places one e-scooter at each of the locations, numbered in that order from 1. It uses the first
// agency, so the city must come from city_with_escooters, and it has to be called before the run.
void add_escooters(Morning& morning, const std::vector<int>& locations) {
  const Network& network = morning.loaded.network();
  Micromobility_Agency& agency = *network._micromobility_agencies_container.front();
  for (const int location : locations) {
    const auto row = std::make_shared<io::Vehicle>();
    std::vector rows = {row};
    io::persist_vector(the_run_files().demand_db, rows, "Vehicle");
    agency.add_escooter(row, *network.get_location_by_uuid(location));
  }
}

TEST(Escooters, TheNearestIsRiddenByOneAtATimeAndStaysWhereTheRideEnds) {
  Morning morning(city_with_escooters());
  const int start = at(7, 0);
  for (const int delay : {0, 60, 120})
    morning.add_household({1, 1}, {{{"MICROM_NODOCK", {15, 1}, start + delay, 200}}});
  // The farther one is added first. Taking them in the order of their numbers would therefore fail
  // the test; the nearest to (1, 1) is number 2.
  add_escooters(morning, {grid.location(3, 1), grid.location(2, 1)});
  morning.run();

  // Person 1 takes number 2 at (2, 1), location 27, and a minute later person 2 takes number 1 at
  // (3, 1), location 28. Nothing is left for person 3.
  EXPECT_EQ(morning.ask("SELECT person, vehicle, origin, destination FROM MM_Trip ORDER BY start"),
            "1|2|27|40\n2|1|28|40");
  EXPECT_EQ(morning.trips_of(1), "MICROM_NODOCK");
  EXPECT_EQ(morning.trips_of(3), "MICROM_NODOCK*1");
  // 200 m on foot, and half a minute to unlock it.
  EXPECT_EQ(morning.ask("SELECT round(MM_Trip.start - Trip.start - access_egress_ovtt), access_egress_ovtt > 120 "
                        "FROM MM_Trip JOIN Trip USING (person) LIMIT 1"),
            "30.0|1");
  const Micromobility_Agency& agency = *morning.loaded.network()._micromobility_agencies_container.front();
  // Both pickups are counted in the zone where the rides began, and both vehicles now stand in the
  // zone where they ended.
  EXPECT_EQ(agency.zones()[0].pickups, 2);
  EXPECT_EQ(agency.zones()[2].vehicles.size(), 2);
}

TEST(Escooters, NobodyWalksToOneThatIsFarAway) {
  // From (1, 1) an e-scooter at x = 5 is four blocks away, 800 m, and one at x = 7 is 1200 m,
  // beyond the limit. In the last two cases the e-scooter is past the destination or right at it,
  // so walking to it makes no sense.
  for (const auto& [place, escooter, trip] : {std::tuple{15, 5, "MICROM_NODOCK"},
                                              {15, 7, "MICROM_NODOCK*1"},
                                              {4, 5, "MICROM_NODOCK*1"},
                                              {5, 5, "MICROM_NODOCK*1"}}) {
    City city = city_with_escooters();
    city.routing_model["walkThreshold"] = "1000";  // five blocks
    Morning morning(city);
    morning.add_household({1, 1}, {{{"MICROM_NODOCK", {place, 1}, at(7, 0), 200}}});
    add_escooters(morning, {grid.location(escooter, 1)});
    morning.run();
    EXPECT_EQ(morning.trips_of(1), trip) << place << ' ' << escooter;
  }
}

// All leave at once, there and back, and wherever they go too few are left.
TEST(Escooters, WhoGetsTheLastDoesNotDependOnTheWorkers) {
  const auto rides_on = [](int workers) {
    Morning morning(city_with_escooters(), workers);
    // Twice as many riders as e-scooters, leaving in the same second. They split between two
    // destinations next to each other and start back after 20 minutes, so they compete a second
    // time.
    for (int i = 0; i < 200; ++i) morning.add_household({1, 1}, {{{"MICROM_NODOCK", {15, 1 + i % 2}, at(7, 0), 20}}});
    add_escooters(morning, std::vector(100, grid.location(2, 1)));
    morning.run();
    // Riders who start together are sorted by person, so the text does not depend on the order in
    // which rows were written.
    return morning.ask("SELECT person, vehicle, start, origin FROM MM_Trip ORDER BY start, person");
  };
  const std::string rides = rides_on(1);
  // Line breaks stand between rows, so 99 of them mean 100 rides: all e-scooters were used at
  // least as often as there are of them.
  EXPECT_GE(std::ranges::count(rides, '\n'), 99);
  EXPECT_EQ(rides, rides_on(8));
}

}  // namespace
}  // namespace city
