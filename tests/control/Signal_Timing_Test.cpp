/*
 * Runs the signal city and checks how much green each interval gets from fixed plans, actuated
 * phases and yield signs. Changes to the scenario go in before the region is loaded, and changes
 * to the control type after it. Callbacks then read the signal while the run is under way, once
 * the traffic of an interval has moved.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <string>
#include <tuple>
#include <vector>

#include "control/Signal_City.h"

namespace {

using namespace control_test;
using namespace testing;
using namespace Intersection_Components::Types;

Change from(const std::string& start, const std::string& end, const Change& change) {
  // Captures by value, since the change is called after the arguments are gone. The added quotes
  // are part of the scenario's text, as in the "00:10" that this replaces.
  return [=](City& city) {
    city.scenario["starting_time_hh_mm"] = '"' + start + '"';
    city.scenario["ending_time_hh_mm"] = '"' + end + '"';
    change(city);
  };
}

TEST(Signal_Timing, AnApproachingDriverSeesTheLightOfTheMoment) {
  Signal_City city([](City& plan) { plan.scenario["traffic_model"] = R"("LAGRANGIAN")"; });
  // Taken from the network and not through city.turn(), which would update the signal itself. Here
  // the approaching car has to bring about the red.
  const Turn_Traffic& turn = *Network::find_turn_movement(*city.link(eastbound[0]), *city.link(eastbound[1]))->traffic;
  city.cars.add(eastbound, 30);
  city.after_interval(36, [&] { EXPECT_EQ(turn.signal_priority, Turn_Traffic::red_priority); });
  city.run();
}

TEST(Signal_Timing, GivesEachIntervalItsGreenWhetherOrNotAnybodyCameBefore) {
  struct Case {
    const char* why;
    Change change;
    int interval_start;
    float east, north;  // seconds of green
    int east_priority;
  };
  // Started at 08:00, interval 6 is 28706 s after second 100, which is 26 s into a cycle of 60 and
  // leaves 4 s of green. From midnight, yesterday's start gives 86306 s and the same 26.
  const Change odd_start = [](City& city) { city.rows<io::Signal>().front().nested_records[0].start = 100; };
  // The phases add up to 32 + 5 + 20 + 5 = 62 s, so the interval from 60 to 66 has green from 62
  // on.
  const Change longer = [](City& city) { timing(city).nested_records[0].minimum = 32, timing(city).cycle = 0; };
  // Interval 210 is 10 s into the short cycle: green is over, and the north gets second 15.
  // Interval 282 is 82 s in, or 2 s into the third cycle.
  const Change rush_hour = [](City& city) { add_short_plan(city, 200); };
  for (const Case& row : std::initializer_list<Case>{
           {"the end of a green", {}, 24, 6, 0, 1},
           {"yellow, red and the next phase's first second", {}, 30, 0, 1, 4},
           {"the second phase", {}, 36, 0, 6, 4},
           {"five cycles later", {}, 354, 0, 1, 4},
           {"a cycle of 0 is the sum of its phases; the next one's green opens nothing yet", longer, 60, 4, 0, 4},
           {"only the first cycle has the stated length", [](City& city) { timing(city).cycle = 70; }, 96, 4, 0, 1},
           {"a start that no interval hits", from("08:00", "08:10", odd_start), 6, 4, 0, 1},
           {"a plan of yesterday", odd_start, 6, 4, 0, 1},
           {"the next plan counts from its own start", rush_hour, 210, 0, 1, 4},
           {"and goes on in its own cycles", rush_hour, 282, 6, 0, 1},
           {"the first plan comes back after midnight", from("23:59", "24:05", rush_hour), 84, 6, 0, 1},
       }) {
    // Asking for the signal in all the earlier intervals must not change what the last one finds.
    for (const bool watched : {false, true}) {
      Signal_City city(row.change);
      for (int start = 0; watched && start < row.interval_start; start += 6)
        city.after_interval(start, [&] { city.turn(eastbound); });
      std::tuple<float, float, int> found;
      city.after_interval(row.interval_start, [&] {
        const Turn_Traffic& east = city.turn(eastbound);
        found = {east.green_time, city.turn(northbound).green_time, east.signal_priority};
      });
      city.run();
      EXPECT_THAT(found, FieldsAre(row.east, row.north, row.east_priority)) << row.why << ", watched: " << watched;
    }
  }
}

TEST(Signal_Timing, WakesOnlyToChangeItsPlan) {
  Signal_City city([](City& city) { add_short_plan(city, 200); });
  const Intersection_Control& control = *city.node().intersection_control;
  std::vector<int> cycles;
  // Second 203 is when the traffic of interval 198 moves, the interval in which the plan of second
  // 200 begins.
  city.after_interval(0, [&] { EXPECT_THAT(control.next_revision(), FieldsAre(8u, 203u)); });
  for (const int start : {192, 198}) city.after_interval(start, [&] { cycles.push_back(city.plan().cycle_length); });
  city.run();
  EXPECT_THAT(cycles, ElementsAre(60, 40));
}

TEST(Signal_Timing, ActuatedGreenFollowsTheQueueWithinItsBounds) {
  Signal_City city([](City& city) {
    for (io::timing_phase& phase : timing(city).nested_records) phase.minimum = 10, phase.maximum = 40;
  });
  city.plan().control_type = ACTUATED_SIGNAL_CONTROL;
  for (int i = 0; i < 60; ++i) city.cars.add(eastbound, 0);
  std::vector<int> east, north;
  for (int start = 0; start < 594; start += 6)
    city.after_interval(start, [&] {
      // The window is longer than any cycle possible here, so it takes in the phase's whole green.
      east.push_back(city.plan().phases[0]->green_between(0, 999));
      north.push_back(city.plan().phases[1]->green_between(0, 999));
    });
  city.run();
  EXPECT_EQ(std::ranges::max(east), 40);
  EXPECT_EQ(east.back(), 10) << "once the queue has gone";
  EXPECT_THAT(north, Each(10));
}

TEST(Signs, ThatYieldShareTheIntervalAmongTheMinorRoads) {
  Signal_City city;
  city.plan().control_type = YIELD_SIGN;
  for (Approach* approach : city.plan().approaches)
    if (approach->inbound_link->uuid != eastbound.front())
      approach->approach_type = Intersection_Control_Components::Types::MINOR_APPROACH;
  city.run();
  const auto green = [&](const auto& way) {
    return std::pair(city.turn(way).green_time, city.turn(way).protected_green);
  };
  EXPECT_THAT(green(eastbound), Pair(6, true));
  // Three minor approaches share the 6 s, which makes 2 s each.
  EXPECT_THAT(green(northbound), Pair(2, false));
}

}  // namespace
