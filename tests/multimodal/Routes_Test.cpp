// A block takes 144 s on foot, 72 s by bicycle and 22 s by car. It is 7.2 s from a location to its node, and 7 s on to
// a stop or dock. A bus leaves stop i 30 i seconds after its start, a train 40 i, and both take 20 s to the next.
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "Transit_City.h"
#include "loaded_city/Roads.h"
#include "scenario_manager/Scenario.h"

namespace city {
namespace {

using testing::ElementsAre;

// The default departure is a minute before the eight o'clock bus. After 14.2 s to the stop, 45.8 s
// of waiting are left.
struct Request {
  Mode mode;
  Point from;
  Point to;
  int departure = eight - 60;
};

// The defaults describe a failed request: no legs, and nothing to add up.
struct Answer {
  Mode mode;
  std::string legs = "";
  float cost = 0;
  float wait = 0;
  float money = 0;
};

// The grid must be the one the loaded city was built with, as the numbers of locations depend on
// its size.
Movement_Plan routed(const Request& request, const Grid& grid = {}) {
  Movement_Plan plan = plan_trip(grid.location(request.from.x, request.from.y),
                                 grid.location(request.to.x, request.to.y), request.departure, request.mode);
  route(plan);
  return plan;
}

// Adds up the legs of all links and names each stretch once. The two walkways to a stop make a
// single `walk`, while two rides in a row stay two.
Answer summary(const Movement_Plan& plan) {
  const std::map<int, std::string> names = {{2, "walk"},  {3, "car"},       {5, "ride"},
                                            {10, "bike"}, {11, "dockless"}, {12, "docked"}};
  Answer sum{plan.mode()};
  // It starts at status 0, which has no name here, so the first link always opens a stretch.
  std::pair<int, int> stretch;
  for (const Trajectory_Unit& unit : plan.trajectory_container) {
    const auto& leg = unit.multimodal->est;
    // The wait count tells a transfer from riding on: the status is the same on both vehicles, but
    // the count has risen.
    const std::pair now(static_cast<int>(leg.status), leg.wait_count);
    if (now != std::exchange(stretch, now)) sum.legs += (sum.legs.empty() ? "" : " ") + names.at(now.first);
    sum.cost += leg.cost;
    // Waits for a ferry or a hailed ride have no part in this sum, only in the cost.
    sum.wait += leg.bus_wait_time + leg.rail_wait_time + leg.comm_rail_wait_time;
    sum.money += leg.monetary_cost;
  }
  return sum;
}

void expect_answer(const Movement_Plan& plan, const Answer& expected) {
  const Answer answer = summary(plan);
  // A plan must be valid exactly when the expected mode is no failure.
  EXPECT_EQ(plan.valid_trajectory, !is_fail(expected.mode));
  EXPECT_EQ(answer.mode, expected.mode);
  EXPECT_EQ(answer.legs, expected.legs);
  EXPECT_NEAR(answer.cost, expected.cost, 0.02);
  EXPECT_NEAR(answer.wait, expected.wait, 0.01);
  EXPECT_NEAR(answer.money, expected.money, 0.001);
}

const Request along_the_bus_line = {Mode::BUS, {0, 2}, {4, 2}};
// On foot it is 7.2 + 7 s at each end, together 28.4; the wait is 60 - 14.2 = 45.8; the bus
// reaches the fourth stop after 4 * 30 - 10 = 110 s. With weights of 3 for walking and waiting the
// cost is 332.6. The fare is reported but isn't part of it.
const Answer by_bus = {Mode::BUS, "walk ride walk", 3 * 28.4 + 3 * 45.8 + 110, 45.8, 2.5};
// Two times 7.2 s and four blocks, weighted by 3, cost 1,771.2. This is what a bus has to beat, so
// a wait of a whole headway makes people walk.
const Answer on_foot = {Mode::WALK, "walk", 3 * (14.4 + 4 * 144)};
// This trip needs two lines, or one line and a walk of three blocks.
const Request around_the_corner = {Mode::BUS, {0, 2}, {2, 5}};

// The walk to the stop takes 14.2 s, so a departure 15 s before eight catches the bus with 0.8 s
// to spare and one 14 s before misses it. The peak of the trains is judged by the departure of the
// request: at 34200 and at 34201 the same train is taken, but the ride is weighted 0.7 and then
// 0.8.
TEST(Multimodal_Routes, CostWhatTheirLegsWaitsAndFaresAddUpTo) {
  struct Case {
    const char* why;
    Request request;
    Answer answer;
  };
  const Loaded_City loaded(city_with_transit());
  // The answer's mode is that of the trip found, not the one asked for: a bus request may end as a
  // train or a walk. The transfer costs 900 and adds 10 s of waiting, and the second fare raises
  // 2.50 to 3. The unparking request fails because its plan names no parked car.
  for (const auto& [why, request, answer] : std::initializer_list<Case>{
           {"walk", {Mode::WALK, {0, 2}, {4, 2}}, on_foot},
           {"bike", {Mode::BIKE, {0, 0}, {2, 0}}, {Mode::BIKE, "bike", 3 * (7.2 + 2 * 72)}},
           {"to where one is", {Mode::WALK, {1, 1}, {1, 1}}, {Mode::WALK, "walk", 3 * 0.72}},
           {"bus", along_the_bus_line, by_bus},
           {"just in time",
            {Mode::BUS, {0, 2}, {4, 2}, eight - 15},
            {Mode::BUS, "walk ride walk", 3 * 28.4 + 3 * 0.8 + 110, 0.8, 2.5}},
           {"just too late", {Mode::BUS, {0, 2}, {4, 2}, eight - 14}, on_foot},
           {"at the end of time", {Mode::BUS, {0, 2}, {4, 2}, 2147483647}, on_foot},
           {"a transfer costs a penalty and the second fare",
            around_the_corner,
            {Mode::BUS, "walk ride ride walk", 3 * 28.4 + 3 * 55.8 + 50 + 900 + 80, 55.8, 3}},
           {"rail within a fare zone",
            {Mode::RAIL, {0, 4}, {2, 4}},
            {Mode::RAIL, "walk ride walk", 2 * 28.4 + 2 * 45.8 + 0.7 * 20, 45.8, 2}},
           {"the last stop alone lies in another fare zone",
            {Mode::RAIL, {0, 4}, {4, 4}},
            {Mode::RAIL, "walk ride walk", 2 * 28.4 + 2 * 45.8 + 0.7 * 60, 45.8, 3.5}},
           {"the last second of the morning peak",
            {Mode::RAIL, {0, 4}, {4, 4}, 34200},
            {Mode::RAIL, "walk ride walk", 2 * 28.4 + 2 * 435.8 + 0.7 * 60, 435.8, 3.5}},
           {"the first after it",
            {Mode::RAIL, {0, 4}, {4, 4}, 34201},
            {Mode::RAIL, "walk ride walk", 2 * 28.4 + 2 * 434.8 + 0.8 * 60, 434.8, 3.5}},
           {"a bus request takes trains, at its own weight of walking",
            {Mode::BUS, {0, 4}, {4, 4}},
            {Mode::RAIL, "walk ride walk", 3 * 28.4 + 2 * 45.8 + 0.7 * 60, 45.8, 3.5}},
           {"a rail request takes no bus", {Mode::RAIL, {0, 2}, {2, 2}}, {Mode::WALK, "walk", 2 * (14.4 + 2 * 144)}},
           {"from dock to dock",
            {Mode::MICROM, {0, 0}, {4, 0}},
            {Mode::MICROM, "walk docked walk", 3 * 21.4 + 3 * (3 * 4 + 4 * 72)}},
           {"no dock on the way", {Mode::MICROM, {1, 1}, {2, 1}}, {Mode::WALK, "walk", 3 * (14.4 + 144)}},
           {"without docks, from the plan's own link",
            {Mode::MICROM_NODOCK, {0, 0}, {4, 0}},
            {Mode::MICROM_NODOCK, "car dockless", 15 * 22 + 3 * (3 * 72 + 3.6)}},
           {"a shared bicycle that isn't needed", {Mode::MICROM_AND_TRANSIT, {0, 2}, {4, 2}}, by_bus},
           {"a shared bicycle to the bus",
            {Mode::MICROM_NODOCK_AND_TRANSIT, {0, 1}, {5, 2}, eight - 90},
            {Mode::MICROM_NODOCK_AND_TRANSIT, "walk dockless walk ride walk", 3 * (28.4 + 72) + 3 * 3.8 + 140, 3.8,
             2.5}},
           {"no operator offers a ride",
            {Mode::TNC_AND_RIDE, {0, 2}, {4, 2}},
            {Mode::BUS, "walk ride walk", 2 * 28.4 + 3 * 45.8 + 110, 45.8, 2.5}},
           {"no car is parked", {Mode::RIDE_AND_UNPARK, {0, 2}, {4, 2}}, {Mode::FAIL_UNPARK}},
       }) {
    SCOPED_TRACE(why);
    expect_answer(routed(request), answer);
  }
}

TEST(Multimodal_Routes, KeepTheLimitsOfTheRoutingModel) {
  struct Case {
    const char* key;
    const char* value;
    Request request;
    Answer answer;
  };
  const Request walk = {Mode::WALK, {0, 2}, {4, 2}};
  // The cost limits lie on both sides of the 332.6 of the bus trip. The first wait may be twice
  // the limit, so 23 allows 46 s, enough for 45.8, while 5 allows only 10. With a single boarding
  // the trip round the corner ends in three blocks on foot.
  for (const auto& [key, value, request, answer] : std::initializer_list<Case>{
           // 820 m, less half of the 220 m on the two first links.
           {"walkThreshold", "711", walk, on_foot},
           {"walkThreshold", "709", walk, {Mode::FAIL_ROUTE_ACTIVE}},
           {"bikeThreshold", "500", {Mode::BIKE, {0, 2}, {4, 2}}, {Mode::FAIL_ROUTE_ACTIVE}},
           {"costThreshold", "333", along_the_bus_line, by_bus},
           {"costThreshold", "332", along_the_bus_line, {Mode::FAIL_ROUTE_WALK_AND_TRANSIT}},
           {"scanThreshold", "5", along_the_bus_line, {Mode::FAIL_ROUTE_WALK_AND_TRANSIT}},
           {"waitThreshold", "23", along_the_bus_line, by_bus},  // the first wait may be twice as long
           {"waitThreshold", "5", along_the_bus_line, on_foot},
           {"transitWaitCountThreshold",
            "1",
            around_the_corner,
            {Mode::BUS, "walk ride walk", 3 * (28.4 + 3 * 144) + 3 * 45.8 + 50, 45.8, 2.5}},
           {"multimodal_dijkstra", "false", along_the_bus_line, by_bus},
       }) {
    SCOPED_TRACE(std::string(key) + " " + value);
    // Limits are set before the city is loaded, so each case needs a city of its own.
    City city = city_with_transit();
    city.routing_model[key] = value;
    const Loaded_City loaded(city);
    expect_answer(routed(request), answer);
  }
}

// The bus passes the fourth block by, but whoever walks there pays less than for the wait.
TEST(Multimodal_Routes, GoOnFromAStopOnlyByTheCheapestWayThere) {
  // Walking to the last stop costs 3 * (7.2 + 4 * 144), about 1,750. The wait from 8:05 until a
  // bus at 8:15 costs about 1,757 before the ride has even begun, so the walk wins at that stop.
  // It has used up 800 m, though, and can't go on to the ninth block within 1,500 m. The bus trip
  // with five blocks of walking is not kept as a second choice, and the request fails.
  const Grid grid = {.size = 10};
  City city = city_with_transit(grid, {.bus = {}, .rail = {}, .lines = {{{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}}}});
  city.routing_model["walkThreshold"] = "1500";  // nine blocks are 1,800 m
  const Loaded_City loaded(city);
  expect_answer(routed({Mode::BUS, {0, 0}, {9, 0}, eight + 300}, grid), {Mode::FAIL_ROUTE_WALK_AND_TRANSIT});
}

// Up to 40 passengers all have seats. With 45 the rider has to stand, and the 110 s count half as
// much again, which adds 55. With 50 a term for crowding comes on top, and at 80 the bus is full
// and people walk.
TEST(Multimodal_Routes, PayForStandingAndCrowdingAndLetFullVehiclesPass) {
  const Loaded_City loaded(city_with_transit());
  Transit_Vehicle_Trip& bus = trip_of(pattern(1, 0), bus_at_eight);  // 40 seats, 80 places
  // Only the cost changes with the load; wait and fare stay those of the usual trip.
  const auto costing = [](float more) { return Answer{Mode::BUS, by_bus.legs, by_bus.cost + more, 45.8, 2.5}; };
  for (const auto& [load, answer] : std::initializer_list<std::pair<float, Answer>>{
           {40, by_bus}, {45, costing(55)}, {50, costing(55 + std::exp(3.2f) / 0.96f)}, {80, on_foot}}) {
    SCOPED_TRACE(load);
    // Every stop gets the load anew, since the trip still has that of the case before.
    for (int stop = 0; stop < bus._number_of_stops; ++stop) bus._expected_loads[stop] = load;
    expect_answer(routed(along_the_bus_line), answer);
  }
}

TEST(Multimodal_Routes, KnowThePeaksByTheClock) {
  City city = city_with_transit();
  city.scenario["starting_time_hh_mm"] = R"("06:00")";
  const Loaded_City loaded(city);
  // Plans count from the start of the scenario, so this is one minute to eight by the clock. Taken
  // as a time of day it would be before two, and the ride would be weighted 0.8 instead of 0.7, 2
  // more in cost.
  const Movement_Plan plan = routed({Mode::RAIL, {0, 4}, {2, 4}, eight - 60 - 6 * 3600});
  expect_answer(plan, {Mode::RAIL, "walk ride walk", 2 * 28.4 + 2 * 45.8 + 0.7 * 20, 45.8, 2});
}

TEST(Multimodal_Routes, TakeNoTripThatIsOutOfService) {
  const Loaded_City loaded(city_with_transit());
  // The next bus comes 15 minutes later, and waiting for it at a weight of 3 costs more than the
  // whole walk.
  trip_of(pattern(1, 0), bus_at_eight)._in_service = false;
  expect_answer(routed(along_the_bus_line), on_foot);
}

// One line of three stops, with a trip that leaves them at 29000 and 29300 and ends at 29600.
TEST(Multimodal_Routes, StayAboardWhateverElseRunsAndHoweverLongTheStop) {
  struct Case {
    const char* why;
    std::vector<io::Transit_Trips_Schedule> other_trip;
    double stay = 0;
  };
  const auto other = [](double middle, double end) -> std::vector<io::Transit_Trips_Schedule> {
    // The other trip leaves the first stop at 28700, before anybody who sets out at 28800 can be
    // there, so it could only be boarded in the middle.
    const long long id = trip(pattern(1, 0), 1);
    return {{id, 0, 28700, 28700}, {id, 1, middle, middle}, {id, 2, end, end}};
  };
  const Grid grid = {.size = 30};
  for (const auto& [why, other_trip, stay] : std::initializer_list<Case>{
           {"a slow trip leaves the middle stop soon after", other(29420, 30300)},
           {"or beyond the wait limit", other(30560, 31300)},
           {"a stay of 21 minutes", other(28800, 28900), 1260},
       }) {
    // One second of headway within two seconds gives exactly two trips, whose times are replaced
    // below.
    const Service twice = {.headway = 1, .first_departure = 29000, .end = 29002};
    City city = city_with_transit(grid, {.bus = {}, .rail = {}, .lines = {{{{0, 0}, {14, 0}, {28, 0}}, twice}}});
    const long long own = trip(pattern(1, 0), 0);
    auto& schedule = city.rows<io::Transit_Trips_Schedule>();
    // The generated rows of both trips go first, or the stops would have two times each.
    std::erase_if(schedule, [&](const auto& row) { return row.trip_id == own || row.trip_id == own + 1; });
    schedule.insert(schedule.end(),
                    {{own, 0, 29000, 29000}, {own, 1, 29300, 29300 + stay}, {own, 2, 29600 + stay, 29600 + stay}});
    schedule.insert(schedule.end(), other_trip.begin(), other_trip.end());
    const Loaded_City loaded(city);
    const Movement_Plan plan = routed({Mode::BUS, {0, 0}, {28, 0}, 28800}, grid);
    EXPECT_EQ(summary(plan).legs, "walk ride walk") << why;
    // The trip ends at 29600 plus the stay, 800 s after the departure, and 7 s lead away from the
    // stop.
    EXPECT_NEAR(plan.routed_travel_time, 800 + stay + 7, 0.01) << why;
  }
}

TEST(Multimodal_Routes, TimePlacesBesideOneWalkwayByTheirOffsetsAndSetbacks) {
  struct Case {
    const char* why;
    double length, from, to, setback;
    float seconds;
    int direction;
  };
  const Grid grid;
  const int way = walkway(grid.east_street(0, 0));
  // The pace is 0.72 s per metre: from 10 to 990 it is 980 m and 705.6 s. Setbacks count at both
  // ends, so two of 10 m take 14.4 s even between places at the same offset. The last case has a
  // link of 9 cm, whose own time must not set the pace for the setback.
  for (const Case& c : std::initializer_list<Case>{
           {"from end to end", 1000, 10, 990, 0, 705.6, 0},
           {"and back", 1000, 990, 10, 0, 705.6, 1},
           {"next door", 1000, 499, 501, 0, 1.44, 0},
           {"across the street", 1000, 500, 500, 10, 14.4, 0},
           {"a setback isn't walked at the pace of a tiny link", 0.09, 0, 0, 10, 14.4, 0},
       }) {
    City city = city_with_transit();
    std::ranges::find(city.rows<io::Transit_Walk>(), way, &io::Transit_Walk::walk_link)->length = c.length;
    // Only locations 1 and 2 are moved to the walkway; the rest keep their places.
    for (io::Location& place : std::span(city.rows<io::Location>()).first(2)) {
      place.walk_link = way;
      place.walk_offset = place.location == 1 ? c.from : c.to;
      place.walk_setback = c.setback;
    }
    const Loaded_City loaded(city);
    const Route route = ask(compute_multimodal_route, 1, 2, eight, QUENDAR_WALK);
    EXPECT_NEAR(route.cost, c.seconds, 0.01) << c.why;
    // Links are numbered twice the walkway's number, plus 1 against its direction, so this also
    // checks which way one walks.
    EXPECT_THAT(route.links, ElementsAre(2 * way + c.direction)) << c.why;
    if (c.setback > 0) {
      // On the way to another link the first one takes the setback, 7.2 s, and half of the 1,000
      // m, 360 s. On the tiny link that half is next to nothing.
      EXPECT_NEAR(ask(compute_multimodal_route, 1, 7, eight, QUENDAR_WALK).times.front(),
                  7.2 + (c.length > 1 ? 360 : 0), 0.01)
          << c.why;
    }
  }
}

// Three lines in a row, of 1,000 m and 100 s each; one leaves every minute.
TEST(Multimodal_Routes, DoubleThePenaltyWithEachTransferAndCountAFerryAsNeitherBusNorRail) {
  // Each vehicle arrives 100 s after a full minute and the next leaves 20 s later, so the waits
  // are 45.8, 20 and 20 s. All 85.8 are in the cost, but the ferry's 20 belong to neither bus nor
  // rail, which leaves 65.8 in the summary. The penalty is 100 for the first transfer and 200 for
  // the second.
  const Grid grid = {.size = 16};
  const Service bus = {.headway = 60, .first_departure = eight, .end = eight + 600};
  Service ferry = bus;
  // Route type 4 is a ferry in GTFS.
  ferry.route_type = 4;
  City city = city_with_transit(
      grid, {.bus = {},
             .rail = {},
             .lines = {{{{0, 0}, {5, 0}}, bus}, {{{5, 0}, {10, 0}}, ferry}, {{{10, 0}, {15, 0}}, bus}}});
  city.routing_model["transferPenalty"] = "100";
  const Loaded_City loaded(city);
  const Movement_Plan plan = routed({Mode::BUS, {0, 0}, {15, 0}}, grid);
  expect_answer(plan, {Mode::BUS, "walk ride ride ride walk", 3 * 28.4 + 3 * 85.8 + 300 + 100 + 200, 65.8, 3});
  // The two buses alone count here, 100 s each.
  EXPECT_EQ(plan.mm_path_totals.bus_ivt_time, 200);
  EXPECT_EQ(plan.mm_path_totals.transfer_pen, 300);
}

TEST(Multimodal_Routes, DriveForThreeMinutesAndBoardATrainFirst) {
  const Grid grid = {.size = 40};
  const Loaded_City loaded(city_with_transit(grid));
  const Movement_Plan plan = routed({Mode::PARK_AND_RIDE, {0, 0}, {36, 36}}, grid);
  EXPECT_EQ(plan.mode(), Mode::PARK_AND_RAIL);
  EXPECT_THAT(summary(plan).legs, testing::StartsWith("car walk ride"));
  EXPECT_GT(plan.mm_path_totals.car_time, 180);

  const Movement_Plan cheaper_by_car = routed({Mode::PARK_AND_RIDE, {0, 0}, {14, 14}}, grid);
  EXPECT_FALSE(cheaper_by_car.valid_trajectory);
  // The mode asked for stays in the history, and the failure comes last.
  EXPECT_THAT(cheaper_by_car.mode_history,
              ElementsAre(Mode::PARK_AND_RIDE, Mode::PARK_AND_RIDE, Mode::FAIL_ROUTE_DRIVE_TO_TRANSIT));
}

TEST(Multimodal_Routes, DriveToATrainInTheLanesForAutomatedVehiclesToo) {
  const Grid grid = {.size = 40};
  City city = city_with_transit(grid);
  // Each local road gets such a lane in both directions, so the drive meets them wherever it goes.
  for (const io::Link& road : city.rows<io::Link>())
    for (int direction = 0; direction < 2 && road.type == "LOCAL"; ++direction)
      city.rows<io::Restricted_Lanes>().push_back({static_cast<int>(road.link), direction, "CAV", 1, 30, 2000});
  const Loaded_City loaded(city);
  const Movement_Plan plan = routed({Mode::PARK_AND_RIDE, {0, 0}, {36, 36}}, grid);
  EXPECT_EQ(plan.mode(), Mode::PARK_AND_RAIL);
  // At least one link must have a general-purpose link beside it, which shows that the route has
  // really used the new lanes.
  EXPECT_TRUE(std::ranges::any_of(plan.trajectory_container,
                                  [](const Trajectory_Unit& unit) { return unit.link->general_purpose_link; }));
}

TEST(Multimodal_Routes, DriveRoundARoadThatIsClosed) {
  const Grid grid = {.size = 40};
  const Roads loaded(city_with_transit(grid));
  const Request request = {Mode::PARK_AND_RIDE, {0, 0}, {36, 36}};
  const Movement_Plan before = routed(request, grid);
  // The third link of the first route is the one to close. The check below makes sure that it is a
  // road and no walkway.
  Link& road = *before.trajectory_container[2].link;
  ASSERT_TRUE(road.is_road());
  road.num_lanes = 0;
  // Taking the lanes away is not the whole closure: the turn from the link before gets the largest
  // penalty as well, so that the same request has to find another way.
  loaded.set_turn_penalty(before.trajectory_container[1].link->uuid, road.uuid, std::numeric_limits<float>::max());
  const Movement_Plan after = routed(request, grid);
  EXPECT_EQ(after.mode(), Mode::PARK_AND_RAIL);
  EXPECT_EQ(std::ranges::count(after.trajectory_container, &road, &Trajectory_Unit::link), 0);
}

TEST(Multimodal_Routes, LeadBackToAParkedCar) {
  const Loaded_City loaded(city_with_transit());
  const Grid grid;
  Movement_Plan plan = plan_trip(grid.location(0, 4), grid.location(0, 0), eight - 60, Mode::RIDE_AND_UNPARK);
  // The car must be named before the plan is routed, as a request to unpark fails without it.
  plan.parking_walk_link = &link_of(walkway(grid.east_street(4, 4)), 1);
  route(plan);
  // The car stands half a block on, so the walk is 7.2 + 7 + 7 s and 72 s more.
  expect_answer(plan, {Mode::RAIL_AND_UNPARK, "walk ride walk", 3 * (21.2 + 72) + 2 * 45.8 + 0.7 * 60, 45.8, 3.5});
  // The plan ends at the walkway beside the car and no longer at the location it was made for. Its
  // direction is the one walked in, not the one the car was given with.
  EXPECT_EQ(plan.destination_link, &link_of(walkway(grid.east_street(4, 4)), 0));
}

TEST(Multimodal_Routes, HailARideWhereAnOperatorOffersOne) {
  const Loaded_City loaded(city_with_transit());
  Network& network = loaded.network();
  const Ride_Hailing fleet(loaded);

  // A block costs $0.4006, which is worth 80.12 s; the fare of the first one is no part of the cost.
  const Request request = {Mode::TNC_AND_RIDE, {0, 0}, {4, 0}};
  // The ride covers four blocks and a little more at 22 s each, weighted by 5. The fare adds
  // 80.123 s for each block but the first. All four blocks are still paid for, 4 * 0.4006 = 1.60.
  const float ride = 5 * 4.005f * 22 + 3.005f * 80.123f;
  expect_answer(routed(request), {Mode::TAXI, "car", ride + 3 * 20, 0, 1.6});

  loaded.scenario().tnc_feedback = true;
  // The table needs an entry per zone before one can be set.
  network._tnc_wait_tables.resize(network._zones_by_index.size());
  // The 0.495 minutes are 29.7 s and count as 30 in place of the 20 s used without feedback.
  network._tnc_wait_tables[0][1][8] = 0.495f;  // minutes
  expect_answer(routed(request), {Mode::TAXI, "car", ride + 3 * 30, 0, 1.6});
}

// The train is much cheaper than a ride all the way, and the pick-up after it counts as a transfer.
TEST(Multimodal_Routes, HailARideFromTheTrain) {
  const Grid grid = {.size = 30};
  // A single line runs along one edge of the city, so the destination, twenty blocks off, needs
  // another means from the last station.
  const Loaded_City loaded(
      city_with_transit(grid, {.bus = {}, .rail = {}, .lines = {{{{0, 0}, {28, 0}}, Service::subway()}}}));
  const Ride_Hailing fleet(loaded);
  const Movement_Plan plan = routed({Mode::TNC_AND_RIDE, {0, 0}, {28, 20}}, grid);
  EXPECT_EQ(plan.mode(), Mode::TNC_AND_RIDE);
  EXPECT_THAT(summary(plan).legs, testing::StartsWith("walk ride walk car"));
  // There is just one ride on transit, so the whole 900 comes from changing to the car.
  EXPECT_EQ(plan.mm_path_totals.transfer_pen, 900);
  EXPECT_EQ(plan.mm_path_totals.tnc_count, 1);
  EXPECT_EQ(plan.mm_path_totals.tnc_wait_time, 20);
}

TEST(Multimodal_Routes, ReachTheHostWithTheTimeOfEachLink) {
  const Loaded_City loaded(city_with_transit());
  const Grid grid;
  // The host gets plain link numbers, twice the link's number plus its direction, with a time for
  // each link.
  const Route route = ask(compute_multimodal_route, grid.location(0, 2), grid.location(2, 2), eight - 60, QUENDAR_BUS);
  EXPECT_THAT(route.links,
              ElementsAre(2 * walkway(grid.east_street(0, 2)) + 1, 2 * stop_walkway(bus_agency, grid.node(0, 2)),
                          2 * transit_link(pattern(1, 0), 0), 2 * transit_link(pattern(1, 0), 1),
                          2 * stop_walkway(bus_agency, grid.node(2, 2)) + 1, 2 * walkway(grid.east_street(2, 2))));
  // Waiting belongs to the link on which one boards: 45.8 s and 20 s of riding. The next has 10 s
  // at the stop and 20 s of riding.
  EXPECT_THAT(route.times, testing::Pointwise(testing::FloatNear(0.001f), {7.2f, 7.0f, 45.8f + 20, 30.0f, 7.0f, 7.2f}));
  // The times add up to 124.2 s, and the cost leaves out the 7.2 s on the last link. Here it is in
  // seconds, without weights.
  EXPECT_FLOAT_EQ(route.cost, 117);
}

}  // namespace
}  // namespace city
