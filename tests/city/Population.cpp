/*
 * Makes up households and puts them into the demand database. Each household draws from a
 * generator keyed by its number, members first and then bikes and cars, so an added draw shifts
 * those after it. add_population and add_household only queue functions in City::demand; the rows
 * are stored when the city is written, each before the rows that point to it.
 */
#include "city/Population.h"

#include <algorithm>
#include <array>
#include <memory>
#include <utility>

#include "database_schema/Rows.h"
#include "repository/Keyed_Random.h"

namespace city {
namespace {

using velmora::Member_Records;

constexpr double hour = 3600;
constexpr int longest_commute = 25;  // blocks in either direction

// A type listed twice is drawn twice as often: 2 of 7 errands are SHOP-OTHER.
constexpr std::array errands = {"SHOP-OTHER", "SHOP-OTHER", "SHOP-MAJOR", "ERRANDS",
                                "PERSONAL",   "SERVICE",    "HEALTHCARE"};
constexpr std::array pastimes = {"EAT OUT", "EAT OUT", "SOCIAL", "LEISURE", "RECREATION", "RELIGIOUS-CIVIC"};

// Makes up the members of one household.
class Family {
 public:
  Family(const Grid& grid, std::int64_t key) : grid_(grid), random_(key) {}

  bool chance(double share) { return random_.get_rand() < share; }
  int between(int least, int most) { return least + static_cast<int>(random_() % (most - least + 1)); }
  int home() const { return location_at(x_, y_); }

  Member_Records adult(int age);
  Member_Records child();

 private:
  int location_at(int x, int y) const {
    const auto on_grid = [&](int at) {
      // Clamps to the city, then rounds down to a node that has a location: with a spacing of 2,
      // column 353 becomes 352.
      return std::clamp(at, 0, grid_.size - 1) / grid_.location_spacing * grid_.location_spacing;
    };
    return grid_.location(on_grid(x), on_grid(y));
  }
  int within_commute(int at) {
    return between(std::max(at - longest_commute, 0), std::min(at + longest_commute, grid_.size - 1));
  }
  template <class Types>
  void perhaps(Member_Records& member, double share, const Types& types) {
    if (chance(share)) intend(member, types[between(0, types.size() - 1)]);
  }
  static void intend(Member_Records& member, const char* type, double start = 0, double duration = 0);
  void employ(Member_Records& member);

