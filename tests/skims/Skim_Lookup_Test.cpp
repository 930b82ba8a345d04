#include <gmock/gmock.h>

#include <cmath>

#include "loaded_city/Loaded_City.h"
#include "loaded_city/Skim_Files.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace {

using namespace testing;
using namespace Network_Skimming_Components::Implementations;
using enum Vehicle_Type_Keys;

// From the first zone by car to the second: 10 minutes before 08:00, then 4. To the third 2, to the fourth 6.
class SkimLookup : public Test {
 protected:
  static city::City city_of(Skim_Files& files) {
    files.at("auto_1440_time") = 4;
    files.at("auto_480_time", 2) = 2;
    files.at("auto_480_time", 3) = 6;
    for (const char* mode : {"BUS_480", "PARK_AND_RIDE_480", "RIDE_AND_UNPARK_480"}) files.connect(mode);
    files.at("RIDE_AND_UNPARK_480_auto_access_time") = 5;
    return files.city();
  }

  Skim_Files files{{480, 1440}};
  city::Loaded_City loaded{city_of(files)};
  const Network& network = loaded.network();
  const Network_Skimmer& skimmer = *network._skimming_faculty;
  const std::vector<Zone*>& zones = network._zones_by_index;
  const Activity_Location* here = zones[0]->_activity_locations[0];
  const Activity_Location* there = zones[1]->_activity_locations[0];
};

TEST_F(SkimLookup, FindsThePeriodOfATime) {
  for (const auto& [time, end] : std::initializer_list<std::pair<float, float>>{
           {28799.5, 28800}, {28800, 86400}, {86399, 86400}, {86400, 28800}, {-1, 28800}, {86400 * 0x1p20f, 28800}})
    EXPECT_EQ(skimmer._GetSkimTableForTime(time)._end_time, end) << time;
  EXPECT_EQ(skimmer._GetSkimTableForTime(28800, true)._end_time, 28800);
  EXPECT_FATAL(skimmer._GetSkimTableForTime(NAN), "GetSkimTableForTime failure");
}

struct Mode_Case {
  Vehicle_Type_Keys mode;
  float seconds;
  float seconds_of_cell;
  float cost;
};

TEST_F(SkimLookup, AnswersForEachMode) {
  const LOS_Value cell = skimmer._Get_LOS(here, there, 0);
  for (const auto& [mode, seconds, seconds_of_cell, cost] : std::initializer_list<Mode_Case>{
           {SOV, 600, 600, 3},
           {TAXI, 720, 600, 3.3f + 2.25f},
           {BIKE, 240, 240, 0},
           {WALK, 1080, 1200, 0},
           {MICROM, 600, 240, 0},
           {NO_MOVE, 600, 0, 0},
           {BUS, 2700, 2700, 2},
           {KISS_AND_RIDE, 2700, 2700, 0},
           {RAIL_AND_REKISS, 3000, 3000, 0},
           {RAIL, INFINITY, unavailable, unavailable},
       }) {
    SCOPED_TRACE(Get_Vehicle_Mode_String(mode));
    EXPECT_FLOAT_EQ(skimmer._Get_TTime(here, there, mode, 0), seconds);
    EXPECT_FLOAT_EQ(cell._travel_time(mode), seconds_of_cell);
    EXPECT_FLOAT_EQ(cell._cost(mode), cost);
  }
  EXPECT_FATAL(cell._travel_time(HD_TRUCK), "ERROR: this mode is not considered yet in skimmer. 18");
  EXPECT_FATAL(cell._fare(SOV), "this mode is not considered yet in skimmer. 0");
}

TEST_F(SkimLookup, LetsACellBeChangedOnItsOwn) {
  LOS_Value own;
  own.GetOrAllocateTransitLOS(RAIL).fare = 4;
  own.Copy(skimmer._Get_LOS(here, there, 0));
  EXPECT_EQ(own._cost(RAIL), 4);
  EXPECT_EQ(own._ivttime(RAIL), 0);
  EXPECT_EQ(own._cost(BUS), 2);

  own._set_mode_to_unavailable(BUS);
  own._set_mode_to_unavailable(SOV);
  EXPECT_EQ(own._cost(BUS), unavailable);
  EXPECT_GE(own._travel_time(WALK), unavailable);
  EXPECT_EQ(skimmer._Get_LOS(here, there, 0)._cost(BUS), 2);

  own._reset();
  EXPECT_EQ(own._travel_time(SOV), 0);
  EXPECT_EQ(own._cost(RAIL), unavailable);

  loaded.scenario().use_router_on_mode_choice = true;
  EXPECT_EQ(LOS_Value()._cost(BUS), 0);
  EXPECT_EQ(LOS_Value()._ivttime(BUS), unavailable);
}

