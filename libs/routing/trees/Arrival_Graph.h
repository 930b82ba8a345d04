#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "core/Grouped.h"
#include "core/Model.h"
#include "core/Prefetch.h"
#include "routing/Open_Set.h"
#include "routing/multimodal/Multimodal_Graph.h"

namespace velmora {

// The multimodal graph without its roads, for trees that price a link only by its kind and that of the link before: all
// who get to a node by the same kind of link are then as good as one. An arrival is such a node and kind; there are far
// fewer of them than links.
class Arrival_Graph {
 public:
  // It costs `change_penalty` to go on by another kind of link.
  Arrival_Graph(const Multimodal_Graph& graph, float change_penalty);

  // Calls `arrive(Node, bool on_foot, float cost)` for each arrival that can be reached from the starts of these links,
  // by ascending cost. For any thread.
  template <class Arrive>
  void grow(std::span<Link* const> origins, Arrive arrive) const;

 private:
  using Arrival = std::uint32_t;

  // A link that leaves a node.
  struct Step {
    float cost;
    Arrival to;
  };

  struct Record {
    Node node;
    std::uint32_t first_step;  // of those that leave the node by the same kind of link
    std::uint32_t end_step;
    bool on_foot;
  };

  void add_arrivals(const Multimodal_Graph& graph);
  void add_steps(const Multimodal_Graph& graph);
  Arrival arrival_by(const Multimodal_Edge& edge) const;

  const Multimodal_Graph& graph_;
  const float change_penalty_;
  Grouped<Link_Components::Types::Link_Type_Keys> kinds_;  // by node, those by which one may get there
  std::vector<Record> arrivals_;                           // in the order of `kinds_`
  Grouped<Step> steps_;                                    // by node, kind by kind
};

template <class Arrive>
void Arrival_Graph::grow(std::span<Link* const> origins, Arrive arrive) const {
  std::vector<float> costs(arrivals_.size(), unreached);
  std::vector<bool> is_reached(steps_.size());
  Open_Set open;
  const auto offer = [&](Arrival arrival, float cost) {
    if (!(cost < costs[arrival])) return;
    costs[arrival] = cost;
    open.push({cost, Edge{arrival}, cost});
  };
  for (const Link* origin : origins)
    if (const Edge edge = graph_.links().edge_of(origin); edge != no_edge && graph_._heuristic_cost(edge) < unreached)
      offer(arrival_by(graph_.edge(edge)), graph_._heuristic_cost(edge));

  while (!open.empty()) {
    const Open_Set::Entry entry = open.pop();
    if (entry.cost != costs[number(entry.edge)]) continue;
    // A search waits mostly for memory, so it is told early what will be read.
    const auto upcoming = open.upcoming();
    if (constexpr std::size_t lead = 8; upcoming.size() >= lead)
      prefetch(&arrivals_[number(upcoming[upcoming.size() - lead].edge)]);
    if (constexpr std::size_t lead = 4; upcoming.size() >= lead)
      prefetch(steps_.values().data() + arrivals_[number(upcoming[upcoming.size() - lead].edge)].first_step);
    const Record& here = arrivals_[number(entry.edge)];
    arrive(here.node, here.on_foot, entry.cost);
    const std::span<const Step> steps = steps_.values();
    for (std::uint32_t i = here.first_step; i < here.end_step; ++i) offer(steps[i].to, entry.cost + steps[i].cost);
    // Who comes later, by another kind of link, gets nobody further who has to change.
    if (is_reached[here.node]) continue;
    is_reached[here.node] = true;
    for (std::uint32_t i = steps_.first(here.node); i < steps_.first(here.node + 1); ++i)
      if (i < here.first_step || i >= here.end_step) offer(steps[i].to, entry.cost + (steps[i].cost + change_penalty_));
  }
}

}  // namespace velmora
