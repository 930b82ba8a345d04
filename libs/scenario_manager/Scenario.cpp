#include "scenario_manager/Scenario.h"

#include <iterator>
#include <map>
#include <string_view>
#include <vector>

#include "core/Logging.h"
#include "io/Database.h"
#include "scenario_manager/Idle_Keys.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace Scenario_Components::Implementations {

using velmora::Log;

Scenario::Scenario_Implementation() {
  Options_File no_options;
  Scenario_Reader(*this, no_options, {}).run();
}

Scenario::Scenario_Implementation(const std::string& scenario_file, bool disable_outputs,
                                  bool scenario_in_subdirectory) {
  if (scenario_file.empty()) return;
  Options_File options = read_scenario_data(scenario_file, disable_outputs, scenario_in_subdirectory);
  if (!disable_outputs && !scenario_in_subdirectory) setup_outputs(scenario_file, options);
}

Options_File Scenario::read_scenario_data(const Path& scenario_file, bool disable_outputs,
                                          bool scenario_in_subdirectory) {
  Log::noticeStream() << "reading scenario data from " << scenario_file << "...";
  Options_File options(scenario_file, "Scenario File", Options_File::OUTER_LEVEL);
  Scenario_Reader(*this, options, {scenario_file, disable_outputs, scenario_in_subdirectory}).run();
  std::vector<std::string_view> idle(std::begin(idle_keys), std::end(idle_keys));
  if (early_exit == Types::EarlyExit::after_activity_gen) idle.push_back("early_exit");  // the day goes on
  options.warn_about_keys_without_effect(idle);
  return options;
}

std::shared_ptr<odb::database> Scenario::open_input_databases() const {
  std::map<std::string, Path> found = {{"Supply", input_supply_database_name},
                                       {"Demand", input_demand_database_name},
                                       {"Result", input_result_database_name},
                                       {"Popsyn", input_popsyn_database_name}};
  // The result key may name the HDF5 file of historical times itself.
  std::erase_if(found, [](const auto& entry) { return entry.second.empty() || entry.second.extension() == ".h5"; });
  const Path beside_supply = input_supply_database_name.parent_path() / Path(database_name).filename();
  return velmora::io::open_sqlite_database(found.contains("Supply") ? beside_supply.native() : database_name, found);
}

void Scenario::reset_counters(std::size_t slots) {
  for (Thread_Counter* counter : {
           &network_cumulative_loaded_vehicles,
           &network_cumulative_departed_vehicles,
           &network_in_network_vehicles,
           &network_cumulative_arrived_vehicles,
           &network_cumulative_switched_decisions,
           &network_vht_vehicles,
           &network_cumulative_delay_induced_switches,
           &network_cumulative_realtime_induced_switches,
           &network_cumulative_its_induced_switches,
           &network_cumulative_departed_passengers,
           &network_in_network_passengers,
           &network_cumulative_arrived_passengers,
           &network_cumulative_departed_freight,
           &network_in_network_freight,
           &network_cumulative_arrived_freight,
       })
    counter->reset(slots);
}

void Scenario::increase_network_cumulative_switched_decisions(Types::Cause_For_Enroute_Switching cause, int thread) {
  using enum Types::Cause_For_Enroute_Switching;
  network_cumulative_switched_decisions.add(thread);
  switch (cause) {
    case EXCESSIVE_DELAY:
    case GRIDLOCK:
    case EXCESSIVE_LOOK_AHEAD_DELAY:
      return network_cumulative_delay_induced_switches.add(thread);
    case REALTIME_INFORMED:
      return network_cumulative_realtime_induced_switches.add(thread);
    case ITS_INFORMED:
      return network_cumulative_its_induced_switches.add(thread);
    case TNC_REROUTE:
    case RSU_INFORMED:
    case PARKING_SEARCH:
    case ENROUTE_CHARGING:
      return;
    default:
      Log::error("Unknown cause for switching.");
  }
}

}  // namespace Scenario_Components::Implementations
