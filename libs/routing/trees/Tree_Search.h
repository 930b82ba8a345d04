// The one search behind all one-to-all trees.
#pragma once

#include <span>

#include "routing/Link_Graph.h"
#include "routing/Search_State.h"

namespace velmora {

// What a tree does with an edge whose cost has just become final.
enum class Growth { go_on, stop };

// Settles edges by ascending cost from those of `origins` that are in the graph, until `visit(Search_State::Settled)`
// says `stop` or none is left. The rule knows the graph and its costs: `links()`, `start(state, origin)` to label an
// origin, and `expand(state, settled)` to label what follows an edge. The caller holds the state's `Scope`.
template <class Rule, class Visit>
void grow_tree(Search_State& state, const Rule& rule, std::span<Link* const> origins, Visit visit) {
  for (const Link* link : origins)
    if (const Edge origin = rule.links().edge_of(link); origin != no_edge) rule.start(state, origin);
  while (const auto settled = state.settle_next()) {
    if (visit(*settled) == Growth::stop) return;
    rule.expand(state, *settled);
  }
}

}  // namespace velmora
