// The keys of outputs and measures of effectiveness.
#include <algorithm>
#include <sstream>

#include "core/Logging.h"
#include "repository/File_Reader.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/reading/Scenario_Reader.h"

namespace velmora {

void Scenario_Reader::read_compression() {
  READ_KEY(deflate_level, 4);
  scenario_.deflate_level = std::clamp(scenario_.deflate_level, 1, 9);
}

void Scenario_Reader::read_imagery() {
  READ_KEY(tile_imagery_file, "");
  scenario_.use_tile_imagery = !scenario_.tile_imagery_file.empty();
  if (scenario_.use_tile_imagery) READ_KEY(tile_imagery_alpha_level, 255);
  READ_KEY(color_cars_randomly, true);
}

void Scenario_Reader::read_output_switches() {
  READ_KEY(write_visualizer_snapshot, true);
  READ_KEY(count_integrated_in_network_vehicles_only, false);
  READ_KEY(write_db_input_to_files, false);
  READ_KEY(run_simulation_for_db_input, true);
  READ_KEY(write_node_control_state, false);
  READ_KEY(write_network_link_flow, false);
  READ_KEY(write_network_link_turn_time, false);
  READ_KEY(write_output_summary, true);
  READ_KEY(output_link_moe_for_simulation_interval, false);
  READ_KEY(output_turn_movement_moe_for_simulation_interval, false);
  READ_KEY(output_network_moe_for_simulation_interval, false);
  READ_KEY(write_network_snapshots, false);
  READ_KEY(read_network_snapshots, false);
  READ_KEY(routing_with_snapshots, false);
  READ_KEY(input_network_snapshots_file_path_name, "input_network_snapshots");
}

void Scenario_Reader::read_trajectory_outputs() {
  READ_KEY(write_vehicle_trajectory, false);
  READ_KEY(write_transit_trajectory, false);
  READ_KEY(write_lc_traffic_trajectory, false);
  READ_KEY(vehicle_trajectory_sample_rate, 1.0f);
  READ_KEY(vehicle_tracking_list_file_name, "");
}

void Scenario_Reader::read_tracking_list() {
  if (scenario_.vehicle_tracking_list_file_name.empty()) return;
  FORCE_KEY(vehicle_trajectory_sample_rate, 0.0f);
  FORCE_KEY(use_vehicle_tracking_list, true);
  const Error_Context context = about_key("vehicle_tracking_list_file_name");
  const Path& name = scenario_.vehicle_tracking_list_file_name;
  File_IO::File_Reader list(look_for_input_file(scenario_, name).value_or(name), ",\t");
  while (list.Read()) {
    int vehicle = 0;  // what a line without a number stands for, a header too
    std::istringstream(list.fields().front()) >> vehicle;
    scenario_.vehicle_tracking_list.insert(vehicle);
  }
  Log::infoStream() << "Tracking " << scenario_.vehicle_tracking_list.size() << " vehicles.";
}

void Scenario_Reader::read_measures() {
  READ_KEY(compare_with_historic_moe, false);
  READ_KEY(historic_network_moe_file_path_name, "historic_realtime_moe_network.csv");
  READ_KEY(historic_link_moe_file_path_name, "historic_moe_link.csv");
  READ_KEY(read_normal_day_link_moe, false);
  READ_KEY(normal_day_link_moe_file_path_name, "normal_day_moe_link.csv");
  READ_KEY(historic_demand_moe_directory, "");
  READ_KEY(output_link_moe_for_assignment_interval, false);
  READ_KEY(output_turn_movement_moe_for_assignment_interval, false);
  READ_KEY(output_network_moe_for_assignment_interval, false);
  READ_KEY(output_analzye_link_group_moe_for_assignment_interval, false);
  READ_KEY(load_analyze_link_groups_from_file, false);
  READ_KEY(analyze_link_groups_file_path_name, "analyze_link_groups");
  READ_KEY(write_ttime_distribution_from_network_model, false);
}

void Scenario_Reader::read_incidents_and_buildings() {
  READ_KEY(accident_event_duration_reduction, 1.0f);
  READ_KEY(calculate_realtime_moe, true);
  READ_KEY(buildings_geometry_file, "");
  FORCE_KEY(use_buildings, !scenario_.buildings_geometry_file.empty());
}

}  // namespace velmora
