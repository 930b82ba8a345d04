#pragma once

#include <gmock/gmock.h>

#include <memory>
#include <string>

#include "io/Database.h"
#include "io/Statement.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

// The least that a scenario is read from: a supply database with no settings, and a demand database with no rows.
class Model_Folder : public testing::Test {
 protected:
  Model_Folder() {
    velmora::io::create_sqlite_database(folder / "city-Demand.sqlite", "Demand");
    const auto supply = velmora::io::open_sqlite_database_single(folder.write("city-Supply.sqlite", ""));
    velmora::io::Statement(*supply->connection(),
                           "CREATE TABLE About_Model (infoname TEXT PRIMARY KEY, infovalue TEXT)")
        .step();
  }

  // Writes a scenario file with these members in one section.
  std::string scenario_file(const std::string& members, const std::string& name = "scenario.json") const {
    return folder.write(name, R"({"database_name": "city", "Section": {)" + members + "}}").string();
  }

  std::unique_ptr<Scenario> read(const std::string& members = "") const {
    auto scenario = std::make_unique<Scenario>();
    scenario->read_scenario_data(scenario_file(members), /*disable_outputs=*/true, false);
    return scenario;
  }

  struct Run {
    Scenario scenario;
    Run_Files files{scenario};
  };

  // Reads a scenario and sets up its outputs.
  std::unique_ptr<Run> set_up(const std::string& members = "") const { return set_up_file(scenario_file(members)); }
  std::unique_ptr<Run> set_up_file(const std::string& file) const {
    auto run = std::make_unique<Run>();
    Options_File options = run->scenario.read_scenario_data(file, /*disable_outputs=*/false, false);
    run->files.setup_outputs(file, options);
    return run;
  }

  velmora::io::Database supply() const {
    return velmora::io::open_sqlite_database_single(folder / "city-Supply.sqlite");
  }

  const support::Temporary_Folder folder;
  const support::Log_Capture log;
};
