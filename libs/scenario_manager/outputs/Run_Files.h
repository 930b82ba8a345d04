#pragma once

#include <filesystem>
#include <fstream>
#include <memory>

#include <odb/forward.hxx>

#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "io/Path_Writer.h"

class Options_File;

namespace odb {
class database;
}

namespace velmora {

// The databases and files that a full run writes, or reads along the way. Without `setup_outputs` all stay closed, as
// for a host that only asks for routes. The world has to be configured.
class Run_Files {
 public:
  using Path = std::filesystem::path;

  // Touches no file. The scenario has to live as long.
  explicit Run_Files(const Scenario& scenario) : scenario_(scenario) {}

  // Moves the log into the scenario's output directory, opens the files of the run, and keeps in "model_files" what
  // reproduces it. `options` are those that the scenario was read from.
  void setup_outputs(const Path& scenario_file, Options_File& options);

  // Creates the outputs that the keys switch on, and copies into the databases the tables that they share with the
  // inputs. An output that is an input of the run is a fatal error, before any is made.
  void open_output_files();

  // The last step of `open_output_files`. A file that can't be opened gives a warning.
  void open_output_text_files();

  // Opens the reference files that the keys switch on. One that can't be opened is a fatal error.
  void open_input_files();

  // A fatal error if one of the output text files couldn't take what was written to it. Nobody may write to them
  // meanwhile, here and below.
  void check_output_text_files() const;

  // Closes the output text files; the same fatal error if one is incomplete.
  void close_output_files();

  // Output databases; null where the run has no such database
  std::shared_ptr<odb::database> result_db;
  std::shared_ptr<odb::database> demand_db;
  std::shared_ptr<odb::database> freight_db;
  std::shared_ptr<odb::database> popsyn_db;

  // Collects the paths of trips for the result file, which it knows once the outputs are set up.
  h5::PathWriter path_writer;
  Spin_Lock result_file_lock = 0;  // held by whoever has that file open

  // Output text files
  Path usage_report_file;
  Path network_link_flow_file_name;
  Path network_link_turn_time_file_name;
  Path node_control_state_file_name;
  Path output_summary_file_name;
  std::fstream network_link_flow_file;
  std::fstream network_link_turn_time_file;
  std::fstream node_control_state_file;
  std::fstream output_summary_file;
  std::fstream realtime_network_moe_file;
  std::fstream realtime_link_moe_file;
  std::fstream realtime_movement_moe_file;
  std::fstream network_moe_file;
  std::fstream output_network_snapshots_file;

  // Input text files; the two of link measures stand after their header line
  std::fstream historic_network_moe_file;
  std::fstream historic_link_moe_file;
  std::fstream normal_day_link_moe_file;
  std::fstream input_network_snapshots_file;
  std::fstream analyze_link_groups_file;

 private:
  void open_output_databases();

  const Scenario& scenario_;
};

// A fatal error that names the file if its stream has failed.
void check_written(const std::ios& stream, const std::filesystem::path& file);

}  // namespace velmora
