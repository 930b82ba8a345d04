#pragma once

#include <array>
#include <cstddef>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "core/Model.h"
#include "omx-cpp/OMXMatrix.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/skims/Skim_Row.h"

namespace velmora {

// Reads the skims of an earlier run. Each period has matrices named after its end in minutes, such as "auto_360_time"
// in the highway file and "BUS_360_fare" in the transit file; they hold minutes, metres and money.
// Whatever doesn't fit the network is fatal.
class Skim_File_Reader {
 public:
  // Opens the files; `transit_file` may be empty. No road trip will be slower than `least_speed`, in miles per hour.
  Skim_File_Reader(const std::filesystem::path& highway_file, const std::filesystem::path& transit_file,
                   std::span<Zone* const> zones, float least_speed);

  // The ends of the highway file's periods, in minutes; there may be none.
  const std::vector<float>& period_ends() const { return period_ends_; }

  // The values of the period that ends at `end_minute`; empty if the run that wrote the files never came to it.
  Skim_Rows read(int end_minute);

 private:
  // False if no value was ever written.
  bool read_roads(const std::string& prefix, Skim_Rows& rows);
  void warn_of_other_units(const std::string& prefix, double speed);
  void read_transit(const std::string& prefix, Vehicle_Type_Keys mode, Skim_Rows& rows);
  std::span<const float> read_matrix(OMXMatrix& file, const std::string& name, std::size_t buffer);

  std::span<Zone* const> zones_;
  int zone_count_;
  float least_speed_;
  OMXMatrix highway_;
  std::optional<OMXMatrix> transit_;
  std::vector<float> period_ends_;
  bool has_odd_units_ = false;
  std::array<std::vector<float>, 6> buffers_;  // a matrix each
};

}  // namespace velmora
