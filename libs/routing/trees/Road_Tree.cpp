/*
 * Grows a tree of the fastest ways over the roads and turns its labels into entries with time,
 * tolls and distance. `_compute_static_network_tree` picks the steps, static or time-dependent,
 * and `grow_road_tree` runs the shared search on them by way of `Road_Tree_Rule`. Money and
 * distance are summed beside the search, as each edge is settled, and read again for the report.
 * The labels belong to the caller's search state, so the answer is copied out before its scope
 * ends.
 */
#include "routing/trees/Road_Tree.h"

#include <algorithm>
#include <limits>
#include <memory>

#include "core/Clock.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/road/Road_Rules.h"
#include "routing/trees/Tree_Search.h"
#include "traffic_simulator/Link.h"

namespace velmora {
namespace {

// Driving costs it nothing, and at its value of time tolls don't move it off the fastest way.
constexpr Routable_Agent tree_agent = {.value_of_time = std::numeric_limits<float>::max(), .cost_per_mile = 0};

// `Static_Steps` or `Time_Dependent_Steps`, as a rule for `grow_tree`.
template <class Steps>
struct Road_Tree_Rule {
  // Nothing is added for the way that remains, so edges are settled by the cost so far, as a tree
  // without a destination needs.
  static constexpr auto no_estimate = [](Edge) { return 0.0f; };

  const Link_Graph& links() const { return steps.graph.links(); }
  void start(Search_State& state, Edge origin) const {
    Label_Origin(state, steps.graph, origin, 0, prices, no_estimate);
  }
  void expand(Search_State& state, Search_State::Settled from) const {
    Visit_Neighbors(state, steps, from, prices, no_estimate);
  }

  // Only a reference, so the steps have to outlive the rule. A temporary that is passed to
  // `grow_road_tree` does, as it lasts until that call has returned.
  const Steps& steps;
  Road_Prices prices{tree_agent, Vehicle_Type_Keys::SOV};
};

struct Totals {
  float money;
  float distance;
};

// Origins have no parent and get no entry. Edges that were labelled but not settled are included,
// with the best parent found so far.
std::unordered_map<int, int> parents_in(const Search_State& state, const Link_Graph& links) {
  std::unordered_map<int, int> parents;
  for (const Edge edge : state.touched())
    if (state.parent(edge) != no_edge) parents[links.link(edge)->uuid] = links.link(state.parent(edge))->uuid;
  return parents;
}

template <class Steps>
Road_Tree grow_road_tree(Search_State& state, const Steps& steps, const Road_Tree_Query& query) {
  const Road_Tree_Rule<Steps> rule{steps};
  const Link_Graph& links = rule.links();
  const Search_State::Scope scope(state);

  // A parent is always settled, so only those edges need to keep their totals, and only they write to this memory.
  const auto settled_totals = std::make_unique_for_overwrite<Totals[]>(links.edge_count());
  // An origin starts from zero and counts in full: after an origin of 200 m, a next link of 300 m
  // ends at 500 m. The parent's totals have to be written before this is called, as that memory
  // starts uninitialised.
  const auto totals_of = [&](Edge edge) {
    const Totals before = state.parent(edge) == no_edge ? Totals{} : settled_totals[number(state.parent(edge))];
    const Road_Edge& road = steps.graph.edge(edge);
    return Totals{before.money + rule.prices.money(road), before.distance + road.length};
  };
  grow_tree(state, rule, query.origins, [&](Search_State::Settled settled) {
    // The totals are stored before the edge is expanded, so they are there for whatever follows
    // it. With a limit of 1000, a link that ends at 1000 m goes on and one at 1001 m stops the
    // search. Edges come by cost and not by distance, so shorter ways may still be unexplored
    // then.
    const Totals& totals = settled_totals[number(settled.edge)] = totals_of(settled.edge);
    return query.limit > 0 && totals.distance > query.limit ? Growth::stop : Growth::go_on;
  });

  Road_Tree tree;
  const auto report = [&](Edge edge) {
    // Skips targets that aren't in the road graph and those never reached. An edge still open when
    // the limit ended the search is reported with its label so far; its parent is settled, so its
    // totals can be summed.
    if (edge == no_edge || (!state.is_closed(edge) && state.open_cost(edge) >= unreached)) return;
    const Totals totals = totals_of(edge);
    tree.entries.push_back({links.link(edge), state.time(edge), totals.money, totals.distance});
  };
  if (query.targets)
    for (const Link* target : *query.targets) report(links.edge_of(target));
  else
    std::ranges::for_each(state.touched(), report);
  if (query.with_parents) tree.parents = parents_in(state, links);
  std::ranges::sort(tree.entries, {}, [](const Road_Tree::Entry& entry) { return entry.link->internal_id; });
  return tree;
}

}  // namespace
}  // namespace velmora

velmora::Road_Tree Routable_Network::_compute_static_network_tree(const velmora::Road_Tree_Query& query) {
  using namespace velmora;
  // The two kinds of steps are different types, so each branch calls its own instance of
  // `grow_road_tree`.
  if (!graphs_.time_dependent_graph)
    return grow_road_tree(road_labels(), Static_Steps{graphs_.static_graph, tree_agent.use_mask}, query);
  const Blend_Parameters history_only;
  const auto steps = graphs_.time_dependent_graph->steps(history_only, tree_agent.gap, velmora::now());
  return grow_road_tree(road_labels(), steps, query);
}
