// The text files that a full run writes and reads along the way.
#include <limits>

#include "core/Attempts.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"

namespace velmora {
namespace {

struct Output_Text_File {
  bool Scenario::*wanted;
  std::fstream Run_Files::*stream;
  std::filesystem::path Run_Files::*path;  // null for a file whose path isn't kept
  const char* name;
  const char* header;
};

// Analysis scripts know the columns by these names, spelling included.
constexpr Output_Text_File output_text_files[] = {
    {&Scenario::write_network_link_flow, &Run_Files::network_link_flow_file, &Run_Files::network_link_flow_file_name,
     "network_link_flow.csv",
     "time,link,fftt,bwtt,origin_A,origin_D,destination_A,upstream_A,upstream_D,downstream_A,downstream_D,"
     "queue_length\n"},
    {&Scenario::write_network_link_turn_time, &Run_Files::network_link_turn_time_file,
     &Run_Files::network_link_turn_time_file_name, "network_link_turn_time.csv",
     "clock,time,node,turn_movement,inbound_link,outbound_link,fftt,inbound_link_fftt,inbound_link_supply,"
     "outbound_link_supply,inbound_link_origin_arrived_vehicles,outbound_link_origin_arrived_vehicles,"
     "inbound_link_origin_departed_vehicles,outbound_link_origin_departed_vehicles,turn_penalty,green_time,"
     "capacity,demand,supply,flow,transfered_veicles,avg_turn_penalty,avg_link_turn_time\n"},
    {&Scenario::write_node_control_state, &Run_Files::node_control_state_file, &Run_Files::node_control_state_file_name,
     "node_control_state.csv",
     "time,sim_int,sim_time,node,control_plan_id,control_time,cp_s_time,cp_e_time,n_approaches,cycle_index,"
     "cycle_length,c_s_time,c_e_time,n_phases,phase,green_s_time,yellow_s_time,red_s_time,phase_end_time,phase,"
     "green_s_time,yellow_s_time,red_s_time,phase_end_time,phase,green_s_time,yellow_s_time,red_s_time,"
     "phase_end_time,phase,green_s_time,yellow_s_time,red_s_time,phase_end_time\n"},
    {&Scenario::write_output_summary, &Run_Files::output_summary_file, &Run_Files::output_summary_file_name,
     "summary.csv",
     "time,loaded,departed,arrived,in_network,switched,VMT,VHT,pax_departed,pax_arrived,pax_in_network,"
     "freight_departed,freight_arrived,freight_in_network,avg_travel_time,delay_inducted_switches,"
     "realtime_inducted_switches,its_inducted_switches,wallclock_time,wallclock_time(ms),simulated_time,"
     "physical_memory_usage,physical_memory_percentage\n"},
    {&Scenario::output_network_moe_for_simulation_interval, &Run_Files::realtime_network_moe_file, nullptr,
     "realtime_moe_network.csv",
     "clock,time,num_loaded_vehicle,num_departed_vehicle,num_arrived_vehicle,avg_link_time_in_min,"
     "avg_link_speed_in_mph,avg_link_density_in_vpmpl,avg_link_in_volume,avg_link_out_volume,"
     "avg_link_time_ratio,avg_link_speed_ratio,avg_link_density_ratio,avg_link_queue_length,network_vmt,"
     "network_vht,network_cumulative_loaded_vehicles,network_cumulative_departed_vehicles,"
     "network_in_network_vehicles,network_cumulative_arrived_vehicles\n"},
    {&Scenario::output_link_moe_for_simulation_interval, &Run_Files::realtime_link_moe_file, nullptr,
     "realtime_moe_link.csv",
     "clock,time,link,dbid,direction,unode,dnode,link_type,travel_time_in_min,travel_delay_in_min,queue_length,"
     "speed_in_mph,density_in_vpmpl,in_volume,out_volume,travel_time_ratio,speed_ratio,density_ratio\n"},
    {&Scenario::output_turn_movement_moe_for_simulation_interval, &Run_Files::realtime_movement_moe_file, nullptr,
     "realtime_moe_movement.csv",
     "clock,time,turn_movement,inbound_link,outbound_link,node,turn_penalty_in_min,turn_penalty_sd_in_min,"
     "inbound_link_turn_time_in_min,outbound_link_turn_time_in_min,movement_flow_rate_in_vphpl\n"},
    {&Scenario::output_network_moe_for_assignment_interval, &Run_Files::network_moe_file, nullptr, "moe_network.csv",
     "clock,time,num_loaded_vehicle,num_departed_vehicle,num_arrived_vehicle,avg_link_time_in_min,"
     "avg_link_speed_in_mph,avg_link_density_in_vpmpl,avg_link_in_flow_rate_in_vphpl,"
     "avg_link_out_flow_rate_in_vphpl,avg_link_in_volume,avg_link_out_volume,avg_link_time_ratio,"
     "avg_link_speed_ratio,avg_link_density_ratio,avg_link_in_flow_ratio,avg_link_out_flow_ratio,vmt,vht\n"},
    {&Scenario::write_network_snapshots, &Run_Files::output_network_snapshots_file, nullptr, "output_network_snapshots",
     "time\t maximum_free_flow_speed\n"
     "inbound_link_uuid\t inbound_link_dbid\t inbound_link_direction\t inbound_link_travel_time\t number_of_movements\n"
     "movement_uuid\t movement_forward_link_turn_travel_time"},
};

void open_input(const File_Keys& files, std::fstream& stream, const std::filesystem::path& path, const char* wanted_by,
                const char* failure = "cannot be openned.") {
  stream.open(look_for_input_file(files, path).value_or(path), std::ios::in);
  if (!stream.is_open()) THROW_FATAL_ERROR(wanted_by << ' ' << path << ' ' << failure);
}

void skip_header(std::fstream& stream) { stream.ignore(std::numeric_limits<std::streamsize>::max(), '\n'); }

}  // namespace

void Run_Files::open_output_text_files() {
  output_summary_file_name = scenario_.output_directory / "summary.csv";
  for (const Output_Text_File& file : output_text_files) {
    if (!(scenario_.*file.wanted)) continue;
    const Path path = scenario_.output_directory / file.name;
    if (file.path) this->*file.path = path;
    std::fstream& stream = this->*file.stream;
    stream.open(path, std::ios::out);
    if (stream.is_open())
      stream << file.header << std::flush;
    else
      Log::warnStream() << "Cannot open file - " << path;
  }
}

void Run_Files::check_output_text_files() const {
  for (const Output_Text_File& file : output_text_files)
    if (const std::fstream& stream = this->*file.stream; stream.is_open())
      check_written(stream, scenario_.output_directory / file.name);
}

void Run_Files::close_output_files() {
  for (const Output_Text_File& file : output_text_files) (this->*file.stream).flush();
  Attempts attempts;
  attempts.make([this] { check_output_text_files(); });
  for (const Output_Text_File& file : output_text_files) (this->*file.stream).close();
  attempts.throw_first_failure();
}

void check_written(const std::ios& stream, const std::filesystem::path& file) {
  if (!stream) THROW_FATAL_ERROR("Failed to write " << file << ". Is the disk full?");
}

void Run_Files::open_input_files() {
  if (scenario_.compare_with_historic_moe) {
    open_input(scenario_, historic_network_moe_file, scenario_.historic_network_moe_file_path_name,
               "compare_with_historic_moe is enabled but reference network MOE file");
    open_input(scenario_, historic_link_moe_file, scenario_.historic_link_moe_file_path_name,
               "compare_with_historic_moe is enabled but reference link MOE file");
    skip_header(historic_link_moe_file);
  }
  if (scenario_.read_network_snapshots || scenario_.routing_with_snapshots)
    open_input(scenario_, input_network_snapshots_file, scenario_.input_network_snapshots_file_path_name,
               "read_network_snapshots/routing_with_snapshots is enabled but network snapshots file",
               "cannot be opened.");
  if (scenario_.read_normal_day_link_moe) {
    open_input(scenario_, normal_day_link_moe_file, scenario_.normal_day_link_moe_file_path_name,
               "read_normal_day_link_moe is enabled but reference link MOE file");
    skip_header(normal_day_link_moe_file);
  }
  if (scenario_.load_analyze_link_groups_from_file)
    open_input(scenario_, analyze_link_groups_file, scenario_.analyze_link_groups_file_path_name,
               "load_analyze_link_groups_from_file is enabled but analyze link groups file");
}

}  // namespace velmora
