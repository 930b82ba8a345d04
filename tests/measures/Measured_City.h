#pragma once

#include <map>
#include <sstream>
#include <string>
#include <vector>

#include "loaded_city/Cars.h"
#include "loaded_city/Roads.h"
#include "repository/HDF5_Read_Write.h"
#include "scenario_manager/Scenario.h"

namespace measures_test {

using namespace city;
using Keys = std::map<std::string, std::string>;

inline constexpr Grid grid;

// Links of 200 m and 20 s with one lane, without signs or signals. A trip ends on entering its last link.
inline const std::vector<int> street = {grid.eastward(0, 0), grid.eastward(1, 0), grid.eastward(2, 0)};

inline std::string quoted(const std::string& text) { return '"' + text + '"'; }

// The shared city from 06:00 to 06:10, with a result file unless the keys say otherwise.
inline City city_with(Keys keys) {
  City city;
  keys.insert({{"starting_time_hh_mm", quoted("06:00")},
               {"ending_time_hh_mm", quoted("06:10")},
               {"enroute_switching_enabled", "false"},
               {"output_link_moe_for_assignment_interval", "true"},
               {"output_turn_movement_moe_for_assignment_interval", "true"}});
  for (const auto& [key, value] : keys) city.scenario[key] = value;
  return city;
}

// A run, and what it has written.
class Measured_City : public Roads {
 public:
  explicit Measured_City(const City& city) : Roads(city, quendar::Start_Settings::for_a_day(2)) {}

  // One record's values in a table of the result file.
  std::vector<float> column(const char* group, const char* table, std::size_t record) const {
    using velmora::HDF5_Read_Write;
    const velmora::h5::File file = HDF5_Read_Write::Open_For_Reading(scenario().output_result_h5_name);
    const std::size_t records = HDF5_Read_Write::Read_Matrix_Shape(file, group, table).cols;
    const std::vector<float> all = HDF5_Read_Write::Read_Matrix_Into_Array<float>(file, group, table);
    std::vector<float> values;
    for (std::size_t i = record; i < all.size(); i += records) values.push_back(all[i]);
    return values;
  }

  // The lines of an output file that begin so.
  std::vector<std::string> lines(const char* file, const std::string& start = "") const {
    std::istringstream text(support::read_file(scenario().output_directory / file));
    std::vector<std::string> found;
    for (std::string line; std::getline(text, line);)
      if (line.starts_with(start)) found.push_back(line);
    return found;
  }

  Cars cars;
};

}  // namespace measures_test
