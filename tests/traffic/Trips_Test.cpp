// Every trip ends once, and the same way on any number of workers.
#include <map>

#include "Traffic_City.h"
#include "repository/Keyed_Random.h"
#include "traffic_flow/lagrangian/Lanes.h"

namespace traffic_test {
namespace {

using velmora::Artificial_Trip;

// Cars that turn at random, more than the city holds.
void crowd(Traffic_City& city, int count) {
  // The fixed seed makes each call draw the same routes and departures, so runs with different
  // numbers of workers get the same demand. One draw more or fewer would change all that follow.
  velmora::Keyed_Random random(7);
  const auto& links = city.network()._links_container;
  for (int i = 0; i < count; ++i) {
    const Link* link = links[random() % links.size()];
    std::vector<int> route = {link->uuid};
    // A route has 1 to 12 links: the first one and 0 to 11 turns. Following outbound turn
    // movements keeps it drivable, and the modulo needs at least one of them on each link that is
    // reached.
    for (int turns = static_cast<int>(random() % 12); turns > 0; --turns) {
      link = link->outbound_turn_movements[random() % link->outbound_turn_movements.size()]->outbound_link;
      route.push_back(link->uuid);
    }
    city.cars.add(route, static_cast<int>(random() % 600));
  }
}

// Holds the network's counters against the links themselves: a car that has departed has either
// arrived or is on some link. A car that is lost or counted twice on its way between links shows
// up at the time of the check.
void expect_all_counted(const Traffic_City& city) {
  int on_links = 0;
  for (const Link* link : city.network()._links_container) on_links += link->traffic->_get_number_of_vehicles_in_link();
  const auto& counts = city.network().counts;
  EXPECT_EQ(counts.network_in_network_vehicles.thread_safe_sum(), on_links);
  EXPECT_EQ(counts.network_cumulative_departed_vehicles.thread_safe_sum(),
            counts.network_cumulative_arrived_vehicles.thread_safe_sum() + on_links);
}

TEST_P(Both_Models, TheSameDeparturesGiveTheSameArrivalsOnOneAndOnEightWorkers) {
  using Keys = std::map<std::string, std::string>;
  for (const Keys& keys : {Keys{},
                           {{"rng_type", R"("RANDOM")"}, {"maximum_link_delay_ratio", "4"}, {"simulate_cacc", "true"}},
                           {{"traffic_midblock_start_end", "true"}, {"piecewise_linear_fd", "true"}}}) {
    const auto arrivals = [&](int workers) {
      const auto change = [&](City& plan) { plan.scenario.insert(keys.begin(), keys.end()); };
      Traffic_City city(GetParam(), change, workers, {.size = 12, .uneven = true});
      crowd(city, 8000);
      // That is at 0, 97, 194 and so on up to 1649 s, so the counters have to agree during the run
      // of 1800 s and not just after it.
      for (int second = 0; second < 1700; second += 97) city.cars.at(second, [&] { expect_all_counted(city); });
      city.run();
      // Cars that don't arrive have to end once as well. The count below then makes sure that the
      // times compared are mainly those of trips that were driven.
      EXPECT_THAT(city.cars.all, Each(Field(&Car::ends, 1)));
      EXPECT_GT(std::ranges::count_if(city.cars.all, &Car::has_arrived), 6000);
      std::vector<float> times;
      for (const Car& car : city.cars.all) times.push_back(car.plan.arrival_time);
      return times;
    };
    // The times are compared exactly, since the number of workers mustn't change even a rounding.
    // A failure prints the scenario keys instead of two lists of 8000 numbers.
    EXPECT_TRUE(arrivals(1) == arrivals(8)) << PrintToString(keys);
  }
}

TEST_P(Both_Models, RoadsThatHaveBeenIdleCarryACarLikeThoseThatAreWatched) {
  const auto times = [&](const char* watched) {
    Traffic_City city(GetParam(), [&](City& plan) { plan.scenario["write_network_link_turn_time"] = watched; });
    // Four links take about 80 s, so each car is gone long before the next one sets off some 600 s
    // later, and the road lies idle in between. The last one is through at about 1581 s, before
    // the run ends.
    for (const int departure : {300, 905, 1501}) city.cars.add(street, departure);
    city.run();
    std::vector<float> arrivals;
    for (const Car& car : city.cars.all) arrivals.push_back(car.plan.arrival_time);
    return arrivals;
  };
  EXPECT_EQ(times("false"), times("true"));
}

TEST_P(Both_Models, ACarWithoutATurnToItsNextLinkEndsItsTripThere) {
  Traffic_City city(GetParam());
  const Car& car = city.cars.add({street[0], street[1], street[4]}, 0);
  city.run();
  EXPECT_EQ(car.ends, 1);
  EXPECT_EQ(car.artificial_trip, Artificial_Trip::stuck_on_link);
  // Two links of 20 s would take 40 s, so the trip has to end before the second one has been
  // driven in full.
  EXPECT_LT(car.plan.arrival_time, 36);
  EXPECT_THAT(city.log.text(), HasSubstr("can't be driven on from link " + std::to_string(street[1] / 2) + ","));
}

TEST_P(Both_Models, CongestionRemovesWhoHasWaitedTooLong) {
  Traffic_City city(GetParam(), [](City& plan) {
    narrow(plan, street[1], 0);
    plan.scenario["maximum_link_delay_ratio"] = "5";
  });
  const Car& car = city.cars.add({street[0], street[1], grid.northward(2, 0), grid.northward(2, 1)}, 0);
  // By the limits below the car is gone at 162 s at the latest, so at 179 s the volumes show
  // whether its removal was counted as driving.
  city.cars.at(179, [&] {
    for (const int code : {street[1], grid.northward(2, 1)}) {
      const velmora::Link_MOE_Data moe = city.traffic(code).measures.record(*city.link(code));
      EXPECT_EQ(moe.link_in_volume + moe.link_out_volume, 0) << "it has driven neither off the one nor onto the other";
    }
  });
  city.run();
  EXPECT_EQ(car.ends, 1);
  EXPECT_EQ(car.artificial_trip, Artificial_Trip::removed_by_congestion);
  // The wait comes to six times the 20 s of a link at free flow with the ratio set to 5. That
  // gives about 156 s in the mesoscopic model and 132 s in the other.
  EXPECT_NEAR(car.plan.arrival_time, (is_mesoscopic() ? 24 : 0) + 6 * 20 + 12, 6);
}

TEST_P(Both_Models, WhoIsOnARoadWhenItClosesIsRemovedInTheEnd) {
  Traffic_City city(GetParam(), [](City& plan) {
    plan.rows<io::Link_Overrides>() = {{1, street[1] / 2, "lanes_ab", 0, 30}};
    plan.scenario["maximum_link_delay_ratio"] = "5";
  });
  // The first car is done with the first link after about 20 s, and the others follow within
  // seconds. All six have to go by the delay limit before 300 s, not by the end of the run at 1800
  // s.
  for (int departure = 0; departure < 6; ++departure) city.cars.add(street, departure);
  city.run();
  for (const Car& car : city.cars.all) {
    EXPECT_EQ(car.artificial_trip, Artificial_Trip::removed_by_congestion);
    EXPECT_LT(car.plan.arrival_time, 300);
  }
}

TEST_P(Both_Models, ATripOfOneLinkDrivesIt) {
  Traffic_City city(GetParam());
  // Longer trips end on entering their last link. Here that is also the first one, so the same
  // rule would give a trip of no length.
  const Car& car = city.cars.add({street[0]}, 0);
  city.run();
  EXPECT_TRUE(car.has_arrived());
  EXPECT_EQ(car.plan.arrival_time, is_mesoscopic() ? 5 + 24 : 17) << "to its end, or to its pockets";
}

TEST(Lagrangian, ATaxiAtTheCurbHoldsUpWhoCannotGetPast) {
  struct Case {
    const char* why;
    int lanes;
    const char* parking;
    bool holds_up;
  };
  for (const Case& row : {Case{"in the only lane", 1, "garage", true},
                          {"beside a second lane", 2, "garage", false},
                          {"in a parking lane", 1, "street", false}}) {
    const std::vector<int> route = {grid.eastward(2, 0), grid.eastward(3, 0), grid.eastward(4, 0)};
    Traffic_City city("LAGRANGIAN", [&](City& plan) {
      plan.scenario["traffic_midblock_start_end"] = plan.scenario["curb_hold_for_curb_time"] = "true";
      plan.scenario["curb_time_tnc_seconds"] = "120";
      plan.street(route[1] / 2).lanes_ab = row.lanes;
      plan.rows<io::Parking>()[1].type = row.parking;
    });
    const Car& taxi = city.cars.add({route[0], route[1]}, 0, Vehicle_Type_Keys::TAXI);
    // The taxi gets to the middle of the second link at about 20 s and stands there until 140 s.
    // This car starts at 6 s and needs some 40 s from middle to middle if the road is free, but
    // about 150 s if it has to wait, so a limit of 120 s tells the cases apart.
    const Car& behind = city.cars.add(route, 6);
    city.run();
    EXPECT_NEAR(taxi.travel_time(), 20, 6) << row.why << ": from middle to middle, without the stop";
    EXPECT_EQ(behind.travel_time() > 120, row.holds_up) << row.why;
  }
}

TEST(Lagrangian, ACarReachesTheMiddleOfAStreetWhosePocketsBeginBeforeIt) {
  Traffic_City city("LAGRANGIAN", [](City& plan) {
    plan.scenario["traffic_midblock_start_end"] = "true";
    // On a link of 200 m these pockets begin at 50 m, before the middle at 100 m where the trip
    // ends. The drive from middle to middle takes about 20 s.
    plan.scenario["minimum_pocket_length_lc"] = "150";
  });
  const Car& car = city.cars.add({street[0], street[1]}, 0);
  city.run();
  EXPECT_TRUE(car.has_arrived());
  EXPECT_LT(car.travel_time(), 36);
}

TEST(Lagrangian, AStreetLetsOneCarAtATimeUpToANodeWithoutControl) {
  for (const auto& [flag, is_held] : {std::pair{"1", false}, {"2", true}}) {
    Traffic_City city("LAGRANGIAN", [&](City& plan) {
      plan.scenario["node_control_flag"] = flag;
      narrow(plan, street[2], 0);
    });
    // Cars come every 3 s, the last one at 177 s, and the link ahead lets nobody in, so the queue
    // has long settled by 900 s. With the flag at 2 it has to hold exactly one car, however many
    // wait behind.
    city.send(street, 60, 1200);
    city.cars.at(900,
                 [&] { EXPECT_EQ(city.traffic(street[1]).lanes->thru_section_queue().size() == 1, is_held) << flag; });
    city.run();
  }
}

TEST(Lagrangian, NobodyPassesACarThatIsHeldBeforeANodeWithoutControl) {
  const std::vector<int> left = {street[0], street[1], grid.northward(2, 0), grid.northward(2, 1)};
  Traffic_City city("LAGRANGIAN", [&](City& plan) {
    plan.scenario["node_control_flag"] = "2";
    plan.scenario["minimum_pocket_length_lc"] = "5";  // the second car stops before it
    plan.street(left[1] / 2).lanes_ab = 2;
    plan.rows<io::Traffic_Incident>().push_back({left[2] / 2U, left[2] % 2U, 0, 300, 0});
  });
  for (const int departure : {0, 12}) city.cars.add(left, departure);
  const Car& straight_on = city.cars.add(street, 24);
  city.run();
  // On a free road it would enter its third link at about 24 + 2 * 20 = 64 s. Held behind the
  // turning cars in spite of the second lane, it has to wait until their link opens at 300 s.
  EXPECT_GT(straight_on.entered(2), 300);
}

TEST(Lagrangian, ACarThatStartsMidBlockQueuesForItsTurnWhereItStands) {
  Traffic_City city("LAGRANGIAN", [](City& plan) { plan.scenario["traffic_midblock_start_end"] = "true"; });
  for (const int departure : {0, 12}) city.cars.add(street, departure);
  city.cars.add({street.begin() + 1, street.end()}, 24);
  // Trips start in the middle of a link. At free flow the first car enters the second link at 10 s
  // and is 190 m along it by now, the second enters at 22 s and is at 70 m, and the third started
  // at 100 m and is at 150 m. The queue has to follow these positions, not the departures.
  city.cars.at(29, [&] {
    std::vector<int> queue;
    for (const auto& car : city.turn(street[1], street[2]).waiting_vehicles) queue.push_back(car.vehicle->vehicle_id);
    EXPECT_THAT(queue, ElementsAre(1, 3, 2));
  });
  city.run();
}

TEST(Lagrangian, AStopAtTheCurbTakesItsWholeTime) {
  Traffic_City city("LAGRANGIAN", [](City& plan) {
    for (const char* key : {"traffic_midblock_start_end", "curb_hold_for_curb_time", "write_lc_traffic_trajectory"})
      plan.scenario[key] = "true";
  });
  Car& taxi = city.cars.add({street[0], street[1]}, 0, Vehicle_Type_Keys::TAXI);
  taxi.records_path = true;
  city.run();
  const auto states = taxi.take_state_history();
  // A standstill for another reason would add to this count, so the taxi has to be alone on the
  // road.
  EXPECT_EQ(std::ranges::count(states, 0, &Vehicle::State::speed), 1 + 50) << "30 s in steps of 0.6, and the start";
}

TEST(Lagrangian, BoundsOnAccelerationSlowAStart) {
  const auto driving_time = [](const char* bounded) {
    Traffic_City city("LAGRANGIAN", [&](City& plan) {
      plan.scenario["lc_bounds_in_acceleration"] = bounded;
      plan.scenario["max_acc_meters_per_sec_square"] = "0.1";
    });
    const Car& car = city.cars.add(street, 0);
    city.run();
    return car.travel_time();
  };
  // Reaching 10 m/s at 0.1 m/s² takes 100 s and 500 m, which fits into the 800 m of the trip. At
  // full speed the same 500 m take 50 s, so the bound costs the other 50 s.
  EXPECT_NEAR(driving_time("true") - driving_time("false"), 10 / (2 * 0.1), 6);
}

TEST(Lagrangian, BoundsOnAccelerationHaveDriversSlowDownToASlowerRoadBitByBit) {
  for (const auto& [bounded, hardest] : {std::pair{"true", 4.5f * 0.6f}, {"false", 20.0f}}) {
    Traffic_City city("LAGRANGIAN", [&](City& plan) {
      plan.scenario["lc_bounds_in_acceleration"] = bounded;
      plan.scenario["write_lc_traffic_trajectory"] = "true";
      // The car leaves this link at 30 m/s for one of 10 m/s. Without bounds it loses the 20 m/s
      // at once, with them at most 4.5 * 0.6 = 2.7 m/s in a sub-step.
      plan.street(street[0] / 2).fspd_ab = 30;
    });
    Car& car = city.cars.add(street, 0);
    car.records_path = true;
    city.run();
    // The exchange below returns the speed of the state before and keeps the present one, so loss
    // becomes the largest drop between neighbouring states. Starting from 0, the first state can't
    // count as a drop.
    float speed = 0, loss = 0;
    for (const auto& state : car.take_state_history())
      loss = std::max(loss, std::exchange(speed, state.speed) - state.speed);
    EXPECT_NEAR(loss, hardest, 0.1) << bounded;
  }
}

TEST(Lagrangian, BoundsOnAccelerationHaveDriversBrakeInTime) {
  // Metres a second lost in a sub-step: at a red light, and behind the car that waits there.
  const auto hardest_braking = [](const char* bounded) {
    Traffic_City city("LAGRANGIAN", [&](City& plan) {
      plan.scenario["lc_bounds_in_acceleration"] = bounded;
      plan.scenario["write_lc_traffic_trajectory"] = "true";
    });
    for (const int departure : {24, 30})
      city.cars.add({grid.eastward(1, 2), grid.eastward(2, 2)}, departure).records_path = true;
    std::vector<float> hardest;
    // The histories are taken during the run, so braking after 59 s doesn't count.
    city.cars.at(59, [&] {
      for (Car& car : city.cars.all) {
        float speed = 0, loss = 0;
        for (const auto& state : car.take_state_history())
          loss = std::max(loss, std::exchange(speed, state.speed) - state.speed);
        hardest.push_back(loss);
      }
    });
    city.run();
    return hardest;
  };
  constexpr float bound = 4.5f * 0.6f;
  // For both cars that is at most 5.4 m/s in a sub-step with bounds, against at least 10.8 m/s
  // without them.
  EXPECT_THAT(hardest_braking("true"), Each(Le(2 * bound))) << "the last metres are driven in one sub-step";
  EXPECT_THAT(hardest_braking("false"), Each(Ge(4 * bound)));
}

}  // namespace
}  // namespace traffic_test
