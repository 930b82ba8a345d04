#pragma once

#include <atomic>
#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "routing/Edge.h"
#include "routing/multimodal/Multimodal_Graph.h"

namespace velmora {

// The weighted seconds from the start of any link of a zone to the end of each walkway, on which every trip by transit
// ends. All walkways that leave a node are best entered by the same way to it, so only the cost of that is kept: one
// flat array with a row for each zone, which takes no memory until it is filled.
class Zone_Costs {
 public:
  // What a tree from one zone finds, while it grows.
  class Row {
   public:
    Row(const Multimodal_Graph& graph, float change_penalty, std::span<float> arrivals)
        : graph_(graph), change_penalty_(change_penalty), arrivals_(arrivals) {}

    // The tree may start with this edge.
    void start_with(Edge edge) { arrivals_[graph_.edge(edge).from] = 0; }
    // It has got to a node by a walkway or by another type of link, and by none of the same type for less.
    void arrive(Node node, bool on_foot, float cost);

   private:
    const Multimodal_Graph& graph_;
    const float change_penalty_;
    const std::span<float> arrivals_;
  };

  // `change_penalty` is what it costs to go on by another type of link. `graph` has to outlive this.
  Zone_Costs(const Multimodal_Graph& graph, std::size_t zone_count, float change_penalty);

  std::size_t zone_count() const { return filled_.size(); }

  // Has `write(Row)` enter a zone's costs, and then shows them to readers. Once for each zone; different zones may be
  // filled at the same time.
  template <class Write>
  void fill(int zone_index, Write write) {
    write(Row(graph_, change_penalty_, blank_row(zone_index)));
    filled_[zone_index].store(true, std::memory_order_release);
  }

  // The mean cost from a zone to the ends of these edges, for any thread. Nothing is known if there is no such zone or
  // no edge, if one of them is no walkway, or if the zone's tree hasn't run or didn't reach it.
  std::optional<float> mean_cost(int zone_index, std::span<const Edge> destinations) const;

 private:
  float* row(int zone_index) const { return arrivals_.get() + static_cast<std::size_t>(zone_index) * node_count_; }
  std::span<float> blank_row(int zone_index);

  const Multimodal_Graph& graph_;
  const float change_penalty_;
  const std::size_t node_count_;
  std::unique_ptr<float[]> arrivals_;  // by zone and node; negative where one arrives by another type than a walkway
  std::vector<std::atomic<bool>> filled_;  // by zone
};

}  // namespace velmora
