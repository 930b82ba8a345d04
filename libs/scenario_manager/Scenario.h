#pragma once

#include <cstddef>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

#include <odb/forward.hxx>

#include "core/Model.h"
#include "core/Spin_Lock.h"
#include "io/Path_Writer.h"
#include "scenario_manager/Idle_Keys.h"
#include "scenario_manager/Thread_Counter.h"
#include "scenario_manager/reading/Cost_Keys.h"
#include "scenario_manager/reading/Demand_Keys.h"
#include "scenario_manager/reading/File_Keys.h"
#include "scenario_manager/reading/Output_Keys.h"
#include "scenario_manager/reading/Routing_Keys.h"
#include "scenario_manager/reading/Run_Keys.h"
#include "scenario_manager/reading/Service_Keys.h"
#include "scenario_manager/reading/Skim_Keys.h"
#include "scenario_manager/reading/Traffic_Keys.h"

class Options_File;

namespace odb {
class database;
}

namespace Scenario_Components::Implementations {

// One run: its parameters, which everybody reads as members, and the files and counters of a full simulation.
template <>
class Scenario_Implementation<MasterType_IntegratedModel> final : public Run_Keys,
                                                                  public File_Keys,
                                                                  public Demand_Keys,
                                                                  public Output_Keys,
                                                                  public Skim_Keys,
                                                                  public Traffic_Keys,
                                                                  public Routing_Keys,
                                                                  public Service_Keys,
                                                                  public Cost_Keys,
                                                                  public Idle_Keys {
 public:
  using Path = std::filesystem::path;

  // Every key at its default, for a caller that sets members itself. Touches no file, so directories and database names
  // stay empty. Like every reading, it sets the engine's iteration length.
  Scenario_Implementation();

  // Reads the scenario file and, if both flags are false, sets up the outputs of a full run. With an empty name every
  // member stays zero or empty. The world has to be configured: its threads decide the slots of the counters.
  // `scenario_in_subdirectory` says that the model lies one folder above the file.
  Scenario_Implementation(const std::string& scenario_file, bool disable_outputs, bool scenario_in_subdirectory);

  // Fills the keys from the file, and returns the options with the record of every read.
  Options_File read_scenario_data(const Path& scenario_file, bool disable_outputs, bool scenario_in_subdirectory);

  // Opens the supply database that was found, and attaches the others that were found or that lie beside it.
  std::shared_ptr<odb::database> open_input_databases() const;

  // Fills `replanable_options` from "replan" or from the older keys; a file with both is a fatal error.
  void get_params_for_replanable_options(Options_File& options);

  // Creates `output_directory`, or the first free numbered name after it, and returns what it created.
  std::string create_output_folder() const;

  // Moves the log into `output_directory`, opens the files of the run, and keeps in "model_files" what reproduces it.
  void setup_outputs(const Path& scenario_file, Options_File& options);

  // Creates the outputs that the keys switch on, and copies into the databases the tables that they share with the
  // inputs. An output that is an input of the run is a fatal error, before any is made.
  void open_output_files();

  // The last step of `open_output_files`. A file that can't be opened gives a warning.
  void open_output_text_files();

  // Opens the reference files that the keys switch on. One that can't be opened is a fatal error.
  void open_input_files();

  // Closes the output text files; a fatal error if one is incomplete. Nobody may write to them meanwhile.
  void close_output_files();

  // Starts the traffic counters anew, each with this many slots.
  void reset_counters(std::size_t slots);

  static int thread_safe_sum(const Thread_Counter& counter) { return counter.sum(); }

  // Counts one change of route on the way, in total and by its cause.
  void increase_network_cumulative_switched_decisions(Types::Cause_For_Enroute_Switching cause, int thread);

  // Traffic counters, with a slot for each worker and one for the caller
  Thread_Counter network_cumulative_loaded_vehicles;
  Thread_Counter network_cumulative_departed_vehicles;
  Thread_Counter network_in_network_vehicles;
  Thread_Counter network_cumulative_arrived_vehicles;
  Thread_Counter network_cumulative_switched_decisions;
  Thread_Counter network_vht_vehicles;
  Thread_Counter network_cumulative_delay_induced_switches;
  Thread_Counter network_cumulative_realtime_induced_switches;
  Thread_Counter network_cumulative_its_induced_switches;
  Thread_Counter network_cumulative_departed_passengers;
  Thread_Counter network_in_network_passengers;
  Thread_Counter network_cumulative_arrived_passengers;
  Thread_Counter network_cumulative_departed_freight;
  Thread_Counter network_in_network_freight;
  Thread_Counter network_cumulative_arrived_freight;

  // Output databases; null unless the outputs were set up and the run has such a database
  std::shared_ptr<odb::database> result_db;
  std::shared_ptr<odb::database> demand_db;
  std::shared_ptr<odb::database> freight_db;
  std::shared_ptr<odb::database> popsyn_db;
  Path output_popsyn_database_name;  // no key sets it

  // Collects the paths of trips for the result file, which it knows once the outputs are set up.
  velmora::h5::PathWriter path_writer;
  velmora::Spin_Lock result_file_lock = 0;  // held by whoever has that file open

  // Output text files; empty and closed unless the outputs were set up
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
};

}  // namespace Scenario_Components::Implementations
