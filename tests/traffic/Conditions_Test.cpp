// What events, overrides and tolls do to a road, and what routing hears of it.
#include "Traffic_City.h"
#include "city/Operations.h"
#include "routing/Routable_Network.h"

namespace traffic_test {
namespace {

// A code is twice a link's number plus its direction, 0 for ab and 1 for ba. The input tables
// therefore get road / 2, while city.link() and city.traffic() take the code itself.
const int road = street[1];

// The event names the link without a direction. The pair of key and value is the reading that
// decides how strongly the weather acts, and start and end are seconds of the run.
void add_weather(City& city, int start, int end, const char* type, const char* key, const char* value) {
  add_event(city, {.event = "Weather", .start_time = start, .end_time = end}, {road / 2},
            {{"type", type}, {key, value}});
}

void add_accident(City& city, int start, int end, int lanes_closed) {
  add_event(city, {.event = "Accident", .start_time = start, .end_time = end}, {road / 2},
            {{"lanes_closed", std::to_string(lanes_closed)}});
}

// Rows are numbered in the order in which they are added, not by the time they fall due, so a test
// can put a later change first. A row has no end: its value holds until another row for the same
// field replaces it.
void add_override(City& city, const char* field, int value, int from) {
  auto& rows = city.rows<io::Link_Overrides>();
  rows.push_back({static_cast<int>(rows.size()) + 1, road / 2, field, value, from});
}

// The seconds that a kind of routable network reckons from the start of `road` to that of the next link.
float routed_time(const Traffic_City& city, const std::vector<Routable_Network*>& kind) {
  // Both links are offered as ends, so that the path has one step for each. The second step's time
  // includes the drive over street[2], whose free-flow time comes off again, which leaves 20 s for
  // an empty road of 200 m at 10 m/s. A path of another length gives -1.
  const std::vector<Link*> ends = city.links({road, street[2]});
  const auto& steps = kind.front()->compute_road_path({.value_of_time = 18}, {{&ends[0], 1}, {&ends[1], 1}}, 0).steps;
  return steps.size() == 2 ? steps[1].time - ends[1]->link_fftt : -1;
}

// Each case builds a city of its own, and its states are read while the run passes their seconds.
// Most of those lie in the middle of a period, where a delay of one interval in taking up a change
// does not matter.
TEST(Conditions, AreThoseOfTheEventsAndOverridesOfTheMoment) {
  struct State {
    int second, lanes;
    float speed, capacity;  // shares of the road's own; the capacity is a lane's
  };
  struct Case {
    const char* why;
    Change change;
    std::vector<State> states;
  };
  constexpr float mph = 62;
  for (const Case& row : std::initializer_list<Case>{
           {"one weather follows the other",
            [](City& city) {
              // One event ends in the second in which the next begins. At 90 the snow's shares
              // must hold alone, at 150 those of the rain, and at 210 the road must have its own
              // values back, without a remainder of either.
              add_weather(city, 60, 120, "snow", "snowdepthm", "0.3");
              add_weather(city, 120, 180, "rain", "precipm", "0.5");
            },
            {{30, 3, 1, 1}, {90, 3, 0.86f, 0.89f}, {150, 3, 0.93f, 0.86f}, {210, 3, 1, 1}}},
           {"cold, and then fog",
            [](City& city) {
              add_weather(city, 60, 120, "temperature", "temperature", "34");
              // The readings -4 and -5 lie on the two sides of a step: one degree takes the share
              // of capacity from 0.98 to 0.91.
              add_weather(city, 120, 180, "temperature", "temperature", "-4");
              add_weather(city, 180, 240, "temperature", "temperature", "-5");
              add_weather(city, 240, 300, "visibility", "vism", "0.5");
            },
            {{90, 3, 0.99f, 0.99f},
             {150, 3, 0.98f, 0.98f},
             {210, 3, 0.94f, 0.91f},
             {270, 3, 0.93f, 0.88f},
             {330, 3, 1, 1}}},
           {"the latest weather holds while it lasts",
            [](City& city) {
              add_weather(city, 60, 300, "snow", "snowdepthm", "2");
              // The wind lies within the time of the snow. At 150 its 0.98 replaces the snow's 0.2
              // instead of being multiplied with it, and at 210 the snow, which is still going on,
              // has to come back.
              add_weather(city, 120, 180, "wind", "wind", "15");
            },
            {{150, 3, 0.98f, 0.99f}, {210, 3, 0.2f, 0.2f}}},
           {"accidents overlap",
            [](City& city) {
              add_accident(city, 60, 180, 2);
              // From 120 to 180 the two accidents close 2 + 1 of the three lanes. The road keeps
              // one lane even then, with a hundredth of its capacity, so an accident does not shut
              // it as an override to 0 lanes does.
              add_accident(city, 120, 240, 1);
            },
            {{90, 1, 1, 0.49f}, {150, 1, 1, 0.01f}, {210, 2, 1, 0.83f}, {270, 3, 1, 1}}},
           {"a posted speed acts at once, and rain on top of it",
            [](City& city) {
              // A posted speed is not the free-flow speed: 45 gives 52 mph, seven more. The rain's
              // share is then taken of the 52 and not of the road's own 62.
              add_override(city, "speed_ab", 45, 60);
              add_weather(city, 120, 180, "rain", "precipm", "0.5");
            },
            {{66, 3, 52 / mph, 1}, {150, 3, 0.93f * 52 / mph, 0.86f}}},
           {"a road gets its own speed back with its own limit",
            [](City& city) {
              // A low limit gets five on top, 20 + 5 = 25 mph, where 45 and 55 get seven. The
              // second row must lead to the full 62 again, reckoned from the limit and not from
              // the speed of the moment.
              add_override(city, "speed_ab", 20, 60);
              add_override(city, "speed_ab", 55, 120);
            },
            {{66, 3, 25 / mph, 1}, {150, 3, 1, 1}}},
           {"overrides follow each other in time, not in the table",
            [](City& city) {
              // The row due at 120 comes first in the table. If rows were taken as they stand, the
              // two lanes due at 60 would come last and hold at 150.
              add_override(city, "lanes_ab", 1, 120);
              add_override(city, "lanes_ab", 2, 60);
            },
            {{90, 2, 1, 1}, {150, 1, 1, 1}}},
           {"what is due at the start holds from the end of the first interval on",
            [](City& city) { add_override(city, "lanes_ab", 2, 0); },
            {{4, 3, 1, 1}, {6, 2, 1, 1}}},
           {"overrides that are due together take an interval each",
            [](City& city) {
              add_override(city, "lanes_ab", 2, 60);
              // Both rows are due at 60, so the road has two lanes at 66 and none before 72. A
              // test that needs two changes of a link at one moment must allow for this delay.
              add_override(city, "lanes_ab", 0, 60);
              // The accident must leave a road without lanes at 0. The one lane that accidents
              // spare is not given to a road that had none.
              add_accident(city, 120, 180, 1);
            },
            {{66, 2, 1, 1}, {72, 0, 1, 1}, {150, 0, 1, 1}}},
       }) {
    Traffic_City city("MESOSCOPIC", [&](City& plan) {
      // Three lanes let the accidents close two and still leave one, and the speed is set from mph
      // so that a share of 1 means 62.
      plan.street(road / 2).lanes_ab = 3;
      plan.street(road / 2).fspd_ab = mph * 0.44704;
      row.change(plan);
    });
    // The probes are registered before the run, which calls them as it reaches their seconds.
    // Registered after it, they would check nothing.
    for (const State& state : row.states)
      city.cars.at(state.second, [&] {
        SCOPED_TRACE(std::string(row.why) + " at " + std::to_string(state.second));
        EXPECT_EQ(city.link(road)->num_lanes, state.lanes);
        EXPECT_NEAR(city.link(road)->free_flow_speed, state.speed * mph, 0.01);
        // The capacity is that of one interval of 6 s, for all lanes together. Three lanes at 1400
        // an hour give 3 * 1400 * 6 / 3600 = 7 vehicles, and the single lane beside the first
        // accident 0.49 * 1400 * 6 / 3600 = 1.14.
        EXPECT_NEAR(city.traffic(road)._get_capacity(), state.lanes * state.capacity * 1400 * 6 / 3600, 0.001);
      });
    city.run();
  }
}

// What is prepared at the start from the Link table, such as room for lanes, must not shape the
// run once the overrides have set the lanes. Each case therefore runs twice, with one lane and
// with three in the table, and the arrivals must agree to the last bit.
TEST_P(Both_Models, ARoadThatGainsLanesIsLikeOneThatWasBuiltWithThem) {
  struct Case {
    const char* why;
    std::vector<int> route;  // the second link's lanes change
    int side;                // leads into the third, too
    const char* merging_mode = "DRIVING_RULE";
  };
  // With three lanes at first and then one, whatever the Link table says, the same cars arrive at the same times.
  const auto arrivals = [&](const Case& row, int in_table) {
    Traffic_City city(GetParam(), [&](City& plan) {
      for (const int code : row.route) {
        io::Link& link = plan.street(code / 2);
        // The second link gets the tested number in both directions, the others three lanes, so
        // the two runs differ in nothing else.
        link.lanes_ab = link.lanes_ba = code == row.route[1] ? in_table : 3;
        link.cap_ab = link.cap_ba = 0;  // a lane's least, however many there are
      }
      const int changed = row.route[1];
      // The override has to name the side on which the route drives. The westward route of the
      // all-way stop is among the cases that may need the ba column.
      const char* const field = changed % 2 == 0 ? "lanes_ab" : "lanes_ba";
      plan.rows<io::Link_Overrides>() = {{1, changed / 2, field, 3, 0}, {2, changed / 2, field, 1, 500}};
      const int exit = row.route[2];
      // The incident on the third link starts at 1000, well after the drop to one lane at 500, so
      // the narrowed road is also compared while its exit takes fewer cars.
      plan.rows<io::Traffic_Incident>().push_back({exit / 2U, exit % 2U, 1000, 1500, 0.1});
      // Scenario values are put into the file as JSON text, so a string must bring its own quotes,
      // while numbers and true or false go without.
      plan.scenario["merging_mode"] = '"' + std::string(row.merging_mode) + '"';
    });
    // The main stream sends a car a second for 1600 s and the side road one every 4 s for as long,
    // so both still feed the merge after the lanes have changed.
    city.send(row.route, 1600, 3600);
    city.send({row.side, row.route[2]}, 400, 900);
    city.run();
    std::vector<float> times;
    // A car that has not arrived counts as 0, so the runs must also agree on who is still under
    // way at the end.
    for (const Car& car : city.cars.all) times.push_back(car.has_arrived() ? car.plan.arrival_time : 0);
    return times;
  };
  const std::vector<int> open = {street[0], street[1], street[2]};
  for (const Case& row : std::initializer_list<Case>{
           {"no control", open, grid.southward(2, 1)},
           {"a merge by lanes", open, grid.southward(2, 1), "PROPORTION_TO_LANE"},
           {"a merge in turns", open, grid.southward(2, 1), "PRIORITY_BASED"},
           {"a signal", {grid.eastward(0, 2), grid.eastward(1, 2), grid.eastward(2, 2)}, grid.southward(2, 3)},
           {"an all-way stop", {grid.westward(3, 1), grid.westward(2, 1), grid.westward(1, 1)}, grid.southward(1, 2)},
       })
    EXPECT_EQ(arrivals(row, 1), arrivals(row, 3)) << row.why;
}

TEST_P(Both_Models, PeopleGoOnEnteringARoadThatNarrows) {
  Traffic_City city(GetParam(), [](City& plan) {
    for (const int code : street) plan.street(code / 2).lanes_ab = 2;
    plan.street(road / 2).length = 2000;
    add_override(plan, "lanes_ab", 1, 600);
  });
  city.send(street, 600, 1200);
  city.send({grid.southward(1, 1), road, street[2], street[3]}, 600, 1200);  // together more than a lane takes
  city.run();
  // The road is the second link of both routes, so entered(1) is the time of entering it. The
  // minutes 10 to 24 begin with the override at 600 s. One lane at 1400 an hour takes 23 cars a
  // minute, so the bound asks for about half of that in each of them.
  for (int minute = 10; minute < 25; ++minute)
    EXPECT_GT(std::ranges::count_if(city.cars.all, [&](const Car& car) { return int(car.entered(1)) / 60 == minute; }),
              12)
        << "in minute " << minute;
}

TEST_P(Both_Models, ThroughTrafficKeepsToTheCapacityThatIsLeft) {
  const auto snow = [](City& plan) { add_weather(plan, 0, 1800, "snow", "snowdepthm", "2"); };
  // The adjustment named for arterials is tried on a road of type MAJOR, whose lane carries 1600
  // an hour instead of 1400. A fifth of it is 320, against 280 in the snow.
  const auto adjustment = [](City& plan) {
    plan.street(road / 2).type = "MAJOR";
    plan.scenario["capacity_adjustment_arterial"] = "0.2";
  };
  for (const auto& [change, capacity] : {std::pair<Change, double>{snow, 0.2 * 1400}, {adjustment, 0.2 * 1600}}) {
    Traffic_City city(GetParam(), change);
    city.send(street, 200, 600);
    city.send({street[0], road, grid.northward(2, 0), grid.northward(2, 1)}, 200, 600);
    // The reference follows the counter as the run goes on. A copy would stay at the value from
    // before the run, and the difference below would be 0.
    const int& passed = city.traffic(road).counts().downstream_departed_vehicles;
    const int streams = is_mesoscopic() ? 2 : 1;  // who turns off passes beside it until its turn is full
    int before = 0;
    city.cars.at(599, [&] { before = passed; });
    // From 599 to 1499 is a quarter of an hour, hence capacity / 4. In the snow that makes 70 cars
    // in the Lagrangian model, and 140 in the mesoscopic one, where both streams count.
    city.cars.at(1499, [&] { EXPECT_NEAR(passed - before, streams * capacity / 4, 3); });
    city.run();
  }
}

// The two streams bring 2400 cars an hour to a lane for 1400, so cars queue and even a small
// change of capacity would move their arrivals. The times are compared exactly, without a
// tolerance.
TEST_P(Both_Models, CruiseControlChangesNothingWhereNoCarHasIt) {
  const auto arrivals = [&](const char* simulated) {
    Traffic_City city(GetParam(), [&](City& plan) { plan.scenario["simulate_cacc"] = simulated; });
    city.send(street, 300, 1200);
    city.send({grid.southward(2, 1), street[2], street[3]}, 300, 1200);  // more than the street takes
    city.run();
    std::vector<float> times;
    for (const Car& car : city.cars.all) times.push_back(car.plan.arrival_time);
    return times;
  };
  EXPECT_EQ(arrivals("true"), arrivals("false"));
}

TEST_P(Both_Models, ARoadWithoutLanesIsClosedToRoutesUntilTheyReturn) {
  Traffic_City city(GetParam(), [](City& plan) {
    add_override(plan, "lanes_ab", 0, 30);
    add_override(plan, "lanes_ab", 1, 600);
  });
  // It leaves at 0 and needs about 20 s for the first link, so it is near the start of the road
  // when the lanes go at 30. It has to arrive all the same.
  const Car& caught = city.cars.add(street, 0);
  const int start = grid.location(0, 0), end = grid.location(4, 0);
  // The last intervals before the lanes return at 600. The route must not be empty, since an empty
  // one would also do without the road and prove nothing.
  city.cars.at(590, [&] {
    EXPECT_THAT(ask(compute_location_route, start, end).links, AllOf(Not(IsEmpty()), Not(Contains(road))));
    EXPECT_NEAR(realtime_speed(*city.link(street[0])), 10, 1e-3) << "nobody waits for the turns that are open";
  });
  // Once the lanes are back, nothing of the closure may stay in the penalty of the turn that leads
  // to them.
  city.cars.at(900, [&] { EXPECT_EQ(city.turn(street[0], road).avg_turn_penalty, 0); });
  city.run();
  EXPECT_TRUE(caught.has_arrived());
}

TEST_P(Both_Models, ARoadWithoutLanesTakesInNobodyAndIsNotMeasuredFromThenOn) {
  Traffic_City city(GetParam(), [](City& plan) {
    add_override(plan, "lanes_ab", 0, 62);  // both in the middle of an assignment interval
    add_override(plan, "lanes_ab", 1, 422);
  });
  city.send(street, 60, 1200);
  const int& entered = city.traffic(road).counts().upstream_arrived_vehicles;
  int when_closed = 0;
  // A change is taken up at the end of an interval, so the row for 62 acts from 66 on. The count
  // at 65 is thus the last with the road open, and it must still stand at 419.
  city.cars.at(65, [&] { when_closed = entered; });
  city.cars.at(113, [&] { EXPECT_NEAR(realtime_speed(*city.link(street[0])), 10, 1e-3); });
  city.cars.at(419, [&] { EXPECT_EQ(entered, when_closed); });
  // With the lanes back, the cars that waited for the road are measured again, and the speed falls
  // below half of the 10 m/s that it showed during the closure.
  city.cars.at(431, [&] { EXPECT_LT(realtime_speed(*city.link(street[0])), 5); });
  city.run();
  // Someone must have entered before the closure, or an unchanged count would also fit a road that
  // was closed from the beginning.
  EXPECT_GT(when_closed, 0);
  EXPECT_THAT(city.cars.all, Each(Property(&Car::has_arrived, true)));
}

TEST_P(Both_Models, WhoIsAboutToEnterARoadThatClosesTakesAnother) {
  Traffic_City city(GetParam(), [](City& plan) {
    // No later row gives the lanes back, so a car that waited for them could not arrive. The
    // arrivals below therefore show that the cars went another way.
    add_override(plan, "lanes_ab", 0, 12);  // before the first car gets there
    plan.scenario["enroute_switching_enabled"] = "true";
  });
  city.send(street, 60, 1200);
  city.run();
  EXPECT_EQ(city.traffic(road).counts().upstream_arrived_vehicles, 0);
  EXPECT_THAT(city.cars.all, Each(Property(&Car::has_arrived, true)));
  // The street takes 80 to 96 s at free flow. The limit leaves time for the way round and some
  // queueing there, but not for a long wait at the closed road first.
  for (const Car& car : city.cars.all) EXPECT_LT(car.plan.arrival_time - car.plan.departed_time, 400);
}

TEST_P(Both_Models, WhoIsBoundForARoadThatClosesEndsTheTripAndHoldsUpNobody) {
  Traffic_City city(GetParam(), [](City& plan) {
    add_override(plan, "lanes_ab", 0, 12);  // before the first car gets there
    plan.scenario["enroute_switching_enabled"] = "true";
  });
  // The closed road is the last link of these trips, so no other way leads to their end, and they
  // have to be ended before it.
  city.send({street[0], road}, 30, 1200);  // more than its turn has room for
  const Car& behind = city.cars.add({street[0], grid.northward(1, 0), grid.northward(1, 1)}, 120);
  city.run();
  EXPECT_EQ(city.cars.all.front().artificial_trip, velmora::Artificial_Trip::removed_by_congestion);
  EXPECT_TRUE(behind.has_arrived());
  // It leaves at 120, after the last of the 30 cars, which start 3 s apart. A car that stayed at
  // the end of the first link for the closed road would hold it up beyond this limit.
  EXPECT_LT(behind.travel_time(), 120);
}

TEST_P(Both_Models, WhoIsOnARoadFollowsWhenItBecomesFaster) {
  constexpr int shut_until = 240, stands_from = 120, moves_from = 360;
  Traffic_City city(GetParam(), [&](City& plan) {
    const int shut = is_mesoscopic() ? road : grid.northward(2, 0);
    plan.rows<io::Traffic_Incident>().push_back({shut / 2U, shut % 2U, 0, shut_until, 0});
    // A posted 0 means standing still, without the five that low limits get on top. At 5 mph, or
    // 2.2 m/s, the road would take about 90 s, and the car that sets out at 200 would leave it
    // before 360.
    add_override(plan, "speed_ab", 0, stands_from);
    // 17 + 5 = 22 mph are 9.8 m/s, which is about 20 s for 200 m.
    add_override(plan, "speed_ab", 17, moves_from);  // which gives 20 s for the road again
  });
  const std::vector<int> route = {street[0], road, grid.northward(2, 0), grid.northward(2, 1)};
  // The four cars meet the change at different places. This one stands at the end of the road,
  // held by the incident, when the speed falls to 0, and may leave at 240, since speed matters
  // only for what is still to be driven.
  const Car& at_its_end = city.cars.add(route, 0);
  const Car& on_the_way = city.cars.add(route, 95);
  const Car& entering = city.cars.add(route, 200);
  const Car& afterwards = city.cars.add(route, 500);
  city.run();
  EXPECT_NEAR(at_its_end.entered(2), shut_until, 6) << "nothing is left to drive";
  // Who is already on the road when the speed returns needs at most its full 20 s from then on,
  // and 12 s allow for two intervals of rounding. A time fixed on entering would not follow the
  // change.
  EXPECT_LE(on_the_way.entered(2), moves_from + 20 + 12);
  EXPECT_GT(entering.entered(2), moves_from);
  EXPECT_LE(entering.entered(2), moves_from + 20 + 12);
  EXPECT_NEAR(afterwards.entered(2) - afterwards.entered(1), 21, 3);
}

TEST_P(Both_Models, RoutingSeesAQueueComeAndGo) {
  Traffic_City city(GetParam(), [](City& plan) {
    plan.rows<io::Traffic_Incident>().push_back({street[2] / 2U, 0, 0, 300, 0});
    plan.scenario["enroute_switching_use_cv_info"] = "true";
  });
  city.send(street, 60, 1200);
  const Network& network = city.network();
  // The last second of the incident, when the queue is at its longest. The two kinds of network
  // must differ here, because with the setting above the second one goes by the reports of
  // connected vehicles, and city.send() adds none.
  city.cars.at(299, [&] {
    EXPECT_GT(city.turn(road, street[2]).movement->avg_link_turn_time, 120);
    EXPECT_NE(routed_time(city, network._routable_networks), 20);
    EXPECT_EQ(routed_time(city, network._realtime_routable_networks), 20) << "no connected vehicle has reported it";
  });
  // The queue has long gone by now, so the measured time has to return to free flow exactly and
  // not stay at its last high value.
  city.cars.at(1200, [&] { EXPECT_EQ(routed_time(city, network._routable_networks), 20); });
  city.run();
}

TEST_P(Both_Models, RoutingTellsWhoPassesAFullExitFromWhoWaitsForIt) {
  const int exit = grid.northward(2, 0);
  Traffic_City city(GetParam(), [&](City& plan) {
    narrow(plan, exit, 0.05);
    plan.street(road / 2).lanes_ab = 2;
    // 600 m of two lanes hold 164 cars at 220 to a mile of lane. The 150 that want the narrow exit
    // can thus wait without filling the road for those who drive on.
    plan.street(road / 2).length = 600;
  });
  city.send(street, 200, 600);
  city.send({street[0], road, exit, grid.northward(2, 1)}, 150, 450);
  // Both streams last 1200 s, so this is the end of their demand, when the wait for the exit has
  // had the most time to grow.
  city.cars.at(1199, [&] {
    const float wait = city.turn(road, exit).avg_turn_penalty;
    EXPECT_GT(wait, 120);
    EXPECT_LT(city.turn(road, street[2]).avg_turn_penalty, wait / 2);
  });
  city.run();
}

TEST(Costs, ConnectedVehiclesReportTheirDelaysAtARoadSideUnit) {
  Traffic_City city("MESOSCOPIC", [](City& plan) {
    plan.rows<io::Traffic_Incident>().push_back({road / 2U, 0, 0, 100, 0});
    // The unit stands on the link behind the delay, so the car has finished the road, and its
    // delay is known, when it gets there.
    plan.rows<io::RoadSideUnit>().push_back({.link = street[2] / 2U});
    plan.scenario["enroute_switching_use_cv_info"] = "true";
  });
  const Car::Characteristics connected = {.connected = true};
  const Car& car = city.cars.add(street, 0, Vehicle_Type_Keys::SOV, connected);
  city.cars.at(179, [&] {
    // The car reaches the end of the road after about 50 s and stands there until the incident
    // ends at 100. The report is then added in full to the 20 s of free flow, not averaged with
    // anything.
    EXPECT_GT(car.plan.trajectory_container[1].delayed_time, 40);
    EXPECT_EQ(routed_time(city, city.network()._realtime_routable_networks),
              20 + car.plan.trajectory_container[1].delayed_time);
  });
  city.run();
}

TEST(Costs, SignsAndSignalsHaveAPriceWithoutAnyTraffic) {
  struct Case {
    const char* why;
    int from, to;
    float penalty;
  };
  const int minor = grid.northward(4, 3);
  const int ramp = grid.southward(1, 2), freeway = grid.southward(1, 1);
  Traffic_City city("MESOSCOPIC", [&](City& plan) {
    plan.rows<io::Sign>().push_back({.link = minor / 2, .dir = minor % 2, .sign = "STOP"});
    plan.street(ramp / 2).type = "RAMP";
    plan.street(freeway / 2).type = "FREEWAY";
  });
  // The city runs without a car, so the penalties come from signs, signals and road types alone. A
  // left turn at the all-way stop costs 2 s more than going straight.
  city.run();
  for (const Case& row : {Case{"no control", road, street[2], 0},
                          {"through an all-way stop", grid.eastward(0, 1), grid.eastward(1, 1), 6},
                          {"left at an all-way stop", grid.eastward(0, 1), grid.northward(1, 1), 8},
                          {"from a ramp into a street", ramp, grid.eastward(1, 1), 8},
                          {"from a ramp onto a freeway", ramp, freeway, 0},
                          {"along the major road", grid.eastward(3, 4), grid.eastward(4, 4), 0.0020575f},
                          {"left from the minor road", minor, grid.westward(4, 4), 10.002f},
                          {"the least at a signal", grid.eastward(1, 2), grid.eastward(2, 2), 8}})
    EXPECT_NEAR(city.turn(row.from, row.to).avg_turn_penalty, row.penalty, 1e-3) << row.why;
}

TEST(Costs, TollsGoByTheTimeOfDayAndAGapIsFree) {
  Traffic_City city("MESOSCOPIC", [](City& plan) {
    plan.scenario["starting_time_hh_mm"] = R"("23:50")";
    plan.scenario["ending_time_hh_mm"] = R"("24:20")";
    // The rows go by the time of day in seconds. The run starts at 85800, so the car of 120 s pays
    // the 5 that hold until 86400. After midnight the clock starts at 0 again, and the first row
    // ends at 600 with a price of 1 for cars and 3 for the truck.
    plan.rows<io::Toll_Pricing>() = {{road / 2U, 0, 0, 600, 1, 2, 3}, {road / 2U, 0, 80000, 86400, 5}};
  });
  const Car& late = city.cars.add(street, 120);
  // It enters the road shortly before midnight and leaves it after, so the tolls of 5 and 1 tell
  // which of the two moments counts.
  const Car& over_midnight = city.cars.add(street, 565);
  const Car& truck = city.cars.add(street, 720, Vehicle_Type_Keys::HD_TRUCK);
  // 1320 s into the run is 12 minutes past midnight, after the first row has ended and long before
  // the second begins.
  const Car& in_the_gap = city.cars.add(street, 1320);
  city.run();
  EXPECT_THAT(std::tuple(late.plan.tolls_act, truck.plan.tolls_act, in_the_gap.plan.tolls_act), FieldsAre(5, 3, 0));
  EXPECT_EQ(over_midnight.plan.tolls_act, 1) << "the toll as it leaves the road";
}

TEST(Costs, AManagedLaneIsPricedByTheSpeedOfItsCounterpart) {
  const int managed = street[3];
  Traffic_City city("MESOSCOPIC", [&](City& plan) {
    plan.scenario["managed_lanes"] = "true";
    plan.street(managed / 2).toll_counterpart = road / 2;
    narrow(plan, road, 0.25);
  });
  city.send(street, 60, 1200);
  // The price falls in a straight line with the speed of the counterpart, here 10 m/s, which gives
  // 3.707. The 0.1 more that is asked for below means a speed lower by at least 1.65 m/s.
  constexpr float at_free_flow = 4.3127646f - 0.0605523f * 10;
  city.cars.at(300, [&] { EXPECT_GT(city.link(managed)->toll_auto, at_free_flow + 0.1f); });
  city.run();
  EXPECT_NEAR(city.link(managed)->toll_auto, at_free_flow, 1e-3);
}

TEST(Costs, ACongestionTollPricesTheDelayWhileFewerGetThrough) {
  for (const char* minutes : {"1", "2"}) {
    Traffic_City city("MESOSCOPIC", [&](City& plan) {
      plan.rows<io::Traffic_Incident>().push_back({road / 2U, 0, 180, 600, 0.25});
      plan.rows<io::Toll_Pricing>().push_back({.link = road / 2U, .end_time = 86400, .price = 5});
      plan.scenario["congestion_pricing"] = "true";
      plan.scenario["cp_toll_on_highways_only"] = "false";
      // 3600 dollars an hour are one dollar a second, so the toll equals the mean delay in seconds
      // and can be compared with sum over flow directly.
      plan.scenario["congestion_toll_rate_dollar_per_hour"] = "3600";
      plan.scenario["num_assignment_intervals_to_toll"] = minutes;
    });
    city.send(street, 100, 1200);
    const float& toll = city.link(road)->toll_auto;
    EXPECT_EQ(toll, 0) << "whatever the Toll_Pricing table says";
    float in_the_fifth_minute = 0;
    city.cars.at(179, [&] { EXPECT_EQ(toll, 0); });
    city.cars.at(239, [&] {
      const Turn_Traffic& turn = city.turn(road, street[2]);
      in_the_fifth_minute = toll;
      EXPECT_GT(toll, 0);
      EXPECT_FLOAT_EQ(toll, turn.previous_inbound_delay_sum / static_cast<float>(turn.previous_run_flow));
    });
    // A toll set for two assignment intervals must be the same a minute later, while one set for a
    // single interval must have changed with the growing queue.
    city.cars.at(299, [&] { EXPECT_EQ(toll == in_the_fifth_minute, *minutes == '2') << "it holds for so long"; });
    city.run();
    EXPECT_EQ(toll, 0) << "when the queue has gone";
  }
}

}  // namespace
}  // namespace traffic_test
