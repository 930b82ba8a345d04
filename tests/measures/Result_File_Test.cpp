/*
 * Runs small cities with a few cars in them and reads back, column by column, the measures they
 * have written, or notes delays by hand and asks for the series made of them. Turn delays are
 * followed furthest: from the vehicles that meet them, through the limit on their fall and the
 * smoothing over intervals, into a result file and on to the routing of a later run. Runs that
 * build on one another pass that file through a temporary folder, which must outlive the city that
 * wrote it.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "measures/Measured_City.h"
#include "routing/Routable_Network.h"
#include "traffic_flow/measures/Network_Measures.h"
#include "traffic_simulator/Turn_Movement.h"

namespace {

using namespace measures_test;
using namespace testing;

// The daily tables have a row per minute, so 06:00 is at 6 * 60 = 360.
constexpr std::size_t six_o_clock = 360;  // the row

// The pointer is followed unchecked, so a turn must join the first two links of the street.
const Turn_Movement& first_turn(const Measured_City& city) {
  return *Network::find_turn_movement(*city.link(street[0]), *city.link(street[1]));
}

// Departures count from the start of the run at 06:00: seconds 60 and 72 both lie in its second
// minute, row 361 of the day.
TEST(Result_File, HasARowForEachAssignmentIntervalByTheClock) {
  City plan = city_with({{"traffic_scale_factor", "0.5"}});
  plan.street(street[1] / 2).lanes_ab = 2;
  Measured_City city(plan);
  for (const int departure : {60, 72}) city.cars.add(street, departure, Vehicle_Type_Keys::SOV);
  city.run();

  struct Case {
    const char* table;
    std::vector<float> minutes;  // the first three
  };
  // Each car is on the link at the end of four simulation intervals, of ten.
  for (const Case& row : std::initializer_list<Case>{
           {"link_in_volume", {0, 2, 0}},
           {"link_out_volume", {0, 1, 1}},
           {"link_out_flow_rate", {0, 60, 60}},
           {"link_density", {0, 4, 0}},
           {"link_density_ratio", {0, 4 * 1.609f / 220, 0}},
           {"num_vehicles_in_link", {0, 1, 0}},
           {"link_travel_time", {20, 20, 20}},
           {"link_speed", {10, 10, 10}},
       }) {
    const std::vector<float> values = city.column("link_moe", row.table, city.link(street[1])->internal_id);
    // There are 24 * 60 rows, however short the run is. The test has to stop here on any other
    // size, because `subspan` doesn't check its bounds.
    ASSERT_THAT(values, SizeIs(1440)) << row.table;
    EXPECT_THAT(std::span(values).subspan(six_o_clock, 3), Pointwise(FloatNear(1e-3), row.minutes)) << row.table;
  }
  const std::vector<float> flows = city.column("turn_moe", "turn_flow_rate", first_turn(city).internal_id);
  EXPECT_THAT(std::span(flows).subspan(six_o_clock, 4), ElementsAre(0, 2, 0, 0));
  const Turn_Movement& at_stop_sign = *city.link(grid.eastward(0, 1))->outbound_turn_movements.front();
  EXPECT_THAT(city.column("turn_moe", "turn_penalty_by_entry", at_stop_sign.internal_id),
              AllOf(SizeIs(10), Each(AnyOf(6, 8))))
      << "where nobody drives, the sign's penalty counts";
}

// Second 70 lies in interval 1, where delays of 100 and 200 average 150. Each interval lasts 60 s,
// so the next ones can't be below 90 and 30, even if nobody enters then. At 370 the link's 40
// replaces the turn's 10; at 490 nobody turned, so the link's 40 counts for nothing.
TEST(Delays_By_Entry, FallNoFasterThanTimePassesAndAreSmoothed) {
  struct Case {
    const char* why;
    const char* window;
    std::vector<float> penalties;
  };
  // The window is centred and is divided by the intervals it really covers: with three, interval 2
  // has (150 + 90 + 30) / 3 = 90, but interval 0 has only (0 + 150) / 2 = 75.
  for (const Case& row : std::initializer_list<Case>{
           {"the link's delay counts where a vehicle took the turn", "0", {0, 150, 90, 30, 0, 0, 40, 0, 0, 7}},
           {"over three intervals", "3", {75, 80, 90, 40, 10, 40 / 3.0, 40 / 3.0, 40 / 3.0, 7 / 3.0, 3.5}},
       }) {
    const Measured_City city(city_with({{"num_assignment_intervals_per_aggregation_interval", row.window}}));
    const Turn_Movement& turn = first_turn(city);
    for (const float delay : {100, 200}) velmora::note_turn_delay(turn, 70, delay);
    for (const float entry : {370, 490}) velmora::note_link_delay(*turn.inbound_link, entry, 40);
    velmora::note_turn_delay(turn, 370, 10);
    // An entry after the end of the run goes into the last interval, here as the 7 at index 9.
    velmora::note_turn_delay(turn, 9999, 7);
    std::vector<float> penalties(10);
    city.network()._measures->delay_series()->turn_penalty_by_entry(turn, penalties);
    EXPECT_THAT(penalties, Pointwise(FloatNear(1e-3), row.penalties)) << row.why;
  }
}

// The car never gets through in either case and is removed. Its delay is kept up to the limit of 5
// times the link's 20 s where an incident blocks the way, but a closed road leaves no penalty.
TEST(Delays_By_Entry, CountWhoIsTakenOutOfAJamButNotBeforeAClosedRoad) {
  for (const bool closed : {false, true}) {
    // A window of one interval leaves the penalty unsmoothed, so that the limit can be read from
    // it directly.
    City jammed = city_with({{"fix_connectivity_penetration_rate_cv", "true"},  // which has incidents read
                             {"maximum_link_delay_ratio", "5"},
                             {"num_assignment_intervals_per_aggregation_interval", "1"}});
    if (closed)
      jammed.rows<io::Link_Overrides>() = {{1, street[1] / 2, "lanes_ab", 0, 0}};
    else
      jammed.rows<io::Traffic_Incident>().push_back({street[0] / 2U, 0, 0, 86400, 0});
    Measured_City city(jammed);
    const Car& car = city.cars.add(street, 60);
    city.run();
    EXPECT_EQ(car.artificial_trip, velmora::Artificial_Trip::removed_by_congestion);
    const auto penalties = city.column("turn_moe", "turn_penalty_by_entry", first_turn(city).internal_id);
    // The car enters at second 60, hence index 1.
    EXPECT_NEAR(penalties[1], closed ? 0 : 5 * 20, 6);
  }
}

// In the first run a queue stands on the street from the second `jam` on. The second run has no traffic.
TEST(Result_File, IsWhatTheNextRunRoutesBy) {
  struct Case {
    const char* why;
    const char *start, *end, *simulation_intervals;
    int jam;
  };
  // A simulation interval lasts 6 s, so 35 of them make 210 s: the run of 1,200 s ends within its
  // sixth assignment interval, and the jam at 630 starts with the fourth. With 150 the interval of
  // 900 s is longer than the whole run of 600 s.
  for (const Case& row : std::initializer_list<Case>{
           {"from midnight", "00:00", "00:20", "10", 600},
           {"from the morning", "06:00", "06:20", "10", 600},
           {"past midnight", "23:50", "24:20", "10", 1200},
           {"no whole number of assignment intervals", "06:00", "06:20", "35", 630},
           {"shorter than one", "06:00", "06:10", "150", 0},
       }) {
    const support::Temporary_Folder kept;
    Keys keys = {{"starting_time_hh_mm", quoted(row.start)},
                 {"ending_time_hh_mm", quoted(row.end)},
                 {"num_simulation_intervals_per_assignment_interval", row.simulation_intervals},
                 {"num_assignment_intervals_per_aggregation_interval", "1"}};
    float measured = 0;
    {
      // The first city lives only in this block, so it is gone before the second is loaded.
      City jammed = city_with(keys);
      jammed.scenario["fix_connectivity_penetration_rate_cv"] = "true";  // which has incidents read
      jammed.rows<io::Traffic_Incident>().push_back({street[0] / 2U, 0, 0, 86400, 0.05});
      Measured_City first(jammed);
      for (int i = 0; i < 10; ++i) first.cars.add(street, row.jam);
      first.run();
      measured = std::ranges::max(first.column("turn_moe", "turn_penalty_by_entry", first_turn(first).internal_id));
      std::filesystem::copy(first.scenario().output_result_h5_name, kept / "earlier.h5");
    }
    // The second run keeps the times and intervals of the first and only adds where its history
    // comes from and how it is used.
    keys.insert({{"time_dependent_routing", "true"},
                 {"time_dependent_routing_weight_scale", "0"},  // only history counts
                 {"input_result_database_name", quoted((kept / "earlier.h5").string())},
                 {"skim_averaging_factor", "0.75"}});
    Measured_City second(city_with(keys));
    // Asks for the time over both links of the street for a departure in seconds from the start of
    // the run. It is called before `run`, while the earlier file is all there is to go by.
    const auto seconds_at = [&](int departure) {
      Link* const links[] = {second.link(street[0]), second.link(street[1])};
      return second.network()._routable_networks.front()->_update_time_dependent_network_eta(
          static_cast<float>(departure), links, 0);
    };
    // A penalty above 60 on top of a link's 20 s gives the 80 of the next check.
    EXPECT_GT(measured, 60) << row.why;
    EXPECT_GT(seconds_at(row.jam), 80) << row.why;
    // A jam that stands from the start has no time before it to ask about.
    if (row.jam > 0) {
      EXPECT_LT(seconds_at(row.jam - 300), 30) << row.why;
    }

    second.run();
    const auto blended = second.column("turn_moe", "turn_penalty_by_entry", first_turn(second).internal_id);
    // The new day, without delays, weighs 0.75 and the earlier one 0.25, so a penalty of 100 would
    // become 25.
    EXPECT_NEAR(std::ranges::max(blended), measured / 4, 0.01) << row.why;
  }
}

// Each run reads what the one before has written.
TEST(Result_File, StaysTheSameOverDaysOfTheSameTraffic) {
  // The last pair crosses midnight, where the clock starts again but the run goes on.
  for (const auto& [start, end] : std::initializer_list<std::pair<const char*, const char*>>{
           {"00:00", "00:10"}, {"06:00", "06:10"}, {"16:00", "16:10"}, {"23:55", "24:05"}}) {
    const support::Temporary_Folder kept;
    Keys keys = {{"starting_time_hh_mm", quoted(start)},
                 {"ending_time_hh_mm", quoted(end)},
                 {"num_assignment_intervals_per_aggregation_interval", "3"},
                 {"skim_averaging_factor", "0.1"}};
    std::vector<float> first_day;
    // Day 1 has no history and sets the values for the others. If the penalties read were smoothed
    // or shifted once more before they are blended, days 2 and 3 would drift away from them.
    for (int day = 1; day <= 3; ++day) {
      Measured_City city(city_with(keys));
      velmora::note_turn_delay(first_turn(city), 70, 150);
      velmora::note_turn_delay(first_turn(city), 370, 40);
      city.run();
      const auto penalties = city.column("turn_moe", "turn_penalty_by_entry", first_turn(city).internal_id);
      if (day == 1) first_day = penalties;
      EXPECT_THAT(penalties, Pointwise(FloatNear(1e-3), first_day)) << start << ", day " << day;
      // The peak is the smoothed one, (150 + 90 + 30) / 3, as the noted 150 falls by 60 in each
      // interval.
      EXPECT_NEAR(std::ranges::max(penalties), 90, 1e-3);
      // From day 2 on the copy of the day before is in the way, and without this option `copy`
      // would fail.
      std::filesystem::copy(city.scenario().output_result_h5_name, kept / "earlier.h5",
                            std::filesystem::copy_options::overwrite_existing);
      keys.insert(
          {{"time_dependent_routing", "true"}, {"input_result_database_name", quoted((kept / "earlier.h5").string())}});
    }
  }
}

}  // namespace
