/*
 * Sends single trucks through a small city and reads their tours back from the Trip and
 * EV_Charging tables. A truck is allocated with a tour before the city runs, and from then on it
 * acts by itself: it drives leg after leg, charges where a leg names a station, and heads for the
 * last destination when its time is up.
 */
#include "freight/Freight_Vehicle.h"

#include <gmock/gmock.h>

#include "charging/Charging_City.h"

namespace {

using velmora::Freight_Tour;

constexpr velmora::Vehicle_Characteristics truck = {};

// Station 2 at location 17 is the one for freight, and the charging test below sends its truck
// there.
city::City city_with_a_truck_stop() {
  city::City city = Charging_City::plan();
  city::add_station(city, {.id = 1, .location = 1});
  city::add_station(city, {2, 17, city::Station::for_freight});
  return city;
}

TEST(FreightVehicle, DrivesItsTourAndIsFreed) {
  struct Case {
    const char* why;
    Freight_Tour tour;
    const char* trips;
  };
  // The tour leads from 1 by way of 17 and 32 to 3. With an end time of 300 the truck is late once
  // it has reached 17, so one trip from 17 to 3 replaces the other two legs. If it starts at 10
  // and should end at 5, it drives straight from 1 to 3.
  const std::vector<velmora::Freight_Leg> legs = {{1, 17, 5, 600}, {17, 32, 5, 600}, {32, 3}};
  for (const auto& [why, tour, trips] : std::initializer_list<Case>{
           {"from the first second", {.legs = legs}, "1|17|44|17|0\n17|32|44|17|0\n32|3|44|17|0"},
           {"out of time after a leg", {.legs = legs, .end_time = 300}, "1|17|44|17|0\n17|3|44|17|0"},
           {"out of time at once", {.legs = legs, .start_time = 10, .end_time = 5}, "1|3|44|17|0"},
           {"nothing to do", {}, ""},
       }) {
    Charging_City city(city_with_a_truck_stop());
    // No record, but it shares the token for as long as the vehicle lives.
    const auto token = std::make_shared<int>();
    velmora::Allocate<Freight_Vehicle>(1, truck, tour, std::shared_ptr<velmora::io::Vehicle>(token, nullptr));
    city.run();
    EXPECT_EQ(city.select("origin, destination, type, mode, has_artificial_trip FROM Trip ORDER BY start"), trips)
        << why;
    // The test's own pointer must be the last one left. A higher count would mean that a vehicle
    // still exists, even one that had nothing to do.
    EXPECT_EQ(token.use_count(), 1) << why;
  }
}

TEST(FreightVehicle, GoesOnWhenItHasCharged) {
  Charging_City city(city_with_a_truck_stop());
  const Freight_Tour tour = {.legs = {{1, 17, 0, 60, &city.station(2)}, {17, 1, 0, 7200}}, .end_time = 7200};
  Freight_Vehicle& vehicle = *velmora::Allocate<Freight_Vehicle>(1, truck, tour);
  vehicle.make_electric({.capacity = 60'000, .energy = 40'000});
  city.run();

  // Joins the charge with the trip before it and the trip after it. The truck plugs in the moment
  // it arrives, and the last column is 1 if the energy passes unchanged from trip to charge and
  // from charge to trip.
  EXPECT_EQ(city.select("Charging_Fleet_Type, Time_In - first.end, Time_Out - Time_In, second.start - Time_Out, "
                        "Energy_In_Wh = first.final_energy_level AND Energy_Out_Wh = second.initial_energy_level "
                        "FROM EV_Charging, Trip first, Trip second WHERE first.origin = 1 AND second.origin = 17"),
            "freight|0.0|601|61.0|1");
  EXPECT_EQ(vehicle._stops, 2);
}

TEST(FreightVehicle, SkipsAWayThatDoesNotExist) {
  city::City plan = city_with_a_truck_stop();
  // Without any connection into its street the location can't be reached. The statement must be in
  // the plan before the city is built from it.
  plan.sql.push_back("DELETE FROM Connection WHERE to_link = " + std::to_string(plan.grid.street_of_location(1, 1)));
  Charging_City city(plan);
  const int dead_end = plan.grid.location(1, 1);
  velmora::Allocate<Freight_Vehicle>(
      1, truck, Freight_Tour{.legs = {{1, dead_end, 0, 60}, {dead_end, 17, 0, 60}}, .end_time = 7200});
  city.run();
  // The trip to the dead end is recorded as artificial, and the next one starts from there as a
  // normal trip. The inner query sets the order in which the two are joined.
  EXPECT_EQ(city.select("group_concat(has_artificial_trip) FROM (SELECT * FROM Trip ORDER BY start)"), "1,0");
}

// The vehicle can be allocated with the wrong location; the error comes when the city runs.
TEST(FreightVehicle, StopsTheRunAtALocationThatDoesNotExist) {
  Charging_City city(city_with_a_truck_stop());
  velmora::Allocate<Freight_Vehicle>(1, truck, Freight_Tour{.legs = {{1, 99}}});
  EXPECT_FATAL(city.run(), "Location 99 does not exist");
}

}  // namespace
