#pragma once

#include <filesystem>
#include <vector>

#include "core/Units.h"

namespace velmora {

// The keys of the zone-to-zone skims.
struct Skim_Keys {
  bool write_skim_tables = false;
  bool read_skim_tables = false;
  bool generate_transit_skims = false;
  float skim_averaging_factor = 0;
  int skim_nodes_per_zone = 0;
  int skim_interval_length_minutes = 0;
  float skim_minimum_sov_speed = 0;
  std::filesystem::path input_highway_skim_file;
  std::filesystem::path input_transit_skim_file;
  std::filesystem::path output_highway_skim_file;
  std::filesystem::path output_transit_skim_file;
  std::vector<Hours> time_of_day_period_endpoint_hours;
  bool do_skimming = false;
  bool use_skim_intervals = false;
  bool use_skim_intervals_from_previous = false;
  std::vector<Minutes> skim_interval_endpoint_minutes;
};

}  // namespace velmora
