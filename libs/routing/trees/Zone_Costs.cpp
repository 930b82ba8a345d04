#include "routing/trees/Zone_Costs.h"

#include <algorithm>
#include <iterator>

#include "core/Huge_Pages.h"

namespace velmora {

Zone_Costs::Zone_Costs(std::size_t zone_count, std::size_t edge_count)
    : edge_count_(edge_count),
      costs_(std::make_unique_for_overwrite<float[]>(zone_count * edge_count)),
      filled_(zone_count) {
  prefer_huge_pages(costs_.get(), zone_count * edge_count * sizeof(float));  // a search reads from many rows
}

std::optional<float> Zone_Costs::mean_cost(int zone_index, std::span<const Edge> destinations) const {
  if (zone_index < 0 || zone_index >= std::ssize(filled_) || destinations.empty()) return std::nullopt;
  if (!filled_[zone_index].load(std::memory_order_acquire)) return std::nullopt;
  float mean = 0;
  float count = 0;
  for (const Edge destination : destinations) {
    const float cost = row(zone_index)[number(destination)];
    if (cost >= unreached) return std::nullopt;
    mean += (cost - mean) / ++count;
  }
  return mean;
}

std::span<float> Zone_Costs::blank_row(int zone_index) {
  const std::span costs(row(zone_index), edge_count_);
  std::ranges::fill(costs, unreached);
  return costs;
}

}  // namespace velmora
