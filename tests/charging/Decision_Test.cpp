/*
 * Checks when an electric car decides to charge, which station it picks, and when the generator
 * adds plugs or stations. A test first shapes `plan`, then makes a `Charging_City` of it, and only
 * then its activities and cars, because `visit` looks up locations in the network of that city.
 * The car's powertrain asks a `Driver` for the activities ahead and hands the charging stops back
 * to it. The tests call the powertrain directly, without running the clock, except the one about
 * cars that have waited, which reads its result from the database.
 */
#include <gmock/gmock.h>

#include <latch>
#include <thread>

#include "Charging_City.h"
#include "Electric_Car.h"
#include "loaded_city/Skim_Files.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/Charging_Network.h"

namespace {

using city::Station;
using velmora::Activity_Outline;
using velmora::Charging_Stop;
using Fleet = EV_Charging_Station_Components::Types::Charging_Fleet_Type_Keys;
using Use = Electric_Car::Use;
using enum Vehicle_Type_Keys;

// Lives at location 36, and knows nothing but the day's activities.
struct Driver final : Traveller {
  std::shared_ptr<velmora::io::Person> person_record() const override { return nullptr; }
  // Looked up anew at each call, so it needs a city that is loaded at that moment.
  Activity_Location* home_location() const override { return the_network().get_location_by_uuid(36); }
  // Counts from 0. Past the end there is no activity, which is how a test says that the day is
  // over: with one activity, asking for number 1 gives nothing. The signed size keeps the
  // comparison with `n` free of a mix of signed and unsigned.
  std::optional<Activity_Outline> activity_ahead(int n) const override {
    return n < std::ssize(activities) ? std::optional(activities[n]) : std::nullopt;
  }
  // Stops are kept apart from `activities`, so a stop that was just planned does not change what
  // `activity_ahead` answers next.
  void add_charging_stop(const Charging_Stop& stop) override { stops.push_back(stop); }

  // The decisions tested here need nothing from the rest of the interface, so it does nothing or
  // answers with null or false.
  void trip_mode_changed(Vehicle_Type_Keys) override {}
  void _Arrive_At_Activity() override {}
  Parking* destination_parking() const override { return nullptr; }
  void destination_parking(Parking&) override {}
  Parking* _check_if_parked_at_destination() override { return nullptr; }
  bool borrow_escooter() override { return false; }
  void _person_trajectory_update() override {}
  void _person_switching_to_transit() override {}
  void drive_from_transit_ended() override {}

