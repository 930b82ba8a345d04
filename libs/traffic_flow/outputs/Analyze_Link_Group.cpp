/*
 * Writes a CSV file of measures for each group of links that the scenario's definition file lists.
 * The reader takes the number of groups from the definition stream, resolves each group's link ids
 * in the network and has the network make one object for each group. That object opens its own
 * file and writes the header when it is made, then appends one row for each of its links whenever
 * it is handed the records of an interval. Closing it comes last and checks that the file took
 * everything.
 */
#include "traffic_flow/outputs/Analyze_Link_Group.h"

#include <sstream>
#include <string>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/String_Utilities.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_flow/outputs/Interval_Rows.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace velmora {
namespace {

// Analysis scripts know the columns by these names, though the values state their own units.
constexpr char header[] =
    "clock,time,link,dbid,direction,unode,dnode,link_type,travel_time_in_min,travel_time_sd_in_min,"
    "travel_delay_in_min,travel_delay_sd_in_min,queue_length,speed_in_mph,density_in_vpmpl,in_flow_rate_in_vphpl,"
    "out_flow_rate_in_vphpl,in_volume,out_volume,travel_time_ratio,speed_ratio,density_ratio,in_flow_ratio,"
    "out_flow_ratio,vht,vmt,volume_cum_MDT,volume_cum_HDT\n";

// The numbers of the line after the next, which is its title. A field that is no number gives 0.
std::vector<int> read_titled_line(std::istream& in) {
  std::string title, line;
  std::getline(std::getline(in, title), line);
  std::vector<std::string> fields;
  string_split(fields, line);
  std::vector<int> numbers;
  // The new element starts as 0 and the extraction fills it in place, so each field keeps its
  // position. A field "12abc" gives 12.
  for (const std::string& field : fields) std::istringstream(field) >> numbers.emplace_back();
  return numbers;
}

}  // namespace

std::vector<Analyze_Link_Group*> _read_analyze_link_groups(Network& network) {
  std::istream& in = the_run_files().analyze_link_groups_file;
  const std::vector<int> count = read_titled_line(in);

  std::vector<Analyze_Link_Group*> groups;
  // A count line without numbers, or with a count of 0 or less, gives no groups. Further numbers
  // on that line are ignored.
  for (int index = 0; !count.empty() && index < count.front(); ++index) {
    // The times don't limit the rows.
    if (read_titled_line(in).size() < 2)
      THROW_FATAL_ERROR(the_scenario().analyze_link_groups_file_path_name
                        << ": group " << index << " of " << count.front()
                        << " has no line with a start and an end time.");
    std::vector<const Link*> links;
    // Ids 12 and 15, where 15 exists in direction 0 only, give three links. An id that is listed
    // twice puts its links in the group twice, and so doubles their rows.
    for (const int id : read_titled_line(in))
      for (const int dir : {0, 1})
        if (const Link* link = network.get_link_ptr({id, dir}, /*allow_missing=*/true)) links.push_back(link);
    // A group none of whose ids are known is still made, so that its file has the header alone and
    // the later groups keep their numbers.
    groups.push_back(network.make<Analyze_Link_Group>(index, std::move(links)));
  }
  return groups;
}

}  // namespace velmora

namespace Analyze_Link_Group_Components::Implementations {

// The path is declared before the stream in the class, so it is ready when the stream opens it.
// Group 0 writes to moe_analyze_link_group_0.csv.
Analyze_Link_Group::Analyze_Link_Group_Implementation(int index, std::vector<const Link*> links)
    : _links(std::move(links)),
      _path(the_scenario().output_directory / ("moe_analyze_link_group_" + std::to_string(index) + ".csv")),
      _output_file(_path) {
  // A stream that failed to open also fails this write, so one test covers both cases.
  if (!(_output_file << header)) Log::warnStream() << "Cannot open file - " << _path;
}

void Analyze_Link_Group::close() {
  if (!_output_file.is_open()) return;
  // Closing writes out what is still buffered and can fail in doing so, hence the check comes
  // after it.
  _output_file.close();
  check_written(_output_file, _path);
}

void Analyze_Link_Group::_output_moe(int time, const Link_Records& records) {
  for (const Link* link : _links) {
    const auto& moe = records[link->internal_id];
    write_time_and_link(_output_file, time, *link);
    // The two "0 s" fields fill the columns of the standard deviations.
    _output_file << moe.link_travel_time << " s,0 s," << moe.link_travel_delay << " s,0 s," << moe.link_queue_length
                 << ',' << moe.link_speed << " mps";
    // The order must follow the header from the density column on, as nothing else ties a value to
    // its column.
    for (const float value :
         {moe.link_density, moe.link_in_flow_rate, moe.link_out_flow_rate, moe.link_in_volume, moe.link_out_volume,
          moe.link_travel_time_ratio, moe.link_speed_ratio, moe.link_density_ratio, moe.link_in_flow_ratio,
          moe.link_out_flow_ratio, moe.vehicle_hours, moe.vehicle_miles, moe.volume_cum_MDT, moe.volume_cum_HDT})
      _output_file << ',' << value;
    _output_file << '\n';
  }
  // A file that never opened has had its warning, so its lost rows are not made fatal here.
  if (_output_file.is_open()) check_written(_output_file, _path);
}

}  // namespace Analyze_Link_Group_Components::Implementations
