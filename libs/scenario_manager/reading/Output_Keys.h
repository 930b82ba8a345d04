#pragma once

#include <filesystem>
#include <unordered_set>

namespace velmora {

// The keys of outputs and measures of effectiveness.
struct Output_Keys {
  bool write_demand_to_database = false;
  bool write_planned_activity_table = false;
  bool count_integrated_in_network_vehicles_only = false;
  bool write_node_control_state = false;
  bool write_network_link_flow = false;
  bool write_network_link_turn_time = false;
  bool write_output_summary = false;
  bool output_link_moe_for_simulation_interval = false;
  bool output_turn_movement_moe_for_simulation_interval = false;
  bool output_network_moe_for_simulation_interval = false;
  bool write_network_snapshots = false;
  bool read_network_snapshots = false;
  std::filesystem::path input_network_snapshots_file_path_name;
  bool write_vehicle_trajectory = false;
  bool write_transit_trajectory = false;
  bool write_lc_traffic_trajectory = false;
  float vehicle_trajectory_sample_rate = 0;
  std::filesystem::path vehicle_tracking_list_file_name;
  std::unordered_set<int> vehicle_tracking_list;
  bool use_vehicle_tracking_list = false;
  float trajectory_write_interval = 0;
  int deflate_level = 0;
  bool output_link_moe_for_assignment_interval = false;
  bool output_turn_movement_moe_for_assignment_interval = false;
  bool output_network_moe_for_assignment_interval = false;
  bool output_analzye_link_group_moe_for_assignment_interval = false;
  bool load_analyze_link_groups_from_file = false;
  std::filesystem::path analyze_link_groups_file_path_name;
};

}  // namespace velmora
