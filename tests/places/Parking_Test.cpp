#include "traffic_simulator/places/Parking.h"

#include <gmock/gmock.h>

#include <cmath>
#include <utility>
#include <vector>

#include "Ids.h"
#include "loaded_city/Cars.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace {

using namespace testing;
using namespace Parking_Components::Implementations;
using city::City;
using city::Loaded_City;
using Parking_Components::Types::PARKING_TYPE;
namespace io = velmora::io;

struct Stay {
  const char* why;
  std::vector<Parking_Rule> rules;
  float start;
  float hours;
  float cost;
};

TEST(Parking, PricesAStay) {
  const Price_Window six[] = {{0, 86400, 6}};
  const Price_Window dearer_from_eight[] = {{0, 28800, 1}, {28800, 86400, 5}};
  const Price_Window no_price[] = {{0, 86400, NAN}};
  const Price_Window refund[] = {{0, 86400, -5}};
  const auto rule = [](Parking_Rule::Type type, std::span<const Price_Window> prices, float most_hours = 100,
                       float least_hours = 0, float least_cost = 0) {
    return Parking_Rule{1, type, 1, least_cost, least_hours, most_hours, prices};
  };
  using enum Parking_Rule::Type;

  for (const auto& [why, rules, start, hours, cost] : std::initializer_list<Stay>{
           {"one price for any stay", {rule(entry, six)}, 0, 3, 6},
           {"begun minutes", {rule(minute, six)}, 0, 0.02f, 12},
           {"begun hours", {rule(hour, six)}, 0, 1.5, 12},
           {"begun days", {rule(day, six)}, 0, 25, 12},
           {"a day of a month", {rule(month, six)}, 0, 5, 0.2f},
           {"a day of a year", {rule(year, six)}, 0, 5, 6 / 365.0f},
           {"the least cost", {rule(hour, six, 100, 0, 10)}, 0, 1, 10},
           {"the price at entry holds", {rule(hour, dearer_from_eight)}, 28799, 3, 3},
           {"the cheaper rule wins", {rule(hour, six), rule(entry, six)}, 0, 3, 6},
           {"too short for the cheaper rule", {rule(hour, six), rule(entry, six, 100, 4)}, 0, 3, 18},
           {"a second rule covers the rest", {rule(entry, six, 2), rule(hour, dearer_from_eight)}, 28800, 3, 11},
           {"no rule covers the last hour",
            {rule(hour, dearer_from_eight, 2), rule(entry, six, 24, 2)},
            0,
            3,
            unavailable_cost},
           {"a negative price is lifted to the least cost", {rule(entry, refund, 24, 0, 1)}, 0, 3, 1},
           {"a rule serves once", {rule(entry, six, 2)}, 0, 3, unavailable_cost},
           {"closed", {rule(entry, six)}, 86400, 1, unavailable_cost},
           {"a missing price isn't a bargain", {rule(entry, no_price), rule(hour, six)}, 0, 1, 6},
           {"no stay", {}, 0, 0, 0},
       })
    EXPECT_FLOAT_EQ(cost_of_stay(rules, start, hours), cost) << why;
}

TEST(Parking, IsReadWithItsRulesInOrder) {
  City city;
  city.scenario["traffic_scale_factor"] = "0.25";
  city.rows<io::Parking>()[0].space = 10;
  city.rows<io::Parking>()[0].type = "transit";
  city.rows<io::Parking>()[1].space = 0;
  city.rows<io::Parking_Rule>().push_back({8, 1, 1, /*priority*/ 0, 0, 0, 7200});
  city.rows<io::Parking_Rule>().push_back({9, 1, 1, /*priority*/ 1, 0, 0, 7200});
  city.sql = {"ALTER TABLE Parking_Pricing RENAME TO Keyed", "CREATE TABLE Parking_Pricing AS SELECT * FROM Keyed",
              "INSERT INTO Parking_Pricing VALUES (1, 8, 100, 200, 3), (1, 9, 0, 50, 4), (1, 8, 0, 150, 7)"};
  const Loaded_City loaded(city);
  const Parking& parking = *loaded.network().get_parking_by_uuid(1);

  EXPECT_EQ(parking._capacity, 2);
  EXPECT_EQ(loaded.network().get_parking_by_uuid(2)->_capacity, 1);
  EXPECT_EQ(parking._parking_type, PARKING_TYPE::LOT);
  EXPECT_THAT(ids(parking._links), ElementsAre(2, 3));
  EXPECT_THAT(ids(parking._links[1]->parking_facilities), ElementsAre(1));
  EXPECT_THAT(ids(parking._zone->_parking_facilities), ElementsAre(1));
  EXPECT_THAT(parking._parking_rules, ElementsAre(Field(&Parking_Rule::id, 8), Field(&Parking_Rule::id, 9)));
  EXPECT_EQ(parking._get_cost(120, 2), 7) << "of overlapping windows, the one that starts first";
}

