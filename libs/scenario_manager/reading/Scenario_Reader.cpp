#include "scenario_manager/reading/Scenario_Reader.h"

#include <stdexcept>

#include "core/Fatal_Error.h"
#include "core/Text_Forms.h"
#include "scenario_manager/File_Lookup.h"

namespace velmora {

Scenario_Reader::Scenario_Reader(Scenario& scenario, Options_File& options, Request request)
    : scenario_(scenario), options_(options), request_(std::move(request)) {}

void Scenario_Reader::run() {
  struct Step {
    void (Scenario_Reader::*action)();
    bool only_with_file = false;
  };
  constexpr bool with_file = true;
  static constexpr Step steps[] = {
      {&Scenario_Reader::read_directories, with_file},
      {&Scenario_Reader::size_agent_blocks, with_file},
      {&Scenario_Reader::read_times},
      {&Scenario_Reader::read_trip_factors},
      {&Scenario_Reader::read_run_options},
      {&Scenario_Reader::read_input_databases, with_file},
      {&Scenario_Reader::read_routing_switches},
      {&Scenario_Reader::find_result_database, with_file},
      {&Scenario_Reader::read_routing_averaging},
      {&Scenario_Reader::read_output_databases, with_file},
      {&Scenario_Reader::read_compression},
      {&Scenario_Reader::read_imagery},
      {&Scenario_Reader::read_planner_switches},
      {&Scenario_Reader::read_vehicle_technology},
      {&Scenario_Reader::read_population},
      {&Scenario_Reader::load_population_solver, with_file},
      {&Scenario_Reader::force_replanning},
      {&Scenario_Reader::read_activity_timing},
      {&Scenario_Reader::read_output_switches},
      {&Scenario_Reader::read_capacity_adjustments},
      {&Scenario_Reader::read_trajectory_outputs},
      {&Scenario_Reader::read_tracking_list, with_file},
      {&Scenario_Reader::read_fuel},
      {&Scenario_Reader::read_skims},
      {&Scenario_Reader::locate_skim_files, with_file},
      {&Scenario_Reader::read_skim_periods},
      {&Scenario_Reader::read_measures},
      {&Scenario_Reader::read_traveller_information},
      {&Scenario_Reader::read_time_dependent_weights},
      {&Scenario_Reader::read_multimodal_and_electric},
      {&Scenario_Reader::read_road_pricing},
      {&Scenario_Reader::limit_transit_skims},
      {&Scenario_Reader::read_incidents_and_buildings},
      {&Scenario_Reader::read_model_files},
      {&Scenario_Reader::read_ride_hailing},
      {&Scenario_Reader::read_parking},
      {&Scenario_Reader::read_charging_stations},
      {&Scenario_Reader::read_freight},
      {&Scenario_Reader::read_interval_counts},
      {&Scenario_Reader::read_traffic_model},
      {&Scenario_Reader::read_curbs_and_capacities},
      {&Scenario_Reader::read_link_dynamics},
      {&Scenario_Reader::read_multiclass_parameters},
      {&Scenario_Reader::read_supply_settings},
      {&Scenario_Reader::read_turn_on_red},
      {&Scenario_Reader::announce_turning_rules, with_file},
      {&Scenario_Reader::read_old_multiclass_keys},
      {&Scenario_Reader::read_spacing_shifts},
      {&Scenario_Reader::derive_intervals},
      {&Scenario_Reader::apply_early_exit},
      {&Scenario_Reader::switch_outputs_off},
  };
  for (const Step& step : steps)
    if (!step.only_with_file || !request_.scenario_file.empty()) (this->*step.action)();
}

std::string Scenario_Reader::read_text(std::string_view key, std::string fallback) {
  return options_.get_parameter(key, std::move(fallback));
}

std::map<std::string, float> Scenario_Reader::read_factors(std::string_view key,
                                                           std::map<std::string, float> fallback) {
  options_.warn_if_dissolved(key);
  return options_.get_parameter(key, std::move(fallback));
}

std::map<Vehicle_Type_Keys, float> Scenario_Reader::read_factors_by_mode(std::string_view key,
                                                                         std::map<std::string, float> fallback) {
  return map_keys(read_factors(key, std::move(fallback)), [&](const std::string& name) {
    try {
      return Vehicle_Components::Types::vehicleTypeFromString(name);
    } catch (const std::runtime_error& unknown) {
      const Error_Context context = about_key(key);
      THROW_FATAL_ERROR(unknown.what());
    }
  });
}

void Scenario_Reader::require_database(std::string_view key, Path& name, const std::string& kind) const {
  const Error_Context context = about_key(options_.has_parameter(key) ? key : "database_name");
  name = require_database_file(scenario_, name, kind);
}

void Scenario_Reader::require_positive(std::string_view key, double value) {
  if (value <= 0) THROW_FATAL_ERROR(key << " has to be greater than 0, but is " << value);
}

void Scenario_Reader::require_name(std::string_view key, const Path& path) {
  if (path.empty()) THROW_FATAL_ERROR(key << " can't be empty");
}

}  // namespace velmora
