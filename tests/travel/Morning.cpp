/*
 * Turns short lists of outings into households, runs them through a loaded city and reads the
 * results back from the database and HDF5 file of the run. A test has to finish its changes to the
 * city before the constructor loads it, then add households, run, and only then query. The readers
 * get their paths from the global run files, so they show whichever run those belong to.
 */
#include "Morning.h"

#include "city/Choice_Models.h"
#include "city/Population.h"
#include "loaded_city/Person_Books.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"

namespace city {

City morning_city() {
  City city(grid);
  // The values are JSON text: a time needs its own quotes inside the string, while a flag, number
  // or list stands bare.
  city.scenario["starting_time_hh_mm"] = R"("06:00")";
  city.scenario["ending_time_hh_mm"] = R"("10:00")";
  city.scenario["write_demand_to_database"] = city.scenario["write_planned_activity_table"] = "true";
  city.scenario["seed"] = city.scenario["skim_seed"] = "1";
  city.scenario["skim_interval_endpoint_minutes"] = "[0]";
  add_transit(city);
  add_choice_models(city);
  add_car_types(city);
  return city;
}

Morning::Morning(const City& city, int workers) : loaded(city, quendar::Start_Settings::for_a_day(workers)) {}

Household& Morning::add_household(Point home, const std::vector<std::vector<Outing>>& members,
                                  const std::vector<unsigned>& cars) {
  Household_Records records = {{.location = grid.location(home.x, home.y), .income = 50000}};
  records.household.Has_Residential_Charging = home_charging;
  records.household.bikes = static_cast<int>(members.size());
  for (const std::vector<Outing>& outings : members) {
    auto& member = records.members.emplace_back(io::Person{.age = 50, .gender = 2});
    for (const Outing& outing : outings)
      member.activities.push_back({{.location_id = grid.location(outing.place.x, outing.place.y),
                                    .start_time = static_cast<double>(outing.start),
                                    .duration = 60.0 * outing.minutes,
                                    .mode = outing.mode,
                                    .type = outing.type}});
  }
  for (const unsigned type : cars) records.vehicles.push_back({.type = type});
  population_.add({&records, 1});
  return *population_.households().back();
}

std::string Morning::ask(const std::string& sql) const { return support::run_sql(the_run_files().demand_db, sql); }

// A reason of 0 counts as false in iif and adds nothing, so BIKE with reason 1 reads "BIKE*1" and
// with 0 just "BIKE". The inner query sorts by start so that the legs are joined in the order of
// travel.
std::string Morning::trips_of(int person) const {
  return ask(R"(SELECT group_concat(leg, ' ') FROM (
                  SELECT Activity.mode || iif(has_artificial_trip, '*' || has_artificial_trip, '') AS leg
                  FROM Trip JOIN Activity ON Activity.person = Trip.person AND seq_num = Trip.trip
                  WHERE Trip.person = )" +
             std::to_string(person) + " ORDER BY start)");
}

std::vector<int> recorded_path_links(const std::string& table) {
  std::vector<int> cells;
  const velmora::h5::File file(the_run_files().path_writer.result_file, velmora::h5::File::read_only);
  for (const std::string& name : file.names_in("paths")) {
    // A table may be spread over several batches whose names share its prefix. Their cells are
    // strung together without row marks, so callers must know the number of columns.
    if (!name.starts_with(table)) continue;
    const auto batch = velmora::HDF5_Read_Write::Read_Matrix_Into_Array<int>(file, "paths", name);
    cells.insert(cells.end(), batch.begin(), batch.end());
  }
  return cells;
}

Link_Times recorded_link_times() {
  constexpr std::size_t columns = 6, travel_time = 3, routed_travel_time = 5;
  Link_Times times;
  const std::vector<int> cells = recorded_path_links("path_links");
  // Here row is the offset of a row's first cell, not its number: the second row starts at 6 and
  // has its times in cells 9 and 11.
  for (std::size_t row = 0; row < cells.size(); row += columns) {
    times.travelled.push_back(cells[row + travel_time]);
    times.routed.push_back(cells[row + routed_travel_time]);
  }
  return times;
}

void expect_books_to_balance() { EXPECT_EQ(faults_in_person_books(the_run_files().demand_db), ""); }

}  // namespace city
