// The cost rules of the trees over the multimodal graph. An agent says what an origin costs and what a step from one
// edge to the next adds; `unreached` or more keeps the tree off an edge.
#pragma once

#include "routing/Search_State.h"
#include "routing/multimodal/Multimodal_Graph.h"

namespace velmora {

// Metres on foot.
struct Walk_Tree_Agent_Implementation {
  float start(const Multimodal_Graph& graph, Edge origin) const { return graph._walk_cost(origin); }
  float step(const Multimodal_Graph& graph, Edge, Edge next) const { return graph._walk_cost(next); }
};

// Metres on foot to the start of a link, so that the roads beside the walkways are reached too.
struct Walk_to_Drive_Agent_Implementation {
  float start(const Multimodal_Graph&, Edge) const { return 0; }
  float step(const Multimodal_Graph& graph, Edge current, Edge) const { return graph._walk_cost(current); }
};

// Seconds by car at free flow. Turns cost nothing on this graph.
struct Drive_to_Transit_Tree_Agent_Implementation {
  float start(const Multimodal_Graph& graph, Edge origin) const { return graph._drive_cost(origin); }
  float step(const Multimodal_Graph& graph, Edge, Edge next) const { return graph._drive_cost(next); }
};

// An agent on the multimodal graph, as a rule for `grow_tree`.
template <class Agent>
struct Multimodal_Tree_Rule {
  const Link_Graph& links() const { return graph.links(); }
  void start(Search_State& state, Edge origin) const { offer(state, origin, agent.start(graph, origin), no_edge); }
  void expand(Search_State& state, Search_State::Settled from) const {
    graph.for_each_successor(from.edge, all_ways, [&](Edge next, Turn) {
      offer(state, next, from.cost + agent.step(graph, from.edge, next), from.edge);
    });
  }

  static void offer(Search_State& state, Edge edge, float cost, Edge parent) {
    if (state.improves(edge, cost)) state.reach(edge, {.cost = cost, .parent = parent}, cost);
  }

  const Multimodal_Graph& graph;
  Agent agent;
};

}  // namespace velmora
