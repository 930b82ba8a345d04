// What cars do when they are empty.
#include "Cab_City.h"
#include "city/Charging.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/places/charging/Charging_Network.h"

namespace city {
namespace {

using velmora::Battery;
using velmora::Driver_Settings;
using velmora::Reposition_Model;

Battery charged_to(float percent) { return {.capacity = 100'000, .energy = 1000 * percent}; }

// Makes the station at index 0 a depot where service and cleaning take 300 seconds each. The
// strategy must still be a Regular_Service for the cast, so call this before putting another in
// its place.
Regular_Service& with_depot(Cab_City& city) {
  city.cabs.add_service_station(city.loaded.network()._charging->at(0));
  auto& service = static_cast<Regular_Service&>(*city.cabs._strategies.service);
  service._service_duration = service._cleaning_duration = 300;
  return service;
}

struct Decision_Case {
  const char* why;
  Car_Description car;
  // Runs after the car has been added and before the orders, and may be empty.
  std::function<void(Cab_City&)> set_up;
  const char* legs;
  const char* records = "0|0|0";  // of charging, service and parking
};

// One ride ends after three minutes, and another is asked for after half an hour.
TEST(Empty_Cars, DoWhatTheirStrategiesAndDriversSay) {
  // Zone 8 alone gets an attraction, so a roaming driver has one place to go. Without this set-up
  // the same driver stays.
  const auto attract = [](Cab_City& city) { city.loaded.network()._zones_by_index[8]->_tnc_attraction = 1; };
  const Driver_Settings roaming = {._reposition_model = Reposition_Model::attraction, ._reposition_interval = 1500};
  const Decision_Case cases[] = {
      {"nothing", {.battery = charged_to(60)}, {}, "pd pd"},
      {"charge at once, and leave half full for a rider", {.battery = charged_to(15)}, {}, "pd e pd", "1|0|0"},
      {"charge after a while", {.battery = charged_to(45)}, {}, "pd e pd", "1|0|0"},
      {"charge first, without the range for a ride", {.battery = charged_to(10)}, {}, "e pd", "1|0|0"},
      {"be cleaned after each ride",
       {},
       [](Cab_City& city) { with_depot(city).tours_between_cleanings = 1; },
       "pd c pd c",
       "0|2|0"},
      {"and charge after that",
       {.battery = charged_to(15)},
       [](Cab_City& city) { with_depot(city).tours_between_cleanings = 1; },
       "pd c e pd c",
       "1|2|0"},
      {"be serviced once",
       {.service_hour = 6},
       [](Cab_City& city) { with_depot(city)._fixed_service_hour = true; },
       "pd s pd",
       "0|1|0"},
      {"but only in its hour",
       {.service_hour = 0},
       [](Cab_City& city) { with_depot(city)._fixed_service_hour = true; },
       "pd pd"},
      {"or when it passes the depot",
       {.service_hour = 0},
       [](Cab_City& city) {
         // Hour 0 does not occur between 6:00 and 7:00, so the service in this case comes from the
         // check on replanning and not from the hour.
         Regular_Service& service = with_depot(city);
         service._fixed_service_hour = service._check_service_on_replan = true;
       },
       "pd s pd",
       "0|1|0"},
      {"park", {}, [](Cab_City& city) { city.cabs._strategies.parking->_enabled = true; }, "pd g pd g", "0|0|2"},
      {"go home with the target earned", {.driver = {{.hours = 6, .revenue_target = 1}}}, {}, "pd"},
      {"reposition, at most once an interval", {.driver = roaming}, attract, "pd pd r"},
      {"stay if no zone attracts", {.driver = roaming}, {}, "pd pd"},
  };
  for (const auto& [why, car, set_up, legs, records] : cases) {
    // Every case gets its own city, because the set-up changes strategies and the counts below
    // cover whole tables.
    Cab_City city;
    city.add_car({0, 0}, car);
    if (set_up) set_up(city);
    city.order(0, {0, 0}, {5, 0});
    city.order(1800, {6, 0}, {6, 3});
    city.run();
    EXPECT_EQ(city.legs_of(), legs) << why;
    // The three counts come back as one row joined by '|', the form in which the cases give them.
    EXPECT_EQ(city.ask("SELECT (SELECT count(*) FROM EV_Charging), (SELECT count(*) FROM TNC_Servicing), "
                       "(SELECT count(*) FROM Parking_Records)"),
              records)
        << why;
  }
}

TEST(Empty_Cars, ComeBackFromAGarageInADeadEnd) {
  City plan = cab_city();
  move_garages_to_dead_ends(plan);
  Cab_City city(plan);
  city.cabs._strategies.parking->_enabled = true;
  city.add_car({0, 0});
  city.order(0, {0, 0}, {5, 0});
  city.order(1800, {6, 0}, {6, 3});
  city.run();
  // The second "pd" is the point: the car has to find its way out of the dead end to fetch the
  // next rider.
  EXPECT_EQ(city.legs_of(), "pd g pd g");
}

TEST(Empty_Cars, GoOnSharingWithAnEmptyBatteryWhereNobodyCharges) {
  City plan = cab_city();
  // The car starts with 5 percent. At 10 percent, in a city that does charge, the table above has
  // the car charge before it takes a rider.
  plan.scenario["EV_consumption_only"] = "true";
  Cab_City city(plan);
  city.add_car({0, 0}, {.battery = charged_to(5)});
  city.order(0, {0, 0}, {10, 0});
  city.order(60, {5, 0}, {8, 0});
  city.run();
  // Both pickups come before both drop-offs, since the second rider waits at (5, 0) on the way to
  // (10, 0).
  EXPECT_EQ(city.legs_of(), "ppdd");
}

TEST(Empty_Cars, TurnToARiderOnTheirWayUnlessThatLeadsToADepot) {
  for (const bool to_depot : {false, true}) {
    Cab_City city;
    // The station at (8, 0) is 19 blocks away, which leaves time for the second order to come
    // while the car is under way to it.
    city.add_car({0, 11}, {.battery = charged_to(19)});
    if (to_depot) with_depot(city).tours_between_cleanings = 1;
    city.order(0, {0, 11}, {1, 11});
    city.order(150, {3, 8}, {4, 8});
    city.run();
    // A trip to charge is given up for the rider and made afterwards. A trip to be cleaned is not,
    // so the second order gets no pickup from the only car.
    EXPECT_EQ(city.legs_of(), to_depot ? "pd c e" : "pd pd e");
  }
}

TEST(Empty_Cars, GoWhereAStrategySendsThem) {
  const std::pair<velmora::sub_iteration::Step, const char*> cases[] = {
      {velmora::sub_iteration::tnc_charging_decision, "e"},
      {velmora::sub_iteration::tnc_service_decision, "s"},
      {velmora::sub_iteration::tnc_cleaning_decision, "c"},
  };
  for (const auto& [step, leg] : cases) {
    Cab_City city;
    with_depot(city);
    // The event enters the car at the step of one decision, which sends it off although nothing is
    // due: a car with 60 percent does not charge by itself in the table above, and this one has
    // had no ride.
    city.add_car({0, 0}, {.battery = charged_to(60)}).Load_Event(TNC_Vehicle::move_TNC_in_network, 600, step);
    city.run();
    EXPECT_EQ(city.legs_of(), leg);
  }
}

TEST(Empty_Cars, ChargeElsewhereIfTheDepotCouldNotChargeThem) {
  for (const bool has_road : {true, false}) {
    // Without the road the depot itself is cut off, so the car skips the cleaning and goes
    // straight to the second station.
    City plan = has_road ? cab_city() : cab_city_with_an_island({8, 0});
    add_station(plan, {2, grid.location(0, 6), Station::for_fleets, {0, 0, 2}, 0});
    // Station 1 remains the depot and can still clean cars, but has no plugs left. Charging has to
    // happen at station 2.
    plan.sql.push_back("DELETE FROM EV_Charging_Station_Plugs WHERE Station_ID = 1");
    Cab_City city(plan);
    city.add_car({0, 0}, {.battery = charged_to(15)});
    with_depot(city).tours_between_cleanings = 1;
    city.order(0, {0, 0}, {5, 0});
    city.run();
    EXPECT_EQ(city.legs_of(), has_road ? "pd c e" : "pd e");
  }
}

TEST(Empty_Cars, StayIfNoRoadLeadsToTheDepot) {
  Cab_City city(cab_city_with_an_island({8, 0}));
  city.add_car({0, 0});
  with_depot(city).tours_between_cleanings = 1;
  city.order(0, {0, 0}, {5, 0});
  city.order(1800, {6, 0}, {6, 3});
  city.run();
  // A car that finds no way to the depot must stay available, or the order at 1800 would go
  // unserved.
  EXPECT_EQ(city.legs_of(), "pd pd");
  EXPECT_TRUE(city.loaded.log.contains("finds no route"));
}

TEST(Empty_Cars, WeighZonesByRevenueAboveTheAverageAndBySurge) {
  Cab_City city;
  const auto& zones = city.loaded.network()._zones_by_index;
  zones[0]->_tnc_surge_factor = 1.5f;
  // The zones listed average 13.3, so zone 2 with 10 gets no weight. Zone 1 gets 30 / (20 x 0.497
  // miles), about 3.02, and zone 0 gets its surge factor.
  const auto weights =
      velmora::reposition_weights(Reposition_Model::revenue_and_surge, *zones[0], {{1, 30}, {2, 10}, {3, 0}});
  EXPECT_THAT(weights,
              testing::ElementsAre(1.5f, testing::FloatNear(30 / (20 * 800 / 1609.344f), 1e-4f), 0, 0, 0, 0, 0, 0, 0));
}

struct Shift_Case {
  const char* why;
  Driver_Settings driver;
  float hour;
  float revenue;
  bool ends;
};

TEST(Shifts, EndWhenTimeIsUpAndTheTargetEarned) {
  // Eight hours from 6:00 end at 14:00, so hour 15 is past them, and there 200 meets the target
  // while 180 does not. Eight hours from 20:00 end at 4:00 on the next day, so 3:00 is within the
  // shift and 5:00 is not.
  const Shift_Case cases[] = {
      {"within the shift", {6, 8, 200}, 13, 300, false},
      {"after it, short of the target", {6, 8, 200}, 15, 180, false},
      {"after it, with the target", {6, 8, 200}, 15, 200, true},
      {"without a target", {6, 8, 0}, 15, 200, false},
      {"the evening of a night shift", {20, 8, 200}, 21, 0, false},
      {"its morning", {20, 8, 200}, 3, 0, false},
      {"and after that", {20, 8, 200}, 5, 0, true},
  };
  for (const auto& [why, driver, hour, revenue, ends] : cases) EXPECT_EQ(driver.ends_shift(hour, revenue), ends) << why;
}

// Two days and a half from 03:00, with a ride every second hour, and one more in the service hour. A car needs two
// services a day.
TEST(Shifts, AndServiceHoursComeRoundEveryDay) {
  // Never asks for cleaning, and asks for service until there have been two stops. Two stops on
  // each day therefore show that the count starts again.
  struct Twice final : velmora::Service_Strategy {
    bool is_due(bool cleaning, unsigned, unsigned service_stops) const override {
      return !cleaning && service_stops < 2;
    }
  };
  City plan = cab_city();
  plan.scenario["starting_time_hh_mm"] = R"("03:00")";
  plan.scenario["ending_time_hh_mm"] = R"("60:00")";
  Cab_City city(plan);
  // This has to come before the strategy is replaced, as it casts to Regular_Service. The new
  // strategy needs its own duration for the same reason.
  with_depot(city);
  city.cabs._strategies.service = std::make_unique<Twice>();
  city.cabs._strategies.service->_fixed_service_hour = true;
  city.cabs._strategies.service->_service_duration = 300;
  city.add_car({0, 0}, {.driver = {{.start_hour = 20, .hours = 8}}, .service_hour = 23});
  // Orders come a minute past each odd hour from 3 to 57, counted from the first midnight.
  // Subtracting 3 turns the hour of the clock into time since the start.
  for (int hour = 3; hour < 59; hour += 2) city.order(3600 * (hour - 3) + 60, {0, 0}, {3, 0});
  for (const int hour : {23, 47}) city.order(3600 * (hour - 3) + 1800, {0, 0}, {3, 0});
  city.run();
  // request_time counts from the start at 3:00, so 10800 seconds turn it back into hours of the
  // clock. The riders of 7 to 19 o'clock get no car, as the shift begins at 20:00, while those of
  // 5 o'clock are still taken.
  EXPECT_EQ(city.ask("SELECT group_concat(CAST((request_time + 10800) / 3600 AS INT)) FROM TNC_Request "
                     "WHERE assigned_vehicle ORDER BY request_time"),
            "3,5,21,23,23,25,27,29,45,47,47,49,51,53");
  // Time_In already counts from midnight and needs no shift. Hour 47 is 23:00 on the second day.
  EXPECT_EQ(city.ask("SELECT Time_In / 3600 FROM TNC_Servicing ORDER BY Time_In"), "23\n23\n47\n47");
}

}  // namespace
}  // namespace city
