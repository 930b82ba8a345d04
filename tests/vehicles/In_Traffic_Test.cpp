// Vehicles that the traffic of a running world moves.
#include <array>
#include <deque>

#include "Drives.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/charging/Battery.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"

namespace city {
namespace {

// Queues the car's entry into traffic. The car must already follow a plan, and must stay at its
// address until the run reaches that second. The traveller gets the car's id, so a test that wants
// another must set it after this call.
void depart(Short_Day& day, Vehicle& car, int second) {
  Movement_Plan& plan = *car.movement_plan();
  plan.traveler_id = car.vehicle_id;
  plan.departed_time = second;
  day.at(second, [&] { plan.origin_link->traffic->_accept_vehicle_from_origin(car); });
}

TEST(In_Traffic, TheBatteryLosesWhatThePathsLinksTake) {
  Short_Day day;
  Vehicle car(1, Vehicle_Use::other, plain_car);
  car.make_electric({.capacity = 50000, .energy = 40000});
  car.follow(plan_along(day, southern_streets(5)));
  depart(day, car, 10);
  day.run();

  EXPECT_EQ(car.movement_plan(), nullptr);
  const std::vector<int> links = day.path_table("path_links_timestep_1800");
  // A link's row has six values, of which the one at index 4 is the energy used there.
  ASSERT_EQ(links.size(), 5 * 6U);
  double used = 0;
  for (std::size_t row = 0; row < 5; ++row) {
    EXPECT_GT(links[6 * row + 4], 0);
    // Energy is stored in whole thousandths, hence the division here and the small tolerance when
    // the sum is compared with the final level.
    used += links[6 * row + 4] / 1000.0;
  }
  EXPECT_EQ(day.rows("SELECT path, initial_energy_level, has_artificial_trip FROM Trip"), "0|40000.0|0");
  EXPECT_NEAR(std::stod(day.rows("SELECT final_energy_level FROM Trip")), 40000 - used, 0.05);
}

TEST(In_Traffic, TheLagrangianModelsStatesAreWrittenWithThePath) {
  City city;
  city.scenario["traffic_model"] = R"("LAGRANGIAN")";
  city.scenario["write_lc_traffic_trajectory"] = "true";
  Short_Day day(city);
  Vehicle car(1, Vehicle_Use::other, plain_car);
  car.follow(plan_along(day, southern_streets(3)));
  depart(day, car, 10);
  day.run();

  const std::vector<int> states = day.path_table("path_units_timestep_1800");
  std::vector<int> links;
  // A state takes five values with the link at index 2. Consecutive states on one link are folded
  // into one entry, which leaves the order of links driven.
  for (std::size_t cell = 2; cell < states.size(); cell += 5)
    if (links.empty() || links.back() != states[cell]) links.push_back(states[cell]);
  EXPECT_EQ(links, southern_streets(2)) << "a trip ends as its last link is entered";
  // Writing the path takes the states out of the car, so none are left to be written with a later
  // trip.
  EXPECT_TRUE(car.take_state_history().empty());
}

TEST(In_Traffic, ACarParksAtAFacilityBeyondItsRoute) {
  City city;
  city.scenario["simulate_parking"] = "true";
  // Row 1 holds facility 2, as ids count from 1. It is moved to a street off the planned route, so
  // the plan has to be extended for the car to get there.
  city.rows<io::Parking>()[1].type = "street";
  city.rows<io::Parking>()[1].link = grid.east_street(4, 1);
  Short_Day day(city);
  Vehicle car(1, Vehicle_Use::household, plain_car);
  Driver driver;
  const auto plan = plan_along(day, southern_streets(3));
  driver.take(car, *plan);
  depart(day, car, 10);
  day.run();
  EXPECT_EQ(plan->_current_link()->uuid, grid.eastward(4, 1));
  EXPECT_EQ(day.rows("SELECT Parking_ID, Time_In FROM Parking_Records"),
            "2|" + std::to_string(static_cast<int>(plan->trajectory_container.back().enter_time)));
}

TEST(In_Traffic, DriversWhoLookTogetherGetTheLastSpacesByTheirIdsAndTheOthersLookOn) {
  constexpr int drivers = 3, lot = 2, kerb = 3;
  City city;
  city.scenario["simulate_parking"] = "true";
  city.scenario["simulation_interval_length_in_second"] = "20";  // in which they all come
  auto& facilities = city.rows<io::Parking>();
  facilities[lot - 1].type = "lot";
  facilities[lot - 1].space = drivers - 1;
  facilities[kerb - 1].type = "street";
  facilities[kerb - 1].link = grid.east_street(4, 1);
  // The outcome must not depend on the traffic model, nor on which worker handles a driver first,
  // so each pairing gets a fresh day.
  for (const char* model : {"MESOSCOPIC", "LAGRANGIAN"})
    for (const int workers : {1, 3}) {
      city.scenario["traffic_model"] = '"' + std::string(model) + '"';
      Short_Day day(city, workers);
      // A deque keeps references to its elements valid as it grows at the end, which the queued
      // departures rely on; a vector could move the cars.
      std::deque<Vehicle> cars;
      std::array<Driver, drivers> people;
      std::vector<std::unique_ptr<Movement_Plan>> plans;
      for (int id = 1; id <= drivers; ++id) {
        plans.push_back(plan_along(day, southern_streets(4)));
        people[drivers - id].take(cars.emplace_back(id, Vehicle_Use::household, plain_car), *plans.back());
        depart(day, cars.back(), 10);
        // This must follow depart, which sets the traveller's id to the car's. Car 1 gets
        // traveller 2 and car 3 gets traveller 0, matching the index in people. Travellers 0 and 1
        // win the two spaces, and traveller 2 goes on to the kerb though its car was queued first.
        plans.back()->traveler_id = drivers - id;  // so the last driver leads the way
      }
      day.run();
      std::vector<int> parked_in;
      for (const Driver& driver : people) parked_in.push_back(driver.parking ? driver.parking->_uuid : 0);
      EXPECT_THAT(parked_in, ElementsAre(lot, lot, kerb)) << model << ", " << workers;
    }
}

TEST(In_Traffic, DriversWhoLookTogetherWhereTheyStartMidBlockAllDriveOn) {
  City city;
  city.scenario["simulate_parking"] = "true";  // the street where they start has a garage, which they don't take
  city.scenario["traffic_model"] = R"("LAGRANGIAN")";
  city.scenario["traffic_midblock_start_end"] = "true";
  Short_Day day(city);
  std::deque<Vehicle> cars;
  std::deque<Driver> people(4);
  std::vector<std::unique_ptr<Movement_Plan>> plans;
  for (Driver& driver : people) {
    plans.push_back(plan_along(day, {grid.eastward(3, 0), grid.eastward(4, 0)}));
    driver.take(cars.emplace_back(static_cast<int>(cars.size()) + 1, Vehicle_Use::household, plain_car), *plans.back());
    depart(day, cars.back(), 10);
  }
  day.run();
  for (const Driver& driver : people) EXPECT_THAT(driver.told, ElementsAre("arrived"));
  // All four enter at second 10, so the bound shows that looking for parking together doesn't hold
  // them up at the start.
  for (const auto& plan : plans) EXPECT_LT(plan->arrival_time, 60);
}

TEST(In_Traffic, ACarWhoseSearchForParkingIsCutShortEndsAsStuck) {
  City city;
  city.scenario["simulate_parking"] = "true";
  Short_Day day(city);
  Vehicle car(1, Vehicle_Use::household, plain_car);
  Driver driver;
  const auto plan = plan_along(day, {grid.eastward(3, 0), grid.eastward(4, 0)});  // it looks where it starts
  driver.take(car, *plan);
  depart(day, car, 10);
  // Stops the world at iteration 11, one after the car departs and while it still looks for
  // parking. Returning the last revision keeps the event from firing again.
  const auto stop = engine_test::schedule(Revision(11, sub_iteration::origin_loading), [] {
    World::Instance().Stop_Mid_Simulation();
    return __revision_omega;
  });
  day.run();
  // Even a trip that is cut short must reach the driver as an arrival, or the person would wait on
  // it.
  EXPECT_THAT(driver.told, ElementsAre("arrived"));
  EXPECT_EQ(car.artificial_trip, Artificial_Trip::stuck_on_link);
}

TEST(In_Traffic, LaterCarsGoRoundAJamAndThoseStillInItAreRecordedAtTheEnd) {
  Short_Day day;
  // The low flow rate on the second street makes a queue that grows as cars come every 17 s, the
  // last at second 1683.
  day.link(grid.eastward(2, 0))->traffic->set_maximum_flow_rate(30);
  std::deque<Vehicle> cars;
  for (int id = 0; id < 100; ++id) {
    Vehicle& car = cars.emplace_back(id, Vehicle_Use::other, plain_car);
    car.follow(plan_along(day, southern_streets(5)));
    depart(day, car, 17 * id);
  }
  day.run();
  EXPECT_EQ(day.rows("SELECT count(*), count(DISTINCT trip) FROM Trip"), "100|100");
  EXPECT_EQ(day.rows("SELECT number_of_switches, has_artificial_trip FROM Trip WHERE trip = 0"), "0|0");
  // Five streets of 200 m make 1000 m, so a longer trip without an artificial end has taken a
  // detour.
  EXPECT_NE(day.rows("SELECT count(*) FROM Trip WHERE travel_distance > 1000 AND has_artificial_trip = 0"), "0");
  // Cars still in the jam when the run ends get a trip row too, but no path.
  EXPECT_NE(day.rows("SELECT count(*) FROM Trip WHERE has_artificial_trip = 3 AND path = -1"), "0");
}

}  // namespace
}  // namespace city
