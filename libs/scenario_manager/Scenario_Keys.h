/*
 * Holds the parameters of a run as plain public data without methods. Every scalar has an
 * initializer, so a fresh object has no indeterminate values; a new member needs one too. Nothing
 * here checks ranges or ties one member to another: a switch, the file that goes with it and the
 * values derived from others are stored independently. Code that changes a member by hand
 * therefore has to bring the related ones into line itself.
 */
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <unordered_set>
#include <vector>

#include "core/Units.h"
#include "scenario_manager/Scenario_Types.h"
#include "scenario_manager/Vehicle_Type_Keys.h"

namespace Scenario_Components {

// The parameters of a run: one member for each key of the scenario file, named as the key, and what follows from them.
// The defaults stand where the keys are read, in reading/; a key that isn't read leaves its member zero or empty.
struct Scenario_Keys {
  using Path = std::filesystem::path;

  // Run control and time
  float start_time_in_seconds = 0;  // "starting_time_hh_mm"
  // Seconds, though the key speaks of hours and minutes: 6:30 is 23400. A float holds whole
  // seconds exactly up to 16777216, far beyond one day.
  float end_time_in_seconds = 0;    // "ending_time_hh_mm"
  // Milliseconds, while the next member is in seconds, so comparing the two takes a factor of
  // 1000. Members are named as their keys, so the spelling belongs to the file format too.
  int miliseconds_per_iteration = 0;
  int simulation_interval_length_in_second = 0;
  int num_simulation_intervals_per_assignment_interval = 0;
  // The members ending in `_cv` are separate values. Setting the plain one leaves this one as it
  // was.
  int num_simulation_intervals_per_assignment_interval_cv = 0;
  int num_assignment_intervals_per_aggregation_interval = 0;
  // The typed reads of Options_File serve maps with text keys only, so names have to be turned
  // into Trip_Types before they get here. Look up with `find`: `operator[]` would insert a factor
  // of zero for a type without an entry.
  std::map<Trip_Types, float> read_trip_factors;
  // The braces give the enumerator with the value zero, whichever that is. `read_scenario_data`
  // compares this member with `after_activity_gen` to decide whether the key counts as idle.
  Types::EarlyExit early_exit{};
  Types::RngType rng_type{};
  // Keep all 64 bits when passing this on. A float would already turn 16777217 into 16777216, and
  // two seeds would become one.
  std::uint64_t seed = 0;
  std::uint64_t skim_seed = 0;
  float zone_sample_fraction = 0;

  // Derived from the times above
  int simulation_duration_in_seconds = 0;
  // Plain stored results: changing one of the times above doesn't update this group, so a caller
  // that sets members itself must set these as well.
  int assignment_interval_length_in_second = 0;
  int assignment_interval_length_in_second_cv = 0;
  // Unsigned, so a difference below zero wraps around: 5 - 6 gives 4294967295. Convert to a signed
  // type before subtracting.
  std::uint32_t simulation_interval_length_in_timesteps = 0;
  std::uint32_t assignment_interval_length_in_timesteps = 0;
  std::uint32_t assignment_interval_length_in_timesteps_cv = 0;
  int num_simulation_intervals = 0;
  int num_assignment_intervals = 0;

  // Directories and databases; an input name holds the absolute path of the file that was found
  Path model_directory;
  Path input_directory;
  // Text, not a Path. `open_input_databases` uses only its last part when a supply database is
  // known, and places it beside that file.
  std::string database_name;
  // The folder that was asked for. `create_output_folder` may settle on another name, such as
  // "out1" for "out", and being const it returns that name without storing it here.
  Path output_directory;
  // `open_input_databases` passes over an input name that is empty, so an empty path stands for a
  // database that isn't there.
  Path input_demand_database_name;
  Path input_supply_database_name;
  Path input_freight_database_name;
  // May name an HDF5 file. `open_input_databases` leaves out names ending in ".h5", and other code
  // that expects a database has to make the same distinction.
  Path input_result_database_name;
  Path input_popsyn_database_name;
  Path output_demand_database_name;
  Path output_supply_database_name;
  Path output_freight_database_name;
  Path output_result_database_name;
  Path output_result_h5_name;

