/*
 * Checks how plans are fitted into one person's day: moved, cut, split around each other or
 * refused, and how trips and stays at home follow from that. Two tables give wishes and the
 * schedule expected from them, in the text that `Planned_Day::schedule` writes. Later tests step
 * into a running day, with `city::Cars` or the action of `run_until`, and change or query the
 * scheduler. Two numbers recur: a drive takes ten minutes, and a refusal for want of time has
 * status 2.
 */
#include <gmock/gmock.h>

#include <cmath>

#include "Planned_Day.h"
#include "loaded_city/Cars.h"
#include "traveler_simulator/Demand.h"

namespace {

using testing::ElementsAre;
using testing::Pair;
using enum Vehicle_Type_Keys;

const Wish work = {"WORK", office, "08:00", 480};
const Wish night_shift = {"WORK", office, "20:00", 480};
// The drive takes ten minutes, hence 07:50. Many cases expect this line to stay as it is when
// something else is fitted in.
const std::string whole_work = "WORK 08:00-16:00 at 6, SOV from 1 at 07:50";

// One row of a table: what a person of 40 wishes, and what has become of it after planning. The
// schedule is sorted by start, whatever the order of the wishes.
struct Fitting_Case {
  const char* why;
  // Their order in the list isn't a promise about the order of planning: work can be planned
  // before an errand that is listed first.
  std::vector<Wish> wishes;
  std::vector<std::string> schedule;
  // Type and status of the refused plans, a line each. Left out where nothing is refused.
  std::string refusals = "";
};

// A visit home needs more than 30 minutes there. Between 16:00 and 16:50 two drives of ten minutes
// leave just 30, so the trip starts at work; with 16:51 there are 31, and it starts at home. An
// errand may be cut as long as more than half of it is left: between work until 16:00 and school
// at 17:10 there are 50 minutes, enough for one of 80 but not for one of 100, of which they are
// exactly half.
TEST(Schedule, FitsEachActivityBetweenItsNeighbours) {
  // Work that is split keeps its total length: 08:00-11:50 and 13:10-17:20 are 230 and 250
  // minutes, together the 480 wished for. A stay at home after a walk starts when the walker would
  // be back, 17:30 plus 18 minutes. Its own trip is by car, so it leaves ten minutes before that,
  // at 17:38. After the four minutes by bicycle that would be 17:24, before the meal ends, so the
  // trip leaves at 17:30 instead.
  for (const auto& [why, wishes, schedule, refusals] : std::initializer_list<Fitting_Case>{
           {"fifty minutes are too few to go home",
            {work, {"ERRANDS", shop, "16:50", 30}},
            {whole_work, "ERRANDS 16:50-17:20 at 36, SOV from 6 at 16:40"}},
           {"one more is enough",
            {work, {"ERRANDS", shop, "16:51", 30}},
            {whole_work, "ERRANDS 16:51-17:21 at 36, SOV from 1 at 16:41"}},
           {"an overlap makes it later",
            {work, {"ERRANDS", shop, "15:50", 60}},
            {whole_work, "ERRANDS 16:10-17:10 at 36, SOV from 6 at 16:00"}},
           {"or earlier, and the next trip starts there",
            {work, {"ERRANDS", shop, "07:30", 60}},
            {"ERRANDS 06:50-07:50 at 36, SOV from 1 at 06:40", "WORK 08:00-16:00 at 6, SOV from 36 at 07:50"}},
           {"a night shift is cut off with the day", {night_shift}, {"WORK 20:00-24:00 at 6, SOV from 1 at 19:50"}},
           {"and what starts later than that isn't done", {{"WORK", office, "32:00", 480}}, {}, "WORK|2"},
           {"it is cut to what is left",
            {work, {"SCHOOL", school, "17:10", 60}, {"ERRANDS", shop, "16:00", 80}},
            {whole_work, "ERRANDS 16:10-17:00 at 36, SOV from 6 at 16:00",
             "SCHOOL 17:10-18:10 at 31, SOV from 36 at 17:00"}},
           {"but not to half",
            {work, {"SCHOOL", school, "17:10", 60}, {"ERRANDS", shop, "16:00", 100}},
            {whole_work, "SCHOOL 17:10-18:10 at 31, SOV from 1 at 17:00"},
            "ERRANDS|2"},
           {"and the stay at home after it starts when the person is back",
            {{"SCHOOL", school, "09:00", 300},
             {"HOME", home, "14:20", 70},
             {"WORK", office, "15:45", 120},
             {"ERRANDS", shop, "11:00", 60}},
            {"SCHOOL 09:00-14:00 at 31, SOV from 1 at 08:50", "ERRANDS 14:10-14:50 at 36, SOV from 31 at 14:00",
             "HOME 15:00-15:30 at 1, SOV from 36 at 14:50", "WORK 15:45-17:45 at 6, SOV from 1 at 15:35"}},
           {"long work is split, and what is planned next finds both parts",
            {work, {"EAT OUT", shop, "12:00", 60}, {"ERRANDS", shop, "17:10", 30}},
            {"WORK 08:00-11:50 at 6, SOV from 1 at 07:50", "EAT OUT 12:00-13:00 at 36, SOV from 6 at 11:50",
             "WORK 13:10-17:20 at 6, SOV from 36 at 13:00", "ERRANDS 17:30-18:00 at 36, SOV from 6 at 17:20"}},
           {"a split without room for the second part changes nothing",
            {work, {"SCHOOL", school, "16:30", 60}, {"EAT OUT", shop, "12:00", 60}},
            {whole_work, "SCHOOL 16:30-17:30 at 31, SOV from 6 at 16:20"},
            "EAT OUT|2"},
           {"school is never split",
            {{"SCHOOL", school, "08:00", 480}, {"EAT OUT", shop, "12:00", 60}},
            {"SCHOOL 08:00-16:00 at 31, SOV from 1 at 07:50", "EAT OUT 16:10-17:10 at 36, SOV from 31 at 16:00"}},
           {"a stay at home ends when the person leaves",
            {{"HOME", home, "12:00", 360}, {"ERRANDS", shop, "17:00", 30}},
            {"HOME 12:00-16:50 at 1, NO_MOVE from 1 at 12:00", "ERRANDS 17:00-17:30 at 36, SOV from 1 at 16:50"}},
           {"and starts when the person is back",
            {{"HOME", home, "12:00", 360}, {"ERRANDS", shop, "11:30", 60}},
            {"ERRANDS 11:30-12:30 at 36, SOV from 1 at 11:20", "HOME 12:40-18:00 at 1, NO_MOVE from 36 at 12:30"}},
           {"as soon as the mode of the activity allows",
            {work, {"HOME", home, "16:30", 300}, {"EAT OUT", shop, "16:30", 60, "WALK"}},
            {whole_work, "EAT OUT 16:30-17:30 at 36, WALK from 6 at 16:12",
             "HOME 17:48-21:30 at 1, SOV from 36 at 17:38"}},
           {"but nobody leaves for it before the activity ends",
            {work, {"HOME", home, "16:30", 300}, {"EAT OUT", shop, "16:30", 60, "BIKE"}},
            {whole_work, "EAT OUT 16:30-17:30 at 36, BIKE from 6 at 16:26",
             "HOME 17:34-21:30 at 1, SOV from 36 at 17:30"}},
           {"planned ones are left for by their own mode",
            {work, {"HOME", home, "18:00", 300, "WALK"}},
            {whole_work, "HOME 18:00-23:00 at 1, WALK from 6 at 17:42"}},
           {"unless too little is left of it",
            {{"HOME", home, "12:00", 60}, {"ERRANDS", shop, "11:30", 60}},
            {"HOME 12:00-13:00 at 1, NO_MOVE from 1 at 12:00"},
            "ERRANDS|2"},
           {"a refused activity gives back what it took of a stay at home",
            {{"HOME", home, "12:00", 300}, {"SCHOOL", school, "17:10", 60}, {"ERRANDS", shop, "13:00", 600}},
            {"HOME 12:00-17:00 at 1, NO_MOVE from 1 at 12:00", "SCHOOL 17:10-18:10 at 31, SOV from 1 at 17:00"},
            "ERRANDS|2"},
           {"a stay at home that clashes with what comes later takes nothing from the work before it",
            {work, {"ERRANDS", shop, "16:30", 30}, {"HOME", home, "12:40", 240}},
            {whole_work, "ERRANDS 16:30-17:00 at 36, SOV from 6 at 16:00"},
            "HOME|2"},
           {"nor does a short one change the way to what comes before it",
            {{"RECREATION", shop, "08:00", 5}, {"HOME", home, "08:09", 22}, {"WORK", office, "08:36", 240}},
            {"RECREATION 08:00-08:05 at 36, SOV from 1 at 07:50", "WORK 08:36-12:36 at 6, SOV from 36 at 08:05"},
            "HOME|2"},
           {"a stay at home without time doesn't bring forward what comes after it",
            {{"SCHOOL", shop, "09:00", 30},
             {"ERRANDS", office, "16:00", 30},
             {"HOME", home, "10:00", 780},
             {"SOCIAL", school, "13:00", 45}},
            {"SCHOOL 09:00-09:30 at 36, SOV from 1 at 08:50", "SOCIAL 13:00-13:45 at 31, SOV from 1 at 12:50",
             "ERRANDS 16:00-16:30 at 6, SOV from 36 at 15:50"},
            "HOME|2"},
           {"a charge that somebody has planned is refused like anything else",
            {{"HOME", home, "12:00", 60}, {"EV_CHARGING", shop, "11:30", 60}},
            {"HOME 12:00-13:00 at 1, NO_MOVE from 1 at 12:00"},
            "EV_CHARGING|2"},
           {"whoever finds no bus back rides along",
            {{"WORK", shop, "08:00", 480}, {"EAT OUT", office, "12:00", 60, "BUS"}},
            {"WORK 08:00-11:15 at 36, SOV from 1 at 07:50", "EAT OUT 12:00-13:00 at 6, BUS from 36 at 11:15",
             "WORK 13:10-17:55 at 36, HOV from 6 at 13:00"}},
           {"home, too",
            {{"HOME", home, "12:00", 360}, {"EAT OUT", office, "11:30", 60, "BUS"}},
            {"EAT OUT 11:30-12:30 at 6, BUS from 1 at 10:45", "HOME 12:40-18:00 at 1, NO_MOVE from 6 at 12:30"}},
           {"no bus runs", {{"WORK", shop, "08:00", 480, "BUS"}}, {}, "WORK|6"},
           {"the school bus only goes to school", {{"WORK", office, "08:00", 480, "SCHOOLBUS"}}, {}, "WORK|7"},
       }) {
    // A new day for each case, since plans and refusals of the one before would show up in the
    // next.
    Planned_Day day;
    // Must be set before `plan`, which builds the city from the skims.
    day.skims.connect("BUS_1440");  // to the office only
    day.plan({{40, wishes}});
    EXPECT_EQ(day.schedule(), schedule) << why;
    // Compared as well as the schedule, because a wish that is missing from the schedule should
    // appear here, with the reason for it.
    EXPECT_EQ(day.refusals(), refusals) << why;
  }
}

TEST(Schedule, HasTimeForWhatLeavesNoWayOnByTheNextMode) {
  Planned_Day day;
  day.start({{40, {{"WORK", office, "17:00", 120}, {"SCHOOL", school, "08:00", 480}}}});
  city::Cars clock;
  // The first activity is planned at second 2 and the second at 6. At 4 the scheduler holds the
  // work alone, so `begin` is sure to be that, and the school is then fitted in before a trip that
  // has no travel time of its own.
  clock.at(4, [&] { (*day.person()._scheduler.begin()).mode(BUS); });  // which runs nowhere
  day.run_until(end_of_planning);
  EXPECT_THAT(day.schedule(), ElementsAre("SCHOOL 08:00-16:00 at 31, SOV from 1 at 07:50",
                                          "WORK 17:00-19:00 at 6, BUS from 31 at 16:50"));
}

TEST(Schedule, HoldsTheRestOfWhatIsUnderWayAtTheStart) {
  // The run starts at 16:00, and expected times count from there: a night shift at 20:00 reads
  // 04:00. Work from 14:00 to 19:00 has its end at 03:00, and from 00:16 on there are 164 of its
  // 300 minutes left, more than half. The errand was to end at 16:10, before anyone can get there,
  // so it lasts ten of its 20 minutes from the arrival on.
  for (const auto& [why, wishes, schedule, refusals] : std::initializer_list<Fitting_Case>{
           {"that was hours ago", {{"SCHOOL", school, "08:00", 420}}, {}, "SCHOOL|2"},
           {"less than half is left", {{"WORK", office, "08:00", 540}}, {}, "WORK|2"},
           {"more is left, and ends when it was to end",
            {{"WORK", office, "14:00", 300}},
            {"WORK 00:16-03:00 at 6, SOV from 1 at 00:06"}},
           {"whoever gets there too late stays for half of it",
            {{"ERRANDS", shop, "15:50", 20}},
            {"ERRANDS 00:16-00:26 at 36, SOV from 1 at 00:06"}},
           {"a night shift doesn't end at midnight", {night_shift}, {"WORK 04:00-12:00 at 6, SOV from 1 at 03:50"}},
       }) {
    Planned_Day day;
    day.keys["starting_time_hh_mm"] = R"("16:00")";
    // Sixteen hours after midnight of the second day, so that the run lasts 24 hours and a shift
    // from 20:00 to 04:00 fits in.
    day.keys["ending_time_hh_mm"] = R"("40:00")";
    day.plan({{40, wishes}});
    EXPECT_EQ(day.schedule(), schedule) << why;
    EXPECT_EQ(day.refusals(), refusals) << why;
  }
}

TEST(Schedule, AStayAtHomeWithoutTimeIsRefusedBeforeItIsRoutedAndTheNextTripStartsWhereThePersonIs) {
  // The refusal comes one second later if the planner doesn't route, but the schedule has to be
  // the same.
  for (const auto& [planner_routes, refused_at] : {std::pair{"false", 21}, {"true", 20}}) {
    Planned_Day day;
    // Two miles, given in metres, which is too far to walk home and on again in the 29 minutes
    // between the two activities.
    day.skims.matrices["auto_1440_distance"].assign(4, 2 * 1609.344F);
    // Driving both ways leaves 29 - 20 = 9 minutes at home. The usual minimum would rule that out
    // before the walk mattered.
    day.keys["min_return_home_activity_duration"] = "0";
    day.keys["do_planner_routing"] = planner_routes;
    day.start({{40, {{"WORK", office, "00:20", 10}, {"ERRANDS", shop, "00:59", 30}}}});
    // There is time to drive home in between, but not to walk.
    day.person()._planner._activity_generator._Create_Home_Activity(seconds_of("00:30"), seconds_of("00:36"), 600, WALK,
                                                                    20);
    day.run_until(30);
    // The errand's trip starts at 6, where the person works, and not at the home of the refused
    // stay.
    EXPECT_THAT(day.schedule(), ElementsAre("WORK 00:20-00:30 at 6, SOV from 1 at 00:10",
                                            "ERRANDS 00:59-01:29 at 36, SOV from 6 at 00:30"));
    EXPECT_EQ(day.query("SELECT type, status, plan_time FROM Planned_Activity WHERE status > 0"),
              "HOME|2|" + std::to_string(refused_at));
  }
}

TEST(Schedule, WhatIsDroppedFromItIsCountedButHasOneRow) {
  Planned_Day day;
  day.start({{40, {work}}});
  day.run_until(end_of_planning, [&] { (*day.person()._scheduler.begin()).refuse(PLANNING_STATUS::TOO_LATE); });
  // The row was written when the work was planned, with status 0. Refusing it afterwards neither
  // changes that row nor adds a second one.
  EXPECT_EQ(day.query("SELECT type, status FROM Planned_Activity"), "WORK|0");
  // The count has to drop even so, or the demand would wait for a plan that no schedule holds.
  EXPECT_EQ(the_demand().plan_counts().still_ahead(), 0);
}

TEST(Schedule, AnErrandLastsUntilTheTripHomeIfTheWorkInBetweenIsDropped) {
  Planned_Day day;
  day.keys["do_planner_routing"] = "true";
  day.start({{40, {work, {"EAT OUT", shop, "12:00", 60}}}});
  city::Cars clock;
  clock.at(seconds_of("11:30"), [&] {
    Person_Scheduler& schedule = day.person()._scheduler;
    // The meal has split the work by now, and the first plan after 13:00 is the second part.
    // Removing it leaves the meal without the activity that was to follow.
    schedule._Remove_Activity_Plan(schedule._next_activity_plan_by_time(seconds_of("13:00"), true));
  });
  day.run_until(seconds_of("23:00"));
  // The ends are 11:50, 17:20 and 24:00. The second part of the work would have ended at 17:20,
  // and the trip home keeps that time, so the meal is stretched until then instead of ending at
  // 13:00.
  EXPECT_EQ(day.query("SELECT type, start_time + duration FROM Activity ORDER BY start_time"),
            "WORK|42600.0\nEAT OUT|62400.0\nHOME|86400.0");
  // Departures at 07:50, 11:50 and 17:20: no trip is made to the part of the work that was
  // removed.
  EXPECT_EQ(day.query("SELECT start FROM Trip ORDER BY start"), "28200.0\n42600.0\n62400.0");
}

TEST(Schedule, HasTimeToShopAfterWorkAtHomeAlsoIfThePlannerRoutes) {
  Planned_Day day;
  day.keys["do_planner_routing"] = "true";
  day.start({{40, {{"WORK AT HOME", home, "08:00", 240, "NO_MOVE"}, {"SHOP-OTHER", shop, "14:00", 30}}}});
  day.run_until(seconds_of("23:00"));
  // The last stay at home isn't among the wishes; the person goes back there after shopping.
  EXPECT_EQ(day.query("SELECT type FROM Activity ORDER BY start_time"), "WORK AT HOME\nSHOP-OTHER\nHOME");
}

TEST(Schedule, ALateErrandLastsAWhileAlsoIfNoBusLeadsOnToAChild) {
  Planned_Day day;
  day.start({{40, {{"ERRANDS", office, "08:00", 60, "WALK"}, {"PICKUP-DROPOFF", shop, "09:10", 5}}}});
  city::Cars clock;
  clock.at(end_of_planning, [&] {
    Activity_Plan& errand = *day.person()._scheduler._next_activity_plan_by_time(0, true);
    // The walk takes about 18 minutes, so the person arrives near 09:08, after the errand was to
    // end at 09:00.
    errand._trip.departure = seconds_of("08:50");
    day.person()._scheduler._next_activity_plan(&errand)->mode(BUS);  // which runs nowhere
    // The departure and the mode were changed directly in the plans, so the mover has to be told
    // before it acts on the old ones.
    day.person()._mover.schedule_changed();
  });
  day.run_until(seconds_of("12:00"));
  // Half of the 60 minutes wished for, although the planned end has passed and there is no travel
  // time for the way on.
  EXPECT_EQ(day.query("SELECT round(duration / 60) FROM Activity WHERE type = 'ERRANDS'"), "30.0");
}

TEST(Schedule, ExpectsWhoDrivesToDriveHome) {
  Planned_Day day;
  day.keys["do_planner_routing"] = "true";
  day.skims.matrices["auto_1440_distance"].assign(4, 6 * 1609.344F);  // more than an hour's walk
  day.start(
      {{40, {{"ERRANDS", shop, "08:00", 10}, {"HOME", home, "08:20", 30, "WALK"}, {"WORK", office, "09:00", 240}}}});
  day.run_until(seconds_of("12:00"));
  // The stay at home asks for a walk, which at this distance can't be done between 08:10 and the
  // work at 09:00. It is kept because the person came by car and is expected to drive, which takes
  // ten minutes.
  EXPECT_EQ(day.refusals(), "");
}

TEST(Schedule, KnowsItsGapsAndHowBusyItIs) {
  Planned_Day day;
  day.plan({{40, {{"WORK", office, "08:00", 120}, {"HOME", home, "11:00", 120}, {"ERRANDS", shop, "14:00", 60}}}});
  const Person_Scheduler& schedule = day.person()._scheduler;
  const auto gaps = [&](const char* start, const char* end) {
    return schedule._Schedule_Gaps_In_Range(seconds_of(start), seconds_of(end));
  };
  // Despite its name the function returns the share of the range that is taken, from 0 to 1, not a
  // percentage of free time.
  const auto busy = [&](const char* start, const char* end) {
    return schedule._Percent_Free_Time_In_Schedule(seconds_of(start), seconds_of(end));
  };
  // Gaps are pairs of minutes since midnight, clipped to the range. A stay at home counts as free,
  // so 10:00 to 14:00 is one gap, and so do the trips.
  EXPECT_THAT(gaps("06:00", "16:00"), ElementsAre(Pair(360, 480), Pair(600, 840), Pair(900, 960)));
  EXPECT_THAT(gaps("09:00", "14:30"), ElementsAre(Pair(600, 840)));
  EXPECT_THAT(gaps("08:30", "09:30"), ElementsAre());
  EXPECT_THAT(gaps("11:30", "12:30"), ElementsAre(Pair(690, 750)));
  // Work and errand take 120 + 60 of 600 minutes, hence 0.3. From 09:30 to 14:30 half an hour of
  // each falls into the range, 60 of 300.
  EXPECT_FLOAT_EQ(busy("06:00", "16:00"), 0.3F);
  EXPECT_FLOAT_EQ(busy("09:30", "14:30"), 0.2F);
  EXPECT_FLOAT_EQ(busy("08:30", "09:30"), 1);
  EXPECT_FLOAT_EQ(busy("11:30", "12:30"), 0);
}

TEST(Schedule, FollowsATourBackToTheModeThatLeftHome) {
  Planned_Day day;
  day.plan({{40,
             {{"WORK", office, "08:00", 60, "BIKE"},
              {"ERRANDS", shop, "09:20", 30, "WALK"},
              {"SCHOOL", school, "10:20", 60, "SOV"},
              {"SOCIAL", shop, "18:00", 60, "HOV"},
              {"HOME", home, "21:00", 60}}}});
  const Person_Scheduler& schedule = day.person()._scheduler;
  // Counts from 0 in the order of the scheduler, which here is the order of the wishes above.
  const auto plan = [&](int n) { return &*std::next(schedule.begin(), n); };
  // The errand is reached on foot, but its tour left home by bicycle. The SOV passed in is not
  // what comes back.
  EXPECT_EQ(schedule._Get_Leave_Home_Mode_For_Current_Activity(plan(1), SOV), BIKE);
  EXPECT_EQ(schedule._Get_Leave_Home_Mode_For_Current_Activity(plan(3), SOV), HOV);
  EXPECT_EQ(schedule._previous_location(plan(1)), day.location(office));
  EXPECT_EQ(schedule._previous_location(plan(3)), day.location(home));
  EXPECT_EQ(schedule._previous_location(plan(4)), day.location(shop)) << "who goes home doesn't come from there";
  EXPECT_EQ(schedule._next_location(plan(0)), day.location(shop));
  // The school is reached by car, while this tour began with the bicycle, so home comes first
  // although the next activity is elsewhere.
  EXPECT_EQ(schedule._next_location(plan(1)), day.location(home)) << "to fetch the car";
  EXPECT_TRUE(schedule._Can_I_Return_Home_By_Mode_From_Current_Tour(plan(0), BUS));
  EXPECT_TRUE(schedule._Can_I_Return_Home_By_Mode_From_Current_Tour(plan(0), PARK_AND_RIDE)) << "a visit home follows";
  EXPECT_FALSE(schedule._Can_I_Return_Home_By_Mode_From_Current_Tour(plan(3), PARK_AND_RIDE)) << "no transit runs";

  velmora::Home_Visit visit;
  // School ends at 11:20 and the next activity starts at 18:00, which leaves ample time for a
  // visit home. Its figures are returned through the last argument.
  EXPECT_TRUE(schedule._Check_Return_Home_Travel_After_Current_Activity(plan(2), SOV, plan(3), SOV, &visit));
  EXPECT_THAT(visit, testing::FieldsAre(10, 10, 10, 30));
}

TEST(Schedule, APersonIsFreeWithTimeToGetThereAndOn) {
  Planned_Day day;
  day.start({{40, {work, {"HOME", home, "20:00", 120}}}});
  // Asks for a free time at the school, which is ten minutes by car from home and from work.
  const auto is_free = [&](const char* start, const char* end) {
    return day.person()._Is_Free(seconds_of(start), seconds_of(end), day.location(school));
  };
  day.run_until(10, [&] {
    // Twice the trip on, 20 minutes, has to end before the work starts: 07:39 gives 07:59, but
    // 07:40 gives 08:00, which is already too late.
    EXPECT_TRUE(is_free("07:00", "07:39"));
    EXPECT_FALSE(is_free("07:00", "07:40")) << "the trip on counts twice";
    EXPECT_FALSE(is_free("00:00", "01:00"));
    EXPECT_FALSE(is_free("12:00", "12:05"));
    // The same on the other side: work ends at 16:00, and 20 minutes later is 16:20, so the first
    // start that will do is 16:21.
    EXPECT_FALSE(is_free("16:20", "16:25")) << "so does the trip there";
    EXPECT_TRUE(is_free("16:21", "16:25"));
    EXPECT_TRUE(is_free("19:00", "20:30")) << "home can wait";
    EXPECT_TRUE(is_free("21:00", "21:05")) << "and be left";
  });
}

TEST(Schedule, AnErrandThatHasYetToBeFittedInDoesNotFreeAPersonFromTheWorkAroundIt) {
  // With the planner's routing, plans are settled about an hour ahead. At 00:01 neither activity
  // is fitted in yet; at 08:30 the work is under way and the meal is still open.
  for (const char* now : {"00:01", "08:30"}) {
    Planned_Day day;
    day.keys["do_planner_routing"] = "true";
    day.start({{40, {work, {"EAT OUT", shop, "12:00", 60}}}});
    day.run_until(seconds_of(now), [&] {
      const Person& person = day.person();
      // The meal would split the work, but until it has, 14:00 lies in the working time and must
      // count as taken.
      EXPECT_FALSE(person._Is_Free(seconds_of("14:00"), seconds_of("14:05"), day.location(school))) << now;
      EXPECT_TRUE(person._Is_Free(seconds_of("16:21"), seconds_of("16:25"), day.location(school))) << now;
    });
  }
}

}  // namespace
