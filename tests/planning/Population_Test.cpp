/*
 * Follows households from their records into the tables, into memory and through a run. The first
 * tests change the records of `household_of` before they add them, to see what is stored, refused
 * or planned. Others load a city with odd skims, locations or zones and look for a warning in its
 * log once a Population is made. The last ones use `Town`, whose constructor fills a larger city
 * and runs it to its end, so that its tests only compare what is left.
 */
#include <gmock/gmock.h>

#include "Planned_Day.h"
#include "city/Day.h"
#include "city/Population.h"
#include "loaded_city/Person_Books.h"
#include "loaded_city/Plan_Count.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace {

TEST(Population, StoresTheRowsAndMakesTheHousehold) {
  Planned_Day day;
  // Starts without a household, because `start` would add one before its records could be changed.
  day.start({});
  std::array households = {household_of({{40, {}}, {8, {}}})};
  households[0].household.Has_Residential_Charging = 1;
  households[0].members[0].person.work_location_id = office;
  // A member without a key gets the next free one, here 2 after 1, as the rows and the id below
  // show.
  households[0].members[1].person.person.reset();
  households[0].vehicles[1].type = city::electric_car;
  day.population->add(households);

  EXPECT_EQ(day.query("SELECT person, age, household FROM Person"), "1|40|1\n2|8|1");
  EXPECT_EQ(day.query("SELECT vehicle_id, hhold, type FROM Vehicle"), "1|1|1\n2|1|2");
  EXPECT_EQ(day.person(1)._id, 2);
  EXPECT_EQ(day.person(0)._properties.work_location(), day.location(office));
  const std::vector<Vehicle*>& cars = day.person()._household._vehicles;
  // Only the electric car has a powertrain, so the petrol car's pointer must not be followed.
  EXPECT_EQ(cars.at(0)->powertrain, nullptr);
  EXPECT_EQ(cars.at(1)->powertrain->battery.energy, 40000);
}

TEST(Population, NamesABadRowAndStoresNothing) {
  using Records = Household_Records;
  Planned_Day day;
  day.start({});
  // Each entry spoils one field of a household that is otherwise good, and names the row and
  // column the message must contain. The school without a location is reported by the person's
  // grade, not by the activity's own column.
  for (const auto& [damage, message] : std::initializer_list<std::pair<void (*)(Records&), const char*>>{
           {[](Records& r) { r.household.household = 0; }, R"(Household 0, column "household")"},
           {[](Records& r) { r.household.location = 99; }, R"(Household 1, column "location")"},
           {[](Records& r) { r.members[0].person.age = -1; }, R"(Person 1, column "age")"},
           {[](Records& r) { r.members[0].person.work_location_id = 99; }, R"(Person 1, column "work_location_id")"},
           {[](Records& r) { r.members[0].activities[0].location_id = 0; }, R"(Person 1, column "school_grade_level")"},
           {[](Records& r) { r.members[0].activities[0].type = "NAP"; }, R"(Planned_Activity 1, column "type")"},
           {[](Records& r) { r.members[0].activities[0].mode = "TRUCK"; }, R"(Planned_Activity 1, column "mode")"},
           {[](Records& r) { r.members[0].activities[0].mode = "SKIS"; }, R"(Planned_Activity 1, column "mode")"},
           {[](Records& r) { r.members[0].activities[0].duration = 1e99; }, R"(Planned_Activity 1, column "duration")"},
           {[](Records& r) { r.vehicles[0].type = 7; }, R"(Vehicle 1, column "type")"},
       }) {
    // Made anew for each entry, so that the damage doesn't add up.
    std::array households = {household_of({{20, {{"SCHOOL", school, "09:00", 60}}}})};
    damage(households[0]);
    EXPECT_FATAL(day.population->add(households), message);
  }
  // The count covers the ten failed calls together. It is 0 only if a household is checked, down
  // to its vehicles, before its first row is written.
  EXPECT_EQ(day.query("SELECT COUNT(*) FROM Household"), "0");
}