  // Demand and activity models
  bool aggregate_routing = false;
  bool do_planner_routing = false;
  bool utility_based_choice = false;
  float flexible_work_percentage = 0;
  // An empty path means that no file was named. Test for that before joining it to a directory, as
  // the result would be the directory itself.
  Path activity_start_time_model_file_name;
  float min_return_home_activity_duration = 0;
  Path mode_choice_model_file;
  Path activity_generation_model_file;
  Path destination_choice_model_file;
  Path telecommute_choice_model_file;
  Path transit_pass_choice_model_file;
  Path ecommerce_choice_model_file;
  bool use_on_demand_delivery = false;
  Path delivery_choice_model_file;
  Path household_transactions_model_file;
  Path cav_wtp_model_file;
  Path vehicle_reduction_model_file;
  Path timing_choice_model_file;
  Path intrahousehold_vehicle_sharing_model_file;
  Path escooter_use_level_choice_model_file;
  bool use_ihvs = false;
  bool log_traveler_utility = false;
  bool use_router_on_mode_choice = false;
  float threshold_share_accessibility = 0;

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
  Path popsyn_control_file;
  // Independent of the path below: neither member implies the other, so a user of the solver has
  // to look at both.
  bool use_external_popsyn_solver = false;
  Path external_popsyn_solver_filename;
  // A type without an entry differs from one that is set to false: `at` throws for the first, and
  // `find` tells them apart. `get_params_for_replanable_options` fills the map.
  std::map<Demand_Components::Types::ReplanableType, bool> replanable_options;  // "replan"

  // Output switches and output files
  bool write_demand_to_database = false;
  // With `disable_outputs`, `read_scenario_data` forces the output keys off, so false here doesn't
  // prove that the file says false.
  bool write_activity_output = false;
  bool write_planned_activity_table = false;
  bool write_visualizer_snapshot = false;
  bool count_integrated_in_network_vehicles_only = false;
  bool write_db_input_to_files = false;
  bool run_simulation_for_db_input = false;
  bool write_node_control_state = false;
  bool write_network_link_flow = false;
  bool write_network_link_turn_time = false;
  bool write_output_summary = false;
  bool output_link_moe_for_simulation_interval = false;
  bool output_turn_movement_moe_for_simulation_interval = false;
  bool output_network_moe_for_simulation_interval = false;
  bool write_network_snapshots = false;
  bool read_network_snapshots = false;
  bool routing_with_snapshots = false;
  Path input_network_snapshots_file_path_name;
  bool write_vehicle_trajectory = false;
  bool write_transit_trajectory = false;
  bool write_lc_traffic_trajectory = false;
  float vehicle_trajectory_sample_rate = 0;
  Path vehicle_tracking_list_file_name;
  // A set, so an id that is listed twice counts once. The order of iteration is unspecified, and
  // nothing that has to be repeatable should depend on it.
  std::unordered_set<int> vehicle_tracking_list;
  bool use_vehicle_tracking_list = false;
  float trajectory_write_interval = 0;
  int deflate_level = 0;
  bool output_link_moe_for_assignment_interval = false;
  bool output_turn_movement_moe_for_assignment_interval = false;
  bool output_network_moe_for_assignment_interval = false;
  bool output_analzye_link_group_moe_for_assignment_interval = false;
  bool load_analyze_link_groups_from_file = false;
  Path analyze_link_groups_file_path_name;
  bool write_ttime_distribution_from_network_model = false;
  bool calculate_realtime_moe = false;
  Path tile_imagery_file;
  bool use_tile_imagery = false;
  int tile_imagery_alpha_level = 0;
  bool color_cars_randomly = false;
  Path buildings_geometry_file;
  bool use_buildings = false;

  // Skims
  bool write_skim_tables = false;
  bool read_skim_tables = false;
  bool generate_transit_skims = false;
  float skim_averaging_factor = 0;
  int skim_nodes_per_zone = 0;
  int skim_interval_length_minutes = 0;
  float skim_minimum_sov_speed = 0;
  Path input_highway_skim_file;
  Path input_transit_skim_file;
  Path output_highway_skim_file;
  Path output_transit_skim_file;
  // The unit is part of the type here: these are hours, while `skim_interval_endpoint_minutes`
  // holds minutes. An endpoint of 2 in this list corresponds to 120 in that one.
  std::vector<velmora::Hours> time_of_day_period_endpoint_hours;
  bool do_skimming = false;
  bool use_skim_intervals = false;
  bool use_skim_intervals_from_previous = false;
  std::vector<velmora::Minutes> skim_interval_endpoint_minutes;

