#pragma once

#include <filesystem>
#include <memory>
#include <string>

#include "core/Model.h"
#include "scenario_manager/Idle_Keys.h"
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

// The parameters of one run, which everybody reads as members and only its maker changes. As constructed, each is zero
// or empty.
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
  static Scenario with_defaults();

  // Fills the keys from the file, and returns the options with the record of every read. With `disable_outputs` no
  // output folder is made, and the keys of outputs are forced off. `scenario_in_subdirectory` says that the model lies
  // one folder above the file.
  Options_File read_scenario_data(const Path& scenario_file, bool disable_outputs, bool scenario_in_subdirectory);

  // Opens the supply database that was found, and attaches the others that were found or that lie beside it.
  std::shared_ptr<odb::database> open_input_databases() const;

  // Fills `replanable_options` from "replan" or from the older keys; a file with both is a fatal error.
  void get_params_for_replanable_options(Options_File& options);

  // Creates `output_directory`, or the first free numbered name after it, and returns what it created.
  std::string create_output_folder() const;
};

}  // namespace Scenario_Components::Implementations
