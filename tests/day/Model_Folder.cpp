/*
 * Runs a day in the model's folder and opens what it left for queries. `Model_Folder::run` hands
 * the given actions to a host, keeps the text of an error instead of passing it on, and returns a
 * `Results` even after a failure.
 */
#include "Model_Folder.h"

#include <fstream>
#include <sstream>
#include <stdexcept>
#include <utility>

#include "day/Day.h"
#include "loaded_city/Cars.h"
#include "scenario_manager/Scenario.h"
#include "support/Test_Database.h"

namespace city {

Results::Results(std::filesystem::path path)
    : folder(std::move(path)), demand(io::open_sqlite_database_single(folder / "city-Demand.sqlite")) {
  // The inputs are expected one folder above the output. An attached database is known only to the
  // connection that attached it.
  for (const auto& [name, file] : {std::pair("input", "../city-Demand.sqlite"), {"supply", "../city-Supply.sqlite"}})
    io::Statement(*io::connection_of(*demand), std::string("ATTACH ? AS ") + name, {(folder / file).native()}).step();
}

std::string Results::ask(const std::string& sql) const { return support::run_sql(demand, sql); }

int Results::final_count(const std::string& column) const {
  std::ifstream file(folder / "summary.csv");
  std::string header, last;
  std::getline(file, header);
  for (std::string line; std::getline(file, line);) last = line;

  std::istringstream names(header), values(last);
  // Names and values advance together, so a last line that is too short ends in the exception too.
  for (std::string name, value; std::getline(names, name, ',') && std::getline(values, value, ',');)
    if (name == column) return std::stoi(value);
  throw std::out_of_range("The summary has no column " + column);
}

Results Model_Folder::run(int workers, const std::vector<Act>& acts) {
  // The block destroys the host and the day before the files are opened, so the output path is
  // copied out first.
  std::filesystem::path output;
  {
    day::Day day({.scenario_file = path() / "scenario.json", .workers = workers, .freight_vehicles = trucks});
    output = the_scenario().output_directory;
    Cars host;
    for (const auto& [second, action] : acts) host.at(second, action);
    try {
      failure.clear();
      day.run();
    } catch (const std::exception& error) {
      failure = error.what();
    }
  }
  return Results(output);
}

}  // namespace city