  // Historic and normal-day measures
  bool compare_with_historic_moe = false;
  Path historic_network_moe_file_path_name;
  Path historic_link_moe_file_path_name;
  bool read_normal_day_link_moe = false;
  Path normal_day_link_moe_file_path_name;
  Path historic_demand_moe_directory;

  // Traffic flow model
  Link_Components::Types::Traffic_Flow_Model traffic_model{};
  // Like the other enumerations here, not among the types that Options_File reads directly, so the
  // value in the file has to be translated first.
  Types::MergingMode merging_mode{};
  int lagrangian_coordinates_sub_steps = 0;
  // A double, but Options_File rounds fractions to single precision: 0.1 arrives as about
  // 0.1000000015. Compare with a tolerance, not with a double literal.
  double traffic_scale_factor = 0;
  bool scale_traffic_flow_to_demand = false;
  bool use_traffic_api = false;
  bool api_strict_cv = false;
  Path traffic_api_dll;
  bool traffic_midblock_start_end = false;
  bool force_no_street_parking_in_all_links = false;
  bool curb_hold_for_curb_time = false;
  float curb_time_sov_seconds = 0;
  float curb_time_tnc_seconds = 0;
  float curb_time_freight_seconds = 0;
  double curb_lanes_blocked = 0;
  double speed_delta_logging = 0;
  std::string multiclass_definition;
  bool piecewise_linear_fd = false;
  float beta_piecewise_linear_fd = 0;
  float gamma_piecewise_linear_fd = 0;
  float minimum_pocket_length_lc = 0;
  float minimum_link_length_meters = 0;
  float minimum_spacing_origin_loading = 0;
  bool lc_bounds_in_acceleration = false;
  float max_acc_meters_per_sec_square = 0;
  float max_dec_meters_per_sec_square = 0;
  // In the file this is an object, so it has to stand inside a section; at the top level it would
  // be dissolved as one. The warning about unread keys sees only the key of the whole map, not a
  // misspelt name within it.
  std::map<std::string, float> traffic_multiclass_parameters;
  // Keyed by enumerators, not by the names in the file, so it can't be read directly as the map
  // above can. A type without an entry has no shift stored.
  std::map<Vehicle_Type_Keys, float> spacing_shift_by_mode;
  float jam_density = 0;
  bool jam_density_constraints_enforced = false;
  bool maximum_flow_rate_constraints_enforced = false;

  // Capacity and intersections
  float capacity_adjustment_highway = 0;
  float capacity_adjustment_arterial = 0;
  bool simulate_cacc = false;
  float cacc_capacity_adjustment_alpha = 0;
  float cacc_capacity_adjustment_beta = 0;
  float cacc_capacity_adjustment_alpha_expressway = 0;
  float cacc_capacity_adjustment_alpha_arterial = 0;
  double capacity_expressway = 0;
  double capacity_arterial = 0;
  double capacity_local = 0;
  int pocket_size_expressway = 0;
  int pocket_size_arterial = 0;
  int pocket_size_local = 0;
  float threshold_conflicting_all_stop_seconds = 0;
  float threshold_conflicting_two_way_stop_seconds = 0;
  float threshold_conflicting_signalized_seconds = 0;
  // An int in spite of its name. Any value but zero is true in a condition, yet 2 == true is
  // false, so don't compare it with a bool.
  int node_control_flag = 0;
  bool ramp_metering_flag = false;
  bool turn_on_red = false;
  // Not a key of the scenario file. `Scenario::with_defaults` touches no file, so it can't learn
  // this value or the next from the database.
  bool left_hand_driving = false;           // from the supply database
  int restricted_lanes_link_id_offset = 0;  // from the supply database

  // Traffic management and network events
  bool use_tmc = false;
  bool use_network_events = false;
  bool vehicle_taking_action = false;
  float accident_event_duration_reduction = 0;