TEST(Parking, IsWarnedOfIfItsTimesAreInOtherUnits) {
  for (const auto& [longest_stay, end_of_price, is_wrong] :
       {std::tuple{86400.0f, 86400, false}, {1440.0f, 86400, true}, {86400.0f, 24, true}}) {
    City city;
    for (auto& rule : city.rows<io::Parking_Rule>()) rule.max_duration = longest_stay;
    for (auto& price : city.rows<io::Parking_Pricing>()) price.entry_end = end_of_price;
    EXPECT_EQ(Loaded_City(city).log.contains("No parking facility takes a car for an hour"), is_wrong);
  }
}

TEST(Parking, IsWarnedOfIfItsCellsAreEmpty) {
  for (const bool empty : {false, true}) {
    City city;
    if (empty)
      city.sql = {"UPDATE Parking_Pricing SET price = NULL WHERE parking = 1",
                  "UPDATE Parking SET space = 0 WHERE parking = 1"};
    const Loaded_City loaded(city);
    EXPECT_EQ(loaded.log.contains("1 parking facilities have an empty \"price\" in Parking_Pricing, parking 1"), empty);
    EXPECT_EQ(loaded.log.contains("1 rows of the Parking table have no \"space\", parking 1 for one"), empty);
  }
}

TEST(Parking, GivesALocationTheAveragePriceOfWhatIsOpenInTheMorning) {
  // Facility 3 opens at ten o'clock.
  for (const auto& [start, opens] : {std::pair{R"("00:00")", 36000}, {R"("06:00")", 14400}}) {
    City city;
    city.scenario["starting_time_hh_mm"] = start;
    city.rows<io::Parking>()[0].space = 30;
    city.rows<io::Parking>()[1].space = 10;
    city.rows<io::Parking_Pricing>()[1].price = 0;
    city.rows<io::Parking_Pricing>()[2].entry_start = opens;
    city.rows<io::Location_Parking>() = {{7, 1, 1}, {6, 1, 2}, {5, 1, 3}, {8, 2, 3}};
    city.rows<io::Location>()[1].avg_parking_cost = 9;
    const Loaded_City loaded(city);
    const Activity_Location& location = *loaded.network().get_location_by_uuid(1);

    EXPECT_THAT(ids(location._paid_parking_facilities), ElementsAre(1, 3));
    EXPECT_THAT(location._paid_parking_distances, ElementsAre(7, 5));
    EXPECT_THAT(ids(location._free_parking_facilities), ElementsAre(2));
    EXPECT_EQ(location._avg_parking_cost, 1.5) << start;
    EXPECT_EQ(loaded.network().get_location_by_uuid(2)->_avg_parking_cost, 9);
  }
}

TEST(Parking, IsFreeIfADayCostsNothingFromTheStartOfTheRun) {
  for (const auto& [by_night, by_day] : {std::pair{0, 3}, {3, 0}}) {
    City city;
    city.rows<io::Location_Parking>() = {{5, 1, 2}};
    city.sql = {
        "ALTER TABLE Parking_Pricing RENAME TO Keyed", "CREATE TABLE Parking_Pricing AS SELECT * FROM Keyed",
        "UPDATE Parking_Pricing SET entry_end = 25200, price = " + std::to_string(by_night) + " WHERE parking = 2",
        "INSERT INTO Parking_Pricing VALUES (2, 2, 25200, 172800, " + std::to_string(by_day) + ")"};
    const Loaded_City loaded(city);
    EXPECT_EQ(loaded.network().get_location_by_uuid(1)->_free_parking_facilities.size(), by_night == 0);
  }
}

