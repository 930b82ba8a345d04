// The folder of a full run and what it holds at the start.
#include <algorithm>
#include <system_error>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "repository/hdf5/File.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"

namespace velmora {
namespace {

namespace fs = std::filesystem;

bool is_same_file(const fs::path& one, const fs::path& other) {
  std::error_code absent;
  return fs::equivalent(one, other, absent);
}

struct Output_File {
  const char* key;
  fs::path file;
  bool written = true;
};

std::vector<Output_File> output_files_of(const Scenario& s) {
  std::vector<Output_File> outputs = {
      {"output_result_database_name", s.output_result_database_name},
      {"output_demand_database_name", s.output_demand_database_name},
      {"output_freight_database_name", s.output_freight_database_name, s.use_freight_model},
      {"output_popsyn_database_name", s.output_popsyn_database_name},
      {"output_highway_skim_file", s.output_highway_skim_file, s.write_skim_tables},
      {"output_transit_skim_file", s.output_transit_skim_file, s.write_skim_tables},
      {"database_name", s.output_result_h5_name},
  };
  std::erase_if(outputs, [](const Output_File& output) { return !output.written || output.file.empty(); });
  return outputs;
}

std::vector<fs::path> input_files_of(const Scenario& s) {
  std::vector<fs::path> inputs = {s.input_supply_database_name, s.input_demand_database_name,
                                  s.input_freight_database_name, s.input_result_database_name,
                                  s.input_popsyn_database_name};
  if (s.read_skim_tables) inputs.insert(inputs.end(), {s.input_highway_skim_file, s.input_transit_skim_file});
  if (!s.input_result_database_name.empty())
    inputs.push_back(fs::path(s.input_result_database_name).replace_extension(".h5"));
  return inputs;
}

// Creating an output empties the file, so an input or another output of that name would be lost.
void refuse_outputs_that_overwrite(const Scenario& s) {
  const std::vector<fs::path> inputs = input_files_of(s);
  const std::vector<Output_File> outputs = output_files_of(s);
  for (auto output = outputs.begin(); output != outputs.end(); ++output) {
    for (const fs::path& input : inputs)
      if (is_same_file(output->file, input))
        THROW_FATAL_ERROR(output->key << " names the input file " << input << ", which the run would overwrite");
    for (auto earlier = outputs.begin(); earlier != output; ++earlier)
      if (weakly_canonical(earlier->file) == weakly_canonical(output->file))
        THROW_FATAL_ERROR(earlier->key << " and " << output->key << " name the same file " << output->file);
  }
}

std::vector<fs::path> model_files_of(const Scenario& s) {
  return {
      s.mode_choice_model_file,
      s.activity_generation_model_file,
      s.activity_start_time_model_file_name,
      s.destination_choice_model_file,
      s.telecommute_choice_model_file,
      s.cav_wtp_model_file,
      s.vehicle_reduction_model_file,
      s.multimodal_routing_model_file,
      s.transit_pass_choice_model_file,
      s.intrahousehold_vehicle_sharing_model_file,
      s.tnc_fleet_model_file,
      s.tnc_operator_chooser_model_file,
      s.timing_choice_model_file,
      s.fleet_vehicle_distribution_file_name,
      s.vehicle_distribution_file_name,
      s.tnc_driver_model_file,
      s.ecommerce_choice_model_file,
      s.escooter_use_level_choice_model_file,
      s.delivery_choice_model_file,
      s.evcs_generator_file_name,
      s.freight_config_file,
      s.pooling_model_file,
      s.parking_choice_model_file,
  };
}

// Copies each file once. Two different files of one name are an error: the record would be incomplete.
void copy_to_model_files(const std::vector<fs::path>& files, const fs::path& folder) {
  for (auto file = files.begin(); file != files.end(); ++file) {
    const bool copied = std::any_of(files.begin(), file, [&](const fs::path& earlier) {
      return earlier.filename() == file->filename() && is_same_file(earlier, *file);
    });
    if (!copied) fs::copy(*file, folder / file->filename());
  }
}

}  // namespace

void Run_Files::setup_outputs(const Path& scenario_file, Options_File& options) {
  Log::set_output_folder(scenario_.output_directory);
  open_output_files();
  open_input_files();

  const Path folder = scenario_.output_directory / "model_files";
  fs::create_directory(folder);
  usage_report_file = folder / "option_usage.csv";
  options.write_usage_report(usage_report_file, false);
  std::vector<Path> files = {scenario_file};
  for (const Path& name : model_files_of(scenario_))
    if (const auto found = look_for_input_file(scenario_, name)) files.push_back(*found);
  copy_to_model_files(files, folder);
}

void Run_Files::open_output_files() {
  refuse_outputs_that_overwrite(scenario_);
  h5::skip_clean_up_at_exit();
  path_writer.result_file = scenario_.output_result_h5_name;
  path_writer.attributes["lc_step_duration"] = static_cast<float>(scenario_.simulation_interval_length_in_second) /
                                               static_cast<float>(scenario_.lagrangian_coordinates_sub_steps);
  open_output_databases();
  open_output_text_files();
}

}  // namespace velmora
