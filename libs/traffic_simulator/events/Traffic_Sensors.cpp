/*
 * Numbers the weakly connected parts of a directed graph by adding each edge's reverse and
 * flooding from every node that has no number yet.
 */
#include "traffic_simulator/events/Traffic_Sensors.h"

namespace Traffic_Management_Center_Components::Types {

void Digraph::add_edge(int from, int to) {
  adjacency[from].push_back(to);
  // Gives a node without outgoing edges an empty list, so that `at` finds it in the search.
  adjacency.try_emplace(to);
}

WeakCC::WeakCC(const Digraph& graph) {
  Digraph both_ways = graph;
  for (const auto& [from, heads] : graph.adjacency)
    for (const int to : heads) both_ways.add_edge(to, from);

  for (const auto& [node, heads] : graph.adjacency) {
    if (component_of_node.contains(node)) continue;
    dfs(both_ways, node);
    ++count;
  }
}

void WeakCC::dfs(const Digraph& both_ways, int start) {
  for (std::vector<int> open = {start}; !open.empty();) {
    const int node = open.back();
    open.pop_back();
    // A node may be pushed repeatedly; only its first visit counts, which also ends cycles.
    if (!component_of_node.emplace(node, count).second) continue;
    const std::vector<int>& heads = both_ways.adjacency.at(node);
    open.insert(open.end(), heads.begin(), heads.end());
  }
}

}  // namespace Traffic_Management_Center_Components::Types
