/*
 * Calls the functions that the API offers a host program and checks their answers, both on a
 * region at rest and during a run. A table of function pointers is filled once and shared by the
 * tests, while each test builds its own region. Host calls made during a run come from callbacks
 * at chosen seconds, and the state of a signal is compared with plans worked out by hand. Control
 * of a junction has to be enabled before it gets a plan, and vehicle callbacks are registered
 * after the region is built and before it runs.
 */
#include "traffic_flow/api/Traffic_API.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <bit>
#include <csignal>
#include <cstdint>
#include <tuple>
#include <vector>

#include "control/Signal_City.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/events/Traffic_Sensors.h"

namespace {

using namespace control_test;
using namespace testing;
using namespace velmora;

const TrafficAPIFunctions api = [] {
  // Starts with every slot empty, so a function that register_calls leaves out is still null when
  // FillsEverySlot looks.
  TrafficAPIFunctions functions = {};
  API_Components::Implementations::TrafficAPIFunctionsImpl::register_calls(functions);
  return functions;
}();

// Phase, indication and time to change.
std::tuple<int, int, int> signal_state(int junction = signal_node) {
  VelmoraSignalState state;
  api.get_traffic_signal_state(junction, state);
  return {state.phase, state.indication, state.time_to_change};
}

void expect_state(Signal_City& city, int interval_start, std::tuple<int, int, int> state, const char* why) {
  // Only books the check: it runs during city.run(). The state it sees holds for the end of the
  // interval, 6 s after interval_start, so a check at 84 describes second 90.
  city.after_interval(interval_start, [=] { EXPECT_EQ(signal_state(), state) << why; });
}

// bit_cast compiles only if both sides have the same size, so a new slot in the table needs a new
// count here. The extra parentheses keep the comma of the template arguments from splitting the
// macro's arguments.
TEST(Traffic_API, FillsEverySlot) { EXPECT_THAT((std::bit_cast<std::array<std::uintptr_t, 25>>(api)), Each(Ne(0u))); }

TEST(Traffic_API, DescribesJunctionsLinksAndDetectors) {
  const Signal_City city;
  API_Intersection_Configuration junction = {};
  api.get_junction_configuration(signal_node, junction);
  // The junction is asked for by the id of its node but answers with its internal id, which the
  // link below repeats as its downstream junction.
  EXPECT_EQ(junction.junction_id, city.node().internal_id);
  ASSERT_THAT(junction.connections, SizeIs(12));
  ASSERT_THAT(junction.phases, SizeIs(2));
  EXPECT_THAT(junction.phases[1], FieldsAre(1, 2, 20, 5, 3, SizeIs(4), SizeIs(2), IsEmpty()));
  const auto left_turn = FieldsAre(northbound[0], grid.westward(2, 2), _, IsEmpty(), 1, 1, 1, _);
  EXPECT_THAT(junction.phases[1].permitted_connections, Contains(left_turn));

  API_Link_Static_Data link = {};
  api.get_link_static_data(eastbound[0], link);
  EXPECT_THAT(std::tie(link.length, link.free_flow_speed, link.jam_density, link.num_lanes, link.downstream_signalized,
                       link.downstream_junction),
              FieldsAre(200, DoubleNear(20, 1e-4), DoubleNear(220, 1e-3), 2, 1, junction.junction_id));

  Traffic_Sensor sensor = {.counts = {3, 4}};
  city.network()._network_io_maps.sensor_id_to_ptr_map.insert(7, &sensor);
  // The answer is the second count, not the sum of 7. A detector that has no occupancy to tell
  // answers -1.
  EXPECT_EQ(api.get_loop_detector_count(7), 4);
  EXPECT_EQ(api.get_loop_detector_occupancy(7), -1);
}

TEST(Traffic_API, ShowsASignalThatNobodyApproaches) {
  Signal_City city;
  EXPECT_THAT(signal_state(), FieldsAre(1, 0, 30));
  // Second 90 is 30 s into the second cycle, where the 3 s of yellow begin. Second 102 is 42 s in,
  // and the second phase is green until 55.
  expect_state(city, 84, {1, 1, 3}, "yellow");
  expect_state(city, 96, {2, 0, 13}, "green");
  // Interval 102 is done at 107, so at 104 the answer is still that of interval 96.
  city.cars.at(104, [] { EXPECT_THAT(signal_state(), FieldsAre(2, 0, 13)) << "until the next interval is done"; });
  city.run();
}

TEST(Traffic_API, KeepsASignalUntilTheHostGivesItBack) {
  Signal_City city([](City& city) { add_short_plan(city, 200); });
  api.enable_api_control(signal_node);
  expect_state(city, 66, {1, 0, 18}, "without a next plan it runs as it did");
  // Two greens of 50 and 6 s and twice 5 s of clearance make a cycle of 66 s. Asked to start at
  // 103, it begins with the interval at 102.
  city.after_interval(72, [] { api.set_next_plan(signal_node, 103, {50, 6}); });
  expect_state(city, 96, {2, 0, 13}, "the next plan waits for its start");
  expect_state(city, 102, {1, 0, 44}, "and begins a second early");
  // Second 240 is 138 s after 102, which is two cycles and 6 s, so 44 of the 50 s of green are
  // left. The short plan due at 200 has not taken over.
  expect_state(city, 234, {1, 0, 44}, "the time of day has no say");
  city.after_interval(240, [] {
    int cycle = 0, end = 0;
    std::vector<int> greens = {-1};
    api.get_current_plan(signal_node, cycle, end, greens);
    // The greens are added behind what the vector holds, so the -1 stays in front. The third cycle
    // ends at 102 + 3 * 66 = 300.
    EXPECT_THAT(std::tie(cycle, end, greens), FieldsAre(66, 300, ElementsAre(-1, 50, 6)));
    api.disable_api_control(signal_node);
  });
  // Counted from its start at 200, second 282 is 2 s into the third cycle of 40, with 8 of 10 s of
  // green left.
  expect_state(city, 276, {1, 0, 8}, "the plan of the time of day, at its own place");
  city.run();
}

TEST(Traffic_API, BeginsAPlanThoughTheHostGivesTheNextOneFirst) {
  for (const int second : {5, 3}) {  // of each interval, whose traffic moves at 5
    Signal_City city;
    api.enable_api_control(signal_node);
    const auto plan_next_cycle = [] {
      VelmoraSignalState state;
      api.get_traffic_signal_state(signal_node, state);
      // Aims at the start of the next cycle: at second 12 there are 48 s left, which gives 60. The
      // call at interval 60 already names the cycle after that and must not push out the plan that
      // is due now.
      api.set_next_plan(signal_node, state.time + 6 + state.cycle_remaining, {50, 6});
    };
    for (int start = 6; start <= 60; start += 6) city.cars.at(start + second, plan_next_cycle);
    // Second 72 is 12 s into a plan that began at 60, so 38 of its 50 s are left.
    expect_state(city, 66, {1, 0, 38}, "the plan for the second cycle");
    city.run();
  }
}

TEST(Traffic_API, RunsTheHostsPlanPastTheHourAtWhichTheSignalsOwnBegins) {
  for (const auto& [seconds_to_midnight, green_left, why] :
       {std::tuple{240, 2, "midnight lies in its fourth cycle"}, {2, 44, "it begins with the next interval"}}) {
    Signal_City city([](City& city) {
      city.scenario["starting_time_hh_mm"] = R"("23:55")";
      city.scenario["ending_time_hh_mm"] = R"("24:05")";
    });
    api.enable_api_control(signal_node);
    // The start is a second of the day, not of the run. The plan of 23:56 has run for 246 s at
    // second 306, which is three cycles of 66 and 48 s, so 2 s of green are left. The one due 2 s
    // before midnight begins at midnight and has 44 left.
    api.set_next_plan(signal_node, 24 * 3600 - seconds_to_midnight, {50, 6});
    expect_state(city, 300, {1, 0, green_left}, why);
    city.run();
  }
}

TEST(Traffic_API, SwitchesPhasesAfterTheirClearance) {
  for (const int stated_cycle : {60, 90}) {  // the phases take 60
    Signal_City city([=](City& city) { timing(city).cycle = stated_cycle; });
    api.enable_api_control(signal_node);
    // The call comes at second 11 and restarts the green of 30 s there, so 29 are left at 12. The
    // check for the same second is booked after it and relies on running after it.
    city.after_interval(6, [] { api.switch_to_phase(signal_node, 1); });
    expect_state(city, 6, {1, 0, 29}, "the phase in progress begins again");
    city.after_interval(12, [] { api.switch_to_phase(signal_node, 2); });
    expect_state(city, 12, {1, 1, 3}, "another ends it");
    // Yellow from 18 to 21 and red until 23 put the second phase's green at 23 to 43, with 13 s
    // left at second 30. The stated cycle of 90 must not change that.
    expect_state(city, 24, {2, 0, 13}, "and follows");
    city.after_interval(24, [&] { EXPECT_EQ(city.turn(northbound).green_time, 6); });
    city.run();
  }
}

TEST(Traffic_API, GivesNoGreenToAPhaseInBetween) {
  struct Case {
    int red, switch_at, phase, skipped;
  };
  // Yellow and red together take 5, 6, 7 or 12 s: less than an interval, exactly one, a little
  // more, and two. With 8 s of red the second phase turns green only at 42, and its switch is
  // asked for at 48.
  for (const auto& [red, switch_at, phase, skipped] :
       {Case{1, 12, 3, 2}, {2, 12, 3, 2}, {3, 12, 3, 2}, {8, 12, 3, 2}, {1, 42, 1, 3}, {2, 42, 1, 3}, {8, 48, 1, 3}}) {
    Signal_City city([red](City& city) {
      auto& phases = timing(city).nested_records;
      phases.push_back(phases.back());
      phases.back().phase = 3;
      for (io::timing_phase& phase : phases) phase.yellow = 4, phase.red = red;
      timing(city).phases = 3;
      // The greens of 30, 20 and 20 s make the 70, and each phase adds its own clearance.
      timing(city).cycle = 70 + 3 * (4 + red);
      // The third phase also needs a row with its movements, and takes a copy of the first one's.
      city.rows<io::Phasing>().emplace_back(io::Phasing(city.rows<io::Phasing>().front())).phase = 3;
    });
    api.enable_api_control(signal_node);
    city.after_interval(switch_at, [phase] { api.switch_to_phase(signal_node, phase); });
    std::vector<int> shown;
    // Four looks cover 24 s, twice the longest clearance, so the phase asked for must have come up
    // by then.
    for (int later = 6; later <= 24; later += 6)
      city.after_interval(switch_at + later, [&] { shown.push_back(std::get<0>(signal_state())); });
    city.run();
    EXPECT_THAT(shown, AllOf(Contains(phase), Not(Contains(skipped)))) << red << " s of red, from " << switch_at;
  }
}

TEST(Traffic_API, AnswersNoneOrRefusesAndChangesNothing) {
  const Signal_City city;
  constexpr int plain_node = grid.node(0, 0), unknown = 9999;
  EXPECT_THAT(signal_state(plain_node), FieldsAre(-1, -1, 0));
  EXPECT_EQ(api.get_loop_detector_count(unknown), -1);
  EXPECT_FALSE(api.is_vehicle_controlled(unknown));
  API_Vehicle_State state = {};
  api.get_vehicle_state(unknown, state);
  EXPECT_THAT(state, FieldsAre(0, -1, -1, -1, 0, 0, 0));

  const auto own_handler = [](int) {};
  // Stands in for a handler of the host. The last check puts the earlier one back and learns from
  // the return value that the refused calls in between have left this one installed.
  const auto handler_before = std::signal(SIGTERM, own_handler);
  EXPECT_FATAL(api.enable_api_control(unknown), "Intersection does not exist!: 9999");
  EXPECT_FATAL(api.get_number_of_vehicles_in_link(-3), "Link and direction does not exist!");
  EXPECT_FATAL(api.switch_to_phase(plain_node, 1), "has no phases");
  // A junction without phases takes both calls quietly; only a switch to a phase is refused there.
  api.enable_api_control(plain_node);
  api.disable_api_control(plain_node);
  EXPECT_FATAL(api.enable_vehicle_control(unknown, nullptr), "knows no vehicle 9999");
  EXPECT_FATAL(api.set_next_plan(signal_node, 0, {5, 5}), "needs enable_api_control");
  api.enable_api_control(signal_node);
  EXPECT_FATAL(api.set_next_plan(signal_node, 0, {5}), "needs 2 green times");
  EXPECT_FATAL(api.set_next_plan(signal_node, 0, {5, -5}), "needs 2 green times");
  EXPECT_FATAL(api.switch_to_phase(signal_node, 3), "has no phase 3");
  // The refused plans must not have touched the greens.
  EXPECT_EQ(city.plan().phases[0]->phase_green_time, 30);
  EXPECT_EQ(std::signal(SIGTERM, handler_before), +own_handler) << "the host's handlers stay";
}

// Lives outside the test because the callbacks handed to the API capture nothing. The counters
// further down do so for the same reason.
std::vector<int> unloaded;

TEST(Traffic_API, FollowsAndSlowsVehiclesFromTheirDepartureUntilTheyGo) {
  std::vector<API_Vehicle_Static_Data> known;
  {
    Signal_City city([](City& city) {
      city.scenario["traffic_model"] = R"("LAGRANGIAN")";
      city.scenario["use_traffic_api"] = "true";
      city.scenario["traffic_api_dll"] = R"("the host's own business")";
    });
    const std::vector<int> route = {grid.eastward(0, 0), grid.eastward(1, 0), grid.eastward(2, 0)};
    const Car& slow = city.cars.add(route, 0);
    const Car& free = city.cars.add(route, 300);
    api.register_load_callback([](int vehicle) {
      // Every vehicle is put under control at its departure, and those after the first are
      // released at once. The second one therefore drives freely and is missing from the unload
      // reports.
      api.enable_vehicle_control(vehicle, [](float, float, float, int, int) { return 2.0f; });
      if (vehicle > 1) api.disable_vehicle_control(vehicle);
    });
    api.register_unload_callback([](int vehicle) { unloaded.push_back(vehicle); });
    city.after_interval(48, [&] {
      std::vector<API_Vehicle_State> states;
      api.get_vehicle_states_at_link(route[0], states);
      // The position is the distance left to the end of the link: 200 less 2 a second for 53 s is
      // 94.
      EXPECT_THAT(states, ElementsAre(FieldsAre(53, 1, route[0], route[1], 0, DoubleNear(95, 12), 2)));
      EXPECT_EQ(api.get_number_of_vehicles_in_link(route[0]), 1);
      EXPECT_EQ(api.get_number_of_vehicles_in_pocket(route[0], 0), 1);
      API_Vehicle_Trip_Data trip = {};
      api.get_vehicle_trip_data(1, trip);
      EXPECT_THAT(trip, FieldsAre(1, 0, -1, -1, route[0], route));
    });
    city.after_interval(84, [&] { EXPECT_EQ(api.get_number_of_vehicles_heading_thru_pocket(route[0]), 1); });
    // By now the first vehicle has finished its trip. It is still listed, but with -1 for its
    // links.
    city.after_interval(306, [&] { api.get_vehicles_static_data(known); });
    EXPECT_EQ(api.get_simulation_dir(), the_scenario().output_directory);
    city.run();

    EXPECT_GT(slow.travel_time(), 4 * free.travel_time());
    EXPECT_THAT(unloaded, ElementsAre(1)) << "only those under control are reported";
    EXPECT_THAT(known, ElementsAre(FieldsAre(1, 0, _, -1, -1, _, 0, 0),
                                   FieldsAre(2, 1, _, route[0], route[1], _, Gt(0), Gt(9))));
  }
  // Emptied first, so that an empty vector shows that the call adds nothing once the region is
  // gone.
  known.clear();
  api.get_vehicles_static_data(known);
  EXPECT_THAT(known, IsEmpty());
}

TEST(Traffic_API, KeepsASlowVehicleBehindOneThatWaitsToTurn) {
  Signal_City city([](City& city) {
    city.scenario["traffic_model"] = R"("LAGRANGIAN")";
    city.scenario["use_traffic_api"] = "true";
    city.scenario["traffic_api_dll"] = R"("")";
  });
  city.cars.add({eastbound[0], northbound[1]}, 0);
  city.cars.add(eastbound, 30);
  api.register_load_callback(
      [](int vehicle) { api.enable_vehicle_control(vehicle, [](float, float, float, int, int) { return 2.0f; }); });
  for (int start = 36; start < 120; start += 6)
    city.after_interval(start, [start] {
      API_Vehicle_State state = {};
      api.get_vehicle_state(2, state);
      // The second vehicle leaves at 30 and covers at most 2 a second, so at second 42 it must
      // have 176 or more left. A lower value would mean that it was moved ahead faster than its
      // speed allows.
      EXPECT_GE(state.position, 200 - 2 * (start + 6 - 30)) << "after " << start << " s";
    });
  city.run();
}

TEST(Traffic_API, ShowsWhoIsOnARoadAlsoWhereItIsNotInUse) {
  Signal_City city([](City& city) { city.scenario["traffic_model"] = R"("LAGRANGIAN")"; });
  const std::vector<int> route = {grid.eastward(0, 0), grid.eastward(1, 0), grid.eastward(2, 0)};
  city.cars.add(route, 0);
  city.after_interval(6, [&] {
    std::vector<API_Vehicle_State> states;
    api.get_vehicle_states_at_link(route[0], states);
    // The vehicle has covered 110 of the 200 in 11 s, at a speed of 10.
    EXPECT_THAT(states, ElementsAre(FieldsAre(11, 1, route[0], route[1], 0, DoubleNear(90, 12), DoubleNear(10, 0.1))));
  });
  city.run();
}

TEST(Traffic_API, TellsWhenTheCycleOfALatePlanEnds) {
  for (const auto& [start, end, why] :
       {std::tuple{7, 78, "it begins with the interval"}, {0, 78, "it begins at once"}}) {
    Signal_City city;
    api.enable_api_control(signal_node);
    // The call comes at second 11, when both starts have passed, so the plan begins with the
    // interval at 12 and its first cycle of 66 s ends at 78.
    city.after_interval(6, [start] { api.set_next_plan(signal_node, start, {50, 6}); });
    city.after_interval(12, [&] {
      int cycle = 0, cycle_end = 0;
      std::vector<int> greens;
      api.get_current_plan(signal_node, cycle, cycle_end, greens);
      EXPECT_EQ(cycle_end, end) << why;
    });
    city.run();
  }
}

TEST(Traffic_API, TellsThePlanOfARegionThatWasOnlyLoaded) {
  // Loads the roads without starting a run, and without the greens that Signal_City sets. The
  // inner parentheses keep this from being read as the declaration of a function.
  const Roads city((City()));
  int cycle = 0, end = 0;
  std::vector<int> greens;
  api.get_current_plan(signal_node, cycle, end, greens);
  EXPECT_THAT(std::tie(cycle, end, greens), FieldsAre(60, 0, ElementsAre(25, 25)));
  EXPECT_FATAL(api.enable_api_control(signal_node), "no cycle runs");
  EXPECT_THAT(signal_state(), FieldsAre(-1, -1, 0));
}

int vehicles_behind = 0;

TEST(Traffic_API, CountsWaitingVehiclesWhileTheyMove) {
  Signal_City city([](City& city) {
    city.scenario["use_traffic_api"] = "true";
    city.scenario["traffic_api_dll"] = R"("")";
  });
  for (const int departure : {0, 1, 2}) city.cars.add({grid.eastward(0, 0), grid.eastward(1, 0)}, departure);
  api.register_load_callback(
      [](int vehicle) { api.enable_vehicle_control(vehicle, [](float, float, float, int, int) { return -1.0f; }); });
  api.register_unload_callback([](int vehicle) {
    // Asks the API from within a callback, while vehicles are being moved. The two that count are
    // the second and the third.
    if (vehicle == 1) vehicles_behind = api.get_number_of_vehicles_in_pocket(grid.eastward(0, 0), 0);
  });
  city.run();
  EXPECT_EQ(vehicles_behind, 2);
}

// Begins above any real gap, so the first one reported replaces it.
float smallest_gap = 1e9f;

TEST(Traffic_API, IsNotAskedForTheSpeedOfThoseWhoStandInAPiecewiseLinearJam) {
  Signal_City city([](City& city) {
    city.scenario["traffic_model"] = R"("LAGRANGIAN")";
    city.scenario["piecewise_linear_fd"] = "true";
    city.scenario["minimum_spacing_origin_loading"] = "0";
    city.scenario["use_traffic_api"] = "true";
    city.scenario["traffic_api_dll"] = R"("")";
  });
  // All four leave in the same second and with no minimum spacing, so they queue up at once.
  for (int i = 0; i < 4; ++i) city.cars.add({grid.eastward(0, 0), grid.eastward(1, 0)}, 0);
  api.register_load_callback([](int vehicle) {
    api.enable_vehicle_control(vehicle, [](float, float gap, float, int, int) {
      smallest_gap = std::min(smallest_gap, gap);
      return -1.0f;
    });
  });
  city.run();
  // A jam density of 220 vehicles on 1609 m leaves 7.31 m for each. A smaller gap would belong to
  // a vehicle that has no room to move.
  EXPECT_GE(smallest_gap, 1609 / 220.0f - 0.01f);
}

// Builds no region, so it also relies on the tests before it having taken theirs down.
TEST(Traffic_API, NeedsARegion) {
  EXPECT_FATAL(api.get_simulation_dir(), "needs a region");
  EXPECT_FATAL(api.enable_api_control(signal_node), "needs a region");
  EXPECT_FATAL(api.get_number_of_vehicles_in_link(eastbound[0]), "needs a region");
  EXPECT_FATAL(api.get_loop_detector_count(7), "needs a region");
}

int departures = 0;

TEST(Traffic_API, CallsNobodyForTheNextRegion) {
  for (const bool registers : {true, false}) {
    Signal_City city([](City& city) {
      city.scenario["use_traffic_api"] = "true";
      city.scenario["traffic_api_dll"] = R"("")";
    });
    city.cars.add({grid.eastward(0, 0), grid.eastward(1, 0)}, 0);
    // Only the first region registers. If its callback outlived it, the departure in the second
    // would raise the count to 2.
    if (registers) api.register_load_callback([](int) { ++departures; });
    city.run();
    EXPECT_EQ(departures, 1);
  }
}

}  // namespace