  // Routing
  bool use_link_based_routing = false;
  bool time_dependent_routing = false;
  bool use_person_gaps = false;
  bool convergence_mode = false;
  bool read_trajectories = false;
  bool time_dependent_routing_use_msa = false;
  bool build_link_to_link_trees = false;
  float time_dependent_routing_weight_shape = 0;
  float time_dependent_routing_weight_scale = 0;
  float time_dependent_routing_weight_factor = 0;
  float time_dependent_routing_weight_location = 0;
  float time_dependent_routing_gap_cap = 0;
  bool time_dependent_routing_link_based_gap = false;
  // The `_cv` weights form a second set beside the plain ones. Nothing here falls back from one
  // set to the other, so a zero in this set stays zero.
  float time_dependent_routing_weight_shape_cv = 0;
  float time_dependent_routing_weight_scale_cv = 0;
  float time_dependent_routing_weight_factor_cv = 0;
  float time_dependent_routing_weight_location_cv = 0;
  float time_dependent_routing_gap_cap_cv = 0;
  bool time_dependent_routing_weight_factor_affects_calculation = false;
  bool time_dependent_routing_weight_factor_affects_choice = false;
  Types::GapCalculationStrategy time_dependent_routing_gap_calculation_strategy{};
  bool time_dependent_routing_allow_experienced_tt = false;
  bool multimodal_routing = false;
  Path multimodal_routing_model_file;
  bool multimodal_network_input = false;

  // En-route switching and traveller information
  float pretrip_informed_market_share = 0;
  float realtime_informed_vehicle_market_share = 0;
  float information_compliance_rate_mean = 0;
  // In the unit of the mean above. Zero means no spread: every draw would equal the mean.
  float information_compliance_rate_standard_deviation = 0;
  float relative_indifference_band_route_choice_mean = 0;
  float minimum_travel_time_saving_mean = 0;
  float minimum_travel_time_saving_standard_deviation = 0;
  bool enroute_switching_enabled = false;
  bool use_realtime_travel_time_for_enroute_switching = false;
  float minimum_delay_ratio_for_enroute_switching = 0;
  float minimum_delay_ratio_for_look_ahead_enroute_switching = 0;
  float minimum_link_delay_ratio_for_enroute_switching = 0;
  float maximum_link_delay_ratio = 0;
  float minimum_delay_seconds_for_enroute_switching = 0;
  float minimum_delay_seconds_for_look_ahead_enroute_switching = 0;
  float minimum_link_delay_seconds_for_enroute_switching = 0;
  bool look_ahead_switching = false;
  float minimum_time_between_look_ahead_switches_seconds = 0;
  bool enroute_switching_on_excessive_delay = false;
  bool enroute_switching_use_cv_info = false;
  bool rsu_enabled_switching = false;
  float enroute_excessive_delay_factor = 0;
  float minimum_seconds_from_arrival_for_enroute_switching = 0;
  bool fix_connectivity_penetration_rate_cv = false;
  float connectivity_penetration_rate_cv = 0;

  // Multimodal trips and TNC
  bool use_micromobility = false;
  bool multimodal_trip_interruption_scenario = false;
  Path tnc_fleet_model_file;
  bool use_tnc_system = false;
  bool tnc_feedback = false;
  Path tnc_operator_chooser_model_file;
  bool write_tnc_acc_egr_time = false;
  float fmlm_success_prop_cutoff = 0;
  int fmlm_min_attempts_cutoff = 0;
  Path tnc_driver_model_file;
  float tnc_surge_change_duration_minutes = 0;
  bool use_TNC_pooling_model = false;
  Path pooling_model_file;
  bool quendar_use_link_for_od = false;

  // Parking
  bool simulate_parking = false;
  // A std::string where the other model files are Paths: joining it to a folder with `+` adds no
  // separator, so make it a Path first.
  std::string parking_choice_model_file;
  bool exact_parking_search = false;
  bool dump_parking_choices = false;
  // An entry of 0.25 in the file is 402.336 here. Compare it with distances in metres and don't
  // convert it again, which would make it about 647 kilometres.
  float garage_dist_threshold_miles = 0;  // read in miles, held in metres
  velmora::Dollars_Per_Hour onstreet_parking_cost{0};
  int n_garage_choices = 0;
  int n_choices_when_cruising = 0;
  // The same conversion applies: 1 mile is held as 1609.344.
  float cruising_parking_dist_threshold_miles = 0;  // read in miles, held in metres
  bool use_walk_router_for_parking = false;
  // An entry of 15 is held as 900. Writing this member back under its key without dividing by 60
  // would lengthen the interval with every round trip.
  float parking_result_logging_interval_minutes = 0;  // read in minutes, held in seconds

