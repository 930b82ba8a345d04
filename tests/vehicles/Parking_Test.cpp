/*
 * Checks where cars park, and what their stays cost and leave in the records. The search tests
 * move a car by hand along its route and let it look whenever it is due; a facility it reserves
 * can change the plan's route and destination. The stay tests park and unpark vehicles at set
 * seconds of a run, then read the rows written. Facility 2 serves them all, with its type, street
 * and rules changed in the input tables before the world is built.
 */
#include "traffic_simulator/places/Parking.h"

#include "Drives.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traveler_simulator/Demand.h"

namespace city {
namespace {

// The garage of zone 2 lies on the fourth street of the southern edge.
constexpr int facility = 2;

// Ids count from 1, so a facility's row is its id less one.
City city_with_parking(const char* type, int street = grid.east_street(3, 0)) {
  City city;
  city.scenario["simulate_parking"] = "true";
  city.rows<io::Parking>()[facility - 1].type = type;
  city.rows<io::Parking>()[facility - 1].link = street;
  return city;
}

// Takes the place of the traffic, which isn't running here. The search must be ended after
// looking, and a car that isn't due is left alone.
void look_if_due(Vehicle& car) {
  if (!car.looks_for_parking) return;
  car.look_for_parking();
  car.end_parking_search();
}

TEST(Parking_Search, ReservesNearTheEndOfTheRouteAndDrivesThere) {
  constexpr int further_north = grid.east_street(4, 1);
  struct Case {
    const char* why;
    City city;
    std::function<void(Short_Day&, Driver&)> change;
    int parks_on;  // a street, or 0
    // A row "2|-1" names the facility, "-1|5" a location for a car that looked in vain, and an
    // empty text means that it had no reason to look.
    const char* records;
  };
  City with_a_limit = city_with_parking("lot");
  with_a_limit.rows<io::Parking_Rule>()[facility - 1].max_duration = 3600;  // as long as the activity
  // With no facilities listed at the location on the way, only the search for a kerb is left.
  const auto unlisted = [](Short_Day& day, Driver&) {
    day.network().get_location_by_uuid(grid.location(3, 0))->_paid_parking_facilities.clear();
  };
  // Moves the door of the destination but not the streets, so that being near the car and being
  // near the door come apart.
  const auto with_far_door = [](Short_Day& day, Driver&) {
    day.network().get_location_by_uuid(grid.location(4, 0))->_x += 2000;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"a lot of a location on the way", city_with_parking("lot"), {}, grid.east_street(3, 0), "2|-1"},
           {"which may lie elsewhere", city_with_parking("lot", further_north), {}, further_north, "2|-1"},
           {"for as long as the activity lasts", with_a_limit, {}, grid.east_street(3, 0), "2|-1"},
           {"never a garage that charges", city_with_parking("garage"), {}, 0, "-1|5"},
           {"at last a kerb near by", city_with_parking("street", further_north), unlisted, further_north, "2|-1"},
           {"but none too far away", city_with_parking("street", further_north),
            [&](Short_Day&day, Driver&driver) {
              unlisted(day, driver);
              day.scenario().cruising_parking_dist_threshold_miles = 150;
            },
            0, "-1|5"},
           {"nor a kerb near the car, but miles from the door", city_with_parking("street", further_north),
            [&](Short_Day&day, Driver&driver) {
              unlisted(day, driver);
              with_far_door(day, driver);
            },
            0, "-1|5"},
           {"nor a lot there", city_with_parking("lot"), with_far_door, 0, "-1|5"},
           {"not at home", city_with_parking("lot"),
            [](Short_Day&, Driver&driver) { driver.home = driver.activity.location; }, 0, ""},
           {"not to drop somebody off", city_with_parking("lot"),
            [](Short_Day&, Driver&driver) { driver.activity.kind = Activity_Outline::pick_up_or_drop_off; }, 0, ""},
       }) {
    Short_Day day(c.city);
    Vehicle car(1, Vehicle_Use::household, plain_car);
    Driver driver;
    // Runs before the plan is made and taken, as it may change the world or the driver that the
    // search reads.
    if (c.change) c.change(day, driver);
    const auto plan = plan_along(day, southern_streets(5));
    plan->destination_location = day.network().get_location_by_uuid(grid.location(4, 0));
    driver.take(car, *plan);
    car._move_to_origin_link();
    look_if_due(car);
    // The end is looked up anew after each move, because a reservation can replace the rest of the
    // route.
    while (!plan->is_on_last_unit()) {
      car._move_to_next_link();
      look_if_due(car);
    }
    car.end_drive();

    EXPECT_EQ(car.status, c.parks_on ? Vehicle_Status::parked : Vehicle_Status::unloaded) << c.why;
    // A driver who parks isn't told of an arrival by the drive; one who doesn't park is.
    EXPECT_EQ(driver.told.empty(), c.parks_on != 0) << c.why;
    if (c.parks_on) {
      EXPECT_EQ(plan->_current_link()->dbid, c.parks_on) << c.why;
      EXPECT_EQ(plan->destination_link, plan->_current_link()) << c.why;
      // The destination moves with the car: it must be a location on the street of the facility.
      EXPECT_THAT(plan->destination_link->activity_locations, testing::Contains(plan->destination_location)) << c.why;
      car.unpark_from(*driver.parking);
    }
    the_demand().write_remaining_records();
    EXPECT_EQ(day.rows("SELECT Parking_ID, Location_ID FROM Parking_Records"), c.records) << c.why;
  }
}

