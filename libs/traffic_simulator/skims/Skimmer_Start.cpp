/*
 * Sets up skimming for a run: it rejects scenarios that leave nothing to skim, decides which skim
 * files are read, and makes the skimmer that the global network then uses. The checks of the
 * scenario come before the skimmer is made. A missing transit file only turns off the reading of
 * transit skims, while a missing highway file ends the run if skims are to be read.
 */
#include "traffic_simulator/skims/Skimmer_Start.h"

#include <filesystem>
#include <system_error>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/skims/Network_Skimmer.h"
#include "traffic_simulator/skims/Skim_File_Writer.h"

using namespace velmora;

namespace {

bool is_there(const std::filesystem::path& file) {
  // Given an error code, `exists` doesn't throw: for a path that can't be examined it returns
  // false.
  std::error_code counts_as_missing;
  return std::filesystem::exists(file, counts_as_missing);
}

// Without a transit file the run goes on with road skims alone.
bool has_transit_skims(const std::filesystem::path& file) {
  if (file.empty()) {
    if (the_scenario().multimodal_routing)
      Log::warn("Skims are read, but input_transit_skim_file names no file: in a day nobody chooses transit.");
    return false;
  }
  if (is_there(file)) return true;
  Log::errorStream() << "input binary transit skim file '" << file << "' not found.  Transit mode set to unavailable.";
  return false;
}

}  // namespace

void InitializeSkimmer() {
  const Scenario& scenario = the_scenario();
  Network& network = the_network();

  Log::notice("Initializing network skims...");
  using Scenario_Components::Types::EarlyExit;
  if (scenario.early_exit == EarlyExit::after_pop_synth || scenario.early_exit == EarlyExit::after_freight_mode_choice)
    THROW_FATAL_ERROR("\"early_exit\" ends the run " << earlyExitToString(scenario.early_exit)
                                                     << ", before there is anything to simulate. Leave it out.");
  if (!scenario.do_skimming)
    THROW_FATAL_ERROR(
        "No network skimming properties specified in the scenario file.  Please set either 'READ_SKIM_TABLES' or "
        "'WRITE_SKIM_TABLES' to true in order to continue. A host that only asks for routes, and so writes nothing, "
        "gives \"skim_interval_length_minutes\".");
  if (scenario.read_skim_tables && !is_there(scenario.input_highway_skim_file))
    THROW_FATAL_ERROR("Error: input binary highway skim file '"
                      << scenario.input_highway_skim_file
                      << "' could not be opened. Highway skims are required, application terminating.");

  Network_Skimmer* const skimmer = network.make<Network_Skimmer>(network);
  skimmer->_read_skims = scenario.read_skim_tables;
  // The transit file is looked for only when skims are read at all, so a run that doesn't read
  // them gets no messages about it.
  skimmer->_read_transit_skims = scenario.read_skim_tables && has_transit_skims(scenario.input_transit_skim_file);
  skimmer->_Initialize();
  network._skimming_faculty = skimmer;

  skimmer->_write_skims = scenario.write_skim_tables;
  // Comes after `_Initialize`, so the files are set up with the intervals as that call leaves
  // them.
  if (skimmer->_write_skims) _Setup_Write_LOS(network._zones_by_index, skimmer->_update_intervals);
}