  // Electric vehicles and charging stations
  bool EV_charging = false;
  bool EV_consumption_only = false;
  bool EV_fixed_consumption = false;
  // A plain int, as is the next member, so the compiler accepts numbers that stand for no
  // strategy.
  int EV_station_selection_strategy = 0;
  int EV_home_charging_strategy = 0;
  // The type carries the unit. At 300 watt hours per mile, 10 miles take 3 kilowatt hours, so mind
  // the factor of 1000 where battery sizes are in kilowatt hours.
  velmora::Watt_Hours_Per_Mile EV_default_Wh_per_mile{0};
  bool EV_write_all_trajectories = false;
  bool use_retail_electricity_rates = false;
  Path ML_model_filename;
  bool use_ML_model_for_battery_discharge = false;
  bool GENERATE_EVCS = false;
  Path evcs_generator_file_name;
  bool Public_Charger_Access_For_Fleets = false;
  bool Private_Charger_Access_For_PVs = false;

  // Freight and long-distance trips
  bool use_freight_model = false;
  bool chain_fixed_freight_trips = false;
  bool synthesize_b2b_demand = false;
  bool model_b2b_delivery = false;
  bool model_b2c_delivery = false;
  Path freight_config_file;
  float long_distance_trip_threshold_in_miles = 0;
  float long_distance_freight_stopping_penalty = 0;
  float long_distance_passenger_stopping_penalty = 0;

  // Vehicle technology and travel costs
  float cav_market_penetration = 0;
  float cav_vott_adjustment = 0;
  float rideshare_vott_adjustment = 0;
  bool do_cav_vott_adjustment = false;
  float non_car_propensity = 0;
  float rideshare_cost_per_mile = 0;
  float rideshare_cost_per_minute = 0;
  float rideshare_base_fare = 0;
  float tncandride_vott_adjustment = 0;
  float tncandride_cost_per_mile = 0;
  float tncandride_cost_per_minute = 0;
  float tncandride_base_fare = 0;
  bool vehicle_ownership_reduction = false;
  bool update_vehicle_technology_choices = false;
  Path vehicle_distribution_file_name;
  Path fleet_vehicle_distribution_file_name;
  float L3_automation_cost = 0;
  float L5_automation_cost = 0;
  // Unlike a set, a vector keeps order and duplicates. An empty one doesn't tell whether the key
  // was present; the usage records of Options_File do.
  std::vector<int> l3_type_availability_list;
  std::vector<int> l5_type_availability_list;
  bool use_l3_type_availability_list = false;
  bool use_l5_type_availability_list = false;
  float fuel_price = 0;
  float fuel_efficiency = 0;
  bool use_heterogenous_VOT = false;

  // Congestion pricing and managed lanes
  bool congestion_pricing = false;
  // Test for an entry before multiplying: `operator[]` on a missing type would give a factor of
  // zero, and with it a toll of zero.
  std::map<Vehicle_Type_Keys, float> toll_mdt_hdt_factors;
  int num_assignment_intervals_to_toll = 0;
  float congestion_toll_rate_dollar_per_hour = 0;
  float max_congestion_toll_per_mi = 0;
  bool cp_toll_on_highways_only = false;
  // Not exclusive with the member above: both can be true, so the order in which they are tested
  // matters.
  bool cp_toll_on_highways_and_arterials = false;
  bool managed_lanes = false;
  float managed_lanes_min_toll = 0;
  // Should not lie below the minimum, as std::clamp is undefined for reversed bounds. As
  // constructed both are zero, which would hold a clamped toll at zero.
  float managed_lanes_max_toll = 0;
  float managed_lanes_toll_intercept = 0;
  float managed_lanes_toll_speed_effect = 0;
};

}  // namespace Scenario_Components
