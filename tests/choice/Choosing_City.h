// A loaded city in which choosers can be asked directly: its skims are made up, and its world never turns.
#pragma once

#include <cmath>
#include <initializer_list>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/choice/Destination_Chooser.h"
#include "activity_simulator/choice/Mode_Chooser.h"
#include "activity_simulator/persons/Person.h"
#include "city/Choice_Models.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"

namespace city {

using velmora::Household_Static_Properties;
using velmora::Intended_Activity;

inline City city_with_choices(Grid grid = {.size = 12}) {
  City city(grid);
  add_choice_models(city);
  return city;
}

class Choosing_City : public Loaded_City {
 public:
  // Cars go from centre to centre along the grid, at `speed` metres a second. No bus runs.
  explicit Choosing_City(const City& city = city_with_choices(), float speed = 5,
                         const quendar::Start_Settings& settings = {.to_the_scenarios_end = true})
      : Loaded_City(city, settings), grid(city.grid), parameters(velmora::read_choice_parameters()) {
    using namespace Network_Skimming_Components::Implementations;
    const std::vector<Zone*>& zones = network()._zones_by_index;
    const auto rows = std::make_shared<Skim_Rows>(zones.size());
    for (const Zone* from : zones) {
      std::vector<Auto_LOS> roads;
      for (const Zone* to : zones) {
        const float metres = std::max(std::abs(from->_x - to->_x) + std::abs(from->_y - to->_y), 200.0f);
        roads.push_back({metres / speed, 0, metres / 1609.344f});
      }
      (*rows)[from->_internal_id].set_roads(*from, std::move(roads));
    }
    for (const auto& table : network()._skimming_faculty->_skim_tables) table->fill(rows);
  }

  Activity_Location* at(int x, int y) const { return network().get_location_by_uuid(grid.location(x, y)); }

  // An adult who lives alone.
  Person& resident(Activity_Location* home,
                   const Household_Static_Properties& household = {.income = 60000, .vehicles = 1}) {
    return member_of(*network().make<Household>(*home, household));
  }

  Person& member_of(Household& household, std::int16_t age = 40) {
    Person& person = household.add_member(++persons_);
    person._static_properties.age = age;
    return person;
  }

  // A plan in which what is given counts as planned.
  static Activity_Plan& plan(Person& person, const Intended_Activity& intended) {
    Activity_Plan& plan = person._planner._activity_generator._Create_Activity(intended);
    if (intended.start) plan._planning_times.mark_done(velmora::Stage::start_time);
    return plan;
  }

  // One that also has its trip, so that other plans see it as their neighbour.
  static Activity_Plan& settled_plan(Person& person, const Intended_Activity& intended) {
    Activity_Plan& settled = plan(person, intended);
    settled._Update_Movement_Plan(person.home(), 0);
    settled._planning_times.mark_all_done();
    return settled;
  }

  const Grid grid;
  velmora::Choice_Parameters& parameters;

 private:
  std::int64_t persons_ = 0;
};

struct Skimmed_Service {
  Vehicle_Type_Keys mode;
  std::span<Zone* const> destinations;
};

// Makes the skims say that these services take half an hour from any zone to each of their destinations.
inline void connect_zones(Choosing_City& city, std::initializer_list<Skimmed_Service> services) {
  using namespace Network_Skimming_Components::Implementations;
  const std::vector<Zone*>& zones = city.network()._zones_by_index;
  const auto rows = std::make_shared<Skim_Rows>(zones.size());
  for (const Zone* zone : zones) {
    Skim_Row& row = (*rows)[zone->_internal_id];
    row.set_roads(*zone, std::vector(zones.size(), Auto_LOS{600, 0, 2}));
    for (const Skimmed_Service& service : services) {
      std::vector<Skim_Row::Transit_Trip> trips;
      for (const Zone* to : service.destinations) trips.push_back({to->_internal_id, {.ivttime = 1800}});
      row.set_transit(service.mode, trips);
    }
  }
  for (const auto& table : city.network()._skimming_faculty->_skim_tables) table->fill(rows);
}

// The percentage of each answer among a thousand.
template <class Choose>
auto shares_of(Choose choose) {
  std::map<decltype(choose()), double> shares;
  for (int i = 0; i < 1000; ++i) shares[choose()] += 0.1;
  return shares;
}

inline auto modes_of(const Activity_Plan& plan, velmora::Allowed_Modes allowed = {}) {
  return shares_of([&] { return Mode_Chooser(plan._person)._Choose_Mode(plan, allowed); });
}

inline auto zones_of(const Activity_Plan& plan) {
  return shares_of([&] {
    const Activity_Location* const place = Destination_Chooser(plan._person).Choose_Destination(plan);
    return place ? place->_zone->_uuid : -1;
  });
}

}  // namespace city
