// The keys of a scenario that other tools know, but on which no result of a run or a route depends. They are still read
// and checked, so that one scenario serves all. A key leaves this list with the first code that makes use of its value.
#pragma once

#include <string_view>

namespace Scenario_Components {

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

}  // namespace Scenario_Components
