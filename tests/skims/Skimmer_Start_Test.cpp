#include <gmock/gmock.h>
#include <malloc.h>

#include <set>

#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traffic_simulator/skims/Skimmer_Start.h"

namespace {

using namespace testing;
using namespace Network_Skimming_Components::Implementations;
using city::City;
using city::Loaded_City;

constexpr const char* length = "skim_interval_length_minutes";
constexpr const char* endpoints = "skim_interval_endpoint_minutes";

City city_with(const char* key, const char* value) {
  City city;
  city.scenario[key] = value;
  return city;
}

TEST(SkimmerStart, DividesTheDayIntoPeriods) {
  for (const auto& [key, value, ends] : std::initializer_list<std::tuple<const char*, const char*, std::vector<float>>>{
           {length, "1440", {86400}},
           {length, "500", {30000, 60000, 86400}},
           {length, "2000000000", {86400}},
           {endpoints, "[420, 900]", {25200, 54000, 86400}},
           {endpoints, "[1439.9999]", {86400}},
           {endpoints, "[720, 1800]", {43200, 108000}},
       }) {
    const Loaded_City loaded(city_with(key, value));
    const Network_Skimmer& skimmer = *loaded.network()._skimming_faculty;
    std::vector<float> found;
    for (const auto& table : skimmer._skim_tables) found.push_back(table->_end_time);
    EXPECT_EQ(found, ends) << value;
  }
}

TEST(SkimmerStart, RefusesPeriodsThatMakeNoSense) {
  EXPECT_FATAL(Loaded_City{city_with(length, "0")}, length);
  EXPECT_FATAL(Loaded_City{city_with(endpoints, "[900, 420]")}, "have to increase, but 420 follows 900");
  City city;
  city.scenario.erase(length);
  EXPECT_FATAL(Loaded_City{city}, "No network skimming properties specified");
}

TEST(SkimmerStart, NeedsTheHighwayFile) {
  const Loaded_City loaded{City()};
  loaded.scenario().read_skim_tables = true;
  loaded.scenario().input_highway_skim_file = "gone.omx";
  EXPECT_FATAL(InitializeSkimmer(), R"(input binary highway skim file '"gone.omx"' could not be opened)");
}

TEST(SkimmerStart, SpendsNoMemoryOnTablesThatNobodyFills) {
  const Loaded_City loaded(City({.size = 20, .zone_size = 1}));
  loaded.scenario().skim_interval_length_minutes = 60;
  const auto heap_in_use = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
  const std::size_t before = heap_in_use();
  InitializeSkimmer();
  EXPECT_LT(heap_in_use(), before + 400 * 400) << "less than a byte for each pair of zones";

  const std::vector<Zone*>& zones = loaded.network()._zones_by_index;
  EXPECT_EQ(loaded.network().Get_TTime_impl(zones[0], zones[399], Vehicle_Type_Keys::SOV, 0), unavailable);
}

TEST(SkimmerStart, PlansTreesFromValidLocationsForAWorldWithWorkers) {
  City city = city_with(length, "60");
  add_transit(city);
  city.scenario["skim_nodes_per_zone"] = "2";
  city.sql = {"UPDATE Location SET land_use = 'NONE' WHERE zone = 1 OR (zone = 2 AND location != 5)"};
  quendar::Start_Settings settings;
  settings.world.num_threads = 2;
  const Loaded_City loaded(city, settings);
  const Network_Skimmer& skimmer = *loaded.network()._skimming_faculty;
  const Skim_Locations& locations = skimmer._locations;

  EXPECT_THAT(skimmer._updaters, SizeIs(2));
  EXPECT_THAT(locations._zone_skim_origin_count, ElementsAre(0, 1, 2, 2));
  EXPECT_THAT(std::set(locations._skim_origins.begin(), locations._skim_origins.end()), SizeIs(5));
  EXPECT_EQ(locations._skim_origins[0]->_uuid, 5);
  EXPECT_TRUE(locations._transit_walk_destination_links.contains(2 * city::walkway(city.grid.east_street(4, 0))));

  const std::span zones = loaded.network()._zones_by_index;
  EXPECT_THAT(Skim_Locations(zones.last(1), 2, loaded.scenario().skim_seed)._skim_origins,
              ElementsAreArray(std::span(locations._skim_origins).last(2)))
      << "a zone's draws don't depend on the other zones";

  loaded.scenario().generate_transit_skims = true;
  const std::vector<Skim_Tree> trees = skimmer._Allocate_Skim_Trees();
  EXPECT_THAT(trees, SizeIs(5 + 6 * 3));
  for (const auto& [mode, origin, departure] : trees) {
    if (mode == Vehicle_Type_Keys::SOV)
      EXPECT_TRUE(departure >= 180 && departure < 3600 && static_cast<int>(departure) % 60 == 0) << departure;
    else
      EXPECT_EQ(departure, 1800);
  }
}

}  // namespace
