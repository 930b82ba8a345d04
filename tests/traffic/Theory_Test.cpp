// The flow models against what traffic theory expects. The mesoscopic one rounds a link's time up to whole intervals.
#include <algorithm>
#include <ranges>
#include <string>
#include <tuple>

#include "Traffic_City.h"

namespace traffic_test {
namespace {

// This also provides the models for the Both_Models tests in Conditions_Test.cpp, which has no
// such line. A second one for the same program would run them twice. The lambda puts the model's
// name into the name of the test.
INSTANTIATE_TEST_SUITE_P(Traffic, Both_Models, Values("MESOSCOPIC", "LAGRANGIAN"),
                         [](const auto& model) { return model.param; });

// Seconds from entering the first link to the end of the trip.
float driving_time(const Car& car) { return car.plan.arrival_time - car.entered(0); }

// Vehicles an hour that ended their trips between two of them.
double discharge(const Car& first, const Car& last) {
  // The difference of the ids is the number of cars between the two, so both must come from one
  // stream that was added without others in between. With 120 cars in 308.6 s the result is 1400.
  // The two must not arrive at the same time, which would divide by zero.
  return (last.vehicle_id - first.vehicle_id) * 3600.0 / (last.plan.arrival_time - first.plan.arrival_time);
}

TEST_P(Both_Models, ALoneCarDrivesAtFreeFlow) {
  Traffic_City city(GetParam());
  const Car& car = city.cars.add(street, 10);
  city.run();
  EXPECT_TRUE(car.has_arrived());
  EXPECT_EQ(car.entered(0), 11) << "at the end of the interval in which it leaves";
  // A link of 200 m at 10 m/s takes 20 s, which the mesoscopic model rounds up to four intervals
  // of 6 s, exactly. The other model may be off by one interval over the whole trip.
  EXPECT_NEAR(driving_time(car), is_mesoscopic() ? 4 * 24 : 4 * 20, is_mesoscopic() ? 0 : 6);
}

TEST_P(Both_Models, ALoneCarTakesAsLongWithAShareOfThePeople) {
  const auto times = [&](const char* share) {
    Traffic_City city(GetParam(), [&](City& plan) {
      for (const int code : street) plan.street(code / 2).length = 1000;
      plan.scenario["traffic_scale_factor"] = share;
    });
    city.cars.add(street, 10);
    // The first car is about 3000 m ahead by then, so the second must not feel it, whatever share
    // of the people each car stands for.
    city.cars.add(street, 310);  // when the first has long passed
    city.run();
    return std::pair(driving_time(city.cars.all[0]), driving_time(city.cars.all[1]));
  };
  EXPECT_EQ(times("0.1"), times("1"));
}

TEST_P(Both_Models, ABottleneckDischargesItsCapacityAndTheQueueClears) {
  for (const double share : {0.25, 0.5}) {
    Traffic_City city(GetParam(), [&](City& plan) { narrow(plan, street[2], share); });
    constexpr int count = 120;
    constexpr double demand = 1200;
    city.send(street, count, demand);
    // At a quarter of the capacity the 120 cars need 120 * 3600 / 350 = 1234 s to get through, so
    // at 1600 the queue must be gone and the car must drive like the very first.
    const Car& afterwards = city.cars.add(street, 1600);
    city.run();

    const auto& cars = city.cars.all;
    const double capacity = share * 1400;
    // The first twenty cars are left out, because the queue is still forming while they pass.
    EXPECT_NEAR(discharge(cars[20], cars[count - 1]), capacity, 0.02 * capacity) << share;
    // A queue that grows evenly delays each car by a little more than the one before.
    double delay = 0;
    for (int i = 0; i < count; ++i) delay += (cars[i].travel_time() - cars[0].travel_time()) / count;
    // Car i waits i times the difference of the two headways, so the mean is that of (count - 1) /
    // 2 cars. For a share of 0.25 that is 59.5 * (10.29 - 3) = 433 s, for 0.5 it is 59.5 * (5.14 -
    // 3) = 127 s.
    const double expected = (count - 1) / 2.0 * (3600 / capacity - 3600 / demand);
    EXPECT_NEAR(delay, expected, 0.03 * expected + 12) << share;
    EXPECT_NEAR(driving_time(afterwards), driving_time(cars[0]), 6) << share;
    EXPECT_TRUE(std::ranges::is_sorted(cars, {}, [](const Car& car) { return car.plan.arrival_time; }))
        << "cars that take the same turns keep their order";
  }
}

// A link carries its storage once in the time that a vehicle and the backward wave take over it.
TEST_P(Both_Models, WholeIntervalsTakeFromTheCapacityOfShortLinks) {
  struct Case {
    double length, intervals;
  };
  // The intervals are those of the vehicle plus those of the wave, both rounded up. On 200 m the
  // vehicle takes 20 s, hence 4, and the wave 9.
  for (const Case& row : {Case{80, 2 + 4}, {200, 4 + 9}, {1000, 17 + 42}}) {
    Traffic_City city(GetParam(), [&](City& plan) {
      for (const int code : street) plan.street(code / 2).length = row.length;
    });
    city.send(street, 340, 3600);
    city.run();
    // 80 m hold 10.9 cars, once in 36 s, which makes 1094 an hour. 200 m give 1262, and 1000 m
    // give 1390, close to the 1400 that the lane allows at most.
    const double rounded = std::min(row.length / 1609.344 * 220 * 3600 / (6 * row.intervals), 1400.0);
    const double expected = is_mesoscopic() ? rounded : 1200;  // a start every fifth sub-step, whatever the length
    EXPECT_NEAR(discharge(city.cars.all[30], city.cars.all[330]), expected, 0.05 * expected) << row.length;
  }
}

TEST(Mesoscopic, AStreetCarriesAsMuchWhateverTheLengthOfAnInterval) {
  for (const char* seconds : {"1", "2", "6", "10"}) {
    Traffic_City city("MESOSCOPIC", [&](City& plan) {
      plan.scenario["simulation_interval_length_in_second"] = seconds;
      // On a long link the rounding to whole intervals costs little: with 6 s it leaves 1390 of
      // 1400, well within the 4 percent. Short links would fail for the reason that the test above
      // measures.
      for (const int code : street) plan.street(code / 2).length = 1000;
    });
    city.send(street, 450, 1800);
    city.run();
    EXPECT_NEAR(discharge(city.cars.all[30], city.cars.all[330]), 1400, 0.04 * 1400) << seconds;
  }
}

TEST_P(Both_Models, AJamFillsLinksToTheirStorageAndSpillsBack) {
  // The third link takes nobody, so the first two can only fill up, to 27.3 cars each at 220 to
  // the mile.
  Traffic_City city(GetParam(), [](City& plan) { narrow(plan, street[2], 0); });
  city.send(street, 150, 1200);
  city.cars.at(1200, [&] {
    constexpr double storage = 200 / 1609.344 * 220;
    EXPECT_NEAR(city.traffic(street[1]).counts().vehicles_in_link, storage, 2);
    EXPECT_NEAR(city.traffic(street[0]).counts().vehicles_in_link, storage, 3);
    EXPECT_EQ(city.traffic(street[1]).counts().queue_length, city.traffic(street[1]).counts().vehicles_in_link);
    // Of the 150 cars about 55 fit on the two links, and the rest have to wait at the origin
    // instead of being lost or squeezed in.
    EXPECT_GT(city.traffic(street[0]).origin_vehicle_queue().size(), 60);
    EXPECT_GT(city.link(street[0])->loading_delay, 800);
    EXPECT_EQ(city.link(street[1])->close_to_gridlock, is_mesoscopic());
  });
  city.run();
  // A car whose trip cannot be finished is still ended, and exactly once.
  EXPECT_THAT(city.cars.all, Each(Field(&Car::ends, 1))) << "the end of the run finds them all";
}

TEST_P(Both_Models, VehiclesThatTakeTwiceTheRoomPassHalfAsOften) {
  Traffic_City city(GetParam(), [](City& plan) {
    // A mile for 220 cars leaves 1609.344 / 220 = 7.315 m to each. A shift of 7.31 m doubles this,
    // so half as many cars pass.
    plan.scenario["Traffic"] = R"({"spacing_shift_by_mode": {"SOV": 7.31}})";  // a mile holds 220 cars
  });
  city.send(street, 300, 1400);
  city.run();
  EXPECT_NEAR(discharge(city.cars.all[20], city.cars.all[180]), 1400 / 2, 0.03 * 1400);
}

TEST(Mesoscopic, AFullLinkGoesOnTakingCarsUnlessItsJamDensityIsEnforced) {
  const auto vehicles_in_jam = [](const char* enforced) {
    Traffic_City city("MESOSCOPIC", [&](City& plan) {
      narrow(plan, street[1], 0);
      plan.rows<io::Pocket>().push_back(
          {.link = street[1] / 2U, .dir = 0, .type = "LEFT_TURN", .lanes = 1, .length = 50});
      plan.scenario["jam_density_constraints_enforced"] = enforced;
    });
    city.send(street, 100, 1200);
    int vehicles = 0;
    city.cars.at(1200, [&] { vehicles = city.traffic(street[1])._get_number_of_vehicles_in_link(); });
    city.run();
    return vehicles;
  };
  // The pocket adds its 50 m to the 200 m of the lane, which makes 34.2 cars. Without the
  // constraint all 100 may enter, hence the bound of twice the storage.
  constexpr double storage = (200 + 50) / 1609.344 * 220;
  EXPECT_NEAR(vehicles_in_jam("true"), storage, 2);
  EXPECT_GT(vehicles_in_jam("false"), 2 * storage);
}

TEST_P(Both_Models, ASignalDelaysEvenArrivalsByHalfItsRedForThoseWhoMeetIt) {
  Traffic_City city(GetParam());
  const std::vector<int> route = {grid.eastward(1, 2), grid.eastward(2, 2)};
  constexpr int count = 240;
  // A car every 7 s against a cycle of 60 s: the arrivals shift through the cycle and meet it at
  // all its phases. A headway that divides 60 would meet the same few moments again and again.
  city.send(route, count, 3600 / 7.0);
  city.run();

  // 25 s of green in 60 touch five intervals, which leaves 30 s of red. The approach carries 3200 an hour.
  constexpr double uniform_delay = 30.0 * 30 / (2 * 60) / (1 - 3600 / 7.0 / 3200);
  // The quickest car is one that met no red, so its time serves as the free drive in either model,
  // with the rounding included.
  const float free = driving_time(*std::ranges::min_element(city.cars.all, {}, driving_time));
  double delay = 0;
  for (const Car& car : city.cars.all) delay += (driving_time(car) - free) / count;
  EXPECT_NEAR(delay, uniform_delay, 3);
}

// Wherever it lies in the simulation intervals.
TEST_P(Both_Models, AFullRoadPassesASignalForItsShareOfGreen) {
  for (const int green : {20, 25, 35}) {
    Traffic_City city(GetParam(), [&](City& plan) {
      // Equal minimum and maximum keep the green from adapting to the demand. The other phase gets
      // what is left of 50 s, so the cycle stays at 60 whatever the green.
      for (io::Timing& timing : plan.rows<io::Timing>())
        for (io::timing_phase& phase : timing.nested_records)
          phase.minimum = phase.maximum = phase.phase == 2 ? green : 50 - green;
    });
    city.send({grid.northward(2, 1), grid.northward(2, 2)}, 800, 3200);
    city.run();
    // 20 s of green give 1067 cars an hour, 25 give 1333 and 35 give 1867. None of these greens is
    // a whole number of 6 s intervals.
    const double expected = 3200 * green / 60.0;
    EXPECT_NEAR(discharge(city.cars.all[50], city.cars.all[350]), expected, 0.08 * expected) << green;
  }
}

// A node spends its capacity on those who cross alone, however little they can drive in a step.
TEST(Lagrangian, WhereAMotorwayForksItPassesWhatBothRoadsTake) {
  const int aside = grid.northward(2, 0);
  Traffic_City city("LAGRANGIAN", [&](City& plan) {
    plan.scenario["simulation_interval_length_in_second"] = "2";
    for (const int code : {street[0], street[1]}) {
      io::Link& road = plan.street(code / 2);
      road.type = "FREEWAY";
      road.lanes_ab = 2;
      road.fspd_ab = 30;
    }
    for (const int exit : {street[2], aside}) narrow(plan, exit, 0.5);
    for (io::Connect& turn : plan.rows<io::Connect>())
      if (turn.link == street[1] / 2U && turn.to_link == aside / 2U) turn.type = "THRU";
  });
  // A car every 2 s, three for one road and then three for the other, makes 900 an hour for each
  // exit that takes 700. Both exits are thus short of room, and together they should pass 1400.
  for (int i = 0; i < 600; ++i) city.cars.add({street[0], street[1], i % 6 < 3 ? street[2] : aside}, 2 * i);
  city.run();
  EXPECT_NEAR(discharge(city.cars.all[60], city.cars.all[540]), 1400, 30);
}

TEST_P(Both_Models, TwoFullRoadsShareAMergeEvenly) {
  // The first has no pocket for those who turn right, and no such turn.
  const std::vector<int> main = {grid.eastward(2, 0), grid.eastward(3, 0), grid.eastward(4, 0)};
  const std::vector<int> side = {grid.southward(3, 1), main[1], main[2]};
  for (const char* mode :
       {"PROPORTION_TO_DEMAND", "PROPORTION_TO_LINK", "PROPORTION_TO_LANE", "DRIVING_RULE", "PRIORITY_BASED"}) {
    Traffic_City city(GetParam(), [&](City& plan) {
      narrow(plan, main[1], 0.4);
      plan.scenario["merging_mode"] = '"' + std::string(mode) + '"';
    });
    constexpr int count = 300;
    city.send(main, count, 1000);
    city.send(side, count, 1000);
    city.run();

    const auto through = [&](int first) {
      // The cars stand in the order of sending, those of the main road first, so dropping none or
      // count of them selects one of the two streams.
      const auto cars = city.cars.all | std::views::drop(first) | std::views::take(count);
      return static_cast<double>(std::ranges::count_if(cars, &Car::has_arrived));
    };
    EXPECT_NEAR(through(0) / (through(0) + through(count)), 0.5, 0.04) << mode;
    // The narrowed link passes 560 an hour. Over the 1755 s that remain after the first cars have
    // got there, these are 273 of the 600 that set out, so both roads keep a queue to the end.
    EXPECT_NEAR(through(0) + through(count), 0.4 * 1400 * (1800 - 45) / 3600, 8) << mode;
    // This leaves the whole test after the first mode, not just the loop's current pass.
    if (!is_mesoscopic()) return;  // where vehicles take turns whatever the mode
  }
}

TEST_P(Both_Models, AtATwoWayStopTheMinorRoadWaitsForGapsWhereverTheTownPoints) {
  const std::vector<int> major = {grid.eastward(3, 4), grid.eastward(4, 4)};
  const std::vector<int> minor = {grid.northward(4, 3), grid.northward(4, 4)};
  for (const int turned : {0, 225}) {  // both head about west then
    SCOPED_TRACE(turned);
    Traffic_City city(GetParam(), [&](City& plan) {
      plan.rows<io::Sign>().push_back({.link = minor[0] / 2, .dir = minor[0] % 2, .sign = "STOP"});
      // Turned by 225, the bearings of 90 and 0 become 315 and 225, on either side of west. A
      // model that judged by compass directions instead of the angle between the roads would then
      // take them for the same one.
      for (io::Link& street : plan.rows<io::Link>())
        for (int* const bearing : {&street.bearing_a, &street.bearing_b}) *bearing = (*bearing + turned) % 360;
    });
    city.send(major, 100, 1200);
    const Car& waiting = city.cars.add(minor, 60);
    const Car& alone = city.cars.add(minor, 600);
    city.run();
    // The major cars come 3 s apart, which leaves no gap, so the minor car follows the last of
    // them.
    EXPECT_NEAR(waiting.plan.arrival_time, city.cars.all[99].plan.arrival_time + 9, 6);
    // A link takes 20 s, so 24 s for a route of two links means that the trip ends on reaching the
    // second.
    EXPECT_LE(driving_time(alone), 24);
  }
}

TEST_P(Both_Models, AtATwoWayStopTheMajorRoadDrivesOnAsIfAlone) {
  const std::vector<int> major = {grid.eastward(1, 4), grid.eastward(2, 4), grid.eastward(3, 4)};
  const std::vector<int> minor = {grid.northward(3, 3), grid.northward(3, 4)};
  const auto arrivals = [&](int crossing_cars) {
    Traffic_City city(GetParam(), [&](City& plan) {
      plan.rows<io::Sign>().push_back({.link = minor[0] / 2, .dir = minor[0] % 2, .sign = "STOP"});
    });
    city.send(major, 200, 900);
    city.send(minor, crossing_cars, 600);  // the first reaches the node before them
    city.run();
    std::vector<float> times;
    // Only the first 200 cars, those of the major road, are compared. The crossing cars come after
    // them in the list, so their number does not shift the indices.
    for (int i = 0; i < 200; ++i) times.push_back(city.cars.all[i].plan.arrival_time);
    return times;
  };
  EXPECT_EQ(arrivals(0), arrivals(150));
}

TEST(Lagrangian, WhoSetsOutOnARoadWithAQueueWaitsForRoomBehindIt) {
  const std::vector<int> full = {grid.eastward(1, 4), grid.eastward(2, 4), grid.eastward(3, 4), grid.eastward(4, 4)};
  // Cars in a jam stand about 7.3 m apart. Asking for 20 m keeps the resident out for as long as
  // the queue lasts, while 5 m are found even there.
  for (const auto& [meters, gets_in] : {std::pair{"20", false}, {"5", true}}) {
    Traffic_City city("LAGRANGIAN", [&](City& plan) {
      narrow(plan, full[2], 0.4);
      plan.scenario["minimum_spacing_origin_loading"] = meters;
    });
    city.send(full, 400, 900);
    const Car& resident = city.cars.add({full[1], full[2], full[3]}, 900);
    city.run();
    EXPECT_EQ(resident.has_arrived(), gets_in) << meters;
  }
}

TEST_P(Both_Models, BehindAStopSignNobodyWaitsForAFullRoadWithAnotherToEmpty) {
  for (const auto& [why, x, y] : {std::tuple{"an all-way stop", 1, 1}, {"signs on two roads that cross", 4, 4}}) {
    const std::vector<int> full = {grid.eastward(x - 1, y), grid.eastward(x, y)};
    const std::vector<int> other = {grid.northward(x, y - 1), grid.northward(x, y)};
    Traffic_City city(GetParam(), [&](City& plan) {
      // The node at 1, 1 is an all-way stop in the grid already, so signs are added for the other
      // case alone.
      if (x == 1) return;
      for (const int code : {full[0], other[0]})
        plan.rows<io::Sign>().push_back({.link = code / 2, .dir = code % 2, .sign = "STOP"});
    });
    city.send(full, 600, 1400);
    // The full road sends 1400 an hour for more than 1500 s, so all three cars cross while it is
    // busy. They may take one link and two intervals more.
    for (const int departure : {300, 600, 900}) city.cars.add(other, departure);
    city.run();
    for (const Car& car : city.cars.all | std::views::drop(600)) EXPECT_LE(driving_time(car), 24 + 12) << why;
  }
}

TEST_P(Both_Models, AtAnAllWayStopNobodyWaitsForThoseWhoseRoadAheadIsClosedOrFull) {
  const std::vector<int> barred = {grid.eastward(0, 1), grid.eastward(1, 1), grid.eastward(2, 1)};
  for (const bool closed : {true, false}) {
    Traffic_City city(GetParam(), [&](City& plan) {
      if (closed)
        plan.rows<io::Link_Overrides>() = {{1, barred[1] / 2, "lanes_ab", 0, 60}};
      else
        narrow(plan, barred[1], 0);
    });
    constexpr int count = 60;
    city.send(barred, count, 1400);
    for (const int departure : {300, 600, 900}) city.cars.add({grid.northward(1, 0), grid.northward(1, 1)}, departure);
    city.run();
    // This makes sure that the road ahead was in fact barred to the end. Otherwise the quick
    // crossings below would say nothing.
    EXPECT_FALSE(city.cars.all[count - 1].has_arrived()) << closed;
    for (const Car& car : city.cars.all | std::views::drop(count)) EXPECT_LE(driving_time(car), 24 + 12) << closed;
  }
}

TEST(Lagrangian, AtAnAllWayStopCrossingCarsFollowEachOtherAfterTheThreshold) {
  Traffic_City city("LAGRANGIAN");
  constexpr int count = 300;
  city.send({grid.eastward(0, 1), grid.eastward(1, 1)}, count, 900);
  city.send({grid.northward(1, 0), grid.northward(1, 1)}, count, 900);
  city.run();
  constexpr double headway = 6 + 0.6;  // 4 s in whole intervals, and the sub-step in which the car passes
  // Both roads together send 1800 an hour, far more than the node passes with 6.6 s for each car,
  // so about 1800 / 6.6 = 273 get through by the end.
  EXPECT_NEAR(std::ranges::count_if(city.cars.all, &Car::has_arrived), 1800 / headway, 10);
}

// Each of the four roads sends as many cars to each of the others as they do.
TEST(Mesoscopic, RoadsWithEqualRightsWaitAlikeWhereTheyMeet) {
  for (const auto& [why, x, y, an_hour] : {std::tuple{"an all-way stop", 1, 1, 240}, {"no control", 3, 3, 360}}) {
    const int in[] = {grid.northward(x, y - 1), grid.eastward(x - 1, y), grid.southward(x, y + 1),
                      grid.westward(x + 1, y)};
    const int out[] = {grid.southward(x, y), grid.westward(x, y), grid.northward(x, y), grid.eastward(x, y)};
    Traffic_City city("MESOSCOPIC", [&](City& plan) {
      for (const int code : out) narrow(plan, code, 0.5);
    });
    // The run lasts half an hour, so half of the hourly number keeps each stream going until its
    // end.
    const int count = an_hour / 2;
    for (int from = 0; from < 4; ++from)
      for (int turn = 1; turn < 4; ++turn) city.send({in[from], out[(from + turn) % 4]}, count, an_hour);
    city.run();
    int arrived[4] = {};
    // The cars were added road by road, three streams of count each, so dividing the index by 3 *
    // count gives the road they came from.
    for (std::size_t i = 0; i < city.cars.all.size(); ++i) arrived[i / (3 * count)] += city.cars.all[i].has_arrived();
    const auto [least, most] = std::ranges::minmax(arrived);
    EXPECT_LE(most, 1.1 * least) << why;
  }
}

}  // namespace
}  // namespace traffic_test
