// The keys of a scenario that other tools know, but on which no result of a run or a route depends. They are still read
// and checked, so that one scenario serves all. With the first code that makes use of its value, a key leaves the list
// below, and its member moves to the keys of its topic.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/Units.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace velmora {

inline constexpr std::string_view idle_keys[] = {
    // Run control and databases
    "read_trip_factors",
    "num_simulation_intervals_per_assignment_interval_cv",
    "input_popsyn_database_name",
    "output_supply_database_name",

    // Activity models
    "flexible_work_percentage",
    "activity_generation_model_file",
    "telecommute_choice_model_file",
    "transit_pass_choice_model_file",
    "ecommerce_choice_model_file",
    "use_on_demand_delivery",
    "delivery_choice_model_file",
    "household_transactions_model_file",
    "cav_wtp_model_file",
    "vehicle_reduction_model_file",
    "intrahousehold_vehicle_sharing_model_file",
    "escooter_use_level_choice_model_file",
    "use_ihvs",

    // Population synthesis and replanning
    "read_population_from_database",
    "read_population_from_urbansim",
    "ignore_sample_of_sample_errors",
    "percent_to_synthesize",
    "ipf_tolerance",
    "marginal_tolerance",
    "maximum_iterations",
    "write_marginal_output",
    "write_full_output",
    "popsyn_control_file",
    "use_external_popsyn_solver",
    "external_popsyn_solver_filename",
    "replan",
    "replan_mobility_options",
    "replan_workplaces",
    "replan_delivery_options",

    // Outputs
    "write_activity_output",
    "write_visualizer_snapshot",
    "write_db_input_to_files",
    "run_simulation_for_db_input",
    "routing_with_snapshots",
    "write_ttime_distribution_from_network_model",
    "calculate_realtime_moe",
    "tile_imagery_file",
    "tile_imagery_alpha_level",
    "color_cars_randomly",
    "buildings_geometry_file",

    // Measures of other days
    "compare_with_historic_moe",
    "historic_network_moe_file_path_name",
    "historic_link_moe_file_path_name",
    "read_normal_day_link_moe",
    "normal_day_link_moe_file_path_name",
    "historic_demand_moe_directory",

    // Traffic
    "traffic_api_dll",
    "multiclass_definition",
    "traffic_multiclass_parameters",
    "multiclass_av_reaction_multiplier_expressway",
    "multiclass_av_reaction_multiplier_local",
    "multiclass_av_reaction_multiplier_signalized",
    "multiclass_freight_cacc_reaction_time_multiplier_expressway",
    "multiclass_freight_cacc_reaction_time_multiplier_local",
    "multiclass_freight_cacc_reaction_time_multiplier_signalized",
    "multiclass_freight_speed_multiplier_expressway",
    "multiclass_freight_speed_multiplier_local",
    "multiclass_freight_speed_multiplier_signalized",
    "vehicle_taking_action",

    // Routing and traveller information
    "read_trajectories",
    "time_dependent_routing_allow_experienced_tt",
    "information_compliance_rate_mean",
    "information_compliance_rate_standard_deviation",
    "relative_indifference_band_route_choice_mean",
    "minimum_travel_time_saving_mean",
    "minimum_travel_time_saving_standard_deviation",
    "use_realtime_travel_time_for_enroute_switching",
    "enroute_excessive_delay_factor",
    "minimum_seconds_from_arrival_for_enroute_switching",
    "connectivity_penetration_rate_cv",

    // Ride-hailing, parking and freight
    "tnc_fleet_model_file",
    "tnc_operator_chooser_model_file",
    "tnc_driver_model_file",
    "write_tnc_acc_egr_time",
    "onstreet_parking_cost",
    "parking_result_logging_interval_minutes",
    "chain_fixed_freight_trips",
    "model_b2c_delivery",
    "freight_config_file",

    // Vehicle technology
    "cav_market_penetration",
    "vehicle_ownership_reduction",
    "update_vehicle_technology_choices",
    "vehicle_distribution_file_name",
    "fleet_vehicle_distribution_file_name",
    "L3_automation_cost",
    "L5_automation_cost",
    "l3_type_availability_list",
    "l5_type_availability_list",
};

// What was read from them, and the values that follow.
struct Idle_Keys {
  // Run control and time
  int num_simulation_intervals_per_assignment_interval_cv = 0;
  std::map<Trip_Types, float> read_trip_factors;

  // Derived from the times of a run
  int assignment_interval_length_in_second_cv = 0;
  std::uint32_t assignment_interval_length_in_timesteps = 0;
  std::uint32_t assignment_interval_length_in_timesteps_cv = 0;

