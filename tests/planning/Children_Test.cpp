#include <gmock/gmock.h>

#include "Planned_Day.h"
#include "activity_simulator/activities/Child_Travel.h"
#include "loaded_city/Cars.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;
using enum Vehicle_Type_Keys;

struct Child_Case {
  const char* why;
  int age;
  const char* type;
  float miles;
  const char* mode;  // null if the activity is refused
  bool has_bus = false;
  bool has_bicycle = true;
  bool has_train = false;
};

TEST(Children, GoAloneAsTheirAgeAllows) {
  for (const auto& [why, age, type, miles, mode, has_bus, has_bicycle, has_train] : std::initializer_list<Child_Case>{
           {"an infant takes the school bus", 5, "SCHOOL", 0.2F, "SCHOOLBUS"},
           {"and goes nowhere else", 5, "SOCIAL", 0.2F, nullptr},
           {"a young child walks under five minutes", 6, "SOCIAL", 0.2F, "WALK"},
           {"cycles under ten", 9, "SOCIAL", 0.5F, "BIKE"},
           {"and no further", 9, "SOCIAL", 3, nullptr, true},
           {"an older one walks under ten", 10, "SOCIAL", 0.5F, "WALK"},
           {"cycles under twenty", 15, "SCHOOL", 3, "BIKE"},
           {"then takes the bus", 15, "SOCIAL", 6, "BUS", true},
           {"as does one without a bicycle", 15, "SOCIAL", 3, "BUS", true, false},
           {"if there is one", 15, "SOCIAL", 6, nullptr},
           {"and where the best ride is a train's, which both skims hold", 15, "SOCIAL", 6, "BUS", true, true, true},
           {"at sixteen a ride is a ride", 16, "SOCIAL", 6, "HOV"},
       }) {
    Planned_Day day;
    day.skims.at("auto_1440_distance") = miles * 1609.344F;
    if (has_bus) day.skims.connect("BUS_1440");
    if (has_train) day.skims.connect("RAIL_1440");
    day.start({{age, {{type, office, "09:00", 60, "HOV"}}}});
    day.person()._household._static_properties.bikes = has_bicycle;
    day.run_until(end_of_planning);
    if (mode)
      EXPECT_THAT(day.schedule(), ElementsAre(HasSubstr(std::string(", ") + mode + " from 1"))) << why;
    else
      EXPECT_EQ(day.refusals(), std::string(type) + "|1") << why;
  }
}

TEST(Children, AreBroughtByTheFirstAdultWhoIsFree) {
  Planned_Day day;
  day.plan({{4, {{"SCHOOL", school, "09:00", 300, "HOV"}}}, {40, {{"WORK", office, "08:00", 480}}}, {40, {}}});
  EXPECT_THAT(day.schedule(0), ElementsAre("SCHOOL 09:00-14:00 at 31, HOV from 1 at 08:50"));
  EXPECT_EQ(day.schedule(1).size(), 1U);
  EXPECT_THAT(day.schedule(2), ElementsAre(StartsWith("PICKUP-DROPOFF 08:45-08:50 at 1, NO_MOVE"),
                                           "PICKUP-DROPOFF 09:00-09:05 at 31, SOV from 1 at 08:50"));
  for (const Activity_Plan& plan : day.person(2)._scheduler) EXPECT_EQ(plan._involved_person, &day.person(0));
  EXPECT_EQ(day.query("SELECT plan_time FROM Planned_Activity WHERE person = 3 ORDER BY 1"), "271\n274");
}

TEST(Children, AreBroughtByAModeThatTheEscortChooses) {
  for (const bool has_car : {true, false}) {
    Planned_Day day;
    day.start({{5, {{"SCHOOL", school, "09:00", 60, "SCHOOLBUS"}}}, {40, {}}});
    day.person()._household._static_properties.vehicles = has_car;
    day.run_until(end_of_planning);
    EXPECT_THAT(day.schedule(0), ElementsAre(HasSubstr(", HOV from 1"))) << "nobody needs a bus";
    EXPECT_EQ(day.schedule(1).back().find(", SOV from 1") != std::string::npos, has_car) << day.schedule(1).back();
  }
}

