#include "traffic_simulator/places/charging/Charging_Start.h"

#include <filesystem>
#include <memory>

#include "core/Error_Context.h"
#include "core/World.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Energy_Model.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/charging/Charging_Network.h"

namespace EV_Charging_Station_Components::Implementations {
namespace {

using Scenario_Components::find_input_file;

void load_energy_model(const Scenario& scenario, Network& network) {
  const velmora::Error_Context context("\"ML_model_filename\"");
  const int threads = velmora::World::Instance().num_threads() + 1;
  network._ml_model = network.make<Energy_Model>(find_input_file(scenario, scenario.ML_model_filename), threads);
}

void create_generator(const Scenario& scenario, Charging_Network& stations) {
  const velmora::Error_Context context("\"evcs_generator_file_name\"");
  const std::filesystem::path file = find_input_file(scenario, scenario.evcs_generator_file_name);
  stations._evcs_generator = std::make_unique<Station_Generator>(stations, Generator_Settings::read(file));
}

}  // namespace

void prepare_for_electric_vehicles() {
  const Scenario& scenario = the_scenario();
  if (scenario.use_ML_model_for_battery_discharge && !scenario.EV_fixed_consumption)
    load_energy_model(scenario, the_network());
  if (scenario.GENERATE_EVCS) create_generator(scenario, *the_network()._charging);
}

}  // namespace EV_Charging_Station_Components::Implementations