TEST(Parking, CountsReservedAndTakenSpacesUntilTheRunEnds) {
  City city;
  city.rows<io::Parking>()[0].space = 2;
  quendar::Start_Settings settings;
  settings.world.num_threads = 1;
  const Loaded_City loaded(city, settings);
  Parking& parking = *loaded.network().get_parking_by_uuid(1);

  EXPECT_FALSE(parking._Reserve_Parking(1, 0, 25)) << "longer than its rule allows";
  EXPECT_TRUE(parking._Reserve_Parking(1, 0, 1));
  parking._Park_Vehicle({1});
  EXPECT_TRUE(parking._Reserve_Parking(2, 0, 1)) << "the first reservation was used up";
  EXPECT_FALSE(parking._Reserve_Parking(3, 0, 1));
  EXPECT_EQ(parking._Unpark_Vehicle(2), std::nullopt);
  EXPECT_EQ(parking._Unpark_Vehicle(1), 0);
  parking._Park_Vehicle({3});
  EXPECT_FALSE(parking.has_room());

  velmora::World::Instance().Start_Turning(loaded.folder.path());
  EXPECT_TRUE(parking.has_room());
  EXPECT_EQ(loaded.log.count("Num of reserved but unused spots: 1"), 1);
  EXPECT_EQ(parking._Unpark_Vehicle(3), std::nullopt);
  EXPECT_EQ(loaded.log.count("not found at the parking lot"), 1) << "only that of vehicle 2";
}

TEST(Parking, TellsAllWhoAskInOneStepTheSameAndNeverReservesMoreThanItHas) {
  City city;
  city.rows<io::Parking>()[0].space = 1;
  Loaded_City loaded(city, quendar::Start_Settings::for_a_day(1));
  Parking& parking = *loaded.network().get_parking_by_uuid(1);
  std::vector<bool> answers;
  const auto ask = [&] { answers.push_back(parking.has_room()); };
  const auto reserve = [&](int car) { answers.push_back(parking._Reserve_Parking(car, 0, 1)); };
  city::Cars script;
  script.at(10, [&] { (reserve(1), ask(), reserve(2)); });
  script.at(11, [&] { (ask(), parking._Park_Vehicle({1})); });
  script.at(12, [&] { (parking._Unpark_Vehicle(1), ask(), reserve(3)); });
  script.at(13, [&] { (ask(), reserve(4)); });
  loaded.run();
  EXPECT_THAT(answers, ElementsAre(true, true, false, false, false, false, true, true));
}

struct Search {
  const char* why;
  PARKING_TYPE type;
  int k;
  bool type_only;
  std::vector<int> found;
};

TEST(Parking, IsFoundByPositionTypeAndRoom) {
  City city;  // Facilities 1 to 4 lie at (0, 0), (600, 0), (0, 600) and (600, 600).
  city.rows<io::Parking>()[3].type = "lot";
  city.rows<io::Parking>()[3].space = 1;
  const Loaded_City loaded(city);
  const Network& network = loaded.network();
  network.get_parking_by_uuid(4)->_Park_Vehicle({1});

  using enum PARKING_TYPE;
  for (const auto& [why, type, k, type_only, found] : std::initializer_list<Search>{
           {"nearest first", GARAGE, 2, false, {2, 1}},
           {"fewer than asked for", GARAGE, 9, false, {2, 1, 3}},
           {"all full", LOT, 2, true, {}},
           {"all full, so any type; a full one isn't replaced", LOT, 2, false, {2}},
           {"none of the type", METER, 1, false, {2}},
           {"none asked for", GARAGE, -1, false, {}},
       }) {
    std::vector<Parking*> out;
    std::vector<float> distances;
    network.find_nearest_parking_to_xy(600, 200, type, out, distances, k, type_only);
    EXPECT_EQ(ids(out), found) << why;
    EXPECT_EQ(distances.size(), found.size()) << why;
  }

  std::vector<Parking*> out;
  std::vector<float> distances;
  network.find_nearest_parking(network.get_location_by_uuid(2), GARAGE, out, distances, 1, false);
  network.find_nearest_parking(network.get_link_ptr({city.grid.east_street(3, 0), 0}), GARAGE, out, distances, 1,
                               false);
  EXPECT_THAT(ids(out), ElementsAre(1, 2));
  EXPECT_THAT(distances, ElementsAre(200, 0));
  EXPECT_FATAL(network.find_nearest_parking_to_xy(NAN, 0, GARAGE, out, distances, 1, false), "position information");
}

}  // namespace
