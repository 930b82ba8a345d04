/*
 * Drives single cars through their plans by calling the vehicle's movement methods directly, and
 * checks the links, statuses and driver messages that result. A car is given a plan first, then
 * enters its origin link, moves or jumps along, and ends the drive, which unloads it. The later
 * tests build vehicles without driving them, to check who may drive one, which states it
 * remembers, how a history is thinned and how its id decides its random draws.
 */
#include "Drives.h"
#include "traffic_simulator/Turn_Movement.h"

namespace city {
namespace {

// Counts what the vehicle's two hooks report. The plan must still be attached when entered_link
// runs, as the link is read from it.
struct Watched_Car final : Vehicle {
  Watched_Car() : Vehicle(7, Vehicle_Use::other, plain_car) {}
  void entered_link() override { entered.push_back(movement_plan()->_current_link()->uuid); }
  void unloaded() override { ++unloads; }

  std::vector<int> entered;
  int unloads = 0;
};

TEST(Driving, FollowsThePlanToItsEndAndUnloadsOnce) {
  const Roads roads(City{});
  Watched_Car car;
  Driver driver;
  const auto plan = plan_along(roads, southern_streets(2));
  driver.take(car, *plan);

  EXPECT_EQ(car._move_to_origin_link(), plan->origin_link);
  EXPECT_EQ(car.status, Vehicle_Status::in_network);
  EXPECT_EQ(plan->_next_turn()->outbound_link, plan->destination_link);
  // The clock is put 12 s past the free-flow time of the first link, so leaving it now leaves a
  // delay of exactly 12.
  roads.network()._start_of_current_simulation_interval_relative = plan->origin_link->link_fftt + 12;
  EXPECT_EQ(car._move_to_next_link(), plan->destination_link);
  EXPECT_EQ(plan->trajectory_container[0].delayed_time, 12);
  EXPECT_FATAL(car._move_to_next_link(), "invalid next link in move_to_next_link of vehicle implementation");

  car.end_drive();
  // The drive has already unloaded the car, so a second call may only log: the hook count stays 1
  // and the driver hears of one arrival.
  car._unload();
  EXPECT_EQ(car.entered, southern_streets(2));
  EXPECT_EQ(car.unloads, 1);
  EXPECT_THAT(driver.told, ElementsAre("arrived"));
  EXPECT_EQ(car.movement_plan(), nullptr);
  EXPECT_EQ(plan->final_energy_level, -1);
  EXPECT_TRUE(roads.log.contains("Unload called twice?"));
}

TEST(Driving, AnEmptyTrajectoryEndsTheTripOnce) {
  const Roads roads(City{});
  Watched_Car car;
  // The second round shows that a car unloaded this way can take another plan, and that its hook
  // runs once per trip.
  for (const int trips : {1, 2}) {
    car.follow(plan_along(roads, {}));
    EXPECT_EQ(car._move_to_origin_link(), nullptr);
    EXPECT_EQ(car.unloads, trips);
    EXPECT_EQ(car.status, Vehicle_Status::unloaded);
  }
  EXPECT_TRUE(roads.log.contains("WARNING, empty trajectory for vehicle 7"));
  EXPECT_TRUE(roads.log.contains("links         = []"));
}

TEST(Driving, TellsTheDriverOfATripWithTransit) {
  const Roads roads(City{});
  for (const auto& [mode, told] : std::initializer_list<std::pair<Mode, std::vector<std::string>>>{
           {Mode::PARK_AND_RIDE, {"link", "to transit"}},
           {Mode::RIDE_AND_UNPARK, {"link", "back from transit", "arrived"}},
       }) {
    Watched_Car car;
    Driver driver;
    const auto plan = plan_along(roads, southern_streets(3));
    driver.take(car, *plan);
    plan->mode(mode);
    // Index 1 is the second of three units. Entering the origin link moves on to index 2, the
    // last, so the driver hears of one link only.
    plan->current_trajectory_index = 1;
    EXPECT_EQ(car._move_to_origin_link(), plan->destination_link) << "the drive starts after the current unit";
    car.end_drive();
    EXPECT_EQ(driver.told, told);
    EXPECT_EQ(driver.activity.mode, mode);
    EXPECT_EQ(car.status, Vehicle_Status::unloaded);
  }
}

TEST(Driving, LinksThatCongestionSkipsGetTheTimeOfTheJump) {
  Short_Day day;
  Watched_Car car;
  const auto plan = plan_along(day, southern_streets(4));
  car.follow(*plan);
  day.at(10, [&] { car._move_to_origin_link(); });
  day.at(500, [&] {
    EXPECT_EQ(car._jump_to_last_road_link(), plan->destination_link);
    car.end_drive();
  });
  day.run();
  // Unit 0 is left out because it was entered normally at second 10.
  for (const Trajectory_Unit& unit : std::span(plan->trajectory_container).subspan(1)) {
    EXPECT_EQ(unit.enter_time, 500);
    EXPECT_EQ(unit.delayed_time, 0);
  }
  EXPECT_EQ(day.rows("SELECT has_artificial_trip FROM Trip"), "2");
}

TEST(Driving, HasOneDriverAtATime) {
  const Roads roads(City{});
  Watched_Car car;
  Driver first, second;
  EXPECT_TRUE(car._Assign_To_Person(first));
  // Assigning the same driver again succeeds and changes nothing; another is refused until the
  // first is released.
  EXPECT_TRUE(car._Assign_To_Person(first));
  EXPECT_FALSE(car._Assign_To_Person(second));
  EXPECT_EQ(car.driver(), &first);
  car.release_driver();
  EXPECT_TRUE(car._Assign_To_Person(second));
}

TEST(Vehicle_States, TheLastTwoAreKnownByTheirStep) {
  const Roads roads(City{});
  Watched_Car car;
  // The third state pushes out the first, so asking for step 1 gives an invalid state instead of a
  // wrong one.
  for (const int step : {1, 2, 3}) car._set_state({.link_id = 4, .position = 10.0f * step, .time_step = step});
  EXPECT_EQ(car._get_state().position, 30);
  EXPECT_EQ(car._get_state(2).position, 20);
  EXPECT_FALSE(car._get_state(1).is_valid());
}

TEST(Vehicle_States, ThinningKeepsChangesOfLinkOrSpeedAndBothEnds) {
  const auto steps_kept = [](double speed_delta) {
    std::vector<Vehicle_State> history = {{1, 0, 10, 0}, {1, 0, 13, 1}, {1, 0, 16, 2}, {2, 0, 16, 3},
                                          {2, 0, 16, 4}, {2, 0, 11, 5}, {2, 0, 16, 6}};
    _filter_lagrangian_trajectory(history, speed_delta);
    std::vector<int> steps;
    for (const Vehicle_State& state : history) steps.push_back(state.time_step);
    return steps;
  };
  // Speeds are compared with the last state kept: 13 is 3 from 10 and goes, 16 is 6 away and
  // stays. Step 3 changes link. Step 5 differs by exactly 5, which isn't enough, and step 6 stays
  // as the end.
  EXPECT_THAT(steps_kept(5), ElementsAre(0, 2, 3, 6));
  // Zero turns thinning off: even step 4 stays, which repeats the link and speed of step 3.
  EXPECT_THAT(steps_kept(0), testing::SizeIs(7));
}

TEST(Vehicle_Draws, FollowTheScenariosSharesAndTheVehiclesId) {
  const Roads roads(City{});
  roads.scenario().realtime_informed_vehicle_market_share = 0.3f;
  roads.scenario().vehicle_trajectory_sample_rate = 0.1f;
  int informed = 0, sampled = 0;
  for (int id = 0; id < 10000; ++id) {
    // The shares are set before the cars are built, as the draws are there once the constructor is
    // done.
    const Vehicle car(id, Vehicle_Use::other, plain_car), same(id, Vehicle_Use::other, plain_car);
    ASSERT_EQ(car.realtime_informed, same.realtime_informed);
    informed += car.realtime_informed;
    sampled += car.records_path;
  }
  // Both tolerances are a little over three standard deviations, about 46 and 30.
  EXPECT_NEAR(informed, 3000, 150);
  EXPECT_NEAR(sampled, 1000, 100);
}

}  // namespace
}  // namespace city
