#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <limits>
#include <vector>

#include "core/Model.h"
#include "routing/Link_Graph.h"

namespace Routing_Components {

// A measure of an earlier run: a value for each record in each time step. Times are seconds.
struct H5_Data_Array {
  // In place of a value that is missing or isn't finite. No comparison with it holds.
  static constexpr float none = std::numeric_limits<float>::quiet_NaN();

  std::uint32_t record_count = 0;
  std::uint32_t start_time = 0;
  std::uint32_t time_step = 1;
  std::uint32_t end_time = 1;
  std::vector<float> values;      // step after step, and a last row of `none` for the hours that the file lacks
  std::vector<float> least = {};  // of each record over all steps; infinite if it has no value
  bool is_whole = false;          // it has every hour, and no value is `none` or below 0
  std::uint32_t known_turns = 0;  // the file has the first so many of the network's turn movements
  float clock_at_start = 0;       // the steps go by the clock, but departures count from the start of the scenario

  // The step that has this time of day, or the row after the last. Where the table ends it repeats by whole days.
  std::uint32_t bin(float time) const;
  // The values of all records in one step.
  const float* row(std::uint32_t bin) const { return values.data() + std::size_t{bin} * record_count; }
  float value(std::uint32_t bin, std::uint32_t record) const { return row(bin)[record]; }
};

}  // namespace Routing_Components
using Routing_Components::H5_Data_Array;

namespace velmora {

// The turn penalties, by the time of entering the inbound link, in the HDF5 file beside a result database. A turn
// movement's record is the number of its turn in `roads`, so that a search reads those of one link together. Turns that
// the file lacks have `none`. It is fatal if the file is not whole, or comes from a run over another network.
H5_Data_Array read_historical_turn_penalties(const std::filesystem::path& result_database, const Network& network,
                                             const Link_Graph& roads);

}  // namespace velmora
