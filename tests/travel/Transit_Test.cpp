// Riders whose trips don't go as routed.
#include "Morning.h"
#include "activity_simulator/persons/Person.h"
#include "city/Population.h"
#include "loaded_city/Cars.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace city {
namespace {

// From one end of the bus line along row 2 to the other. No other line runs.
City city_with_one_line(int places) {
  City city = morning_city();
  // The two patterns are the directions of the line. A trip's id carries its pattern above the
  // last five digits, so dividing by 100000 gives it back.
  const std::string line = std::to_string(pattern(1, 0)) + ", " + std::to_string(pattern(1, 1));
  city.sql.push_back("DELETE FROM Transit_Trips_Schedule WHERE trip_id / 100000 NOT IN (" + line + ')');
  city.sql.push_back("DELETE FROM Transit_Trips WHERE pattern_id NOT IN (" + line + ')');
  city.sql.push_back("UPDATE Transit_Trips SET seated_capacity = 1, total_capacity = " + std::to_string(places));
  return city;
}

// A stay of 200 minutes from 7:00 lasts until 10:20, past the end of the run at 10:00, so no way
// home shows up in the records.
const Outing across_town = {"BUS", {22, 2}, at(7, 0), 200};

TEST(Riders, WhoFindNoRoomTakeALaterBusAndGiveUpAfterTheThird) {
  Morning morning(city_with_one_line(2));
  // Each bus has one seat and one place to stand. The first pair boards at once, the next after
  // one full bus, the third after two. The seventh rider is turned away three times, which counts
  // as two switches, and ends with mode 1001 at no cost. The third bus is two quarters of an hour
  // behind the first, hence the 1800 s between arrivals.
  for (int i = 0; i < 7; ++i) morning.add_household({1, 2}, {{across_town}});
  morning.run();

  EXPECT_EQ(morning.ask("SELECT number_of_switches, mode, monetary_cost FROM Trip ORDER BY person"),
            "0|4|2.5\n0|4|2.5\n1|4|2.5\n1|4|2.5\n2|4|2.5\n2|4|2.5\n2|1001|0.0");
  EXPECT_EQ(morning.ask(R"(SELECT max("end") - min("end") FROM Trip WHERE mode = 4)"), "1800.0");
  EXPECT_EQ(morning.ask("SELECT max(value_Seated_Load), max(value_Standing_Load) FROM Transit_Vehicle_links"), "1|1");
  expect_books_to_balance();
}

TEST(Riders, WhomTheEndOfTheRunFindsWaitingOrOnBoardGetTheirRecords) {
  City city = city_with_one_line(2);
  city.scenario["ending_time_hh_mm"] = R"("07:05")";
  Morning morning(city);
  // Buses are a quarter of an hour apart, so by 7:05 just the first pair has arrived. Both later
  // pairs get reason 3, whether on board or still waiting. The condition on the origin keeps trips
  // home out of the list.
  for (int i = 0; i < 6; ++i) morning.add_household({1, 2}, {{{"BUS", {22, 2}, at(7, 0), 4}}});
  morning.run();
  EXPECT_EQ(morning.ask(
                "SELECT group_concat(has_artificial_trip) FROM (SELECT * FROM Trip WHERE origin = 50 ORDER BY person)"),
            "0,0,3,3,3,3");
  expect_books_to_balance();
}

// The choice is made for the trip that led here, so it may be for the bus again.
TEST(Riders, WhomNoBusTakesBackChooseAgainAndMayHaveNoModeForTheWayHome) {
  City city = city_with_one_line(2);
  city.sql.push_back("DELETE FROM Transit_Trips_Schedule WHERE trip_id / 100000 = " + std::to_string(pattern(1, 1)));
  city.sql.push_back("DELETE FROM Transit_Trips WHERE pattern_id = " + std::to_string(pattern(1, 1)));
  Morning morning(city);
  for (int i = 0; i < 2; ++i) morning.add_household({1, 2}, {{{"BUS", {22, 2}}}});
  // The car stands at home, so person 3 must get back there between the outings even without a
  // mode: two outings make four trips.
  morning.add_household({1, 2}, {{{"BUS", {22, 2}}, {"SOV", {15, 3}, at(8, 5), 20}}}, {petrol_car});
  morning.run();
  for (const int person : {1, 2}) EXPECT_THAT(morning.trips_of(person), testing::AnyOf("BUS FAIL_MODE*1", "BUS HOV*1"));
  EXPECT_EQ(morning.trips_of(3), "BUS FAIL_MODE*1 SOV SOV") << "in a hurry to get to the car";
}

// An interruption of all trips until the end of the day.
void strike() {
  for (Transit_Vehicle_Trip* trip : the_network()._transit_vehicle_trips_container) {
    trip->_interruptions = {{.begin = 0, .end = at(24, 0)}};
    trip->_in_service = false;
  }
}

// Buses leave the first stop at every quarter of an hour.
TEST(Riders, GiveUpTenMinutesAfterTheirBusWasDue) {
  Morning morning(city_with_one_line(2));
  const Person& rider = *morning.add_household({0, 2}, {{across_town}})._persons.front();
  Cars host;
  // The strike has to wait until the rider has set out, or there would be no route by bus to begin
  // with. Looking every 5 s catches that moment, and repeated strikes just set the same values
  // again.
  for (int second = 0; second < at(1, 0); second += 5)
    host.at(second, [&] {
      if (rider._mover.is_moving()) strike();
    });
  morning.run();
  // A bus due at 6:45, or 24300 s, is due at a multiple of 900; ten minutes later it is 24900, and
  // 24900 % 900 = 600.
  EXPECT_EQ(morning.ask(R"(SELECT mode, "end" % 900 FROM Trip)"), "1001|600.0");
}

TEST(Riders, WhoFindNoRouteChooseAnotherModeAndLeaveTheCarToOthers) {
  Morning morning;
  morning.add_household({1, 2}, {{across_town}});
  // The second car makes a passenger of one who would drive.
  const Outing by_car = {"SOV", {9, 9}, at(7, 30), 200};
  // Persons 3 and 4 can both drive only if person 2, who meant to park and ride, has taken neither
  // of the two cars.
  morning.add_household({0, 0}, {{{"PARK_AND_RIDE", {22, 14}, at(7, 0), 200}}, {by_car}, {by_car}},
                        {petrol_car, petrol_car});
  Cars host;
  host.at(60, strike);
  morning.run();
  for (const int person : {1, 2}) EXPECT_THAT(morning.trips_of(person), testing::AnyOf("HOV*1", "BIKE*1")) << person;
  for (const int person : {3, 4}) EXPECT_EQ(morning.trips_of(person), "SOV") << person;
}

TEST(Riders, WhoFindNoRouteMayDriveAndParkInstead) {
  City city = morning_city();
  city.scenario["simulate_parking"] = "true";
  Morning morning(city);
  morning.add_household({1, 2}, {{across_town}}, {petrol_car});
  Cars host;
  host.at(60, strike);
  morning.run();
  EXPECT_EQ(morning.trips_of(1), "SOV");
  EXPECT_GT(morning.number("SELECT travel_distance FROM Trip"), 1000);
  expect_books_to_balance();
}

// A bus takes 30 s from stop to stop.
TEST(Riders, LeaveABusThatGoesOutOfServiceAndGoOnInTheNext) {
  City city = city_with_one_line(2);
  city.scenario["multimodal_trip_interruption_scenario"] = city.scenario["write_transit_trajectory"] = "true";
  // Interruptions count from the start of the run, so 21600 s, or 6:00, is taken off. A bus that
  // reaches stop 8 at 6:49, or 24540 s, goes out of service at 2935, 5 s before it gets there.
  // Buses that leave this stop after 7:00 keep running and can take the rider on.
  city.sql.push_back(R"(INSERT INTO Transit_Trip_Mods (trip_id, "begin", "end")
                        SELECT trip_id, arrival - 21600 - 5, 86400 FROM Transit_Trips_Schedule
                        WHERE "index" = 8 AND departure BETWEEN 21600 AND 25200)");
  Morning morning(city);
  morning.add_household({1, 2}, {{across_town}});
  morning.run();

  EXPECT_EQ(morning.ask("SELECT number_of_switches, mode FROM Trip"), "1|4");
  EXPECT_EQ(morning.ask("SELECT \"index\" FROM Transit_Vehicle_links WHERE value_Alightings ORDER BY 1"), "8\n22");
  constexpr std::size_t columns = 24, enter_time = 2;
  const std::vector<int> links = recorded_path_links("path_mm_links");
  for (std::size_t row = 0; row < links.size(); row += columns) EXPECT_GT(links[row + enter_time], 0) << row / columns;
  expect_books_to_balance();
}

}  // namespace
}  // namespace city
