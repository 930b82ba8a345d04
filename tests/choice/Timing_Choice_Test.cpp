/*
 * Draws start times and durations for planned activities and checks them, first as shares over
 * many draws in a whole city, then against a table of three rows. Each draw needs a resident and a
 * plan made by the same city. Starts are seconds from the start of the run, while the table counts
 * in minutes.
 */
#include <gmock/gmock.h>

#include "activity_simulator/choice/Timing_Chooser.h"
#include "choice/Choosing_City.h"

namespace {

using namespace Person_Components::Implementations;
using city::Choosing_City;
using enum ACTIVITY_TYPES;

constexpr float hour = 3600;

TEST(Timing_Choice, WorkStartsInTheMorningAndLeisureLateByTheClock) {
  // The inner quotes belong to the value. In a run from 04:00 a start after 2 hours is 06:00 by
  // the clock, so the same bounds must hold in both runs.
  for (const auto& [clock_at_start, start_of_run] : {std::pair(R"("00:00")", 0.0f), {R"("04:00")", 4 * hour}}) {
    city::City from_then_on = city::city_with_choices();
    from_then_on.scenario["starting_time_hh_mm"] = clock_at_start;
    Choosing_City city(from_then_on);
    Person& person = city.resident(city.at(0, 0));
    const auto share_between = [&](const Intended_Activity& activity, float from, float to) {
      const Activity_Plan& plan = city.plan(person, activity);
      return city::shares_of([&] {
        const float clock = start_of_run + Timing_Chooser(person).Timing_Choice(plan).start;
        return clock >= from * hour && clock < to * hour;
      })[true];
    };
    EXPECT_GT(share_between({WORK, city.at(9, 9)}, 6, 10), 85) << clock_at_start;
    EXPECT_GT(share_between({LEISURE}, 16, 24), 60) << "also in a zone without averages";
  }
}

TEST(Timing_Choice, DrawsFromTheRowsOfTheWindow) {
  city::City rows = city::city_with_choices({});
  rows.files["start_times.csv"] =
      "type\tstart\tduration\tweight\n\"2\"\t600\t\"30\"\t9\n2\t480\t60\t1\n2\t420\t90\t0\n";
  Choosing_City city(rows);
  Person& person = city.resident(city.at(0, 0));
  // Between 360 and 540 minutes lie the rows at 480 and 420. The latter has weight 0, which leaves
  // 8:00 with a stay of an hour.
  const auto [start, duration] =
      Timing_Chooser(person).Get_Start_Time_and_Duration(city.plan(person, {WORK}), 6 * hour, 9 * hour);
  EXPECT_NEAR(start, 8 * hour + 426, 30);
  EXPECT_NEAR(duration, hour + 30, 30);

  const Activity_Plan& plan = city.plan(person, {WORK});
  // No row starts before 360, so all three count: the row at 600 has 9 of the total weight of 10,
  // hence 90 percent.
  const auto starts_at_ten = [&] {
    return Timing_Chooser(person).Get_Start_Time_and_Duration(plan, 0, 6 * hour).start > 10 * hour;
  };
  EXPECT_NEAR(city::shares_of(starts_at_ten)[true], 90, 5) << "where nobody starts, the whole table counts";
  EXPECT_FATAL(Timing_Chooser(person).Timing_Choice(city.plan(person, {SOCIAL})),
               "no valid start-time / duration pair found for activity type '16'");
}

}  // namespace
