// Requests, from the order to the row.
#include <algorithm>
#include <cmath>

#include <log4cpp/Category.hh>

#include "Cab_City.h"
#include "core/Logging.h"
#include "core/World.h"
#include "micromobility_operations/Micromobility_Agency.h"
#include "micromobility_operations/Micromobility_Vehicle.h"
#include "repository/Keyed_Random.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"

namespace city {
namespace {

using testing::HasSubstr;

// Passed to Cab_City::order as the change to make to a request, this rules out sharing, so that a
// test can make a second rider wait for the car.
void alone(TNC_Request& request) { request._pooled = false; }

// Car 2 is three blocks from the rider and car 1 far off at (11, 11), so car 2 must come whichever
// idle structure is searched.
TEST(Rides, TheNearestCarComesAndIsPaidFromBoardingOn) {
  for (const Idle_Structure idle : {Idle_Structure::none, Idle_Structure::by_zone, Idle_Structure::rtree}) {
    Cab_City city(cab_city(), 2, idle);
    city.add_car({11, 11});
    city.add_car({0, 0});
    const Rider& rider = city.order(10, {3, 0}, {7, 0}, alone);
    city.run();

    EXPECT_EQ(rider.story, "boarded alighted");
    EXPECT_THAT(rider.links, testing::ElementsAre(grid.eastward(3, 0), grid.eastward(4, 0), grid.eastward(5, 0),
                                                  grid.eastward(6, 0), grid.eastward(7, 0)));
    EXPECT_EQ(city.legs_of(2), "pd");
    EXPECT_EQ(city.ask("SELECT tnc_operator, TNC_request_id, assigned_vehicle, assignment_time, number_of_attempts, "
                       "round(distance * 1609.344) FROM TNC_Request"),
              "Cabs|1|2|11.0|1|1000.0");
    // The fare is 2.5 plus 1 a mile plus 1 per 240 s between pickup and dropoff; the drive to the
    // pickup adds nothing. Distances are in miles, hence the factor of 1609.344 above to get 1000
    // m.
    EXPECT_NEAR(city.number("SELECT fare - distance - (dropoff_time - pickup_time) / 240 FROM TNC_Request"), 2.5, 1e-4);
    // Trip rows run 21600 s, or six hours, ahead of request rows: the assignment at 11 s becomes
    // 21611. The first row is the drive to the pickup, so it has 0 passengers.
    EXPECT_EQ(city.ask("SELECT start, origin, destination, passengers, request FROM TNC_Trip LIMIT 1"),
              "21611.0|1|4|0|1");

    const float fare = static_cast<float>(city.number("SELECT sum(fare) FROM TNC_Trip"));
    EXPECT_FLOAT_EQ(std::ranges::max(city.loaded.network()._zones_by_index[0]->_tnc_fare_by_hour), fare);
    const auto& waits = city.chooser._zone_statistics.waits.sum;
    // The wait is booked in minutes, from the order at 10 s and less another 30 s. Adding both
    // columns leaves open in which of them it was booked.
    EXPECT_NEAR(waits(0, 0) + waits(0, 1), (city.number("SELECT pickup_time FROM TNC_Request") - 10 - 30) / 60, 1e-4);
  }
}

// The two functions change the requests made at 0 s and at 60 s; an empty one stands for a request
// left as it is. In legs, p is a pickup and d a dropoff, so "ppdd" is a shared ride and "pd pd"
// one ride after the other.
struct Sharing_Case {
  const char* why;
  std::function<void(TNC_Request&)> first;
  std::function<void(TNC_Request&)> second;
  const char* legs;
};

// The second rider asks when the first is on board, and waits further down the same street.
TEST(Rides, AreSharedIfAllAreWillingAndThereIsRoom) {
  const auto party_of = [](int size) { return [size](TNC_Request& request) { request._party_size = size; }; };
  // Two and two make four, while three and two make five, one more than the seats. With a reserve
  // time of -560, 560 s have passed when the first rider asks, but 620 s when the second does.
  const Sharing_Case cases[] = {
      {"the car turns to the new pickup", {}, {}, "ppdd"},
      {"the first wants to ride alone", alone, {}, "pd pd"},
      {"so does the second", {}, alone, "pd pd"},
      {"two and two fit four seats", party_of(2), party_of(2), "ppdd"},
      {"three and two don't", party_of(3), party_of(2), "pd pd"},
      {"the first is late already", [](TNC_Request& request) { request._reserve_time = -1000; }, {}, "pd pd"},
      {"or has become so on the way", [](TNC_Request& request) { request._reserve_time = -560; }, {}, "pd pd"},
  };
  for (const auto& [why, first, second, legs] : cases) {
    Cab_City city;
    city.add_car({0, 0});
    city.order(0, {0, 0}, {10, 0}, first);
    // The second rider must arrive in each case, whether shared or served after the first, so this
    // is the story that is checked.
    const Rider& rider = city.order(60, {5, 0}, {8, 0}, second);
    city.run();
    EXPECT_EQ(city.legs_of(), legs) << why;
    EXPECT_EQ(rider.story, "boarded alighted") << why;
  }
}

// The first car would drive less for the second rider than the idle one, but take the first rider a long way round.
TEST(Rides, AreNotSharedWhereThatCostsTheRidersMoreThanItSaves) {
  Cab_City city;
  city.add_car({0, 0});
  city.add_car({5, 1});
  city.order(0, {0, 0}, {10, 0});
  // Car 1 passes (5, 0) anyway, but the drop at (5, 2) would take the first rider two blocks off
  // the street. Car 2 waits one block from the pickup.
  city.order(60, {5, 0}, {5, 2});
  city.run();
  EXPECT_EQ(city.legs_of(1), "pd");
  EXPECT_EQ(city.legs_of(2), "pd");
}

TEST(Rides, ASharedOneHasEachLinkOnce) {
  Cab_City city;
  city.add_car({0, 0});
  const Rider& first = city.order(0, {0, 0}, {10, 0});
  const Rider& second = city.order(60, {5, 0}, {8, 0});
  city.run();
  // The car stops for the second rider in the middle of the first one's ride, so one leg ends on
  // the street where the next begins. That street must not be entered twice in a row.
  EXPECT_EQ(std::ranges::adjacent_find(first.links), first.links.end());
  EXPECT_THAT(first.links, testing::IsSupersetOf(second.links));
  // From x = 5 to x = 8 the ride touches four streets at most.
  EXPECT_LE(second.links.size(), 4U);
  // The four legs carry nobody, the first rider, both, and then the one who is left. The leg that
  // starts empty has the initial status -1, those with riders on board -2.
  EXPECT_EQ(city.ask("SELECT group_concat(passengers), group_concat(init_status) FROM TNC_Trip"),
            "0,1,2,1|-1,-2,-2,-2");
}

// The second rider asks from next door, on the street to which the car is driving already.
TEST(Rides, SayWhereTheyLedIfTheCarTurnsToANeighbour) {
  City plan = cab_city();
  const int street = grid.street_of_location(8, 0);
  const int next_door = grid.location(7, 0);
  // With this row changed, (7, 0) and (8, 0) lie on the same street, so the car needs no new route
  // to serve the neighbour first.
  for (io::Location_Links& road : plan.rows<io::Location_Links>())
    if (static_cast<int>(road.location) == next_door) road.link = street;
  Cab_City city(plan);
  city.add_car({0, 0});
  city.order(0, {8, 0}, {8, 5});
  city.order(60, {7, 0}, {8, 5});
  city.run();
  // The first row must name the place and the request the car stopped for, not those it set out
  // for.
  EXPECT_EQ(city.ask("SELECT destination, request FROM TNC_Trip LIMIT 1"), std::to_string(next_door) + "|2");
}

// The car is on its way to both when the run ends, so it has made none of their four stops.
TEST(Rides, ThatTheEndCutsShortAreMarkedAtEachStop) {
  Cab_City city;
  city.add_car({0, 0});
  for (int i = 0; i < 2; ++i) city.order(3500, {10, 0}, {11, 11});
  city.run();
  // Two requests with two stops make four rows. Since the least mark is 3, no row has escaped it.
  EXPECT_EQ(city.ask("SELECT count(*), min(has_artificial_trip) FROM TNC_Trip"), "4|3");
}

TEST(Rides, WaitForTheirTimeForTheirPassengerAndForTheirGoods) {
  Cab_City city;
  // A car stands at the door of each rider, so the differences in pickup time come from the
  // waiting and not from driving.
  for (const int y : {0, 4, 8}) city.add_car({0, y});
  city.order(0, {0, 0}, {3, 0}, [](TNC_Request& request) { request._reserve_time = 999.5f; });
  city.order(1, {0, 4}, {3, 4}, [](TNC_Request& request) { request._access_walk_duration = 200; });
  city.order(2, {0, 8}, {3, 8}, [](TNC_Request& request) {
    request._accumulate_distance = true;
    request._prep_duration = 600;
  });
  city.run();
  // The reserve time of 999.5 holds the assignment back until 1000. The walk and the preparation
  // do not: those requests are assigned at 2 and 3 s, and their pickups follow at 1 + 200 = 201 s
  // and 2 + 600 = 602 s, counted from the order.
  EXPECT_EQ(city.ask("SELECT assignment_time, pickup_time FROM TNC_Request ORDER BY TNC_request_id"),
            "1000.0|1031.0\n2.0|201.0\n3.0|602.0");
}

TEST(Rides, ThatFindNoCarAreTriedAgainAndThenRefused) {
  Cab_City city;
  city.add_car({0, 0});
  city.cabs._strategies.assignment->_max_assignment_wait = 90;
  const Rider& crowd = city.order(0, {0, 0}, {3, 0}, [](TNC_Request& request) { request._party_size = 5; });
  const Rider& tomorrow = city.order(1, {0, 0}, {3, 0}, [](TNC_Request& request) { request._reserve_time = 1e6; });
  city.run();
  EXPECT_EQ(crowd.story + tomorrow.story, "refusedrefused");
  // The party of five is tried four times within its 90 s, as the car has too few seats. The
  // request for 1e6 s is not due within the run, so it ends without one attempt. Neither has a
  // vehicle, which leaves the second column empty.
  EXPECT_EQ(city.ask("SELECT number_of_attempts, assigned_vehicle FROM TNC_Request"), "4|\n0|");
}

TEST(Rides, EndTheRunIfAStrategyOfTheHostsMakesNoSense) {
  // Returns its one car without looking at the span of candidates, which is how it can name a car
  // that was not offered.
  struct Favourite final : Assignment_Strategy {
    explicit Favourite(TNC_Vehicle& car) : car(car) {}
    TNC_Vehicle* _choose_vehicle(const TNC_Request&, std::span<TNC_Vehicle* const>) override { return &car; }
    TNC_Vehicle& car;
  };
  struct No_Number final : velmora::Fare_Strategy {
    float _get_fare(TNC_Request&, TNC_Service_Types, float, float) const override { return std::nanf(""); }
  };
  for (const bool is_fare : {false, true}) {
    Cab_City city;
    TNC_Vehicle& small = city.add_car({0, 0});
    if (is_fare)
      city.cabs._strategies.fare = std::make_unique<No_Number>();
    else
      city.cabs._strategies.assignment = std::make_unique<Favourite>(small);
    // A party of five keeps the car off the list of candidates, so choosing it is an error. The
    // fare case needs a party of one instead, as the ride must take place before it is billed.
    city.order(0, {0, 0}, {3, 0}, [=](TNC_Request& request) { request._party_size = is_fare ? 1 : 5; });
    EXPECT_FATAL(city.loaded.run(),
                 is_fare ? "Cabs bills a fare of nan for " : "Cabs chose car 1, which wasn't on offer");
  }
}

TEST(Rides, NeedTheZonesPositions) {
  // A zone has no usable position if a coordinate is missing or if it lies exactly on another
  // zone. In the second case just one of the two is counted, hence "1 zones".
  for (const char* position : {"y = NULL", "(x, y) = (SELECT x, y FROM Zone WHERE zone = 1)"}) {
    City city = cab_city();
    city.sql.push_back("UPDATE Zone SET " + std::string(position) + " WHERE zone = 2");
    EXPECT_TRUE(Cab_City(city).loaded.log.contains("1 zones have no position, zone 2 for one")) << position;
  }
}

// From (5, 5) on, the street to the east has no exit, but the way back starts at every location. The car enters it at
// about 55 s.
TEST(Rides, GoOnFromADeadEndByAnotherRoadOfThePlace) {
  City plan = cab_city();
  // Of the turns out of the odd-numbered streets from (5, 5) to (10, 5), only the one into street
  // + 2 stays, so a car can go on but not turn off. Direction 1 and the even-numbered streets keep
  // their turns, which leaves the way back open.
  std::erase_if(plan.rows<io::Connect>(), [](const io::Connect& turn) {
    const int street = static_cast<int>(turn.link);
    const bool is_dead_end = turn.dir == 0 && street >= grid.east_street(5, 5) && street <= grid.east_street(10, 5);
    return is_dead_end && street % 2 == 1 && static_cast<int>(turn.to_link) != street + 2;
  });
  Cab_City city(plan);
  city.add_car({4, 5});
  const Rider& on_board = city.order(0, {4, 5}, {0, 11});
  // This pickup lies inside the dead end, while the first rider wants to go west. The car has to
  // get out again with both waiting on it.
  const Rider& waiting = city.order(0, {7, 5}, {9, 9});
  city.run();
  EXPECT_EQ(on_board.story, "boarded alighted");
  EXPECT_EQ(waiting.story, "boarded alighted");
}

// No turn leads out of the street at (5, 5).
TEST(Rides, ToAnExitAreNotSharedAndLeaveTheCarOutOfReach) {
  City plan = cab_city();
  plan.scenario.erase("skim_interval_endpoint_minutes");
  std::erase_if(plan.rows<io::Connect>(),
                [](const io::Connect& turn) { return static_cast<int>(turn.link) == grid.street_of_location(5, 5); });
  Cab_City city(plan);
  city.add_car({0, 5});
  city.add_car({11, 11});
  city.order(0, {0, 5}, {10, 6});
  // Car 1 is nearer, but if it took this rider to (5, 5) it could not leave with the first one.
  // The ride goes to car 2, which then stays there.
  city.order(0, {1, 5}, {5, 5});
  // Car 2 now stands one block away at (5, 5), but no route leads from it to this rider, so car 1
  // must come.
  city.order(1800, {4, 5}, {0, 0});
  city.run();
  // The inner query puts the rows in order first, since group_concat takes them as they come.
  EXPECT_EQ(city.ask("SELECT group_concat(assigned_vehicle) FROM (SELECT * FROM TNC_Request ORDER BY TNC_request_id)"),
            "1,2,1");
}

TEST(Rides, APickupWithoutARouteIsCancelled) {
  Cab_City city(cab_city_with_an_island({5, 5}));
  city.add_car({0, 5});
  const Rider& on_board = city.order(0, {0, 5}, {10, 6});
  // Asked at 5 s, when the car is already busy with the first rider, whose ride must survive the
  // failed pickup.
  const Rider& stranded = city.order(5, {5, 5}, {10, 6});
  city.run();
  EXPECT_EQ(stranded.story, "refused");
  EXPECT_EQ(on_board.story, "boarded alighted");
  EXPECT_TRUE(city.loaded.log.contains("Could not find a route from location uuid"));
}

// Takes away the lanes of both directions from the given second on. The rows go into the plan, so
// this has to be called before a Cab_City is made from it. Each row's number is the count so far
// plus one.
void close_street(City& city, int street, int second) {
  auto& changes = city.rows<io::Link_Overrides>();
  for (const char* lanes : {"lanes_ab", "lanes_ba"})
    changes.push_back({static_cast<int>(changes.size()) + 1, street, lanes, 0, second});
}

// A rider boards at (0, 5) at 632 s, and would be at (8, 5) at 780 s. The street that closes is that of the
// destination.
TEST(Rides, EndWhereTheCarStandsIfNoRoadLeadsOn) {
  // The rider boards at 632 s. A closure at 600 s leaves the car where it is, with a fare of 0;
  // one at 700 s catches it between boarding and the expected arrival at 780 s, so the part driven
  // is paid.
  const std::tuple<const char*, int, int, const char*> cases[] = {
      {"closed before the car leaves, so there is nothing to pay", 600, grid.street_of_location(0, 5), "0\n1"},
      {"closed on the way: the car stops at the last corner", 700, grid.north_street(8, 5), "1\n1"},
  };
  for (const auto& [why, second, last_street, pays] : cases) {
    City plan = cab_city();
    close_street(plan, grid.street_of_location(8, 5), second);
    Cab_City city(plan);
    city.add_car({0, 5});
    const Rider& rider = city.order(600, {0, 5}, {8, 5});
    // A second ride for the same car shows that it is still fit for service after the first was
    // cut off. It accounts for the second line of the results below.
    city.order(1800, {0, 0}, {3, 0});
    city.run();
    EXPECT_EQ(rider.story, "boarded stranded") << why;
    EXPECT_EQ(city.ask("SELECT adjusted_destination_link FROM TNC_Request LIMIT 1"), std::to_string(last_street))
        << why;
    EXPECT_EQ(city.ask("SELECT max(has_artificial_trip) FROM TNC_Trip WHERE final_status = -2 GROUP BY request"),
              "1\n0")
        << why;
    EXPECT_EQ(city.ask("SELECT fare > 0 FROM TNC_Request"), pays) << why;
  }
}

// The nearer car stands at (0, 0), and finds no way when it sets out.
TEST(Rides, GoToACarThatCanLeave) {
  City plan = cab_city();
  close_street(plan, grid.east_street(0, 0), 0);
  Cab_City city(plan);
  city.add_car({0, 0});
  city.add_car({0, 5});
  const Rider& rider = city.order(900, {1, 2}, {8, 5});
  city.run();
  EXPECT_EQ(rider.story, "boarded alighted");
  // The rider at (1, 2) is three blocks from car 1 and four from car 2. The first attempt goes to
  // car 1 and fails for want of a route, the second to car 2.
  EXPECT_EQ(city.ask("SELECT assigned_vehicle, number_of_attempts FROM TNC_Request"), "2|2");
}

TEST(Rides, EndAtADesignatedStopWithinReach) {
  Cab_City city;
  city.add_car({0, 0});
  city.cabs._use_designated_stops = city.cabs._limit_stop_distance = true;
  city.cabs._max_distance_to_stop = 0.2f;
  city.cabs.add_stop(city.location({6, 0}));
  city.order(0, {0, 0}, {7, 0});
  city.order(900, {0, 0}, {9, 0});
  city.run();
  // Location (x, 0) has the number x + 1. The stop at (6, 0) is one block from (7, 0), so that
  // ride ends at 7 with a walk of 120 s; (9, 0) is three blocks off and keeps its own location.
  EXPECT_EQ(
      city.ask("SELECT destination_location, adjusted_destination_location, egress_walk_duration FROM TNC_Request"),
      "8|7|120.0\n10|10|0.0");
  const auto& walks = city.chooser._zone_statistics.egress_walks.sum;
  // The statistics are in minutes: 120 s and 0 s add up to 2.
  EXPECT_EQ(walks(1, 0) + walks(1, 1), 2);
}

TEST(Rides, EndAtTheDestinationItselfIfNoRoadLeadsToItsStop) {
  Cab_City city(cab_city_with_an_island({6, 0}));
  city.add_car({0, 0});
  // Without the limit on distance, the stop two blocks from the destination would be used if a
  // road led to it.
  city.cabs._use_designated_stops = true;
  city.cabs.add_stop(city.location({6, 0}));
  const Rider& rider = city.order(0, {0, 0}, {8, 0});
  city.run();
  EXPECT_EQ(rider.story, "boarded alighted");
  EXPECT_EQ(city.ask("SELECT adjusted_destination_location, egress_walk_duration FROM TNC_Request"), "9|0.0");
}

TEST(Rides, TellWhoWasOnBoardOfACarThatWasTakenOutOfAJam) {
  Cab_City city;
  TNC_Vehicle& car = city.add_car({0, 0});
  const Rider& rider = city.order(0, {0, 0}, {10, 0});
  // The only car must be back in service for this ride, although it was taken off the road at 100
  // s.
  const Rider& next = city.order(600, {10, 0}, {6, 0});
  city.script.at(100, [&] { car.artificial_trip = velmora::Artificial_Trip::removed_by_congestion; });
  city.run();
  EXPECT_EQ(rider.story, "boarded jammed");
  EXPECT_EQ(next.story, "boarded alighted");
}

TEST(Rides, AnEscooterIsOfferedWhereItWasTaken) {
  City plan = cab_city();
  add_transit(plan);
  Cab_City city(plan);
  city.add_car({0, 0});
  city.cabs._use_designated_stops = true;
  city.cabs.add_stop(city.location({8, 0}));
  Micromobility_Agency& agency = *city.loaded.network()._micromobility_agencies_container.front();
  Micromobility_Vehicle& escooter = agency.add_escooter(std::make_shared<io::Vehicle>(), city.location({2, 0}));
  auto request = velmora::Make_Owned<TNC_Request>(city.place({2, 0}), Place{.link = city.place({5, 0}).link});
  // The destination was given as a link alone, so its location is set by hand. The designated stop
  // at (8, 0) must not replace it, as an escooter is left where its rider goes.
  request->_adjusted_destination_location = &city.location({5, 0});
  request->_escooter = agency.claim_nearest(city.location({2, 0}));
  city.cabs._assign_TNC(std::move(request));
  city.loaded.run();
  EXPECT_EQ(escooter._location, &city.location({5, 0}));
  // Claiming it again shows that the agency has it back on offer, at the new place.
  EXPECT_EQ(agency.claim_nearest(city.location({5, 0})), &escooter);
}

// No car sets out from 3597 s on. At 3588 s this one has no time left to wait at the curb, but for driving off.
TEST(Rides, SkipOnlyTheStopsThatAreDueTooLate) {
  Cab_City city;
  city.add_car({0, 0});
  const Rider& rider = city.order(3586, {0, 0}, {10, 0});
  velmora::Log::Log().setPriority(velmora::log_priority::debug);
  city.run();
  // The priority belongs to the one log of the process, so it is set back for the tests that
  // follow.
  velmora::Log::Log().setPriority(velmora::log_priority::info);
  EXPECT_EQ(rider.story, "boarded cut short");
  // The pickup was made without driving. The dropoff has the mark 3 of a stop cut short by the
  // end, but the car did cover some distance towards it.
  EXPECT_EQ(city.ask("SELECT final_status, has_artificial_trip, travel_distance > 0 FROM TNC_Trip"), "-1|0|0\n-2|3|1");
  EXPECT_TRUE(city.loaded.log.contains("Skipping pickup for veh 0"));
  EXPECT_FALSE(city.loaded.log.contains("Skipping dropoff for veh 0"));
}

// A rider asks in each of the last 200 seconds, so that the end finds cars in every state.
TEST(Rides, AllEndWithTheRun) {
  Cab_City city;
  std::vector<const Rider*> riders;
  for (int i = 0; i < 200; ++i) {
    if (i % 2 == 0) city.add_car({i % 11, i % 7});
    // Orders come from 3400 to 3599 s, with a car for every other one. Trips go one or two blocks
    // east, to x = 10 at most, which stays on the grid.
    riders.push_back(&city.order(3400 + i, {i % 9, i % 5}, {i % 9 + 1 + i % 2, i % 5}));
  }
  city.run();
  for (const Rider* rider : riders)
    EXPECT_THAT(rider->story, testing::AnyOf("boarded alighted", "boarded cut short", "refused"));
  // This rider asks at 3599 s, after the last moment at which a car sets out.
  EXPECT_EQ(riders.back()->story, "refused");
  // Every request that got a car must end in one paid dropoff, even if the end cut it short.
  // Counting the column passes over requests without a car.
  EXPECT_EQ(city.ask("SELECT count(*) FROM TNC_Trip WHERE final_status = -2 AND fare > 0"),
            city.ask("SELECT count(assigned_vehicle) FROM TNC_Request"));
  EXPECT_LE(city.number(R"(SELECT max("end") FROM TNC_Trip)"), 7 * 3600);
}

TEST(Rides, AllEndWithARunThatIsStopped) {
  Cab_City city;
  city.add_car({0, 0});
  const Rider& on_board = city.order(0, {0, 0}, {10, 0}, alone);
  const Rider& waiting = city.order(0, {0, 0}, {10, 0}, alone);
  city.script.at(100, [] { velmora::World::Instance().Stop_Mid_Simulation(); });
  city.run();
  EXPECT_EQ(on_board.story, "boarded cut short");
  EXPECT_EQ(waiting.story, "refused");
}

TEST(Rides, AreTheSameOnOneWorkerAndOnEight) {
  const auto rides_on = [](int workers) {
    Cab_City city(cab_city(), workers);
    velmora::Keyed_Random random(1);
    // Braces evaluate from left to right, so x is drawn before y and both runs get the same points
    // from the same seed.
    const auto anywhere = [&] { return Point{static_cast<int>(random() % 12), static_cast<int>(random() % 12)}; };
    for (int car = 0; car < 150; ++car) city.add_car(anywhere());
    for (int rider = 0; rider < 2000; ++rider) {
      // Drawn before the call, because the order in which the arguments of a function are
      // evaluated is not fixed.
      const Point from = anywhere();
      // The integer division sends ten riders at once every 15 s, up to 2985 s, so that many
      // requests compete for cars in the same second.
      city.order(rider / 10 * 15, from, anywhere());
    }
    city.run();
    return city.ask(
        "SELECT assigned_vehicle, pickup_time, dropoff_time, fare FROM TNC_Request ORDER BY TNC_request_id");
  };
  // Compared as a plain truth value, so that a failure does not print two tables of 2000 rows.
  EXPECT_TRUE(rides_on(1) == rides_on(8));
}

TEST(Cars, AnEventThatDoesNotFitTheirStatusIsFatal) {
  const std::pair<velmora::sub_iteration::Step, const char*> cases[] = {
      {velmora::sub_iteration::tnc_dropoff, "Status do not match subiteration."},
      {velmora::sub_iteration::tnc_idle_stay, "Shouldn't come here in the current control flow."},
  };
  for (const auto& [step, message] : cases) {
    Cab_City city;
    // The car is idle, so neither step fits its status. Loading the event by hand gets round the
    // code that would otherwise pick a step to suit.
    city.add_car({0, 0}).Load_Event(TNC_Vehicle::move_TNC_in_network, 5, step);
    EXPECT_THAT(support::error_of([&] { city.loaded.run(); }), HasSubstr(message));
  }
}

}  // namespace
}  // namespace city