  const Grid& grid_;
  // Must stay above x_ and y_, whose initializers draw from it.
  velmora::Keyed_Random random_;
  const int x_ = between(0, grid_.size - 1);
  const int y_ = between(0, grid_.size - 1);
};

void Family::intend(Member_Records& member, const char* type, double start, double duration) {
  io::Planned_Activity& activity = member.activities.emplace_back();
  // Counts from 1 in the order of adding, which needn't be the order of the day.
  activity.seq_num = static_cast<int>(member.activities.size());
  activity.type = type;
  activity.start_time = start;
  activity.duration = duration;
}

void Family::employ(Member_Records& member) {
  io::Person& person = member.person;
  const bool full_time = chance(0.8);
  person.employment = 1;
  person.work_hours = full_time ? 40 : 20;
  // Full-time incomes range from 20,000 to 100,000, part-time ones from 10,000 to 50,000.
  person.income = between(500, 2500) * person.work_hours;
  person.journey_to_work_mode = 1;
  // Drawn in a statement of its own: the order in which arguments are evaluated is unspecified, so
  // x and y could swap their draws between compilers.
  const int x = within_commute(x_);
  person.work_location_id = location_at(x, within_commute(y_));

  // The sum of two draws makes starts cluster round 8:00, within 6:30 to 9:30.
  const double start = 6.5 * hour + 60 * (between(0, 90) + between(0, 90));
  if (chance(0.08)) return intend(member, "WORK AT HOME", start, 8 * hour);
  intend(member, full_time ? "WORK" : "PART_WORK", start, (full_time ? 7.5 : 3.5) * hour + 60 * between(0, 75));
  if (full_time && chance(0.15)) intend(member, "EAT OUT", 11.75 * hour + 60 * between(0, 60), 0.75 * hour);
}

Member_Records Family::adult(int age) {
  // Employment stays 6 unless employ() sets it to 1, which next() counts as a worker.
  Member_Records member = {{.age = age, .education = between(16, 22), .employment = 6, .gender = between(1, 2)}};
  member.person.race = between(1, 2);
  member.person.escooter_use_level = age < 35 && chance(0.3) ? between(1, 3) : 0;
  const bool works = age < 65 && chance(0.8);
  if (works) employ(member);
  perhaps(member, works ? 0.5 : 0.9, errands);
  perhaps(member, works ? 0.4 : 0.7, pastimes);
  perhaps(member, works ? 0.1 : 0.4, errands);
  return member;
}

// Its school stands at the corner of a square of nine blocks.
Member_Records Family::child() {
  const int age = between(4, 15);
  Member_Records member = {
      {.age = age, .gender = between(1, 2), .school_enrollment = 2, .school_grade_level = age - 3}};
  // Homes in the same square share a school: column 20 gives 18 + 4 = 22. At the edge location_at
  // pulls it back into the city, as from 13 to 11 in a grid of 12.
  member.person.school_location_id = location_at(x_ / 9 * 9 + 4, y_ / 9 * 9 + 4);
  intend(member, "SCHOOL", 7.75 * hour + 60 * between(0, 30), 6.5 * hour);
  // School ends by 14:45 at the latest, so the two can't overlap.
  if (chance(0.4)) intend(member, "RECREATION", 16 * hour + 60 * between(0, 120), 1.25 * hour);
  return member;
}

template <class Record>
std::shared_ptr<Record> stored(odb::database& database, Record row) {
  io::insert_row(database, row);
  return std::make_shared<Record>(std::move(row));
}

// Takes a copy, since it links the rows to each other and a queued function may run for more than
// one write.
void store(odb::database& database, Household_Records records) {
  const auto household = stored(database, records.household);
  for (auto& [person, activities] : records.members) {
    person.household = household;
    const auto key = stored(database, person);
    for (io::Planned_Activity& activity : activities) {
      activity.person = key;
      io::insert_row(database, activity);
    }
  }
  for (io::Vehicle& vehicle : records.vehicles) {
    vehicle.hhold = static_cast<int>(*household->household);
    io::insert_row(database, vehicle);
  }
}

}  // namespace

Household_Records Made_Up_Households::next() {
  Family family(grid_, ++households_);
  const int age = family.between(20, 80);
  const int adults = family.chance(0.7) ? 2 : 1;
  const int children = age >= 25 && age <= 55 && family.chance(0.7) ? family.between(1, 3) : 0;

  Household_Records records = {{.household = households_, .hhold = households_, .location = family.home()}};
  io::Household& household = records.household;
  household.income = 20000;
  // The count of persons so far is also the loop's index, and the adults come first. id starts at
  // 0 in each household, while person runs on across households.
  for (household.persons = 0; household.persons < adults + children; ++household.persons) {
    io::Person& person =
        records.members.emplace_back(household.persons < adults ? family.adult(age) : family.child()).person;
    person.person = ++persons_;
    person.id = household.persons;
    household.workers += person.employment == 1;
    household.income += person.income;
  }
  household.bikes = family.chance(0.5) ? household.persons : 0;
  household.Has_Residential_Charging = family.chance(0.5);
  // Of households with two adults, about 14% have no car, 34% one and 51% two.
  household.vehicles = family.chance(1.0 / 7) ? 0 : family.chance(0.6) ? adults : 1;
  for (int i = 0; i < household.vehicles; ++i)
    records.vehicles.push_back({.type = family.chance(0.2) ? electric_car : petrol_car});
  return records;
}

// Queue it before the households whose cars name these types, and only once: add_population does
// it itself.
void add_car_types(City& city) {
  city.demand.push_back([](odb::database& database) {
    const auto engine = stored(database, io::Powertrain_Type{petrol_car, "Conventional"});
    const auto motor = stored(database, io::Powertrain_Type{electric_car, "BEV"});
    const auto features = stored(database, io::EV_Features{.ev_features_id = electric_car,
                                                           .veh_mass = 1700,
                                                           .veh_accelec_pwr = 600,
                                                           .veh_fd_ratio = 3.5,
                                                           .veh_mot_pwrmax = 110000,
                                                           .veh_ess_energy = 40000});
    stored(database,
           io::Vehicle_Type{.type_id = petrol_car, .powertrain_type = engine, .operating_cost_per_mile = 0.18});
    stored(database, io::Vehicle_Type{.type_id = electric_car,
                                      .powertrain_type = motor,
                                      .ev_features_id = features,
                                      .operating_cost_per_mile = 0.1});
  });
}

void add_household(City& city, Household_Records records) {
  city.demand.push_back([records = std::move(records)](odb::database& database) { store(database, records); });
}

void add_population(City& city, int persons) {
  add_car_types(city);
  // The grid is copied, because a city can be moved and a reference into the old one would dangle.
  // Households are made one at a time while storing, so their records never pile up in the city.
  city.demand.push_back([grid = city.grid, persons](odb::database& database) {
    // Stops at the first household that reaches the number, so with at most 5 persons in each
    // there can be up to 4 more than asked for.
    for (Made_Up_Households households(grid); households.persons() < persons;) store(database, households.next());
  });
}

}  // namespace city
