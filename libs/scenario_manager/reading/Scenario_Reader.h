#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "core/Error_Context.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/Scenario.h"

// Reads the key of this name into the scenario's member of this name and type.
#define READ_KEY(key, fallback) read(#key, scenario_.key, fallback)

// Sets the member of this name whatever the file says, and records that for the usage report.
#define FORCE_KEY(key, value) force(#key, scenario_.key, value)

namespace velmora {

// While the result lives, a fatal error names `key`: for converters and look-ups, which see only its value.
inline Error_Context about_key(std::string_view key) {
  return Error_Context("scenario key '" + std::string(key) + "'");
}

// Fills a scenario from its options in steps. Their order is fixed: later steps use what earlier ones have read, and
// it decides which of two errors is reported. That is why a step may read a few keys of another topic than its file's.
class Scenario_Reader {
 public:
  using Path = std::filesystem::path;

  struct Request {
    Path scenario_file;
    bool disable_outputs = false;
    bool scenario_in_subdirectory = false;
  };

  Scenario_Reader(Scenario& scenario, Options_File& options, Request request);

  // Runs the steps; without a scenario file, only those that need nothing but the options.
  void run();

 private:
  template <class T>
  void read(std::string_view key, T& member, std::type_identity_t<T> fallback) {
    member = options_.get_parameter<T>(key, std::move(fallback));
  }

  template <class T>
  void force(std::string_view key, T& member, std::type_identity_t<T> value) {
    member = options_.assert_parameter<T>(key, std::move(value));
  }

  // The enumerator that `convert` gives for the key's text.
  template <class Convert>
  auto read_name(std::string_view key, std::string fallback, Convert convert) {
    const std::string name = read_text(key, std::move(fallback));
    const Error_Context context = about_key(key);
    return convert(name);
  }

  std::string read_text(std::string_view key, std::string fallback);
  std::map<std::string, float> read_factors(std::string_view key, std::map<std::string, float> fallback);
  std::map<Vehicle_Type_Keys, float> read_factors_by_mode(std::string_view key, std::map<std::string, float> fallback);

  // Replaces `name`, the value of `key`, by the database that it leads to; a fatal error if there is none.
  void require_database(std::string_view key, Path& name, const std::string& kind) const;

  // For lengths, counts and divisors: anything else is a fatal error that names the key.
  static void require_positive(std::string_view key, double value);
  // An empty path is a fatal error that names the key.
  static void require_name(std::string_view key, const Path& path);

  // File_Keys.cpp
  void read_directories();
  void read_input_databases();
  void find_result_database();
  void read_output_databases();

  // Run_Keys.cpp
  void size_agent_blocks();
  void read_times();
  void read_trip_factors();
  void read_run_options();
  void read_interval_counts();
  void derive_intervals();
  void apply_early_exit();
  void switch_outputs_off();

  // Demand_Keys.cpp
  void read_planner_switches();
  void read_population();
  void load_population_solver();
  void force_replanning();
  void read_activity_timing();
  void read_model_files();

  // Output_Keys.cpp
  void read_compression();
  void read_imagery();
  void read_output_switches();
  void read_trajectory_outputs();
  void read_tracking_list();
  void read_measures();
  void read_incidents_and_buildings();

  // Skim_Keys.cpp
  void read_skims();
  void locate_skim_files();
  void read_skim_periods();
  void limit_transit_skims();

  // Traffic_Keys.cpp
  void read_capacity_adjustments();
  void read_traffic_model();
  void read_curbs_and_capacities();
  void read_link_dynamics();
  void read_multiclass_parameters();
  void read_supply_settings();
  void read_turn_on_red();
  void announce_turning_rules();
  void read_old_multiclass_keys();
  void read_spacing_shifts();

  // Routing_Keys.cpp
  void read_routing_switches();
  void read_routing_averaging();
  void read_traveller_information();
  void read_time_dependent_weights();

  // Service_Keys.cpp
  void read_multimodal_and_electric();
  void read_ride_hailing();
  void read_parking();
  void read_charging_stations();
  void read_freight();

  // Cost_Keys.cpp
  void read_vehicle_technology();
  void read_fuel();
  void read_road_pricing();

  Scenario& scenario_;
  Options_File& options_;
  Request request_;
};

}  // namespace velmora
