/*
 * Builds the small city that the planning tests share, puts one household into it and turns its
 * plans into text. `household_of` makes the records, `start` loads the city and then the
 * population, and `run_until` drives the simulation to a given second. `schedule` and `query` read
 * the results from memory and from the output database, so they need a started day.
 */
#include "Planned_Day.h"

#include <algorithm>

#include "city/Choice_Models.h"
#include "city/Population.h"
#include "core/Time_Utilities.h"
#include "core/World.h"
#include "loaded_city/Cars.h"
#include "scenario_manager/Scenario.h"
#include "support/Test_Database.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace {

// Half a second is added before the seconds are cut off, so that 28199.6 reads 07:50 and not
// 07:49.
std::string hh_mm(float seconds) { return velmora::convert_seconds_to_hhmmss(seconds + 0.5).substr(0, 5); }

std::string describe(const Activity_Plan& plan) {
  return activityTypeToString(plan._activity_type) + ' ' + hh_mm(plan.start_time()) + '-' + hh_mm(plan.end_time()) +
         " at " + std::to_string(plan.destination()->_uuid) + ", " + Get_Vehicle_Mode_String(plan.mode()) +
         (plan._trip.is_scheduled
              ? " from " + std::to_string(plan._trip.origin->_uuid) + " at " + hh_mm(plan._trip.departure)
              : " without a trip");
}

}  // namespace

float seconds_of(const std::string& hh_mm) { return velmora::convert_hhmm_to_seconds(hh_mm); }

Household_Records household_of(const std::vector<Member>& members) {
  Household_Records records = {
      {.household = 1, .location = home, .income = 60000, .bikes = static_cast<int>(members.size())}};
  for (const auto& [age, wishes] : members) {
    auto& [person, activities] = records.members.emplace_back();
    // The new member is already in the list when its size is taken, so the keys start at 1.
    person = {.person = std::ssize(records.members), .age = age};
    for (const Wish& wish : wishes) {
      velmora::io::Planned_Activity& row = activities.emplace_back();
      row.id = static_cast<int>(activities.size());
      row.type = wish.type;
      row.location_id = wish.location;
      row.start_time = seconds_of(wish.start);
      row.duration = wish.minutes * 60;
      row.mode = wish.mode;
    }
    records.vehicles.push_back({.vehicle_id = *person.person, .type = city::petrol_car});
  }
  return records;
}

void Planned_Day::start(const std::vector<Member>& members) {
  city::City plan = skims.city();
  city::add_choice_models(plan);
  city::add_car_types(plan);
  plan.scenario["ending_time_hh_mm"] = R"("24:00")";
  plan.scenario["write_demand_to_database"] = plan.scenario["write_planned_activity_table"] = "true";
  // Comes after the defaults above, so a test's keys win over them.
  for (const auto& [key, value] : keys) plan.scenario[key] = value;
  city.emplace(plan, quendar::Start_Settings::for_a_day(2));
  population.emplace();
  std::array households = {household_of(members)};
  // Without members the population stays empty, and `person` can't be called until the test has
  // added a household.
  if (!members.empty()) population->add(households);
}

void Planned_Day::plan(const std::vector<Member>& members) {
  start(members);
  run_until(end_of_planning);
}

void Planned_Day::run_until(int second, const std::function<void()>& action) {
  city::Cars clock;
  // The stop comes after `action`, which therefore still sees a running simulation. The event has
  // to be set before `run`, and `clock` lives until that returns.
  clock.at(second, [&] {
    action();
    velmora::World::Instance().Stop_Mid_Simulation();
  });
  city->run();
}

Activity_Location* Planned_Day::location(int id) const { return the_network().get_location_by_uuid(id); }

std::vector<std::string> Planned_Day::schedule(int member) const {
  std::vector<const Activity_Plan*> plans;
  for (const Activity_Plan& plan : person(member)._scheduler) plans.push_back(&plan);
  // Plans with equal starts keep the order they have in the scheduler.
  std::ranges::stable_sort(plans, {}, &Activity_Plan::start_time);
  std::vector<std::string> lines;
  for (const Activity_Plan* plan : plans) lines.push_back(describe(*plan));
  return lines;
}

std::string Planned_Day::query(const std::string& sql) const {
  return support::run_sql(velmora::io::open_sqlite_database_single(the_scenario().output_demand_database_name), sql);
}
