/*
 * Checks that a request finds the route for its plan and writes links, times and costs into it.
 * The tests of automatic routes pair a plan with a request in a Trip and call the router directly,
 * while the last test schedules requests as events and leaves them to worker threads. Changes to
 * the city must come before the roads are loaded from it; scenario values and the costs of a link
 * can still be set afterwards.
 */
#include "traveler_simulator/Routing_Request.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <functional>

#include "core/Allocation.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "loaded_city/Roads.h"
#include "scenario_manager/Scenario.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace {

using city::City;
using testing::ElementsAre;
using velmora::Vehicle_Characteristics;

// The trip leads along row 1 from x = 0 to x = 3, over three local streets of 22 s and through the all-way stop.
constexpr city::Grid grid;
constexpr int middle_street = grid.east_street(1, 1), middle = grid.eastward(1, 1);

// The request points to the plan beside it, so a Trip must stay where it was built: the request of
// a copy would still point to the first plan. The request is declared last and so destroyed first,
// while its plan still exists.
struct Trip {
  Trip(const city::Roads& roads, Vehicle_Type_Keys mode = Vehicle_Type_Keys::SOV) {
    plan.mode(mode);
    plan._Update_Locations(roads.network().get_location_by_uuid(grid.location(0, 1)),
                           roads.network().get_location_by_uuid(grid.location(2, 1)));
    request->_movement_plan = &plan;
    request->_use_first_routable_network = true;
  }

  bool uses(int code) const {
    return std::ranges::count(plan.trajectory_container, code, [](const auto& unit) { return unit.link->uuid; });
  }

  Movement_Plan plan;
  velmora::Owned<Routing_Request> request = velmora::Make_Owned<Routing_Request>();
};

TEST(Auto_Route, WritesTheRouteIntoThePlan) {
  City city;
  city.scenario["starting_time_hh_mm"] = R"("04:00")";
  city.scenario["fuel_price"] = "3";
  city.scenario["fuel_efficiency"] = "30";
  const city::Roads roads(city);
  Trip trip(roads, Vehicle_Type_Keys::WALK);  // without multimodal routing every mode takes the roads
  Movement_Plan& plan = trip.plan;
  plan.departed_time = 3600;
  plan.origin_link = plan.destination_link = nullptr;
  trip.request->_Compute_Route();

  EXPECT_TRUE(plan.valid_trajectory);
  EXPECT_EQ(plan.trajectory_container.size(), 3u);
  EXPECT_EQ(plan.origin_link->uuid, grid.eastward(0, 1));
  EXPECT_EQ(plan.destination_link->uuid, grid.eastward(2, 1));
  // Three links of 22 s would make 66, but the time covers just two of them. The cost covers all
  // three, or 600 m: 3 / 30 = 0.1 a mile gives about 0.037. Departure counts from the start of the
  // run at 4:00, so the arrival adds 14400 s.
  EXPECT_EQ(plan.routed_travel_time, 44);
  EXPECT_EQ(plan.estimated_travel_time, 44);
  EXPECT_EQ(plan.estimated_arrival_time, 14400 + 3600 + 44);
  EXPECT_FLOAT_EQ(plan.tolls_est, 0.1f * 600 / 1609.344f);
}

TEST(Auto_Route, ChoosesAsTheTravellerAndTheVehicleWould) {
  static constexpr Vehicle_Characteristics plain, automated = {.automation_level = 2};
  const auto fast_lane = [](City& city) {
    city.rows<city::io::Restricted_Lanes>().push_back({middle_street, 0, "CAV", 1, 30, 2000});
  };
  struct Case {
    const char* why;
    std::function<void(City&)> change;
    Vehicle_Type_Keys mode;
    const Vehicle_Characteristics* vehicle;
    float toll;  // on the middle street; the way round takes 33 s longer
    bool takes_middle;
  };
  // Paying 0.3 to save 33 s is a rate of 0.3 * 3600 / 33, or about 33 an hour, so the choice turns
  // on what the traveller's time is worth. In the last case, not taking the middle street means
  // using the restricted lane and not the way round.
  for (const Case& c : std::initializer_list<Case>{
           {"a car's time isn't worth the toll", {}, Vehicle_Type_Keys::SOV, &plain, 0.3f, false},
           {"a truck's is", {}, Vehicle_Type_Keys::LD_TRUCK, &plain, 0.3f, true},
           {"so is the fuel for the way round, without a vehicle's own costs",
            [](City& city) { city.scenario["fuel_price"] = "50"; }, Vehicle_Type_Keys::SOV, nullptr, 0.3f, true},
           {"a restricted lane is closed to most", fast_lane, Vehicle_Type_Keys::SOV, &plain, 0, true},
           {"but open to automated vehicles", fast_lane, Vehicle_Type_Keys::SOV, &automated, 0, false},
       }) {
    City city;
    if (c.change) c.change(city);
    const city::Roads roads(city);
    roads.routable()._update_edge_turn_cost(*roads.link(middle), 22, 0, 0, {c.toll});
    Trip trip(roads, c.mode);
    // Declared outside the branch so that the vehicle still exists when the route is computed.
    std::optional<Vehicle> vehicle;
    if (c.vehicle) vehicle.emplace(1, velmora::Vehicle_Use::other, *c.vehicle).follow(trip.plan);
    trip.request->_Compute_Route();
    EXPECT_EQ(trip.uses(middle), c.takes_middle) << c.why;
  }
}

