/*
 * Loads the coefficients that all choosers share and hands them out through a pointer in the
 * network. The scenario gives the file names, the network makes the object, and the pointer is set
 * at the end of a complete read. Reading has to come before the first choice, since access without
 * the pointer is fatal.
 */
#include "activity_simulator/choice/Choice_Parameters.h"

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Coefficient_File.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"

namespace velmora {
namespace {

Start_Time_Table read_start_times(const std::filesystem::path& name) {
  // Without a name the table is empty, and no file is looked for.
  if (name.empty()) return {};
  const Error_Context context("activity_start_time_model_file_name " + name.string());
  return Start_Time_Table(find_input_file(the_scenario(), name));
}

void warn_of_small_choice_set(const Destination_Coefficients& destination) {
  // Only a warning: the run goes on with the small choice set.
  if (destination._choice_set_size >= Destination_Coefficients::_num_strata) return;
  Log::warnStream()
      << "\"choice_set_size\" is " << destination._choice_set_size
      << " in \"destination_choice_model_file\": nobody looks for a place outside of the own zone. Give it "
      << Destination_Coefficients::_num_strata << " or more, such as 40.";
}

}  // namespace

Choice_Parameters& read_choice_parameters() {
  const Scenario& scenario = the_scenario();
  Network& network = the_network();
  // Unlike the other models, mode choice can't run on defaults, so this is tested before anything
  // is made.
  if (scenario.mode_choice_model_file.empty())
    THROW_FATAL_ERROR("\"mode_choice_model_file\" has to name a file: without one nobody can choose how to travel.");
  Choice_Parameters& parameters = *network.make<Choice_Parameters>(network);
  Choice_Model_Files files;
  files.read_model("mode_choice_model_file", scenario.mode_choice_model_file, parameters.mode);
  files.read_model("destination_choice_model_file", scenario.destination_choice_model_file, parameters.destination);
  files.read_model("parking_choice_model_file", scenario.parking_choice_model_file, parameters.parking);
  files.read_model("timing_choice_model_file", scenario.timing_choice_model_file, parameters.timing);
  files.finish();
  warn_of_small_choice_set(parameters.destination);
  parameters.start_times = read_start_times(scenario.activity_start_time_model_file_name);
  // Set last, so that a fatal error on the way doesn't publish parameters that are only half read.
  network._choice_parameters = &parameters;
  return parameters;
}

const Choice_Parameters& the_choice_parameters() {
  const Choice_Parameters* const parameters = the_network()._choice_parameters;
  if (!parameters) THROW_FATAL_ERROR("A person makes a choice, but read_choice_parameters() hasn't been called.");
  return *parameters;
}

}  // namespace velmora
