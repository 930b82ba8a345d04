/*
 * Fills a scenario from an options file or from defaults alone, opens its input databases and
 * makes its output folder. Both ways of filling go through Scenario_Reader; with defaults it is
 * given options without a file, so each key is absent. After a file has been read, the options
 * warn about keys that had no effect and go to the caller with their records.
 */
#include "scenario_manager/Scenario.h"

#include <cctype>
#include <cstdint>
#include <iterator>
#include <map>
#include <string_view>
#include <system_error>
#include <vector>

#include "core/Logging.h"
#include "io/Database.h"
#include "scenario_manager/Idle_Keys.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace Scenario_Components::Implementations {
namespace {

namespace fs = std::filesystem;

// False if the name is taken, be it by a file or by a run that was started at the same moment.
bool claim_folder(const fs::path& folder) {
  // Creating the folder is itself the test, so of two runs only one gets true; a separate check
  // beforehand would leave a gap between them. An existing directory gives false without an error.
  std::error_code error;
  const bool created = fs::create_directory(folder, error);
  if (error && error != std::errc::file_exists)
    throw fs::filesystem_error("cannot create the output folder", folder, error);
  return created;
}

}  // namespace

Scenario Scenario::with_defaults() {
  Scenario scenario;
  Options_File no_options;
  Scenario_Reader(scenario, no_options, {}).run();
  return scenario;
}

Options_File Scenario::read_scenario_data(const Path& scenario_file, bool disable_outputs,
                                          bool scenario_in_subdirectory) {
  Log::noticeStream() << "reading scenario data from " << scenario_file << "...";
  Options_File options(scenario_file, "Scenario File", Options_File::OUTER_LEVEL);
  Scenario_Reader(*this, options, {scenario_file, disable_outputs, scenario_in_subdirectory}).run();
  std::vector<std::string_view> idle(std::begin(idle_keys), std::end(idle_keys));
  // This key is idle only for this one value, so it is added at run time instead of standing in
  // `idle_keys`.
  if (early_exit == Types::EarlyExit::after_activity_gen) idle.push_back("early_exit");  // the day goes on
  options.warn_about_keys_without_effect(idle);
  return options;
}

std::shared_ptr<odb::database> Scenario::open_input_databases() const {
  std::map<std::string, Path> found = {{"Supply", input_supply_database_name},
                                       {"Demand", input_demand_database_name},
                                       {"Result", input_result_database_name},
                                       {"Popsyn", input_popsyn_database_name}};
  // The result key may name the HDF5 file of historical times itself.
  std::erase_if(found, [](const auto& entry) { return entry.second.empty() || entry.second.extension() == ".h5"; });
  // Only the last part of `database_name` is kept: "runs/city" with the supply file
  // "/data/s.sqlite" gives "/data/city". Without a supply database the name is passed on as it is.
  const Path beside_supply = input_supply_database_name.parent_path() / Path(database_name).filename();
  return io::open_sqlite_database(found.contains("Supply") ? beside_supply.native() : database_name, found);
}

std::string Scenario::create_output_folder() const {
  // After "out/" comes "out1", not "out/1" inside the earlier run.
  Path base = output_directory;
  while (base.has_relative_path() && (base.filename().empty() || base.filename() == ".")) base = base.parent_path();
  // Only the parents are made here, where it doesn't matter if they exist. The last folder is left
  // to `claim_folder`, which has to know who created it.
  if (base.has_parent_path()) fs::create_directories(base.parent_path());

  std::string folder = base.string();
  const std::string stem =
      !folder.empty() && std::isdigit(static_cast<unsigned char>(folder.back())) ? folder + '_' : folder;
  // "out" is followed by "out1" and "out2". A name ending in a digit gets an underscore first, so
  // "run2" leads to "run2_1" and not to "run21".
  for (std::uint64_t number = 1; !claim_folder(folder); ++number) folder = stem + std::to_string(number);
  return folder;
}

}  // namespace Scenario_Components::Implementations
