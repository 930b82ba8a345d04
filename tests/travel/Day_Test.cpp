// What arrivals do to the rest of the day.
#include "city/Day.h"
#include "Morning.h"
#include "activity_simulator/persons/Person.h"
#include "city/Operations.h"
#include "city/Population.h"
#include "core/Fatal_Error.h"
#include "loaded_city/Cars.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "traveler_simulator/Demand.h"

namespace city {
namespace {

// The inner query sorts, since group_concat joins rows as they reach it. No person is asked for,
// so the tests that use this let one person act. A type may itself hold a blank: "WORK EAT OUT
// WORK" is three activities.
constexpr const char* activities =
    "SELECT group_concat(type, ' ') FROM (SELECT type FROM Activity ORDER BY start_time)";

TEST(Plans, KeepTheirHoursInWhateverOrderTheyStand) {
  // Work runs from 7:00 to 9:30, and lunch from 8:00 to 8:20 lies inside it. The stay at work must
  // therefore be split in two around the meal, which is why WORK is expected twice.
  const Outing work = {"SOV", {9, 9}, at(7, 0), 150, "WORK"}, lunch = {"WALK", {9, 10}, at(8, 0), 20, "EAT OUT"};
  for (const auto& outings : {std::vector{work, lunch}, {lunch, work}}) {
    Morning morning;
    morning.add_household({0, 0}, {outings}, {petrol_car});
    morning.run();
    EXPECT_EQ(morning.ask(activities), "WORK EAT OUT WORK");
    expect_books_to_balance();
  }
}

TEST(Arrivals, LeadHomeInBetweenOnlyIfThereIsTime) {
  // The start of the second outing decides: at 7:50 the person goes straight on from the shop, at
  // 9:00 there is room for a stay at home between the two.
  for (const auto& [second_start, day] :
       {std::pair{at(7, 50), "SHOP-OTHER SOCIAL HOME"}, {at(9, 0), "SHOP-OTHER HOME SOCIAL HOME"}}) {
    Morning morning;
    morning.add_household({0, 0}, {{{"SOV", {9, 9}}, {"SOV", {15, 3}, second_start, 20, "SOCIAL"}}}, {petrol_car});
    morning.run();
    EXPECT_EQ(morning.ask(activities), day);
    expect_books_to_balance();
  }
}

TEST(Arrivals, LeadHomeEarlyToWhatIsDueThereLater) {
  Morning morning;
  // The second activity is due at home, at (0, 0). The person is back from the shop well before
  // 9:00, so its planned drive shrinks to a trip without a move, and HOME fills the time until
  // then.
  morning.add_household({0, 0}, {{{"SOV", {9, 9}}, {"SOV", {0, 0}, at(9, 0), 5, "PICKUP-DROPOFF"}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask(activities), "SHOP-OTHER HOME PICKUP-DROPOFF");
  EXPECT_EQ(morning.trips_of(1), "SOV SOV NO_MOVE*1");
  expect_books_to_balance();
}

TEST(Arrivals, AtHomeLastUntilPlansEndIfNothingFollows) {
  // The second was to drive to work.
  for (const Outing& work :
       {Outing{"NO_MOVE", {0, 0}, at(7, 0), 60, "WORK AT HOME"}, {"SOV", {9, 9}, at(7, 0), 60, "WORK AT HOME"}}) {
    Morning morning;
    morning.add_household({0, 0}, {{work}}, {petrol_car});
    morning.run();
    // The plan says 60 minutes, but nothing follows it. Durations are in seconds, so 1380 minutes
    // are 23 hours: from 7:00 to 6:00 the next morning.
    EXPECT_EQ(morning.ask("SELECT type, round(duration / 60) FROM Activity ORDER BY start_time LIMIT 1"),
              "WORK AT HOME|1380.0");
    EXPECT_EQ(morning.ask(activities), "WORK AT HOME");
    EXPECT_EQ(morning.trips_of(1), "NO_MOVE*1");
    expect_books_to_balance();
  }
}

// Until 7:30 the streets east and north are so slow, unknown to the skims, that the trip to (9, 9) takes 25 minutes.
City jammed_city() {
  City city = morning_city();
  auto& overrides = city.rows<io::Link_Overrides>();
  // Seconds count from 6:00, so speed 1 holds from 6:10 (600) and speed 25 from 7:30 (5400). Two
  // rows go in for each street, numbered on from those already there. With speed_ab alone changed,
  // the opposite direction keeps its speed. The loop reads one table while it appends to another,
  // so its iterators stay valid.
  for (const io::Link& street : city.rows<io::Link>())
    for (const auto& [speed, from] : {std::pair{1, 600}, {25, 5400}})
      overrides.push_back({static_cast<int>(overrides.size()) + 1, street.link, "speed_ab", speed, from});
  return city;
}

TEST(Arrivals, ThatAreLateCutTheActivityAndDropWhatNoLongerFitsUnlessAChildWaits) {
  // With 25 minutes on the road the person reaches the shop late, and the six minutes from 7:35 no
  // longer fit before the next outing at 8:00. A SOCIAL visit is dropped then, while a
  // PICKUP-DROPOFF is kept.
  for (const auto& [type, day] :
       {std::pair{"SOCIAL", "SHOP-OTHER LEISURE HOME"}, {"PICKUP-DROPOFF", "SHOP-OTHER PICKUP-DROPOFF LEISURE HOME"}}) {
    Morning morning(jammed_city());
    morning.add_household(
        {0, 0}, {{{"SOV", {9, 9}}, {"SOV", {15, 3}, at(7, 35), 6, type}, {"SOV", {3, 15}, at(8, 0), 90, "LEISURE"}}},
        {petrol_car});
    morning.run();
    // 360 s are the six minutes of the middle outing. Its plan stays in the table with status 0 in
    // both cases, even where no such activity took place.
    EXPECT_EQ(morning.ask("SELECT count(*) FROM Planned_Activity WHERE duration = 360 AND status = 0"), "1") << type;
    EXPECT_EQ(morning.ask(activities), day);
    expect_books_to_balance();
  }
}

TEST(Arrivals, ThatAreLateKeepTheLengthOfTheActivityIfTheNextTripLeavesLater) {
  const Outing shopping = {"SOV", {9, 9}, at(7, 0), 40};
  // The shopping comes first in both lists that this builds, so the cases differ in when the next
  // outing starts, and in nothing else.
  const auto then_at = [&](int start) { return std::vector{shopping, Outing{"SOV", {15, 3}, start, 20, "SOCIAL"}}; };
  // The last number is the stay to expect in minutes. Zero stands for a stay that is cut, whose
  // length is then checked against a range instead.
  for (const auto& [why, outings, minutes] : {std::tuple{"nothing follows", std::vector{shopping}, 40.0},
                                              {"later", then_at(at(8, 20)), 40.0},
                                              {"soon", then_at(at(7, 50)), 0.0}}) {
    Morning morning(jammed_city());
    morning.add_household({0, 0}, {outings}, {petrol_car});
    morning.run();
    const double start = morning.number("SELECT start_time FROM Activity WHERE type = 'SHOP-OTHER'");
    // Makes sure that the person really was late. Without the delay the stays below would say
    // nothing about late arrivals.
    EXPECT_GT(start, at(7, 15));
    const double stay = morning.number("SELECT duration FROM Activity WHERE type = 'SHOP-OTHER'");
    // One second is allowed for rounding. In the case "soon" the visit at 7:50 leaves less than
    // the planned 40 minutes after an arrival past 7:15, so 20 to 35 minutes must remain.
    if (minutes > 0)
      EXPECT_GE(stay, 60 * minutes - 1) << why;
    else
      EXPECT_TRUE(stay >= 20 * 60 && stay < 35 * 60) << why << ' ' << stay;
    expect_books_to_balance();
  }
}

TEST(Arrivals, ThatAreLateAtTheSecondPartOfADayAtWorkLeaveEnoughOfIt) {
  Morning morning(jammed_city());
  // Home is one block from work, which lasts from 6:20 to 8:25. The errand at 7:12 splits it, and
  // its way across the jammed grid makes the return late. The second WORK must still appear in the
  // day.
  morning.add_household({9, 10}, {{{"SOV", {9, 9}, at(6, 20), 125, "WORK"}, {"SOV", {19, 19}, at(7, 12), 6}}},
                        {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask(activities), "WORK SHOP-OTHER WORK HOME");
  expect_books_to_balance();
}

// As after a detour, the first start lies behind the second by the time the person gets there.
TEST(Arrivals, ComeBeforeAllThatIsStillToBeDone) {
  Morning morning;
  const Household& household = morning.add_household(
      {0, 0}, {{{"SOV", {9, 9}, at(7, 0), 20}, {"SOV", {15, 3}, at(7, 40), 20, "SOCIAL"}}}, {petrol_car});
  Cars host;
  // The host acts 600 s into the run, at 6:10. Plans count from 6:00 too, so at(1, 47) puts the
  // first start at 7:47, seven minutes behind the second at 7:40. The callback holds a reference
  // to the household, which must live until the run is over.
  host.at(600,
          [&] { household._persons.front()->_scheduler._next_activity_plan_by_time(0, true)->_Start_Time(at(1, 47)); });
  morning.run();
  // The visit keeps its own time although the outing before it now claims a later one.
  EXPECT_NEAR(morning.number("SELECT start_time FROM Activity WHERE type = 'SOCIAL'"), at(7, 40), 10);
  expect_books_to_balance();
}

TEST(Arrivals, CutNothingShortToFetchACarForWhichThereIsNoTime) {
  Morning morning;
  // The person cycles away, so the car for the second outing is still at home. Fetching it from
  // (18, 18) before 7:38 would take too long.
  morning.add_household({0, 0}, {{{"BIKE", {18, 18}}, {"SOV", {15, 3}, at(7, 38), 20, "SOCIAL"}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask(activities), "SHOP-OTHER SOCIAL HOME");
  // Start plus duration is when the person leaves the shop. A detour by way of home would have
  // ended the stay earlier than 7:30.
  EXPECT_GE(morning.number("SELECT start_time + duration FROM Activity WHERE type = 'SHOP-OTHER'"), at(7, 30));
  EXPECT_EQ(morning.ask("SELECT type FROM Planned_Activity WHERE status > 0"), "");
}

TEST(Arrivals, OfCarsThatTheEndOfTheRunFindsOnTheRoadAreMarked) {
  City city = jammed_city();
  // Scenario values are JSON text, so a string carries its own quotation marks inside the raw
  // literal, while numbers and true or false stand bare.
  city.scenario["ending_time_hh_mm"] = R"("07:05")";
  Morning morning(city);
  morning.add_household({0, 0}, {{{"SOV", {9, 9}, at(7, 0), 4}}}, {petrol_car});
  morning.run();
  // The driver is still in the jam at 7:05. The trip is written all the same, marked 3, but no
  // activity follows because nobody arrived.
  EXPECT_EQ(morning.ask("SELECT mode, has_artificial_trip FROM Trip"), "0|3");
  EXPECT_EQ(morning.ask("SELECT type FROM Activity"), "");
}

TEST(Arrivals, NeverComeForThoseWhomAStopOrAFailureFindsUnderWay) {
  for (const bool fails : {false, true}) {
    Morning morning;
    morning.add_household({0, 0}, {{{"SOV", {22, 22}}}, {{"BIKE", {22, 22}}}, {{"SOV", {9, 9}, at(8, 0)}}},
                          {petrol_car});
    morning.add_household({1, 2}, {{{"BUS", {22, 2}, at(7, 10)}}});
    Cars host;
    // Host times count from the start at 6:00, so this is 6:58. Persons 1, 2 and 4 have left by
    // then; person 3, who is due at 8:00, has not. The failure is thrown before the stop is
    // reached, so a run sees one of the two.
    host.at(at(0, 58), [fails] {
      if (fails) THROW_FATAL_ERROR("no fuel");
      velmora::World::Instance().Stop_Mid_Simulation();
    });
    if (fails)
      EXPECT_FATAL(morning.run(), "no fuel");
    else
      morning.run();

    // The failed run must leave the same tables as the stopped one. Person 3 has no row, for the
    // trip had not begun.
    EXPECT_EQ(morning.ask("SELECT person, has_artificial_trip FROM Trip ORDER BY person"), "1|3\n2|3\n4|3") << fails;
    EXPECT_NEAR(morning.number(R"(SELECT min("end") FROM Trip)"), at(6, 58), 1) << fails;
    EXPECT_EQ(morning.ask("SELECT count(*) FROM Activity"), "0") << fails;
    // Four outings were planned and none was reached, so all four plans still count as ahead.
    EXPECT_EQ(the_demand().plan_counts().still_ahead(), 4) << fails;
    // Trips are cut at 6:58, so their distance must be cut as well. The whole route divided by the
    // shortened time would give a speed beyond these bounds.
    EXPECT_LT(morning.number(R"(SELECT max(travel_distance / ("end" - start)) FROM Trip)"), 25) << fails;
    const double metres_a_second =
        morning.number(R"(SELECT travel_distance / ("end" - start) FROM Trip WHERE mode = 7)");
    EXPECT_TRUE(metres_a_second > 2 && metres_a_second < 8) << metres_a_second;
    expect_books_to_balance();
  }
}

TEST(Departures, KeepTheirTimeWhenTheWholeMinuteIsRoutedTogether) {
  const auto trips_with = [](const char* aggregate_routing) {
    City city = morning_city();
    city.scenario["aggregate_routing"] = aggregate_routing;
    Morning morning(city);
    // The starts lie 25 and 45 seconds into the same minute. Routing that minute as one batch must
    // not round them to its beginning.
    morning.add_household({0, 0}, {{{"SOV", {9, 9}, at(7, 0) + 25}}, {{"BUS", {22, 2}, at(7, 0) + 45}}}, {petrol_car});
    morning.run();
    // The exact seconds and distances are part of the text, so a departure moved by a single
    // second makes the two runs differ.
    return morning.ask(R"(SELECT person, mode, start, "end", travel_distance FROM Trip ORDER BY person, start)");
  };
  EXPECT_EQ(trips_with("true"), trips_with("false"));
}

TEST(Departures, DoNotDependOnTheLengthOfAnIteration) {
  const auto trips_with = [](const char* milliseconds) {
    City city = morning_city();
    city.scenario["miliseconds_per_iteration"] = milliseconds;
    Morning morning(city);
    morning.add_household({0, 0}, {{{"SOV", {9, 9}}}, {{"BUS", {22, 2}}}}, {petrol_car});
    morning.run();
    // Start serves for the order alone and is not compared: modes and marks must agree between the
    // iteration lengths, times need not.
    return morning.ask("SELECT person, mode, has_artificial_trip FROM Trip ORDER BY person, start");
  };
  const std::string usual = trips_with("1000");
  for (const char* milliseconds : {"500", "6000"}) EXPECT_EQ(trips_with(milliseconds), usual) << milliseconds;
}

// A share of 1 means that everybody is informed before a trip. The event is rain on the given
// streets; the rest of the city is that of an ordinary morning.
City informed_city(const std::vector<int>& wet_streets) {
  City city = morning_city();
  city.scenario["pretrip_informed_market_share"] = "1";
  add_event(city, {.event = "Weather", .start_time = 60}, wet_streets, {{"type", "rain"}});
  return city;
}

TEST(Weather, SendsTheInformedElsewhereToShopButNotToWorkOrToAChild) {
  Morning morning(informed_city({grid.street_of_location(0, 0), grid.street_of_location(9, 9)}));
  for (const char* type : {"SHOP-OTHER", "WORK", "PICKUP-DROPOFF"})
    morning.add_household({0, 0}, {{{"SOV", {9, 9}, at(7, 0), 30, type}}}, {petrol_car});
  morning.run();
  // Households are added in the order of the types, so the shopper is person 1 and missing from
  // this answer. The other two went to (9, 9) in spite of the rain there.
  EXPECT_EQ(morning.ask("SELECT type FROM Activity WHERE location_id = " + std::to_string(grid.location(9, 9)) +
                        " ORDER BY person"),
            "WORK\nPICKUP-DROPOFF");
  EXPECT_EQ(morning.trips_of(1), "SOV SOV");
}

TEST(Weather, ThatMovesAMealFarAwayLeavesHalfOfItAndTheWorkAfterIt) {
  std::vector<int> southern_half;
  // Rows below half the grid get wet, the planned lunch at (0, 3) among them, so the meal has to
  // move north, far from work.
  for (int y = 0; y < grid.size / 2; ++y)
    for (int x = 0; x < grid.size; ++x) southern_half.push_back(grid.street_of_location(x, y));
  City city = informed_city(southern_half);
  // Work lasts until 9:30. The later end leaves time for the way home, which the expected day
  // includes.
  city.scenario["ending_time_hh_mm"] = R"("12:00")";
  Morning morning(city);
  morning.add_household(
      {0, 12}, {{{"SOV", {0, 0}, at(6, 30), 180, "WORK"}, {"WALK", {0, 3}, at(7, 30), 20, "EAT OUT"}}}, {petrol_car});
  morning.run();
  EXPECT_EQ(morning.ask(activities), "WORK EAT OUT WORK HOME");
  // The meal was planned for 20 minutes, 1200 s; half of that is 600 s.
  EXPECT_NEAR(morning.number("SELECT duration FROM Activity WHERE type = 'EAT OUT'"), 600, 1);
  expect_books_to_balance();
}

TEST(Weather, MovesAnActivityButNoEscort) {
  Morning morning(informed_city({grid.street_of_location(0, 0), grid.street_of_location(9, 9)}));
  // The first person has no plans and is free to escort the second, who is made a child of 8
  // below. That has to happen before the run.
  Household& household = morning.add_household({0, 0}, {{}, {{"HOV", {9, 9}, at(7, 30)}}}, {petrol_car});
  household._persons.back()->_static_properties.age = 8;
  morning.run();
  const std::string planned = std::to_string(grid.location(9, 9));
  EXPECT_NE(morning.ask("SELECT location_id FROM Activity WHERE type = 'SHOP-OTHER'"), planned);
  // The escort starts at home and leads to the planned place, while the shopping itself took place
  // elsewhere.
  EXPECT_EQ(morning.ask("SELECT location_id FROM Activity WHERE type = 'PICKUP-DROPOFF' ORDER BY start_time"),
            std::to_string(grid.location(0, 0)) + '\n' + planned);
  expect_books_to_balance();
}

// What all persons of a small city did, when they choose everything themselves.
std::string whole_day_on(int workers) {
  City city = city_with_a_day(10);
  Loaded_City loaded(city, quendar::Start_Settings::for_a_day(workers));
  std::vector<Household_Records> records;
  // Whole households are added until 2000 persons are reached, so the last one may take the number
  // slightly past that.
  for (Made_Up_Households made_up(city.grid); made_up.persons() < 2000;) records.push_back(made_up.next());
  Population population;
  population.add(records);
  loaded.run();

  expect_books_to_balance();
  for (const Household* household : population.households())
    for (const auto& person : household->_persons) {
      // After a whole day nobody may be left on the road, and nobody at home may still hold a car:
      // it must be free for the household again.
      EXPECT_FALSE(person->_mover.is_moving()) << person->_id;
      EXPECT_FALSE(person->_current_location == person->home() && person->_mover._car.vehicle()) << person->_id;
    }
  const auto ask = [&](const char* sql) { return support::run_sql(the_run_files().demand_db, sql); };
  // Guards the comparison of two days, which would also succeed if hardly anybody had travelled.
  EXPECT_GT(std::stoi(ask("SELECT count(*) FROM Trip WHERE mode = 0")), 1000);
  return ask(R"(SELECT person, mode, origin, destination, start, "end", vehicle FROM Trip ORDER BY person, start)");
}

// Compares inside EXPECT_TRUE, so that a difference does not print two whole days of trips.
TEST(Days, BalanceTheirBooksAndAreTheSameOnAnyNumberOfWorkers) { EXPECT_TRUE(whole_day_on(1) == whole_day_on(4)); }

}  // namespace
}  // namespace city
