#include "population/Population.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <tuple>
#include <vector>

#include <odb/exception.hxx>

#include "activity_simulator/choice/Choice_Parameters.h"
#include "activity_simulator/persons/Person.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "database_schema/Rows.h"
#include "io/Database.h"
#include "network_reader/Table_Row.h"
#include "population/Record_Conversion.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/powertrain/EV_Powertrain.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace velmora {
namespace {

constexpr float lowest_initial_charge = 0.3F;

// When a household plans its activities: one after the other, so that each knows what is settled.
class Planning_Times_Taken {
 public:
  // The first second from `time` on that is a gap away from all others.
  float take(float time) {
    auto next = std::ranges::upper_bound(taken_, time - gap_);
    for (; next != taken_.end() && *next < time + gap_; ++next) time = *next + gap_;
    return *taken_.insert(next, time);
  }

 private:
  // Within it an activity is decided and enters the schedule and, if it splits another one, the second part of that
  // does so too.
  static constexpr float seconds_to_settle = 4;

  const float gap_ = std::max(seconds_to_settle, Timestep_To_Time(1).value());
  std::vector<float> taken_;  // in order
};

// Tells a vehicle's draw of its charge from its other draws.
constexpr std::uint64_t initial_charge_draw = 0xBA77E21;

const Vehicle_Types& read_vehicle_types() {
  if (!the_run_files().demand_db) THROW_FATAL_ERROR("A population needs a region that was started up for a day.");
  return *the_network().make<Vehicle_Types>(io::open_sqlite_database_single(the_scenario().input_demand_database_name));
}

// Routes need no skims, but whoever plans a trip does.
void warn_of_late_skims() {
  const Network_Skimmer& skimmer = *the_network()._skimming_faculty;
  const float first = skimmer._update_intervals.front();
  if (skimmer._read_skims || first == 0) return;
  Log::warnStream()
      << "There are no skims before minute " << first << " of the run: until then people find no way by "
      << "car or transit, and give up what they planned. Start \"skim_interval_endpoint_minutes\" with 0, "
      << "or read the skims of an earlier day.";
}

void warn_of_locations_below_one() {
  const auto& locations = the_network()._activity_locations_container;
  const auto found = std::ranges::find_if(locations, [](const Activity_Location* place) { return place->_uuid < 1; });
  if (found != locations.end())
    Log::warnStream() << Table_Row{"Location", (*found)->_uuid}.at("location")
                      << "persons and plans can't name it, as an id below 1 there means a place that is still to be "
                      << "chosen. Number the locations from 1.";
}

// Networks from a map have no census figures.
void warn_of_zones_without_figures() {
  const auto& zones = the_network()._zones_by_index;
  if (std::ranges::any_of(zones, [](const Zone* zone) { return zone->_employment_total > 0; })) return;
  const bool has_people = std::ranges::any_of(zones, [](const Zone* zone) { return zone->_pop_persons > 0; });
  Log::warnStream()
      << "No zone has jobs" << (has_people ? "" : " or people") << ", so that nobody finds a place to work"
      << (has_people ? "" : ", to shop or to meet")
      << " but those that the tables name. Fill the \"employment_...\" columns and \"pop_persons\" of the Zone table.";
}

void check(const Household_Records& records, const Vehicle_Types& types) {
  check_id(records);
  home_of(records.household);
  properties_of(records);
  for (const io::Vehicle& vehicle : records.vehicles) type_of(vehicle, types);
  for (const auto& [person, activities] : records.members) {
    static_properties_of(person);
    properties_of(person);
    for (const io::Planned_Activity& activity : activities) intention_of(activity, person);
  }
}

// `key` is the record's own, for the message about one that stands twice.
template <class Record>
void insert(odb::database& database, const char* table, odb::nullable<std::int64_t> Record::*key, Record& record) try {
  io::insert_row(database, record);
} catch (const odb::exception& error) {
  const std::int64_t id = (record.*key).null() ? 0 : *(record.*key);
  THROW_FATAL_ERROR(table << ' ' << id << " can't be stored: " << error.what());
}

void store(Household_Records& records, odb::database& database) {
  insert(database, "Household", &io::Household::household, records.household);
  const auto household = std::make_shared<io::Household>(records.household);
  for (Member_Records& member : records.members) {
    member.person.household = household;
    insert(database, "Person", &io::Person::person, member.person);
  }
  for (io::Vehicle& vehicle : records.vehicles) {
    vehicle.hhold = static_cast<int>(*household->household);
    io::insert_row(database, vehicle);
  }
}

void store_all(std::span<Household_Records> households, odb::database& database) try {
  io::run_in_transaction(database, [&] {
    for (Household_Records& records : households) store(records, database);
  });
} catch (const odb::exception& error) {
  THROW_FATAL_ERROR("The households, their members and their cars can't be stored: " << error.what());
}

Vehicle* make_car(const io::Vehicle& row, const Vehicle_Types::Type& type, bool has_home_charger) {
  Vehicle* const car =
      the_network().make<Vehicle>(static_cast<std::int32_t>(row.vehicle_id), velmora::Vehicle_Use::household,
                                  type.characteristics, std::make_shared<io::Vehicle>(row));
  if (type.battery_capacity == 0) return car;
  const float draw = Keyed_Random(the_scenario().seed, initial_charge_draw, row.vehicle_id).get_float();
  const float charge = has_home_charger ? 1 : lowest_initial_charge + (1 - lowest_initial_charge) * draw;
  car->make_electric({.capacity = type.battery_capacity, .energy = charge * type.battery_capacity}, has_home_charger);
  if (has_home_charger) the_demand().add_home_charged_car(*car);
  return car;
}

void add_member(Household& household, const io::Person& row) {
  Person& person = household.add_member(*row.person);
  person._static_properties = static_properties_of(row);
  person._properties = properties_of(row);
  if (const Activity_Location* workplace = person._properties.work_location()) ++workplace->_zone->_assigned_workers;
  person._pretrip_information = person._random_engine.get_rand() < the_scenario().pretrip_informed_market_share;
}

// In the order of the rows, by which they are numbered, too. Whatever is planned later is fitted in between, and
// shifted if need be: so first comes what has its hour, and work before all that may fall into it.
std::vector<Intended_Activity> intentions_of(const Member_Records& member, Planning_Times_Taken& taken) {
  const float first_time = Timestep_To_Time(1).value();  // the first iteration measures the skims
  std::vector<Intended_Activity> intentions;
  for (const io::Planned_Activity& row : member.activities) intentions.push_back(intention_of(row, member.person));

  std::vector<Intended_Activity*> order;
  for (Intended_Activity& intended : intentions) order.push_back(&intended);
  std::ranges::stable_sort(order, {}, [](const Intended_Activity* it) {
    return std::tuple(it->planning_time, !it->start, !is_work(it->type));
  });
  for (Intended_Activity* it : order) it->planning_time = taken.take(std::max(it->planning_time, first_time));
  return intentions;
}

// Adults first, so that it is known who has the car, and who is free to bring a child.
void plan_day(Household& household, const Household_Records& records) {
  Planning_Times_Taken taken;
  for (const bool adults : {true, false}) {
    for (std::size_t i = 0; i < records.members.size(); ++i) {
      Person& person = *household._persons[i];
      if (person._static_properties.is_child() == adults) continue;
      for (const Intended_Activity& intended : intentions_of(records.members[i], taken))
        person._planner._activity_generator._Create_Activity(intended);
    }
  }
}

Household* make_household(const Household_Records& records, const Vehicle_Types& types) {
  // Cars before persons: the network frees what was made last first, and a person may still hold a car.
  std::vector<Vehicle*> cars;
  for (const io::Vehicle& row : records.vehicles)
    cars.push_back(make_car(row, type_of(row, types), records.household.Has_Residential_Charging != 0));

  Household& household = *the_network().make<Household>(home_of(records.household), properties_of(records));
  household._vehicles = std::move(cars);
  household._persons.reserve(records.members.size());
  for (const Member_Records& member : records.members) add_member(household, member.person);
  plan_day(household, records);
  return &household;
}

}  // namespace

Population::Population(Activity_Averages averages) : vehicle_types_(read_vehicle_types()) {
  read_choice_parameters();
  warn_of_late_skims();
  warn_of_locations_below_one();
  warn_of_zones_without_figures();
  Person_Components::Implementations::QUELTA_Person_Properties_Implementation::
      _average_activity_frequency_and_duration_container = std::move(averages);
}

void Population::add(std::span<Household_Records> households) {
  for (const Household_Records& records : households) check(records, vehicle_types_);
  store_all(households, *the_run_files().demand_db);
  for (const Household_Records& records : households) households_.push_back(make_household(records, vehicle_types_));
}

}  // namespace velmora
