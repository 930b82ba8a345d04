/*
 * Condenses the multimodal graph into arrivals, one for each node and kind of usable link that
 * ends there, and steps, one for each usable link that leaves a node. The constructor collects the
 * kinds first, because a step names its target by the place of that arrival among them. The steps
 * of a node are then sorted by kind, so that an arrival can hold those of its own kind as one
 * range, which `grow` follows without the change penalty.
 */
#include "routing/trees/Arrival_Graph.h"

#include <algorithm>

namespace velmora {
namespace {

using Kind = Link_Components::Types::Link_Type_Keys;

// Calls `use(edge)` for each link of these that a tree can follow.
template <class Edges, class Use>
void for_each_usable(const Multimodal_Graph& graph, const Edges& edges, Use use) {
  for (const Edge edge : edges)
    if (graph._heuristic_cost(edge) < unreached) use(edge);
}

}  // namespace

Arrival_Graph::Arrival_Graph(const Multimodal_Graph& graph, float change_penalty)
    : graph_(graph), change_penalty_(change_penalty) {
  add_arrivals(graph);
  add_steps(graph);
}

void Arrival_Graph::add_arrivals(const Multimodal_Graph& graph) {
  std::vector<std::uint32_t> kinds(graph.node_count());  // a bit for each
  for_each_usable(graph, graph.links().edges(),
                  [&](Edge edge) { kinds[graph.edge(edge).to] |= 1u << graph.edge(edge).type; });
  for (const std::uint32_t known : kinds) {
    // A node that no usable link enters still gets its empty group, or the groups after it would
    // belong to the wrong nodes. Bits 1010 append the kinds 1 and 3, in that order.
    kinds_.add();
    for (std::uint32_t kind = 0; known >> kind; ++kind)
      if (known >> kind & 1) kinds_.append(static_cast<Kind>(kind));
  }
}

void Arrival_Graph::add_steps(const Multimodal_Graph& graph) {
  std::vector<Edge> leaving;
  const auto kind_of = [&](Edge edge) { return graph.edge(edge).type; };
  for (Node node = 0; node < graph.node_count(); ++node) {
    leaving.clear();
    for_each_usable(graph, indexes(graph.first_leaving(node), graph.first_leaving(node + 1)),
                    [&](Edge edge) { leaving.push_back(edge); });
    std::ranges::stable_sort(leaving, {}, kind_of);
    steps_.add();
    for (const Edge edge : leaving) steps_.append({graph._heuristic_cost(edge), arrival_by(graph.edge(edge))});
    // Records are added in the order of `kinds_`, which makes their index the number that
    // `arrival_by` returns. A kind that enters the node but doesn't leave it gets an empty range.
    for (const Kind kind : kinds_.group(node)) {
      const auto same = std::ranges::equal_range(leaving, kind, {}, kind_of);
      // If the steps of the node begin at 10 and leave by the kinds 1, 1 and 3, kind 1 gets the
      // range from 10 to 12 and kind 3 that from 12 to 13, ends excluded.
      const auto first = static_cast<std::uint32_t>(steps_.first(node) + (same.begin() - leaving.begin()));
      arrivals_.push_back({.node = node,
                           .first_step = first,
                           .end_step = first + static_cast<std::uint32_t>(same.size()),
                           .on_foot = kind == Link_Components::Types::WALK});
    }
  }
}

// The edge has to be usable: for a kind that isn't listed at its end node, the result would be the
// number after that node's last arrival. It reads `kinds_` alone, so steps can point to arrivals
// that have no record yet.
auto Arrival_Graph::arrival_by(const Multimodal_Edge& edge) const -> Arrival {
  const auto kinds = kinds_.group(edge.to);
  return kinds_.first(edge.to) + static_cast<Arrival>(std::ranges::find(kinds, edge.type) - kinds.begin());
}

}  // namespace velmora