TEST(Parking_Stays, AreBilledByTheirLengthAndAllRecorded) {
  City city = city_with_parking("lot");
  city.scenario["ending_time_hh_mm"] = R"("15:00")";
  city.rows<io::Parking>()[facility - 1].num_escooters = 1;
  city.rows<io::Parking_Rule>()[facility - 1].max_duration = 8 * 3600;
  Short_Day day(city);
  Parking& lot = *day.network().get_parking_by_uuid(facility);
  Vehicle taxi(1, Vehicle_Use::fleet, plain_car), first(2, Vehicle_Use::household, plain_car),
      second(3, Vehicle_Use::household, plain_car), van(4, Vehicle_Use::freight, plain_car);
  // A household car can't be parked before a person is assigned to it.
  EXPECT_FATAL(first.park_at(lot), "Personal vehicle parking should have person");
  Driver driver;
  first._Assign_To_Person(driver);
  second._Assign_To_Person(driver);
  the_demand_records().parking_choices.draw(/*who=*/9);
  // Choices are numbered by who made them and not by when: 2 comes before 9, so this one is
  // recorded as 0. It goes with the first stay only, and the car's later stay has -1.
  first._parking_choice_id = the_demand_records().parking_choices.draw(/*who=*/2);

  day.at(1, [&] { taxi.park_at(lot); });
  day.at(1003, [&] { first.park_at(lot); });
  day.at(29000, [&] { second.park_at(lot); });
  day.at(30000, [&] { van.park_at(lot); });
  day.at(30600, [&] { van.unpark_from(lot); });
  // Second 29803, exactly the 8 hours of the rule, which are still covered and cost 16.
  day.at(1003 + 8 * 3600, [&] { first.unpark_from(lot); });
  day.at(32399, [&] { first.park_at(lot); });
  day.run();
  // Costs come to 2 per started hour: 600 s and 3397 s both cost 2. The only scooter is out with
  // the first car from 1003 to 29803, so the second car, parking at 29000, gets none; the first
  // borrows it again at 32399.
  EXPECT_EQ(day.rows("SELECT Time_In, Time_Out, Cost, Is_TNC_Vehicle, Choice_ID, Escooter_Borrowed FROM Parking_Records"
                     " ORDER BY Time_In"),
            "1|32397||1|-1|0\n"  // longer than any rule covers
            "1003|29803|16.0|0|0|1\n"
            "29000|32397|2.0|0|-1|0\n"
            "30000|30600|2.0|0|-1|0\n"
            "32399|32400|2.0|0|-1|1");
}

TEST(Parking_Stays, ACarThatTheEndOfTheRunFindsOnItsWayArrivesWithoutParking) {
  const Roads roads(city_with_parking("lot"));
  Vehicle car(1, Vehicle_Use::household, plain_car);
  Driver driver;
  driver.parking = roads.network().get_parking_by_uuid(facility);
  const auto plan = plan_along(roads, southern_streets(5));
  driver.take(car, *plan);
  car._move_to_origin_link();
  // The reserved facility must not count as reached: the car is still on its first link, so the
  // trip ends with an arrival.
  car.abandon(Artificial_Trip::stuck_on_link);
  EXPECT_THAT(driver.told, ElementsAre("arrived"));
}

}  // namespace
}  // namespace city