TEST_F(SkimLookup, TimesTripsBetweenPlacesOfEachKind) {
  EXPECT_EQ(network.Get_TTime_impl(here, here, SOV, 0), 0);
  EXPECT_EQ(network.Get_TTime_impl(zones[0], zones[1], SOV, 28800), 240);
  EXPECT_EQ(network.Get_TTime_impl(here, there, SOV, 28800, true), 420) << "the mean with leaving four minutes before";
  EXPECT_EQ(network.Get_TTime_impl(here, there, BUS, 28800 + 2699, true), 2700) << "the last bus, still on its way";
  EXPECT_GE(network.Get_TTime_impl(here, there, BUS, 28800 + 2700, true), unavailable) << "and gone";
  EXPECT_GE(network.Get_TTime_impl(here, there, RAIL, 28800 + 60, true), unavailable);
  EXPECT_EQ(network.Get_TTime_impl(here, there, PARK_AND_RIDE, 0, false, true), 3000) << "the way back";
  EXPECT_FATAL(skimmer._Get_TTime(here, nullptr, SOV, 0), "Location is invalid");

  const city::Grid grid;
  const Link* const from = network.get_link_ptr({grid.east_street(0, 0), 0});
  Link* const to = network.get_link_ptr({grid.east_street(3, 0), 0});
  EXPECT_EQ(network.Get_TTime_impl<Link>(from, to, TAXI, 0), 720);
  to->zone_index = -1;
  EXPECT_EQ(network.Get_TTime_impl<Link>(from, to, TAXI, 0), unavailable);
}

TEST_F(SkimLookup, FindsTheCellOfAnArrival) {
  EXPECT_EQ(network._Get_Mode_LOS(here, there, SOV, 28900, false, false)._auto_ttime, 240);
  EXPECT_EQ(network._Get_Mode_LOS(here, there, SOV, 28900, true, false)._auto_ttime, 600);
  EXPECT_EQ(network._Get_Mode_LOS(here, there, RAIL, 28900, true, false)._auto_ttime, 240) << "no trip to go back by";
}

TEST_F(SkimLookup, SumsUpGeneralisedCosts) {
  EXPECT_THAT(network._Get_GenCost_Statistics(zones[0], zones[1], SOV, 7, 9, 36), Pair(12, 0.5));
  EXPECT_THAT(network._Get_GenCost_Statistics(zones[0], zones[1], SOV, 9, 9, 36), Pair(unavailable, 0));
  EXPECT_THAT(network._Get_GenCost_Statistics(zones[0], zones[1], RAIL, 7, 9, 36), Pair(unavailable, 0));
}

TEST_F(SkimLookup, ListsTheZonesWithinARange) {
  const auto within = [&](float low, float high, Vehicle_Type_Keys mode, bool ascending = true) {
    std::vector<Zone*> found = {nullptr};
    skimmer._Get_Locations_Within_Range(found, here, 0, low, high, mode, ascending);
    return found;
  };
  EXPECT_THAT(within(2, 10, SOV), ElementsAre(zones[2], zones[3]));
  EXPECT_THAT(within(3, 11, SOV, false), ElementsAre(zones[1], zones[0], zones[3]));
  EXPECT_THAT(within(20, 60, WALK), ElementsAre(zones[2]));
  EXPECT_THAT(within(18, 19, BIKE), ElementsAre(zones[3]));
  EXPECT_THAT(within(0, 46, RIDE_AND_UNPARK), ElementsAre(zones[1])) << "by the times of the way out";
  EXPECT_THAT(within(0, 1000, RAIL), IsEmpty());
}

}  // namespace