  // Directories and databases
  std::filesystem::path input_popsyn_database_name;
  std::filesystem::path output_supply_database_name;

  // Demand and activity models
  float flexible_work_percentage = 0;
  std::filesystem::path activity_generation_model_file;
  std::filesystem::path telecommute_choice_model_file;
  std::filesystem::path transit_pass_choice_model_file;
  std::filesystem::path ecommerce_choice_model_file;
  bool use_on_demand_delivery = false;
  std::filesystem::path delivery_choice_model_file;
  std::filesystem::path household_transactions_model_file;
  std::filesystem::path cav_wtp_model_file;
  std::filesystem::path vehicle_reduction_model_file;
  std::filesystem::path intrahousehold_vehicle_sharing_model_file;
  std::filesystem::path escooter_use_level_choice_model_file;
  bool use_ihvs = false;

  // Population synthesis and replanning
  bool read_population_from_database = false;
  bool read_population_from_urbansim = false;
  bool ignore_sample_of_sample_errors = false;
  float percent_to_synthesize = 0;
  float ipf_tolerance = 0;
  int marginal_tolerance = 0;
  int maximum_iterations = 0;
  bool write_marginal_output = false;
  bool write_full_output = false;
  std::filesystem::path popsyn_control_file;
  bool use_external_popsyn_solver = false;
  std::filesystem::path external_popsyn_solver_filename;
  std::map<Demand_Components::Types::ReplanableType, bool> replanable_options;  // "replan"

  // Output switches and output files
  bool write_activity_output = false;
  bool write_visualizer_snapshot = false;
  bool write_db_input_to_files = false;
  bool run_simulation_for_db_input = false;
  bool routing_with_snapshots = false;
  bool write_ttime_distribution_from_network_model = false;
  bool calculate_realtime_moe = false;
  std::filesystem::path tile_imagery_file;
  bool use_tile_imagery = false;
  int tile_imagery_alpha_level = 0;
  bool color_cars_randomly = false;
  std::filesystem::path buildings_geometry_file;
  bool use_buildings = false;

  // Historic and normal-day measures
  bool compare_with_historic_moe = false;
  std::filesystem::path historic_network_moe_file_path_name;
  std::filesystem::path historic_link_moe_file_path_name;
  bool read_normal_day_link_moe = false;
  std::filesystem::path normal_day_link_moe_file_path_name;
  std::filesystem::path historic_demand_moe_directory;

  // Traffic flow model
  std::filesystem::path traffic_api_dll;
  std::string multiclass_definition;
  std::map<std::string, float> traffic_multiclass_parameters;

  // Traffic management and network events
  bool vehicle_taking_action = false;

  // Routing
  bool read_trajectories = false;
  bool time_dependent_routing_allow_experienced_tt = false;

  // En-route switching and traveller information
  float information_compliance_rate_mean = 0;
  float information_compliance_rate_standard_deviation = 0;
  float relative_indifference_band_route_choice_mean = 0;
  float minimum_travel_time_saving_mean = 0;
  float minimum_travel_time_saving_standard_deviation = 0;
  bool use_realtime_travel_time_for_enroute_switching = false;
  float enroute_excessive_delay_factor = 0;
  float minimum_seconds_from_arrival_for_enroute_switching = 0;
  float connectivity_penetration_rate_cv = 0;

  // Ride-hailing and e-scooters
  std::filesystem::path tnc_fleet_model_file;
  std::filesystem::path tnc_operator_chooser_model_file;
  bool write_tnc_acc_egr_time = false;
  std::filesystem::path tnc_driver_model_file;

  // Parking
  Dollars_Per_Hour onstreet_parking_cost{0};
  float parking_result_logging_interval_minutes = 0;  // read in minutes, held in seconds

  // Freight and long-distance trips
  bool chain_fixed_freight_trips = false;
  bool model_b2c_delivery = false;
  std::filesystem::path freight_config_file;

  // Vehicle technology and travel costs
  float cav_market_penetration = 0;
  bool vehicle_ownership_reduction = false;
  bool update_vehicle_technology_choices = false;
  std::filesystem::path vehicle_distribution_file_name;
  std::filesystem::path fleet_vehicle_distribution_file_name;
  float L3_automation_cost = 0;
  float L5_automation_cost = 0;
  std::vector<int> l3_type_availability_list;
  std::vector<int> l5_type_availability_list;
  bool use_l3_type_availability_list = false;
  bool use_l5_type_availability_list = false;
};

}  // namespace velmora
