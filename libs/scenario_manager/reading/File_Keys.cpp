// The keys of directories and databases.
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace velmora {

void Scenario_Reader::read_directories() {
  options_.deprecate_parameter("output_dir_path_name", "Use output_directory to set the output location");
  options_.rename_parameter("output_dir_name", "output_directory");

  Path scenario_directory = absolute(request_.scenario_file).parent_path();
  if (request_.scenario_in_subdirectory) scenario_directory = scenario_directory.parent_path();
  READ_KEY(model_directory, scenario_directory);
  require_name("model_directory", scenario_.model_directory);
  scenario_.model_directory = absolute(scenario_.model_directory);
  READ_KEY(input_directory, scenario_.model_directory);
  require_name("input_directory", scenario_.input_directory);
  {
    const Error_Context context =
        about_key(options_.has_parameter("input_directory") ? "input_directory" : "model_directory");
    scenario_.input_directory = find_input_directory(scenario_.model_directory, scenario_.input_directory);
  }
  scenario_.database_name = options_.get_parameter<std::string>("database_name");

  if (request_.disable_outputs || request_.scenario_in_subdirectory) {
    Log::notice("we skipped the file creatings and such because we are in the quendar");
    options_.drop_parameter("output_directory");  // the same scenario may serve a run
    return;
  }
  READ_KEY(output_directory, scenario_.database_name);
  scenario_.output_directory = scenario_.model_directory / scenario_.output_directory;
  scenario_.output_directory = scenario_.create_output_folder();
  Log::notice("Key File Locations");
  Log::noticeStream() << "  model_directory  -> " << scenario_.model_directory;
  Log::noticeStream() << "  input_directory  -> " << scenario_.input_directory;
  Log::noticeStream() << "  output_directory -> " << scenario_.output_directory;
  Log::notice("");
}

void Scenario_Reader::read_input_databases() {
  options_.rename_parameter("historical_results_database_name", "input_result_database_name");
  READ_KEY(input_demand_database_name, database_file_name(scenario_, "Demand"));
  READ_KEY(input_supply_database_name, database_file_name(scenario_, "Supply"));
  READ_KEY(input_freight_database_name, database_file_name(scenario_, "Freight"));
  require_database("input_demand_database_name", scenario_.input_demand_database_name, "Demand");
  require_database("input_supply_database_name", scenario_.input_supply_database_name, "Supply");
}

void Scenario_Reader::find_result_database() {
  if (!scenario_.time_dependent_routing && !scenario_.read_trajectories) return;
  READ_KEY(input_result_database_name, database_file_name(scenario_, "Result"));
  const Error_Context context = about_key("input_result_database_name");
  const auto found = find_database_file(scenario_, scenario_.input_result_database_name, "Result");
  if (!found)
    THROW_FATAL_ERROR("Time-dependent routing/trajectory reading enabled: a Result DB is required, but there is no "
                      << scenario_.input_result_database_name << '.');
  scenario_.input_result_database_name = *found;
}

void Scenario_Reader::read_output_databases() {
  if (request_.disable_outputs) {
    for (const char* key : {"output_demand_database_name", "output_supply_database_name",
                            "output_freight_database_name", "output_result_database_name"})
      options_.drop_parameter(key);
    return;
  }
  if (options_.has_parameter("input_popsyn_database_name")) {
    scenario_.input_popsyn_database_name = options_.get_parameter<Path>("input_popsyn_database_name");
    require_database("input_popsyn_database_name", scenario_.input_popsyn_database_name, "Popsyn");
  }

  // Outputs lie in the output directory, whatever folder the inputs lie in.
  const auto name_of = [&](const char* kind) { return Path(database_file_name(scenario_, kind)).filename(); };
  READ_KEY(output_demand_database_name, name_of("Demand"));
  READ_KEY(output_supply_database_name, name_of("Supply"));
  READ_KEY(output_freight_database_name, name_of("Freight"));
  READ_KEY(output_result_database_name, name_of("Result"));
  scenario_.output_result_h5_name = scenario_.output_directory / name_of("Result").replace_extension(".h5");
  for (const auto& [key, name] : {std::pair{"output_demand_database_name", &scenario_.output_demand_database_name},
                                  {"output_supply_database_name", &scenario_.output_supply_database_name},
                                  {"output_freight_database_name", &scenario_.output_freight_database_name},
                                  {"output_result_database_name", &scenario_.output_result_database_name}}) {
    require_name(key, *name);
    *name = resolve_path(scenario_.output_directory, *name);
  }

  Log::noticeStream() << "  input_supply_database_name:  " << scenario_.input_supply_database_name;
  Log::noticeStream() << "  input_demand_database_name:  " << scenario_.input_demand_database_name;
  Log::noticeStream() << "  input_popsyn_database_name:  " << scenario_.input_popsyn_database_name;
  Log::noticeStream() << "  output_supply_database_name: " << scenario_.output_supply_database_name;
  Log::noticeStream() << "  output_demand_database_name: " << scenario_.output_demand_database_name;
  Log::noticeStream() << "  output_freight_database_name: " << scenario_.output_freight_database_name;
  Log::noticeStream() << "  output_result_database_name: " << scenario_.output_result_database_name;
  Log::noticeStream() << "  output_result_h5_name:       " << scenario_.output_result_h5_name;
}

}  // namespace velmora