TEST(Population, PlansOneActivityOfAHouseholdAfterTheOther) {
  // Wanted plan times on the left, actual ones on the right. Plans of one household that want the
  // same time are made four seconds apart, also if they belong to different persons: three times 0
  // gives 2, 6 and 10. Wishes that are close but not equal are spread as well, as 98 and 100
  // become 101 and 105, while the one for 0 doesn't wait for them.
  for (const auto& [wanted, planned] : {std::pair{std::array{0, 0, 0}, "2\n6\n10"},
                                        {std::array{100, 100, 100}, "101\n105\n109"},
                                        {std::array{100, 0, 98}, "2\n101\n105"}}) {
    Planned_Day day;
    day.start({});
    std::array households = {household_of({{40, {{"WORK", office, "08:00", 480}, {"ERRANDS", shop, "18:00", 30}}},
                                           {30, {{"WORK", office, "08:00", 480}}}})};
    auto& members = households[0].members;
    members[0].activities[0].plan_time = wanted[0];
    members[0].activities[1].plan_time = wanted[1];
    members[1].activities[0].plan_time = wanted[2];
    day.population->add(households);
    day.run_until(end_of_planning);
    EXPECT_EQ(day.query("SELECT plan_time FROM Planned_Activity ORDER BY 1"), planned);
  }
}

TEST(Population, IsToldIfNobodyCanPlanATripAtFirst) {
  // The first list leaves the time before minute 360 without an interval and is warned about. The
  // second one starts with 0 and isn't.
  for (const auto& [ends, warnings] : {std::pair{"[360, 1440]", 1u}, {"[0, 360, 1440]", 0u}}) {
    city::City city = city::city_for_persons({.size = 6});
    city.scenario["skim_interval_endpoint_minutes"] = ends;
    const city::Loaded_City loaded(city, quendar::Start_Settings::for_a_day(1));
    const Population population;
    EXPECT_EQ(loaded.log.count("Start \"skim_interval_endpoint_minutes\" with 0"), warnings) << ends;
  }
}

TEST(Population, IsToldOfPlacesThatNoPlanCanName) {
  for (const int id : {0, 99}) {
    city::City city = city::city_for_persons({.size = 6});
    // The three tables name the same location, so they have to change together for the city to
    // stay consistent.
    for (const char* table : {"Location", "Location_Links", "location_attributes"})
      city.sql.push_back(std::string("UPDATE ") + table + " SET location = " + std::to_string(id) +
                         " WHERE location = 8");
    const city::Loaded_City loaded(city, quendar::Start_Settings::for_a_day(1));
    const Population population;
    // A 0 in an activity's location means that a place has yet to be chosen, so it can't name this
    // one. Number 99 brings no such warning.
    EXPECT_EQ(loaded.log.contains("Location 0, column \"location\": persons and plans can't name it"), id == 0);
  }
}

TEST(Population, IsToldOfZonesThatAttractNobody) {
  for (const auto& [figures, warning] : {std::pair{"employment_total = 9", ""},
                                         {"employment_total = 0, pop_persons = 9", "No zone has jobs, so"},
                                         {"employment_total = 0, pop_persons = 0", "No zone has jobs or people, so"}}) {
    city::City city = city::city_for_persons({.size = 6});
    city.sql.push_back(std::string("UPDATE Zone SET ") + figures);
    const city::Loaded_City loaded(city, quendar::Start_Settings::for_a_day(1));
    const Population population;
    // Counts the beginning that both warnings share, so neither may appear when there are jobs.
    EXPECT_EQ(loaded.log.count("No zone has jobs"), *warning ? 1u : 0u) << figures;
    // An empty text is found in any log, so for the first entry the count above does the work.
    EXPECT_TRUE(loaded.log.contains(warning)) << figures;
  }
}

