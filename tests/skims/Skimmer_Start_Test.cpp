/*
 * Checks how the network skimmer is set up for a city: the periods its settings give, the settings
 * it refuses, the memory it takes, the origins drawn for each zone and the departures of its
 * trees. Loading a City already sets the skimmer up, so scenario keys and SQL have to be in place
 * before the Loaded_City is built. Two tests change the scenario of a loaded city instead, and
 * call InitializeSkimmer again to see the effect.
 */
#include <gmock/gmock.h>
#include <malloc.h>

#include <set>

#include "loaded_city/Loaded_City.h"
#include "routing/skims/Multimodal_Skim_Routing.h"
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

// Settings are in minutes, the expected ends in seconds. A length of 500 gives 30000 and 60000,
// and the third end, 90000, is cut to 86400. Endpoints that stop before midnight get 86400 as a
// last end, while 1800 minutes stay 108000. 1439.9999 counts as 1440, so no sliver of a period is
// left, and 2000000000 minutes would overflow 32 bits as seconds.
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
  EXPECT_FATAL(Loaded_City{city_with(endpoints, "[60, 60.4]")}, "whole minutes");
  City city;
  city.scenario.erase(length);
  EXPECT_FATAL(Loaded_City{city}, "No network skimming properties specified");
}

TEST(SkimmerStart, NeedsTheHighwayFile) {
  const Loaded_City loaded{City()};
  // Set only after the load, so that the failure comes from InitializeSkimmer and not from
  // building the city.
  loaded.scenario().read_skim_tables = true;
  loaded.scenario().input_highway_skim_file = "gone.omx";
  EXPECT_FATAL(InitializeSkimmer(), R"(input binary highway skim file '"gone.omx"' could not be opened)");
}

TEST(SkimmerStart, SpendsNoMemoryOnTablesThatNobodyFills) {
  const Loaded_City loaded(City({.size = 20, .zone_size = 1}));
  loaded.scenario().skim_interval_length_minutes = 60;
  // Large blocks are mapped outside the heap's arenas, and only hblkhd counts those; uordblks
  // alone would miss big tables.
  const auto heap_in_use = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
  const std::size_t before = heap_in_use();
  InitializeSkimmer();
  // An hour a period makes 24 periods, yet all of them together have to stay below 160000 bytes.
  EXPECT_LT(heap_in_use(), before + 400 * 400) << "less than a byte for each pair of zones";

  const std::vector<Zone*>& zones = loaded.network()._zones_by_index;
  EXPECT_EQ(loaded.network().Get_TTime_impl(zones[0], zones[399], Vehicle_Type_Keys::SOV, 0), unavailable);
  EXPECT_GE(loaded.network().Get_TTime_impl(zones[0], zones[399], Vehicle_Type_Keys::WALK, 0), unavailable);
  // Even with nothing filled, a trip within a zone has a distance.
  EXPECT_GT(loaded.network()._skimming_faculty->_Get_LOS(zones[0], zones[0], 80000)._auto_distance, 0);
}

TEST(SkimmerStart, DrawsValidLocationsOfEachZone) {
  City city;
  city.sql = {"UPDATE Location SET land_use = 'NONE' WHERE zone = 1 OR (zone = 2 AND location != 5)",
              "DELETE FROM Connection WHERE dir = 0 AND link = (SELECT link FROM Location WHERE location = 5)"};
  const Loaded_City loaded(city);
  const std::span zones = loaded.network()._zones_by_index;
  const Skim_Locations locations(zones, 2, loaded.scenario().skim_seed);

  // Zone 1 has no usable location left and zone 2 only location 5, so they give 0 and 1 origins
  // instead of 2. The sum of the counts, 5, equals the size of the set below, so no location is
  // drawn twice.
  EXPECT_THAT(locations._zone_skim_origin_count, ElementsAre(0, 1, 2, 2));
  EXPECT_THAT(std::set(locations._skim_origins.begin(), locations._skim_origins.end()), SizeIs(5));
  // Origins lie in the order of the zones; as zone 1 gives none, the first belongs to zone 2.
  EXPECT_EQ(locations._skim_origins[0]->_uuid, 5);
  EXPECT_THAT(Skim_Locations(zones.last(1), 2, loaded.scenario().skim_seed)._skim_origins,
              ElementsAreArray(std::span(locations._skim_origins).last(2)))
      << "a zone's draws don't depend on the other zones";
}

// In zone 2, four streets to a corner with four locations close, but only on the way in.
TEST(SkimmerStart, DrawsNoLocationThatAClosureCutsOffIfOthersStayOpen) {
  City city;
  // The UNION makes two rows for a link, so that each direction can be closed by itself, from 3600
  // s on. Zone 1 loses both directions of the links that start there, except link 1.
  city.sql = {R"(
      INSERT INTO Link_Overrides (link, field, data_value, from_time)
      SELECT link, field, 0, 3600
      FROM Link JOIN Node ON node = node_a, (SELECT 'lanes_ab' AS field UNION SELECT 'lanes_ba')
      WHERE (zone = 1 AND link != 1) OR (link IN (7, 19) AND field = 'lanes_ab')
         OR (link IN (22, 24) AND field = 'lanes_ba') OR link = 33)"};
  const Loaded_City loaded(city);
  for (const int per_zone : {2, 100}) {
    const Skim_Locations locations(loaded.network()._zones_by_index, per_zone, loaded.scenario().skim_seed);
    EXPECT_THAT(std::span(locations._zone_skim_origin_count).first(2), ElementsAre(Gt(1), 1)) << per_zone;
    // The count of zone 1 is also the index at which the origins of zone 2 begin.
    EXPECT_EQ(locations._skim_origins[locations._zone_skim_origin_count[0]]->_uuid, 16);
  }
}

TEST(SkimmerStart, HasTreesLeaveAtAnAssignmentIntervalWithinTheirPeriod) {
  const Loaded_City loaded{City()};
  const Skim_Locations none;
  velmora::Transit_Skim_Graphs graphs;
  for (const Activity_Location* origin : loaded.network()._activity_locations_container) {
    const Skim_Routing by_road(none, origin);
    const float departure = by_road.departure_between(3600, 7200);
    // The earliest departure allowed is 180 s after the start of the period, and the end itself is
    // excluded.
    EXPECT_TRUE(departure >= 3780 && departure < 7200 && static_cast<int>(departure) % 60 == 0) << departure;
    EXPECT_GE(by_road.departure_between(3630, 3690), 3630);
    // Transit trees leave in the middle of the period: (3600 + 7200) / 2 = 5400.
    EXPECT_EQ(Multimodal_Skim_Routing(none, graphs, origin, Vehicle_Type_Keys::BUS).departure_between(3600, 7200),
              5400);
  }
}

}  // namespace
