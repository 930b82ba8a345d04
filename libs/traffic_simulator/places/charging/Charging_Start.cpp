/*
 * Reads the scenario's switches and, where they ask for it, loads the energy model into the
 * network and creates the generator of stations. The network, its charging network and the list of
 * plug types have to exist before this runs.
 */
#include "traffic_simulator/places/charging/Charging_Start.h"

#include <algorithm>
#include <filesystem>
#include <memory>

#include "core/Error_Context.h"
#include "core/Fatal_Error.h"
#include "core/World.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Energy_Model.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/charging/Charging_Network.h"

namespace velmora {
namespace {

using velmora::find_input_file;

// `user` is the key that can't do without the file.
std::filesystem::path find_file_for(const char* user, const Scenario& scenario, const std::filesystem::path& name) {
  // Caught here so that the message can name the switch that calls for the file, rather than a
  // failed search for an empty name.
  if (name.empty()) THROW_FATAL_ERROR('"' << user << "\" needs a file, but none is named.");
  return find_input_file(scenario, name);
}

void load_energy_model(const Scenario& scenario, Network& network) {
  const Error_Context context("\"ML_model_filename\"");
  const int threads = World::Instance().num_threads() + 1;
  const auto file = find_file_for("use_ML_model_for_battery_discharge", scenario, scenario.ML_model_filename);
  network._ml_model = network.make<Energy_Model>(file, threads);
}

// A station without plugs would draw cars, and keep them waiting.
void require_fast_plugs(const Charging_Network& stations) {
  // Also true of an empty list, so a run without any plug types is refused as well.
  if (std::ranges::none_of(stations._ev_plug_types, &Plug_Type::is_fast))
    THROW_FATAL_ERROR(
        "\"GENERATE_EVCS\" builds plugs of 50 kW or more, but \"EV_Charging_Station_Plug_Types\" has no such type.");
}

void create_generator(const Scenario& scenario, Charging_Network& stations) {
  // Plugs matter only if vehicles charge in this run, so without "EV_charging" the generator is
  // created whatever the types are.
  if (scenario.EV_charging) require_fast_plugs(stations);
  const Error_Context context("\"evcs_generator_file_name\"");
  const auto file = find_file_for("GENERATE_EVCS", scenario, scenario.evcs_generator_file_name);
  stations._evcs_generator = std::make_unique<Station_Generator>(stations, Generator_Settings::read(file));
}

}  // namespace

void prepare_for_electric_vehicles() {
  const Scenario& scenario = the_scenario();
  // Fixed consumption takes precedence: the model's file is then neither looked for nor loaded,
  // even if its own switch is on.
  if (scenario.use_ML_model_for_battery_discharge && !scenario.EV_fixed_consumption)
    load_energy_model(scenario, the_network());
  if (scenario.GENERATE_EVCS) create_generator(scenario, *the_network()._charging);
}

}  // namespace velmora
