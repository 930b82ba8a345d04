#include <gmock/gmock.h>

#include <cmath>
#include <functional>
#include <tuple>

#include "loaded_city/Loaded_City.h"
#include "loaded_city/Skim_Files.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace {

using namespace Network_Skimming_Components::Implementations;
using city::Loaded_City;
using enum Vehicle_Type_Keys;

LOS_Value cell(const Loaded_City& loaded, int origin, int destination, float time = 0) {
  return loaded.network()._skimming_faculty->_GetSkimTableForTime(time).cell(origin, destination);
}

struct Road_Case {
  const char* why;
  float minutes;
  float metres;
  float seconds;
  float miles;
};

TEST(SkimFile, GivesRoadTimesOfAtLeastTheLeastSpeed) {
  for (const auto& [why, minutes, metres, seconds, miles] : std::initializer_list<Road_Case>{
           {"plain", 10, 1609.344f, 600, 1},
           {"slower than 5 mph", 20, 1609.344f, 720, 1},
           {"negative time", -1, 1609.344f, 720, 1},
           {"no time", NAN, 1609.344f, 720, 1},
           {"negative distance", 10, -1, unavailable, INFINITY},
           {"no distance", 10, NAN, unavailable, INFINITY},
       }) {
    Skim_Files files;
    files.at("auto_1440_time") = minutes;
    files.at("auto_1440_distance") = metres;
    const Loaded_City loaded(files.city());
    EXPECT_FLOAT_EQ(cell(loaded, 0, 1)._auto_ttime, seconds) << why;
    EXPECT_FLOAT_EQ(cell(loaded, 0, 1)._auto_distance, miles) << why;
    EXPECT_EQ(cell(loaded, 1, 0)._auto_ttime, 600) << "rows are origins";
  }
}

TEST(SkimFile, OfAnotherToolIsToldByTheSpeedOfItsCars) {
  for (const auto& [matrix, factor, warnings] : {std::tuple{"auto_1440_time", 1.0f, 0u},
                                                 {"auto_1440_time", 60.0f, 1u},
                                                 {"auto_1440_time", 1 / 60.0f, 1u},
                                                 {"auto_1440_distance", 0.001f, 1u}}) {
    Skim_Files files({720, 1440});
    for (float& value : files.matrices.at(matrix)) value *= factor;
    EXPECT_EQ(Loaded_City(files.city()).log.count("The skims have cars drive at"), warnings) << matrix << factor;
  }
}

TEST(SkimFile, GivesTransitTripsThatTakeLessThanHalfADay) {
  Skim_Files files;
  for (const char* mode : {"BUS_1440", "PARK_AND_RIDE_1440", "TNC_AND_RIDE_1440"}) files.connect(mode);
  files.at("BUS_1440_auto_access_time") = files.at("PARK_AND_RIDE_1440_auto_access_time") = 675;
  files.at("BUS_1440_fare") = 0;
  files.at("BUS_1440_transfers") = -1;
  const Loaded_City loaded(files.city());
  LOS_Value trip = cell(loaded, 0, 1);

  EXPECT_THAT(*trip.GetTransitLOS(BUS), testing::FieldsAre(1800, 600, 40500, 300, 1.5, 0));
  EXPECT_EQ(trip._travel_time(TNC_AND_RIDE), 2700);
  EXPECT_EQ(trip._travel_time(PARK_AND_RIDE), unavailable) << "here the drive counts";
  EXPECT_EQ(trip._travel_time(RAIL), unavailable);
  EXPECT_EQ(cell(loaded, 0, 2)._travel_time(BUS), unavailable);
}

TEST(SkimFile, HasUselessDrivesWithinAZoneEstimatedFromItsArea) {
  Skim_Files files;
  files.at("auto_1440_distance", 0) = 0;
  files.at("auto_1440_distance", 1) = 2000 * 1609.344f;
  files.at("auto_1440_distance", 3) = 0;
  city::City city = files.city();
  city.sql = {"UPDATE Zone SET area = -1 WHERE zone = 4"};
  const Loaded_City loaded(city);
  EXPECT_FLOAT_EQ(cell(loaded, 0, 0)._auto_distance, 0.6f * 600 / 1609.344f);
  EXPECT_FLOAT_EQ(cell(loaded, 0, 0)._auto_ttime, 0.6f * 600 / 11.176f) << "the least speed had made it 0";
  EXPECT_FLOAT_EQ(cell(loaded, 1, 1)._auto_distance, 0.6f * 600 / 1609.344f);
  EXPECT_EQ(cell(loaded, 1, 1)._auto_ttime, 600);
  EXPECT_FLOAT_EQ(cell(loaded, 2, 2)._auto_distance, 1);
  EXPECT_GE(cell(loaded, 3, 3)._travel_time(WALK), unavailable) << "no usable area";
}

TEST(SkimFile, LastsUntilMidnight) {
  Skim_Files files({359.6f, 600});
  files.at("auto_600_time") = 5;
  const Loaded_City loaded(files.city());
  EXPECT_EQ(cell(loaded, 0, 1, 21599)._auto_ttime, 600);
  EXPECT_EQ(cell(loaded, 0, 1, 86399)._auto_ttime, 300);
}

TEST(SkimFile, WithoutPeriodsHasOneThatEndsWithTheRun) {
  Skim_Files files({600});
  files.interval_count = 0;
  quendar::Start_Settings settings;
  settings.world.num_iterations = 600 * 60;
  const Loaded_City loaded(files.city(), settings);
  EXPECT_EQ(cell(loaded, 0, 1, 86399)._auto_ttime, 600);
}

TEST(SkimFile, NeedsNoTransitFileAndNoZoneIds) {
  Skim_Files files;
  files.zones = {0, 0, 0, 0};
  files.connect("BUS_1440");
  city::City city = files.city();
  city.scenario.erase("input_transit_skim_file");
  const Loaded_City loaded(city);
  EXPECT_EQ(cell(loaded, 0, 1)._auto_ttime, 600);
  EXPECT_EQ(cell(loaded, 0, 1)._fare(BUS), unavailable);
}

TEST(SkimFile, IsRefusedUnlessItFitsTheNetwork) {
  for (const auto& [change, message] : std::initializer_list<std::pair<std::function<void(Skim_Files&)>, const char*>>{
           {[](Skim_Files& f) { f.zones.pop_back(); }, "Number of zones in skim (3) doesn't match global_network (4)"},
           {[](Skim_Files& f) { f.columns = 3; }, "has 4 rows but 3 columns"},
           {[](Skim_Files& f) {
              f.zones = {1, 3, 2, 4};
            },
            "has zone 3 in row 2"},
           {[](Skim_Files& f) {
              f.zones = {4, 3, 2, 1};
              f.zones_name = "zone_number";
            },
            "has zone 4 in row 1 of \"zone_number\""},
           {[](Skim_Files& f) { f.interval_count = -1; }, "interval_count"},
           {[](Skim_Files& f) { f.interval_count = 2'000'000'000; }, "update_intervals"},
           {[](Skim_Files& f) {
              f.ends = {1440, 720};
            },
            "have to increase"},
           {[](Skim_Files& f) { f.ends[0] = NAN; }, "can't end at minute"},
           {[](Skim_Files& f) { f.matrices.erase("RAIL_720_fare"); }, "RAIL_720_fare"},
       }) {
    Skim_Files files({720, 1440});
    change(files);
    const support::Log_Capture log;
    EXPECT_THROW(Loaded_City{files.city()}, std::runtime_error) << message;
    EXPECT_TRUE(log.contains(message)) << message;
  }
}

}  // namespace
