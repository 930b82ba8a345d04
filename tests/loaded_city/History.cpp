/*
 * Builds the record ids and the zeroed rows of an earlier run from a network's roads and turns,
 * writes them to an HDF5 file with an empty SQLite database beside it, and points a city's
 * scenario at the pair. The measures stay open to change between construction and `add_to`, which
 * writes whatever they hold by then.
 */
#include "loaded_city/History.h"

#include <fstream>
#include <utility>

#include "repository/HDF5_Read_Write.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace city {
namespace {

using velmora::HDF5_Read_Write;

// Links that aren't roads get no record. The order of the container becomes the order of the
// columns.
std::vector<int> road_codes(const Network& network) {
  std::vector<int> codes;
  for (const Link* link : network._links_container) {
    if (link->is_road()) codes.push_back(link->uuid);
  }
  return codes;
}

std::vector<int> turn_ids(const Network& network) {
  std::vector<int> ids;
  for (const Turn_Movement* turn : network._turn_movements_container) ids.push_back(turn->dbid);
  return ids;
}

void write(const History::Measure& measure, velmora::h5::File& file, const std::string& group, const std::string& table,
           const std::string& id_table) {
  // `claimed_rows` is passed on apart from the rows themselves, so the two can differ.
  const auto& [ids, rows, claimed_rows, attributes] = measure;
  HDF5_Read_Write::Create_Array(file, group, id_table, ids, ids.size(), 0);
  for (std::size_t row = 0; row < rows.size(); ++row)
    HDF5_Read_Write::Write_Matrix(file, group, table, rows[row], row, claimed_rows, rows[row].size(), 0);
  for (const auto& [name, value] : attributes) HDF5_Read_Write::Write_Attribute(file, group, name, value);
}

}  // namespace

// Members are initialized in the order of their declaration, so `ids` already holds the moved
// vector where its size is taken.
History::Measure::Measure(std::vector<int> record_ids)
    : ids(std::move(record_ids)),
      rows(2, std::vector<float>(ids.size())),
      attributes{{"num_records", ids.size()}, {"num_timesteps", 24}, {"timestep", 3600}, {"start_time", 0}} {}

History::History(const Network& network) : links(road_codes(network)), turns(turn_ids(network)) {}

void History::add_to(City& city, const std::filesystem::path& folder) const {
  velmora::h5::File file(folder / "earlier.h5", velmora::h5::File::truncate);
  write(links, file, "link_moe", "link_travel_time", "link_uids");
  write(turns, file, "turn_moe", "turn_penalty_by_entry", "turn_uids");
  std::ofstream{folder / "earlier.sqlite"};  // An empty file is an empty database.
  city.scenario["time_dependent_routing"] = "true";
  // Names only the database; earlier.h5 has the same folder and stem.
  city.scenario["input_result_database_name"] = '"' + (folder / "earlier.sqlite").string() + '"';
}

}  // namespace city
