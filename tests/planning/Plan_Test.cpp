/*
 * Checks how a single activity plan comes by its start, duration, place and mode, and what a
 * simulated day makes of it. The tests set `keys` if they need other settings, call `start` to get
 * a person, change that person or its planner, and run the region up to a chosen second. Then they
 * read the plans in memory or the rows of Planned_Activity. The last two tests need no region: one
 * writes type names, the other compares random draws with probabilities worked out from the
 * model's equations.
 */
#include <gmock/gmock.h>

#include "Planned_Day.h"
#include "activity_simulator/activities/QUELTA_Activity_Plan.h"
#include "core/World.h"
#include "repository/Distributions.h"

namespace {

using namespace Activity_Components::Implementations;
using RNG_Components::Implementations::RandomEngine;
using testing::ElementsAre;
using testing::HasSubstr;
using velmora::Revision;

TEST(Activity_Plan, KeepsItsTimesWithinTheRun) {
  Planned_Day day;
  day.start({{40, {}}});
  day.run_until(100, [&] {
    Basic_Activity_Plan plan(day.person());
    // The clock stands at 100, so a start that has passed becomes the next second, 101, whereas 0
    // stays 0. A start after the day's 86400 seconds becomes 172800, twice its length.
    for (const auto& [given, start] : {std::pair{0, 0}, {-5, 101}, {99, 101}, {100, 100}, {86401, 172800}}) {
      plan._Start_Time(given);
      EXPECT_EQ(plan.start_time(), start) << given;
    }
    for (const auto& [given, duration] : {std::pair{-1, 300}, {600, 600}, {90000, 86400}}) {
      plan._Duration(given);
      EXPECT_EQ(plan.duration(), duration) << given;
    }
    // The last duration set was 90000, cut to 86400, and that did not replace the initial one.
    EXPECT_EQ(plan._initial_duration, 600);
    plan.timing({1000, 500});
    // Keeping the duration moves the start: 2000 - 500 = 1500. In the second call the start stays,
    // and 1400 - 1500 = -100 is raised to the minimum of 300.
    plan._End_Time(2000, /*keep_duration=*/true);
    EXPECT_THAT(plan.timing(), testing::FieldsAre(1500, 500));
    plan._End_Time(1400, /*keep_duration=*/false);
    EXPECT_THAT(plan.timing(), testing::FieldsAre(1500, 300));
  });
}

TEST(Activity_Plan, IsMadeForTheWholeDayHoweverShortTheRun) {
  Planned_Day day;
  day.keys["starting_time_hh_mm"] = R"("06:00")";
  day.keys["early_exit"] = R"("after_loc_choice")";
  day.start({{40, {{"WORK", office, "08:00", 480}, {"ERRANDS", shop, "17:00", 30}}}});
  day.city->run();
  // Times count from the start of the run, so 08:00 in a run from 06:00 reads 02:00.
  EXPECT_THAT(day.schedule(), ElementsAre("WORK 02:00-10:00 at 6, SOV from 1 at 01:50", testing::_));
  EXPECT_EQ(day.refusals(), "");
}

TEST(Activity_Plan, PlansItsAttributesInTheOrderOfTheirKeys) {
  Planned_Day day;
  day.start({{40, {}}});
  QUELTA_Activity_Plan plan(day.person());
  // Lower keys go first: mode with 1 gets sub-iteration 4, location with 2 gets 5, and the route
  // follows them.
  plan._horizons = {._location_order_key = 2, ._mode_order_key = 1, ._duration_order_key = 1};
  plan._Set_Attribute_Planning_Times(7);
  for (const auto& [stage, sub_iteration] : {std::pair{Stage::start_time, 1},
                                             {Stage::involved_persons, 2},
                                             {Stage::mode, 4},
                                             {Stage::location, 5},
                                             {Stage::route, 6}})
    EXPECT_EQ(plan._planning_times.revision(stage), Revision(7, sub_iteration));

  plan._activity_type = ACTIVITY_TYPES::EAT_OUT;
  plan.Display_Activity("");
  EXPECT_THAT(day.city->log.text(),
              testing::AllOf(HasSubstr("type:         EAT OUT"), HasSubstr("mode:         Rev(7,4)"),
                             HasSubstr("duration:     Rev(86400,4294967295)")));
}

TEST(Activity_Plan, ChoosesOnlyWhatIsOpen) {
  Planned_Day day;
  day.start({{40, {}}});
  Activity_Generator& generator = day.person()._planner._activity_generator;
  const Activity_Plan& timed = generator._Create_Activity({.type = ACTIVITY_TYPES::ERRANDS, .start = 7200});
  const Activity_Plan& placed = generator._Create_Activity(
      {.type = ACTIVITY_TYPES::SOCIAL, .location = day.location(shop), .duration = 1000, .planning_time = 10000});
  // Its planning time is the end of the day, which the run to 10001 doesn't reach, so its start
  // has to stay open.
  const Activity_Plan& too_late = generator._Create_Activity({.type = ACTIVITY_TYPES::SOCIAL, .planning_time = 86400});
  EXPECT_FALSE(timed._Location_Is_Planned());
  day.run_until(10001);

  EXPECT_EQ(day.query("SELECT start_time, duration >= 330, location_id > 0 FROM Planned_Activity WHERE seq_num = 1"),
            "7200.0|1|1");
  EXPECT_EQ(placed.location(), day.location(shop));
  EXPECT_EQ(placed.duration(), 1000);
  EXPECT_GE(placed.start_time(), 10000);
  EXPECT_FALSE(too_late._Start_Is_Planned());
}

TEST(Activity_Plan, HasTheNumberOfItsRowWheneverItIsPlanned) {
  Planned_Day day;
  day.plan({{40, {{"ERRANDS", shop, "07:00", 30}, {"WORK", office, "08:00", 240}}}});
  // The numbers follow the order of the rows given, not that of planning: work is the second row
  // but is planned first.
  EXPECT_EQ(day.query("SELECT seq_num, type FROM Planned_Activity ORDER BY plan_time"), "2|WORK\n1|ERRANDS");
}

TEST(Activity_Plan, LeadsToThePersonsWorkplaceOrElseToOneOfItsOwn) {
  const std::vector<Wish> shifts = {{"WORK", 0, "08:00", 240}, {"WORK", 0, "13:00", 240}};
  Planned_Day day;
  day.start({});
  std::array households = {household_of({{40, shifts}, {40, shifts}})};
  // Only the first member has a workplace, so both of his shifts share one location. The other's
  // shifts are placed one by one and end up at two.
  households[0].members[0].person.work_location_id = office;
  day.population->add(households);
  day.run_until(end_of_planning);
  EXPECT_EQ(day.query("SELECT count(*), count(DISTINCT location_id) FROM Planned_Activity GROUP BY person"),
            "2|1\n2|2");
}

TEST(Activity_Plan, IsRefusedIfItsModeLeadsToNoPlace) {
  Planned_Day day;
  day.plan({{40, {{"WORK", 0, "08:00", 240, "RAIL"}}}});  // which runs nowhere
  EXPECT_EQ(day.refusals(), "WORK|5");
}

TEST(Activity_Plan, IsRoutedAnHourAheadIfThePlannerRoutes) {
  Planned_Day day;
  day.keys["do_planner_routing"] = "true";
  day.start({{40, {{"WORK", office, "02:00", 60}}}});
  // The start, 02:00, is second 7200, and the plan is settled about 3600 seconds before it, so the
  // run must reach 3601.
  day.run_until(3601);
  const Activity_Plan& plan = *day.person()._scheduler.begin();
  EXPECT_EQ(day.query("SELECT status, plan_time FROM Planned_Activity"), "0|3601");
  EXPECT_THAT(plan._expected_travel_time, testing::AllOf(testing::Gt(60), testing::Lt(200))) << "not the skim's 600";
}

TEST(Activity_Plan, LeavesNoEarlierThanThePlannerAllows) {
  Planned_Day day;
  day.start({{40, {{"WORK", office, "08:00", 60}}}});
  // Must come after `start`, which makes the person, and before the run, which plans the work.
  day.person()._planner._earliest_departure_time = seconds_of("09:00");
  day.run_until(10);
  EXPECT_THAT(day.schedule(), ElementsAre("WORK 09:10-10:10 at 6, SOV from 1 at 09:00"));
}

TEST(Activity_Types, OnlyThoseWithANameCanBeWritten) {
  EXPECT_EQ(activityTypeToString(ACTIVITY_TYPES::EV_CHARGING), "EV_CHARGING");
  EXPECT_FATAL(activityTypeToString(ACTIVITY_TYPES::OTHER_WORK), "string convert for activity type '3'");
}

TEST(Attribute_Model, DrawsByItsEquationsAndFromItsEngineAlone) {
  Person_Components::Implementations::QUELTA_Person_Properties_Implementation::
      _average_activity_frequency_and_duration_container.clear();
  const velmora::Person_Static_Properties man = {.age = 40, .gender = 1, .employment = 1};
  constexpr int draws = 40000;
  RandomEngine engine(1, 2, 3);
  std::array<double, 5> ones = {};
  double top_level = 0;
  for (int i = 0; i < draws; ++i) {
    const Drawn_Attributes drawn = draw_attributes(man, ACTIVITY_TYPES::OTHER, engine);
    for (std::size_t k = 0; k < ones.size(); ++k) ones[k] += 1.0 * drawn.meta_attributes[k] / draws;
    top_level += 1.0 * (drawn.horizons._meta_level == 5) / draws;
  }
  // The constant, and what being employed and male add to it.
  const std::array y = {-1.542957, -0.238757, 0.939149, 0.055212, -0.875043};
  // The chance that y plus a standard normal error stays below zero, which leaves the attribute at
  // 0. With 40000 draws the standard error of a share is at most 0.0025, so 0.01 is a wide enough
  // margin.
  const auto zero = [&](int k) { return Distributions::Normal_Distribution::cdf(-y[k]); };
  for (std::size_t k = 0; k < ones.size(); ++k) EXPECT_NEAR(ones[k], 1 - zero(k), 0.01) << k;
  // The zeros enter by their probabilities, about 0.94, 0.17 and 0.48, which makes x about 0.67
  // and the expected share about 0.34.
  const double x = 0.13 + 0.767701 + 0.640303 * zero(0) - 0.63621 * zero(2) - 1.498554 * zero(3);
  EXPECT_NEAR(top_level, 1 / (1 + std::exp(x)), 0.01);

  RandomEngine twin = engine;
  const Planning_Horizons first = draw_attributes(man, ACTIVITY_TYPES::WORK, engine).horizons;
  RandomEngine other(4, 5, 6);
  RNG_Components::Implementations::global_normal(other);  // leaves a spare value on this thread
  EXPECT_EQ(draw_attributes(man, ACTIVITY_TYPES::WORK, twin).horizons, first);
  // Equal next numbers show that both calls took the same count of numbers from their engines.
  EXPECT_EQ(twin(), engine());
}

}  // namespace
