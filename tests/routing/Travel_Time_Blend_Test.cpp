/*
 * Checks the lookup of historical travel times by the clock, and the blend that starts from a
 * link's current time and fades to the historical one as the trip goes on. The lookup turns
 * seconds since the start of the run into a step of the table. The blend takes its gap from the
 * step at the departure, and the time it fades to from the step at the arrival.
 */
#include "routing/road/Travel_Time_Blend.h"

#include <gtest/gtest.h>

#include <cmath>

#include "scenario_manager/Scenario.h"

namespace velmora {
namespace {

using Routing_Components::H5_Data_Array;
using Scenario_Components::Types::GapCalculationStrategy;

// Tables in steps of an hour: each time finds the step that began at this hour, or none.
TEST(Historical_Times, AnswerByTheHourOfTheDay) {
  constexpr int none = -1;
  struct Case {
    const char* why;
    int first_hour, end_hour, run_starts_at;
    float hours;  // from the start of the run on
    // In hours since the first midnight, so 25 is one o'clock on the second day.
    int found;
  };
  // The clock shows run_starts_at + hours, moved by whole days if the table lacks it: 6 + 26 = 32
  // becomes 8 in a table from 6 to 30. A table of two full days moves by both, 49 to 1, while one
  // from 6 to 42 moves by one, 44 to 20. A run from midnight can also look ahead, 2 to 26.
  for (const Case& row : std::initializer_list<Case>{
           {"a whole day", 0, 24, 0, 8.9f, 8},
           {"repeats", 0, 24, 0, 33, 9},
           {"two days have two of each hour", 0, 48, 0, 33, 33},
           {"and repeat together", 0, 48, 0, 49, 1},
           {"a morning has no evening", 7, 10, 0, 18.5f, none},
           {"nor what came before it", 7, 10, 0, 6.9f, none},
           {"nor what came after it", 7, 10, 0, 10, none},
           {"but is there the next day too", 7, 10, 0, 32.5f, 8},
           {"a day from the morning on goes on after midnight", 6, 30, 6, 19, 25},
           {"and repeats from the morning on", 6, 30, 6, 26, 8},
           {"a run from midnight finds its small hours", 6, 30, 0, 2, 26},
           {"a day and a half has the second morning", 6, 42, 6, 26, 32},
           {"and then the first again", 6, 42, 6, 38, 20},
           {"an evening serves a run from the afternoon", 16, 28, 16, 10, 26},
           {"which finds no morning in it", 16, 28, 16, 16, none},
           {"not a number", 6, 24, 0, NAN, none},
       }) {
    const H5_Data_Array history = {.start_time = row.first_hour * 3600U,
                                   .time_step = 3600,
                                   .end_time = row.end_hour * 3600U,
                                   .values = {},
                                   .clock_at_start = static_cast<float>(row.run_starts_at * 3600)};
    // bin() counts from the table's first step, and answers with the number of steps when it finds
    // none: from 7 to 10, hour 8 is step 1 and none is 3.
    const int expected = (row.found == none ? row.end_hour : row.found) - row.first_hour;
    EXPECT_EQ(history.bin(row.hours * 3600), static_cast<unsigned>(expected)) << row.why;
  }
  EXPECT_LE((H5_Data_Array{.time_step = 3600, .end_time = 3600, .values = {}}).bin(INFINITY), 1U);
}

// A link of 10 s after a turn that costs nothing now. It used to cost 10 s until 00:15, and 30 s from then on: so the
// current time is 10 s, and the gap to the historical one at an early departure 2/3.
struct Blend_Case {
  const char* why;
  void (*change)(Scenario&);
  float departure;
  float arrival;
  float expected;
  bool connected = false;
  std::uint32_t record = 0;
};

// Here stretch is the gap times its factor. After 1000 s at a gap of 2/3, 1000 / 1200 to the power
// of 2.5 is 0.634, the weight exp(-0.634) is 0.53, and the result 0.53 * 10 + 0.47 * 40, about
// 24.1 s. The 40 is the link's 10 s plus the turn's later 30 s.
float blended(float elapsed, float stretch) {
  const float weight = std::exp(-std::pow(elapsed / (stretch * 1800), 2.5f));
  return weight * 10 + (1 - weight) * 40;
}

template <GapCalculationStrategy strategy>
void person_gaps(Scenario& scenario) {
  scenario.use_person_gaps = true;
  scenario.time_dependent_routing_gap_calculation_strategy = strategy;
}

TEST(Travel_Time_Blend, FadesFromCurrentToHistoricalTimes) {
  constexpr float none = H5_Data_Array::none;
  // Three records per step of 900 s; the last three values serve the step past the end, where no
  // record has a time. At an early departure record 0 gives 10 + 10 = 20 s against 10 s now, a
  // difference of 10 over their mean of 15, hence 2/3. Record 1 gives -10 + 10 = 0, from which no
  // gap can be taken.
  const H5_Data_Array history = {
      .record_count = 3, .time_step = 900, .end_time = 1800, .values = {10, -10, none, 30, 30, none, none, none, none}};
  constexpr float link_gap = 2.0f / 3, agent_gap = 0.4f;
  const auto defaults = [](Scenario&) {};
  const auto own_factor = [](Scenario& s) { s.time_dependent_routing_weight_factor_cv = 2; };

  // An expected 20 is the historical time alone, and 10 the current one alone. A departure at 60 s
  // still blends and one at 61 s doesn't. A location of 300.9 counts as 300, which leaves 700 of
  // the 1000 s.
  for (const Blend_Case& c : std::initializer_list<Blend_Case>{
           {"at the departure only the current time counts", defaults, 0, 0, 10},
           {"later on the link's gap sets the pace", defaults, 60, 1060, blended(1000, link_gap)},
           {"a departure beyond the assignment interval", defaults, 61, 61, 20},
           {"no positive history at the departure", defaults, 0, 1000, 10, false, 1},
           {"a turn without history", defaults, 0, 1000, 10, false, 2},
           {"a departure before the first hour of the history, and a road within it", defaults, 86000, 86500, 20},
           {"and the other way round", defaults, 1700, 1900, 10},
           {"aggregate routing looks ahead a minute at least",
            [](Scenario& s) { s.aggregate_routing = true, s.simulation_interval_length_in_second = 3; }, 45, 45, 10},
           {"scale 0", [](Scenario& s) { s.time_dependent_routing_weight_scale = 0; }, 0, 0, 20},
           {"the location puts the fading off", [](Scenario& s) { s.time_dependent_routing_weight_location = 300.9f; },
            0, 1000, blended(700, link_gap)},
           {"the gap is capped", [](Scenario& s) { s.time_dependent_routing_gap_cap = 0.5f; }, 0, 1000,
            blended(1000, 0.5f)},
           {"the agent's gap alone", [](Scenario& s) { s.time_dependent_routing_link_based_gap = false; }, 0, 1000,
            blended(1000, agent_gap)},
           {"the smaller gap", person_gaps<GapCalculationStrategy::use_min>, 0, 1000, blended(1000, agent_gap)},
           {"the larger gap", person_gaps<GapCalculationStrategy::use_max>, 0, 1000, blended(1000, link_gap)},
           {"the mean gap", person_gaps<GapCalculationStrategy::use_average>, 0, 1000,
            blended(1000, (agent_gap + link_gap) / 2)},
           {"a connected vehicle has its own factor", own_factor, 0, 1000, blended(1000, 2 * link_gap), true},
           {"which others ignore", own_factor, 0, 1000, blended(1000, link_gap)},
           {"a factor that is switched off",
            [](Scenario& s) {
              s.time_dependent_routing_weight_factor = 2;
              s.time_dependent_routing_weight_factor_affects_calculation = false;
            },
            0, 1000, blended(1000, link_gap)},
       }) {
    Scenario scenario = Scenario::with_defaults();
    c.change(scenario);
    const Blend_Parameters parameters = Blend_Parameters::of(scenario, c.connected);
    const Travel_Time_Blend blend(history, parameters, agent_gap, c.departure, 0);
    EXPECT_NEAR(blend.time_dep_cost_between(c.record, 0, 10, blend.arrival(c.arrival)), c.expected, 1e-4) << c.why;
  }
}

}  // namespace
}  // namespace velmora