// The made-up population of the demo's city, through a run.
class Town {
 public:
  Town(int workers, const std::map<std::string, std::string>& keys)
      : city_(plan(keys), quendar::Start_Settings::for_a_day(workers)) {
    std::vector<Household_Records> households;
    // Stops at the first household that brings the number of persons to 600 or more, so the town
    // may be slightly larger.
    for (city::Made_Up_Households made_up(grid); made_up.persons() < 600;) households.push_back(made_up.next());
    population.add(households);
    city_.run();
  }

  std::string query(const std::string& sql) const {
    return support::run_sql(velmora::io::open_sqlite_database_single(the_scenario().output_demand_database_name), sql);
  }
  double number(const std::string& sql) const { return std::stod(query(sql)); }

 private:
  static constexpr city::Grid grid = {.size = 16, .zone_size = 4};

  static city::City plan(const std::map<std::string, std::string>& keys) {
    city::City city = city::city_for_persons(grid);
    city.scenario["write_planned_activity_table"] = "true";
    for (const auto& [key, value] : keys) city.scenario[key] = value;
    return city;
  }

  // Members are made in the order of their declaration and destroyed in reverse. The city must
  // stay above `population`, which is made in the loaded city and has to go before it.
  city::Loaded_City city_;

 public:
  Population population;
};

TEST(Population, PlansTheSameOnAnyNumberOfWorkers) {
  const auto plans = [](int workers) {
    // The order by person and number makes the text independent of the order in which the workers
    // write their rows.
    return Town(workers, {})
        .query(
            "SELECT person, seq_num, type, location_id, start_time, duration, mode, status FROM Planned_Activity"
            " WHERE plan_time < 396 ORDER BY 1, 2");
  };
  const std::string alone = plans(1);
  // Two empty answers would be equal too, so the number of rows is checked first.
  EXPECT_GT(std::ranges::count(alone, '\n'), 1200);
  EXPECT_TRUE(plans(8) == alone);
}

// Whatever isn't in a schedule any more was carried out or refused.
std::int64_t plans_ahead(const Population& population) {
  // Plans whose departure is fixed are left out, so that the sum can be compared with the demand's
  // own count of plans still ahead.
  std::int64_t plans = 0;
  for (const Household* household : population.households())
    for (const auto& person : household->_persons)
      plans += std::ranges::count_if(person->_scheduler, [](const Activity_Plan& p) { return !p.fixed_departure(); });
  return plans;
}

TEST(Population, LivesThroughItsDay) {
  for (const char* planner_routes : {"false", "true"}) {
    const Town town(4, {{"do_planner_routing", planner_routes}});
    const double planned = town.number("SELECT COUNT(*) FROM Planned_Activity");
    // The planned rows include refused ones, so fewer activities than plans are expected.
    EXPECT_GT(town.number("SELECT COUNT(*) FROM Activity"), 0.85 * planned) << planner_routes;
    int at_home = 0;
    for (const Household* household : town.population.households())
      for (const auto& person : household->_persons) at_home += person->_current_location == person->home();
    EXPECT_GT(at_home, 570) << planner_routes;
    // A plan that is alive but held by no household would make the first number larger.
    EXPECT_EQ(city::plans_alive(), city::plans_held(town.population.households())) << planner_routes;
    EXPECT_EQ(the_demand().plan_counts().still_ahead(), plans_ahead(town.population)) << planner_routes;
  }
}

TEST(Population, ARunMayEndAtAnyTime) {
  // The first two ends fall before second 390, while plans are still being made; the others fall
  // in the course of the day.
  for (const char* end : {R"("00:01")", R"("00:05")", R"("07:58")", R"("12:10")"}) {
    const Town town(2, {{"ending_time_hh_mm", end}});
    EXPECT_EQ(city::faults_in_person_books(the_run_files().demand_db), "") << end;
    EXPECT_EQ(the_demand().plan_counts().still_ahead(), plans_ahead(town.population)) << end;
  }
}

}  // namespace