  std::vector<Activity_Outline> activities;
  std::vector<Charging_Stop> stops;
};

// Every visit begins at second 1000 and lasts 500, so a drive after it starts at 1500. The times
// of the stops below are built on that.
Activity_Outline visit(int location, Vehicle_Type_Keys mode = SOV,
                       Activity_Outline::Kind kind = Activity_Outline::other) {
  return {kind, the_network().get_location_by_uuid(location), 1000, 500, mode};
}

class Decision : public testing::Test {
 protected:
  // Each drive between zones is a mile, 370 Wh and ten minutes.
  const Skim_Files skims;
  // Has to be declared after `skims`: members are initialized in the order of their declaration,
  // and this one calls `skims.city()`.
  city::City plan = Charging_City::plan(skims.city());
};

// The reserve is 20 % of 60,000 Wh, or 12,000 Wh, and the drive from location 1 to 6 takes 370 Wh.
// The limit is therefore 12,370 Wh, and the first two cases lie one watt-hour on either side of
// it.
TEST_F(Decision, ChargesWhenTheNextDriveWouldEatIntoTheReserve) {
  city::add_station(plan, {.id = 1, .location = 5});
  const Charging_City city(plan);
  const Activity_Outline home = visit(36, SOV, Activity_Outline::at_home);
  struct Case {
    const char* why;
    float energy;
    bool home_charger;
    std::vector<Activity_Outline> activities;
    std::optional<float> target;
  };
  // With a home charger, the car charges just enough to get there: the reserve and two drives of
  // 370 Wh, as the walk between them costs nothing, make 12,740 Wh, which is 12,740 / 600 = 21.23
  // %. If the next trip is not a drive that can be looked up, the usual target of 80 %, or 48,000
  // Wh, is the limit itself: 40,000 Wh is below it and 50,000 Wh is not.
  for (const auto& [why, energy, home_charger, activities, target] : std::initializer_list<Case>{
           {"enough", 12'371, false, {visit(1), visit(6)}, {}},
           {"too little", 12'369, false, {visit(1), visit(6)}, 80},
           {"just enough to get home",
            12'000,
            true,
            {visit(1), visit(6), visit(31, WALK), home, visit(1)},
            12'740 / 600.0f},
           {"home is next", 12'000, true, {visit(1), home}, {}},
           {"the day is over", 12'000, false, {visit(1)}, {}},
           {"a stop is next", 12'000, false, {visit(1), visit(5, SOV, Activity_Outline::charging)}, {}},
           {"on by transit", 12'000, false, {visit(1), visit(6, PARK_AND_RIDE)}, {}},
           {"the next drive is unknown", 40'000, false, {visit(1), visit(6, WALK)}, 80},
           {"it holds that target", 50'000, false, {visit(1), visit(6, WALK)}, {}},
       }) {
    Electric_Car car(1, energy, Use::household, home_charger);
    Driver driver;
    driver.activities = activities;
    car._Assign_To_Person(driver);
    EXPECT_EQ(car.powertrain->_make_charging_decision() != nullptr, target.has_value()) << why;
    // A case without a target also checks that the decision not to charge has left the usual 80 %
    // in place.
    EXPECT_NEAR(car.powertrain->battery.target_state_of_charge, target.value_or(80), 0.001) << why;
  }
}

TEST_F(Decision, LeavesStationsAloneInARunThatReadsNone) {
  // The car has 1,000 Wh, far below the reserve, so only this switch can keep it from looking for
  // a station.
  plan.scenario["EV_charging"] = "false";
  const Charging_City city(plan);
  Electric_Car car(1, 1'000);
  Driver driver;
  driver.activities = {visit(1), visit(6)};
  car._Assign_To_Person(driver);
  EXPECT_EQ(car.powertrain->_make_charging_decision(), nullptr);
}

TEST_F(Decision, PutsAStopOfTenMinutesToTwoHoursAfterTheActivity) {
  city::add_station(plan, {.id = 1, .location = 5, .plugs = {1, 0, 1}});
  city::add_station(plan, {.id = 2, .location = 6, .plugs = {1, 0, 0}});
  const Charging_City city(plan);
  Electric_Car car(1, 12'000);
  Driver driver;
  driver.activities = {visit(1), visit(6)};
  car._Assign_To_Person(driver);

  // Each call adds a stop and makes its station the target, so the last call wins. Both stops are
  // measured from the end of the same activity.
  for (const int id : {1, 2}) EXPECT_TRUE(car.powertrain->_schedule_charging_activity(city.station(id)));
  // The drive starts at 1500 and takes ten minutes, so the car arrives at 2100. From 12,000 Wh to
  // 48,000 Wh it needs 36,000 Wh, which takes 1800 s at 72 kW. The slow plug of station 2 would
  // need longer than two hours, so the stop is cut to 7200 s.
  EXPECT_THAT(driver.stops, testing::ElementsAre(testing::FieldsAre(&city.location(5), 1500, 2100, 1800),
                                                 testing::FieldsAre(&city.location(6), 1500, 2100, 7200)));
  EXPECT_EQ(car.powertrain->target_station, &city.station(2));

  // Now 12,000 Wh are left to charge, which takes 600 s at 72 kW.
  car.powertrain->battery.energy = 36'000;  // nearly enough
  EXPECT_TRUE(car.powertrain->_schedule_charging_activity(city.station(1)));
  EXPECT_EQ(driver.stops.back().duration, 600);
}

TEST_F(Decision, PutsNoStopAtAStationThatCannotBeReached) {
  Skim_Files cut_off;
  // NaN in the skims stands for a pair of zones without a connection. The test has its own skim
  // files because those of the fixture are shared with `plan` and constant.
  cut_off.at("auto_1440_time") = cut_off.at("auto_1440_distance") = NAN;
  city::City island = Charging_City::plan(cut_off.city());
  city::add_station(island, {.id = 1, .location = 5});
  const Charging_City city(island);
  Electric_Car car(1, 12'000);
  Driver driver;
  driver.activities = {visit(1), visit(31)};
  car._Assign_To_Person(driver);

  EXPECT_FALSE(car.powertrain->_schedule_charging_activity(city.station(1)));
  EXPECT_THAT(driver.stops, testing::IsEmpty());
}

TEST_F(Decision, RanksStationsByTheStrategyOrByTheCostsOfAFleet) {
  city::add_station(plan, {.id = 1, .location = 4, .price = 0.3});  // nearest, and taken
  city::add_station(plan, {.id = 2, .location = 5, .price = 0.5});  // dear
  city::add_station(plan, {.id = 3, .location = 6, .price = 0.4});
  city::add_station(plan, {4, 2, Station::for_fleets, {0, 1, 1}});  // taken
  city::add_station(plan, {5, 12, Station::for_fleets});
  const Charging_City city(plan);
  // All cars are made while the strategy is still a valid one, because the constructor checks it
  // too.
  Electric_Car car(1, 20'000), taxi(2, 20'000, Use::fleet), first(3, 0), second(4, 0);
  city.station(1)._add_to_charging_queue(*first.powertrain, 7000, Fleet::PERSONAL);
  city.station(4)._add_to_charging_queue(*second.powertrain, -1, Fleet::TNC);

  // The strategy is written into the scenario of the loaded city and stays there after the call.
  const auto choice = [&](int strategy) {
    city.scenario().EV_station_selection_strategy = strategy;
    return car.powertrain->_find_nearest_charging_station(city.location(1), city.location(31))._uuid;
  };
  // The even strategies choose station 1 although `first` holds its only plug. The odd ones pass
  // it over, and of these only strategy 5 prefers the cheaper station 3 to station 2.
  for (const auto& [strategy, station] : {std::pair{0, 1}, {1, 2}, {2, 1}, {3, 2}, {4, 1}, {5, 3}})
    EXPECT_EQ(choice(strategy), station) << "strategy " << strategy;
  EXPECT_FATAL(choice(6), "\"EV_station_selection_strategy\" goes from 0 to 5, but is 6.");
  // Relies on the line above, which has left the strategy at 6.
  EXPECT_FATAL(Electric_Car(5, 20'000), "\"EV_station_selection_strategy\"") << "before the run";

  // The strategy is still 6 here, so the search for a fleet must not depend on it. Station 4 has
  // two plugs and one vehicle; once `car` takes the second plug, the farther station 5 wins.
  EXPECT_EQ(taxi.powertrain->_find_nearest_charging_station_fleet(city.location(1))._uuid, 4) << "a plug is free";
  city.station(4)._add_to_charging_queue(*car.powertrain, -1, Fleet::TNC);
  EXPECT_EQ(taxi.powertrain->_find_nearest_charging_station_fleet(city.location(1))._uuid, 5);
}

class Generation : public Decision {
 protected:
  // `land_cost` is the dollars a day of a new station, on top of some $340 for the energy and the time.
  void generate(int land_cost, const std::string& lifetime = R"("lifetime_years": 10,)") {
    // May be called again in a test, since it replaces the same keys and the same file. Over ten
    // years, an added plug at 3652 costs about a dollar a day, so it is far cheaper than a station
    // with `land_cost` 1000.
    plan.scenario["GENERATE_EVCS"] = "true";
    plan.scenario["evcs_generator_file_name"] = R"("generator.json")";
    plan.files["generator.json"] = R"({"strategy": "default", "wait_threshold_minutes": 10, "max_plugs_per_type": 2,
        "plugs_per_new_station": 3, "max_queue_excess": 0, "new_station_unit_price": 0.2, "plug_capital_cost": 0,
        "added_plug_cost": 3652, )" +
                                   lifetime + R"("land_cost_by_area_type": [)" + std::to_string(land_cost * 365) + "]}";
  }
};

TEST_F(Generation, BuildsAPublicStationWhereThereIsNone) {
  generate(1000);
  city::add_station(plan, {40, 36, Station::for_freight});
  const Charging_City city(plan);
  const Electric_Car car(1, 20'000), taxi(2, 20'000, Use::fleet);

  // The freight station is not offered to the car, so a new one is built where the search starts.
  // It takes the next free number after 40, and the taxi then finds it instead of building
  // another.
  const EV_Charging_Station& built = car.powertrain->_find_nearest_charging_station(city.location(8), city.location(6));
  EXPECT_EQ(built._uuid, 41);
  EXPECT_EQ(built.location, &city.location(8));
  EXPECT_EQ(built.plug_count(), 3);
  EXPECT_EQ(&taxi.powertrain->_find_nearest_charging_station_fleet(city.location(1)), &built);
  EXPECT_EQ(city.network()._charging->size(), 2);
}

TEST_F(Generation, BuildsOneStationForAllWhoAskAtOnce) {
  generate(1000);
  const Charging_City city(plan);
  const Electric_Car car(1, 20'000);
  constexpr int askers = 8;
  std::latch start(askers);
  std::vector<std::jthread> threads;
  for (int i = 0; i < askers; ++i)
    threads.emplace_back([&] {
      // Holds each thread until all eight are there, so that the searches really overlap.
      start.arrive_and_wait();
      car.powertrain->_find_nearest_charging_station(city.location(8), city.location(6));
    });
  // Destroying a `std::jthread` joins it, so all searches are over before the stations are
  // counted.
  threads.clear();
  EXPECT_EQ(city.network()._charging->size(), 1);
}

TEST_F(Generation, AddsAPlugOrAStationWhenTheNearestIsCrowded) {
  generate(1000);
  city::add_station(plan, {.id = 1, .location = 5});
  const Charging_City city(plan);
  std::vector<std::unique_ptr<Electric_Car>> cars;
  std::vector<std::pair<int, int>> chosen;  // the station, and its plugs
  // The first car takes the only plug, and the second gets a new one. The third still joins
  // station 1, now with three cars at two plugs, the most allowed for a type. The fourth is
  // therefore sent to a new station with three plugs.
  for (int id = 0; id < 4; ++id) {
    EV_Powertrain& car = *cars.emplace_back(std::make_unique<Electric_Car>(id, 20'000))->powertrain;
    EV_Charging_Station& station = car._find_nearest_charging_station(city.location(1), city.location(1));
    station._add_to_charging_queue(car, 7000, Fleet::PERSONAL);
    chosen.emplace_back(station._uuid, station.plug_count());
  }
  EXPECT_THAT(chosen, testing::ElementsAre(std::pair(1, 1), std::pair(1, 2), std::pair(1, 2), std::pair(2, 3)));
}

TEST_F(Generation, AddsAPlugForThoseWhoHaveWaited) {
  generate(1000);
  city::add_station(plan, {.id = 1, .location = 5, .plugs = {0, 0, 0}});
  Charging_City city(plan);
  Electric_Car car(1, 45'000);
  city.station(1)._add_to_charging_queue(*car.powertrain, 7000, Fleet::PERSONAL);
  city.run();
  // The plug comes at the first step after the threshold of ten minutes, at second 601. One step
  // of 300 s at 72 kW adds 6,000 Wh and lifts the car from 45,000 Wh past its target of 48,000 Wh.
  EXPECT_EQ(city.select("Time_Start - 21600, Time_Out - 21600, Energy_Out_Wh FROM EV_Charging"), "601|901|51000.0");
}

TEST_F(Generation, NamesWhatIsMissing) {
  generate(0, "");
  EXPECT_FATAL(Charging_City{plan}, "lifetime_years");
  // Writes the file again, now with its lifetime, so that the missing plug type is the only thing
  // left to complain about.
  generate(0);
  plan.sql.push_back("DELETE FROM EV_Charging_Station_Plug_Types WHERE power_level >= 50000");
  EXPECT_FATAL(Charging_City{plan}, "EV_Charging_Station_Plug_Types");
}

}  // namespace
