/*
 * Fills the skim matrices for the given periods and writes them as two OMX files, one for cars and
 * one for transit. The values can be changed through `at`, `connect` and the public fields until
 * `city` or `add_to` writes them; later changes don't reach files already written.
 */
#include "loaded_city/Skim_Files.h"

#include <array>
#include <cmath>
#include <utility>

#include "omx-cpp/OMXMatrix.h"

// `ends` is declared before `interval_count`, so it already holds the moved vector when its size
// is taken.
Skim_Files::Skim_Files(std::vector<float> period_ends)
    : ends(std::move(period_ends)), interval_count(static_cast<int>(ends.size())) {
  for (const float end : ends) {
    // Rounded to a whole number for the name: a period that ends at 1440 gives "auto_1440_time".
    const std::string period = '_' + std::to_string(std::lround(end));
    for (const auto& [metric, value] : {std::pair{"_time", 10.0f}, {"_distance", 1609.344f}, {"_cost", 3.0f}})
      matrices["auto" + period + metric].assign(4, value);
    for (const char* mode : {"BUS", "RAIL", "PARK_AND_RIDE", "PARK_AND_RAIL", "RIDE_AND_UNPARK", "TNC_AND_RIDE"}) {
      matrices[mode + period + "_time"].assign(4, 5.6713724e36f);
      for (const char* metric : {"_walk_access_time", "_auto_access_time", "_wait_time", "_transfers", "_fare"})
        matrices[mode + period + metric].assign(4, 0);
    }
  }
}

// Takes a name such as "BUS_1440". One for which the constructor made no matrices throws, as `at`
// looks up without inserting. Transfers stay at 0.
void Skim_Files::connect(const std::string& mode_and_period) {
  at(mode_and_period + "_time") = 30;
  at(mode_and_period + "_walk_access_time") = 10;
  at(mode_and_period + "_wait_time") = 5;
  at(mode_and_period + "_fare") = 2;
}

// The settings of the returned city point into `folder_`, which belongs to this object.
city::City Skim_Files::city() const {
  city::City city;
  add_to(city, folder_.path());
  return city;
}

void Skim_Files::add_to(city::City& city, const std::filesystem::path& folder) const {
  write(folder / "highway.omx", true);
  write(folder / "transit.omx", false);
  city.scenario["read_skim_tables"] = "true";
  city.scenario["input_highway_skim_file"] = '"' + (folder / "highway.omx").string() + '"';
  city.scenario["input_transit_skim_file"] = '"' + (folder / "transit.omx").string() + '"';
}

void Skim_Files::write(const std::filesystem::path& name, bool highway) const {
  std::vector<std::string> tables;
  // Only the start of the name decides: "BUS_1440_auto_access_time" is a transit table.
  for (const auto& [table, row] : matrices)
    if (table.starts_with("auto") == highway) tables.push_back(table);

  // Rows follow `zones` while the columns have a number of their own, so the matrices needn't be
  // square.
  const int rows = static_cast<int>(zones.size());
  OMXMatrix file;
  file.createFile(static_cast<int>(tables.size()), rows, columns, tables, name, zones_name, 0);
  file.writeMapping(zones_name, zones);
  file.writeAttributeInt("interval_count", std::array{interval_count}, OMXMatrix::ROOT);
  file.writeAttributeFloat("update_intervals", ends, OMXMatrix::ROOT);
  // Rows are numbered from 1. Each gets the same values, and `columns` must not exceed the length
  // of the stored row.
  for (const std::string& table : tables)
    for (int row = 1; row <= rows; ++row) file.writeRow(table, row, std::span(matrices.at(table)).first(columns));
  file.closeFile();
}
