/*
 * Keeps the best arrival for each zone and node in a single float, whose sign bit tells how one
 * arrived, and averages trip costs from it. `fill` blanks a row, has it written and then sets the
 * zone's flag with release; `mean_cost` loads that flag with acquire, and so sees the whole row.
 */
#include "routing/trees/Zone_Costs.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "core/Huge_Pages.h"

namespace velmora {

// Compares arrivals as if one walked on, so other types bear the penalty. With a penalty of 150
// and 400 stored on foot, a transit arrival at 300 counts as 450 and loses; at 200 it counts as
// 350 and is stored as -200. signbit also tells -0 from 0.
void Zone_Costs::Row::arrive(Node node, bool on_foot, float cost) {
  const auto with_change = [this](float arrival) {
    return std::signbit(arrival) ? change_penalty_ - arrival : arrival;
  };
  const float arrival = on_foot ? cost : -cost;
  if (with_change(arrival) < with_change(arrivals_[node])) arrivals_[node] = arrival;
}

Zone_Costs::Zone_Costs(const Multimodal_Graph& graph, std::size_t zone_count, float change_penalty)
    : graph_(graph),
      change_penalty_(change_penalty),
      node_count_(graph.node_count()),
      arrivals_(std::make_unique_for_overwrite<float[]>(zone_count * node_count_)),
      filled_(zone_count) {
  prefer_huge_pages(arrivals_.get(), zone_count * node_count_ * sizeof(float));  // a search reads from many rows
}

// The sum has the order in which a tree adds up: its costs are the same to the last digit.
std::optional<float> Zone_Costs::mean_cost(int zone_index, std::span<const Edge> destinations) const {
  if (zone_index < 0 || zone_index >= std::ssize(filled_) || destinations.empty()) return std::nullopt;
  // Until the flag is set the row may be uninitialised or half written, so this must precede any
  // read of it.
  if (!filled_[zone_index].load(std::memory_order_acquire)) return std::nullopt;
  float mean = 0;
  float count = 0;
  for (const Edge destination : destinations) {
    const Multimodal_Edge& walkway = graph_.edge(destination);
    const float arrival = row(zone_index)[walkway.from];
    if (walkway.way != Way::walk || arrival >= unreached) return std::nullopt;
    const float step = graph_._heuristic_cost(destination) + (std::signbit(arrival) ? change_penalty_ : 0);
    // A running mean: costs of 400 and 500 give 400, then 400 + 100 / 2 = 450.
    mean += (std::abs(arrival) + step - mean) / ++count;
  }
  return mean;
}

std::span<float> Zone_Costs::blank_row(int zone_index) {
  const std::span arrivals(row(zone_index), node_count_);
  std::ranges::fill(arrivals, unreached);
  return arrivals;
}

}  // namespace velmora