TEST(Children, AreBroughtWhenTheirDayHasTimeForItAndNotAtAllIfItHasNone) {
  const Wish lessons = {"SCHOOL", school, "09:00", 300, "SCHOOLBUS"};
  const Wish visit = {"SOCIAL", shop, "13:40", 60, "HOV"};
  {
    Planned_Day day;
    day.plan({{8, {lessons, visit}}, {40, {}}});
    EXPECT_EQ(day.schedule(0).back(), "SOCIAL 14:10-15:10 at 36, HOV from 31 at 14:00");
    EXPECT_THAT(day.schedule(1), ElementsAre(StartsWith("PICKUP-DROPOFF 13:55-14:00 at 31"),
                                             StartsWith("PICKUP-DROPOFF 14:10-14:15 at 36")));
  }
  Planned_Day day;
  day.plan({{8, {lessons, {"SCHOOL", school, "14:30", 60, "SCHOOLBUS"}, visit}}, {40, {}}});
  EXPECT_EQ(day.refusals(), "SOCIAL|2");
  EXPECT_THAT(day.schedule(1), ElementsAre());
}

TEST(Children, AreFetchedFromHomeIfTheyGoThereFirst) {
  Planned_Day day;
  day.keys["min_return_home_activity_duration"] = "600";
  day.start({{8, {{"SCHOOL", school, "09:00", 300, "SCHOOLBUS"}, {"SOCIAL", shop, "14:39", 60, "HOV"}}}, {40, {}}});
  city::Cars clock;
  std::string before;
  clock.at(400, [&] {
    before = day.schedule(1).front();
    day.person(0)._planner._activity_generator._Create_Home_Activity(seconds_of("14:00"), seconds_of("14:10"), 900,
                                                                     SCHOOLBUS, 0);
  });
  day.run_until(430);
  EXPECT_THAT(before, StartsWith("PICKUP-DROPOFF 14:24-14:29 at 31"));
  EXPECT_THAT(day.schedule(1).front(), StartsWith("PICKUP-DROPOFF 14:24-14:29 at 1"));
}

TEST(Children, AreFetchedIfTheyWereBrought) {
  for (const auto& [out, planned_back, back, stops] :
       {std::tuple{"BIKE", "HOV", "BIKE", 0U}, {"HOV", "BIKE", "HOV", 4U}, {"BUS", "BIKE", "BIKE", 0U}}) {
    Planned_Day day;
    day.skims.connect("BUS_1440");  // to the office only
    day.plan({{12, {{"SCHOOL", office, "09:00", 300, out}, {"HOME", home, "14:20", 300, planned_back}}}, {40, {}}});
    EXPECT_THAT(day.schedule(0).back(), HasSubstr(std::string(", ") + back + " from 6")) << out;
    EXPECT_EQ(day.schedule(1).size(), stops) << out;
  }
  Planned_Day day;
  day.plan({{12,
             {{"SCHOOL", school, "09:00", 300, "WALK"},
              {"RECREATION", shop, "14:20", 60, "HOV"},
              {"HOME", home, "15:40", 300, "WALK"}}},
            {40, {}}});
  EXPECT_THAT(day.schedule(0).back(), HasSubstr(", HOV from 36")) << "though it left home on foot";
}

TEST(Children, RideAlongInsteadOfDriving) {
  Planned_Day day;
  day.plan({{12, {{"SOCIAL", office, "09:00", 60, "SOV"}}}, {40, {}}});
  EXPECT_THAT(day.schedule(0), ElementsAre(HasSubstr(", HOV from 1")));
  EXPECT_EQ(day.schedule(1).size(), 2U) << "somebody has to drive";
}

TEST(Children, AnEscortIsNeverPlannedInThePast) {
  for (const auto& [now, planned] : {std::pair{100, 270}, {280, 283}, {320, 333}, {350, 353}, {5000, 5003}}) {
    Planned_Day day;
    day.start({{40, {}}});
    float time = 0;
    day.run_until(now, [&] { time = velmora::_Set_Pickup_Plan_Time(day.person()._planner._activity_generator); });
    EXPECT_EQ(time, planned) << now;
  }
}

}  // namespace