TEST(Auto_Route, LongTripsGoRoundStops) {
  const city::Roads roads(City{});
  roads.scenario().long_distance_passenger_stopping_penalty = 1000;
  roads.scenario().long_distance_freight_stopping_penalty = 0;
  struct Case {
    const char* why;
    float threshold_in_miles;  // the trip is a quarter of a mile
    Vehicle_Type_Keys mode;
    bool stops;
  };
  for (const auto& [why, threshold, mode, stops] : std::initializer_list<Case>{
           {"a short trip", 0.3f, Vehicle_Type_Keys::SOV, true},
           {"a long one", 0.2f, Vehicle_Type_Keys::SOV, false},
           {"freight has its own penalty", 0.2f, Vehicle_Type_Keys::HD_TRUCK, true},
       }) {
    // Two blocks of 200 m are 0.249 miles: short against 0.3 and long against 0.2. The threshold
    // applies to each new route, so it can change while the roads stay loaded. A long trip keeps
    // off the first street, which leads to the stop, unless its penalty is 0 as for freight.
    roads.scenario().long_distance_trip_threshold_in_miles = threshold;
    Trip trip(roads, mode);
    trip.request->_Compute_Route();
    EXPECT_EQ(trip.uses(grid.eastward(0, 1)), stops) << why;
  }
}

TEST(Auto_Route, OnlyATaxiOrAHostMayFindNoRoute) {
  City city;
  // Without a turn into the last street of the trip, no route can reach the destination.
  std::erase_if(city.rows<city::io::Connect>(),
                [](const auto& turn) { return turn.to_link == static_cast<unsigned>(grid.east_street(2, 1)); });
  const city::Roads roads(city);

  Trip taxi(roads, Vehicle_Type_Keys::TAXI);
  taxi.request->_Compute_Route();
  EXPECT_FALSE(taxi.plan.valid_trajectory);
  EXPECT_THAT(taxi.plan.mode_history, ElementsAre(Vehicle_Type_Keys::TAXI, Vehicle_Type_Keys::FAIL_ROUTE_TNC));

  Trip car(roads, Vehicle_Type_Keys::HOV);
  EXPECT_FATAL(car.request->_Compute_Route(), "Routing should not fail for a non-taxi highway mode:\t2");
  // Set to true so that the false below has to come from the second call.
  car.plan.valid_trajectory = true;
  car.request->_allow_no_route = true;
  car.request->_Compute_Route();
  EXPECT_FALSE(car.plan.valid_trajectory);
}

quendar::Start_Settings two_workers() {
  quendar::Start_Settings settings;
  settings.world.num_threads = 2;
  settings.world.num_iterations = 4;
  return settings;
}

TEST(Routing_Request, ChecksItsInputs) {
  Routing_Request request;
  // The inputs are checked in a fixed order, and each step here supplies one more until the
  // missing plan is reported. A request called directly, and not by a worker, has to ask for the
  // first routable network.
  EXPECT_FATAL(request._Compute_Route(), "Network is undefined.");
  const city::Roads roads(City{}, two_workers());
  EXPECT_FATAL(request._Compute_Route(), "_routable_networks is not large enough.");
  request._use_first_routable_network = true;
  request._trip_type = Trip_Types::ABM;
  EXPECT_FATAL(request._Compute_Route(), "Movement plan is undefined.");
}

TEST(Routing_Request, RunsAsAnEventOnTheWorkers) {
  const city::Roads roads(City{}, two_workers());
  std::vector<std::unique_ptr<Trip>> trips;
  // Each Trip sits behind a pointer because the growing vector would otherwise move the plans to
  // which requests point. Events are loaded before the world starts turning, and for iteration 2,
  // which lies within the 4 that the settings allow.
  for (int i = 0; i < 500; ++i) {
    Routing_Request& request = *trips.emplace_back(std::make_unique<Trip>(roads))->request;
    request._use_first_routable_network = false;
    request.Load_Event(&Routing_Request::Compute_Route_Condition, 2, velmora::sub_iteration::location_route);
  }
  velmora::World::Instance().Start_Turning(roads.folder.path());
  for (const auto& trip : trips) {
    ASSERT_EQ(trip->plan.routed_travel_time, 44);
    ASSERT_EQ(trip->request->next_revision(), velmora::Revision(4, 3));
  }
}

}  // namespace
