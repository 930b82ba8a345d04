#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "routing/Edge.h"

namespace velmora {

// The weighted seconds from the start of any link of a zone to the end of each edge of the multimodal graph: one flat
// array with a row for each zone, gigabytes in a large region. A row takes no memory until it is filled.
class Zone_Costs {
 public:
  Zone_Costs(std::size_t zone_count, std::size_t edge_count);

  std::size_t zone_count() const { return filled_.size(); }

  // Has `write(std::span<float>)` enter a zone's costs, by edge, in a row that holds `unreached`, and then shows the
  // row to readers. Once for each zone; different zones may be filled at the same time.
  template <class Write>
  void fill(int zone_index, Write write) {
    write(blank_row(zone_index));
    filled_[zone_index].store(true, std::memory_order_release);
  }

  // The mean cost from a zone to these edges, for any thread. Nothing is known if there is no such zone or no edge, or
  // if the zone's tree hasn't run or didn't reach one of them.
  std::optional<float> mean_cost(int zone_index, std::span<const Edge> destinations) const;

 private:
  float* row(int zone_index) const { return costs_.get() + static_cast<std::size_t>(zone_index) * edge_count_; }
  std::span<float> blank_row(int zone_index);

  std::size_t edge_count_;
  std::unique_ptr<float[]> costs_;
  std::vector<std::atomic<bool>> filled_;  // by zone
};

}  // namespace velmora
