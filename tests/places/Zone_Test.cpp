#include "traffic_simulator/places/Zone.h"

#include <gmock/gmock.h>

#include "Ids.h"
#include "city/Charging.h"
#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Electricity.h"

namespace {

using namespace testing;
using city::City;
using city::Loaded_City;
using Person_Components::Types::SCHOOL_TYPE;
using Zone_Components::Implementations::getNextLocation;
namespace io = velmora::io;

TEST(Zone, TakesItsRideHailingTimesFromTheAreaType) {
  for (const auto& [area_type, wait, detour] :
       {std::tuple{1, 120, 60}, {5, 900, 300}, {0, 1200, 360}, {6, 1200, 360}}) {
    Zone zone;
    zone.set_area_type(area_type);
    EXPECT_EQ(zone._tnc_wait_time, wait) << area_type;
    EXPECT_EQ(zone._tnc_detour_time, detour) << area_type;
  }
}

TEST(Zone, CountsOnlyRoadsAndListsItsLinksOnlyForMultimodalRouting) {
  for (const bool multimodal : {false, true}) {
    City city;
    if (multimodal) add_transit(city);
    city.rows<io::Zone>()[0].area = 2589988;
    const Loaded_City loaded(city);
    const Zone& zone = *loaded.network()._zones_by_index[0];

    EXPECT_EQ(zone._road_length, 30 * 200);
    EXPECT_EQ(zone._links.size() > 30, multimodal);
    EXPECT_EQ(zone._links.empty(), !multimodal);
    EXPECT_EQ(loaded.network().get_link_ptr({city.grid.east_street(3, 3), 0})->zone_index, 3);
    EXPECT_THAT(support::read_file(loaded.scenario().output_directory / "model_files/zone_attributes.csv"),
                StartsWith("uuid,road_length (m),mm_link_density,ped_link_density,area(sq. mi)\n1,6000,0,0,1\n2,"));
  }
}

TEST(Zone, FindsItsElectricityByIdAndTimeNotByPosition) {
  City city;
  city.rows<io::Electricity_Grid_Transmission>().push_back({7, "north"});
  city.rows<io::Electricity_Provider>().push_back({40, "other", 0});
  for (const auto& [end, price] : {std::pair{86400, 3.0f}, {21600, 1.0f}})
    city.rows<io::Electricity_Provider_Pricing>().push_back({0, 40, "Uniform", 0, end, price});
  city.rows<io::Zone>()[1].electric_grid_transmission = 7;
  city.rows<io::Zone>()[1].electricity_provider = 40;
  const Loaded_City loaded(city);
  const Zone& zone = *loaded.network()._zones_container.find(2);

  EXPECT_THAT(zone._electric_grid_transmission->hourly_price, Each(FloatNear(7020, 30)));
  EXPECT_EQ(zone._electricity_provider->_get_pricing_cost_by_type(), 1);
  EXPECT_EQ(zone._electricity_provider->unit_price_at(21600), 1);
  EXPECT_EQ(zone._electricity_provider->unit_price_at(21601), 3);
  EXPECT_EQ(zone._electricity_provider->unit_price_at(100000), 3) << "the last price of the first day holds";
  EXPECT_FATAL(Electricity_Provider().unit_price_at(0), "Provider pricing poorly defined");
}

TEST(Zone, MayHaveAnElectricityProviderWithoutPrices) {
  City city;
  city.rows<io::Electricity_Provider_Pricing>().clear();
  EXPECT_EQ(Loaded_City(city).log.count("rows of Electricity_Provider have no price"), 1u);
}

TEST(Zone, HasHourlyPricesByTheClockAndAfterTheFirstDayTheLast) {
  City city;
  city.scenario["starting_time_hh_mm"] = R"("06:00")";
  const Loaded_City loaded(city);
  for (const auto& [elapsed, hour] : {std::pair{0, 6u}, {3600, 7u}, {17 * 3600, 23u}, {20 * 3600, 23u}})
    EXPECT_EQ(velmora::pricing_hour(static_cast<float>(elapsed)), hour);
}

TEST(Zone, NeedsPricesUntilTheRunEndsIfSomebodyAsks) {
  constexpr const char* fine = "(nothing was thrown)";
  constexpr const char* missing = R"(Zone 1, column "electricity_provider")";
  for (const auto& [who_asks, rates, end, message] : {std::tuple{"use_tnc_system", "true", 40000, missing},
                                                      {"GENERATE_EVCS", "true", 40000, missing},
                                                      {"use_tnc_system", "true", 86400, fine},
                                                      {"use_tnc_system", "false", 40000, fine}}) {
    City city;
    city::add_charging(city);
    city.scenario[who_asks] = "true";
    city.scenario["use_retail_electricity_rates"] = rates;
    for (auto& price : city.rows<io::Electricity_Provider_Pricing>()) price.end_seconds = end;
    EXPECT_FATAL(Loaded_City(city, quendar::Start_Settings::for_a_day(1)), message);
  }
}

TEST(Zone, NeedsNoGrid) {
  City city;
  city.rows<io::Electricity_Grid_Transmission>().clear();
  const Loaded_City loaded(city);
  const Zone& zone = *loaded.network()._zones_by_index[0];
  EXPECT_EQ(zone._electric_grid_transmission, nullptr);
  EXPECT_EQ(velmora::electricity_cost(zone, 1000), 0) << "by which a ride-hailing car chooses its station";
}

TEST(Zone, FilesLocationsByLandUseAndWeighsItsSchools) {
  City city;
  city.sql = {"UPDATE Location SET land_use = 'RES', Stop_Flag = 1 WHERE location = 1",
              "UPDATE Location SET land_use = 'RETAIL' WHERE location = 2",
              "UPDATE Location SET land_use = 'HOTEL' WHERE location = 3",
              "UPDATE Location SET land_use = 'EDUCATION_K_8' WHERE location IN (7, 8)",
              "UPDATE Location SET land_use = 'EDUCATION_PREK' WHERE location = 9",
              "UPDATE Location SET land_use = 'HIGHER_EDUCATION' WHERE location IN (13, 14)",
              "UPDATE location_attributes SET enrolments = 2 * location - 13 WHERE location IN (7, 8)",
              "UPDATE location_attributes SET enrolments = 'N/A' WHERE location = 13",
              "ALTER TABLE location_attributes RENAME TO schools",
              "CREATE VIEW Location_Attributes AS SELECT location AS Location, enrolments AS Enrolments FROM schools",
              // Without its key, the table hands its rows out in another order than that of the attributes.
              "CREATE TABLE Reversed AS SELECT * FROM Location ORDER BY location DESC", "DROP TABLE Location",
              "ALTER TABLE Reversed RENAME TO Location"};
  const Loaded_City loaded(city);
  const Zone& zone = *loaded.network()._zones_by_index[0];

  EXPECT_THAT(ids(zone._activity_locations), ElementsAre(15, 14, 13, 9, 8, 7, 3, 2, 1));
  EXPECT_THAT(ids(zone._home_locations), ElementsAre(15, 1));
  EXPECT_THAT(ids(zone._work_locations), ElementsAre(15, 14, 13, 9, 8, 7, 2));
  EXPECT_THAT(ids(zone._discretionary_locations), ElementsAre(15, 2, 1));
  EXPECT_TRUE(zone._stop_flag);

  EXPECT_THAT(ids(zone._School_Locations(SCHOOL_TYPE::K_8)), ElementsAre(8, 7));
  EXPECT_THAT(zone._School_Location_Weights(SCHOOL_TYPE::K_8), ElementsAre(0.75, 0.25));
  EXPECT_THAT(zone._school_location_cumulative_weights[1], ElementsAre(0.75, 1));
  EXPECT_THAT(zone._School_Location_Weights(SCHOOL_TYPE::PREK), IsEmpty()) << "one school leaves no choice";
  EXPECT_THAT(zone._School_Location_Weights(SCHOOL_TYPE::HIGHER_EDUCATION), ElementsAre(0.5, 0.5)) << "no students";
  EXPECT_FATAL(zone._School_Locations(SCHOOL_TYPE{4}), "Unknown school type");
}

TEST(Zone, PicksALocationByADraw) {
  const City city;
  const Loaded_City loaded(city);
  const auto three = std::span(loaded.network()._activity_locations_container).first(3);
  const std::vector last_two = {city.grid.eastward(1, 0), city.grid.eastward(2, 0)};
  const std::vector all = {city.grid.eastward(0, 0), last_two[0], last_two[1]};

  EXPECT_EQ(getNextLocation(three, nullptr, 0), three[0]);
  EXPECT_EQ(getNextLocation(three, nullptr, 0.5), three[1]);
  EXPECT_EQ(getNextLocation(three, nullptr, 1), three[2]);
  EXPECT_EQ(getNextLocation(three, &last_two, 0.5), three[0]);
  EXPECT_EQ(getNextLocation(three, &all, 0.5), nullptr);
  EXPECT_EQ(getNextLocation({}, nullptr, 7), nullptr);
  EXPECT_FATAL(getNextLocation(three, nullptr, 1.01), "Need standard uniform random");
}

TEST(Zone, RenewsItsSpeedHourlyAndRecordsTheSurgeInARun) {
  quendar::Start_Settings settings;
  settings.world.num_threads = 1;
  const Loaded_City loaded(City(), settings);
  loaded.scenario().output_link_moe_for_assignment_interval = true;
  loaded.scenario().use_tnc_system = true;
  loaded.scenario().tnc_surge_change_duration_minutes = 30;
  const std::vector<Zone*>& zones = loaded.network()._zones_by_index;
  zones[0]->_speed_weighted_sum = 80;
  zones[0]->_speed_weight = 2;
  zones[0]->_tnc_surge_factor = 1.5;

  velmora::World::Instance().Update_Num_Iterations(3700);
  velmora::World::Instance().Start_Turning(loaded.folder.path());
  zones[0]->_update_TNC_fare(7);

  EXPECT_EQ(zones[0]->_avg_speed, 40);
  EXPECT_EQ(zones[0]->_speed_weight, 0);
  EXPECT_EQ(zones[1]->_avg_speed, 25) << "nobody drove there";
  EXPECT_THAT(zones[0]->_tnc_surge_history, ElementsAre(1, 1.5, 1.5));
  EXPECT_EQ(zones[0]->_tnc_fare_by_hour[1], 7);
}

}  // namespace
