/*
 * Does the work of the tree routers: each grows one tree from its `_origin` and leaves the result
 * where later routing looks it up. Searches on the multimodal graph go through
 * `grow_multimodal_tree`, and `find_nearest` ends them at the first link that fits. The zone
 * router grows on the arrival graph instead, and the truncated driving router on the roads. Tables
 * indexed by origin are written without a lock, since a router touches only its own origin's slot;
 * the parking marks are set atomically, and the maps by link pair are guarded by a lock.
 */
#include "routing/trees/Tree_Routers.h"

#include <algorithm>
#include <atomic>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "routing/trees/Tree_Agents.h"
#include "routing/trees/Tree_Search.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/places/Zone.h"

namespace Routing_Components::Implementations {
namespace {

using Settled = Search_State::Settled;

Tree_Results& results(Routable_Network& network) { return network._graph_pool().tree_results; }

Link& link_of(Routable_Network& network, Settled settled) {
  return *network._graph_pool().multimodal_graph->links().link(settled.edge);
}

// The labels are the worker's own and are held only until this returns, so `visit` has to copy out
// what should last.
template <class Agent, class Visit>
void grow_multimodal_tree(Routable_Network& network, Agent agent, std::span<Link* const> origins, Visit visit) {
  Search_State& state = network.tree_labels();
  const Search_State::Scope scope(state);
  grow_tree(state, Multimodal_Tree_Rule<Agent>{*network._graph_pool().multimodal_graph, agent}, origins, visit);
}

struct Nearest {
  Link* link = nullptr;
  float cost = unreached;
};

// The cheapest link to reach of those that are `wanted(const Link&)`.
template <class Agent, class Wanted>
Nearest find_nearest(Routable_Network& network, Agent agent, Link* origin, Wanted wanted) {
  // Links are settled by ascending cost, so the first that is wanted is also the cheapest, and the
  // origin itself may be it. If none is found, the link stays null and the cost `unreached`.
  Nearest nearest;
  grow_multimodal_tree(network, agent, {&origin, 1}, [&](Settled settled) {
    Link& link = link_of(network, settled);
    if (!wanted(link)) return Growth::go_on;
    nearest = {&link, settled.cost};
    return Growth::stop;
  });
  return nearest;
}

}  // namespace

void Dijkstra_for_Unparking::_Compute_Unparking_Dijkstra_Tree() {
  // A link is priced by the walk to its start: from an origin of 50 m over a walkway of 30 m, a
  // road is reached at 0 + 50 + 30 = 80.
  const Nearest road = find_nearest(checked_network(), Walk_to_Drive_Agent_Implementation{}, _origin,
                                    [](const Link& link) { return lets_people_out(link.link_type); });
  // Several trees may find the same road at once.
  if (road.link) std::atomic_ref(road.link->_has_parking).store(true, std::memory_order_relaxed);
}

void Dijkstra_for_Walk_to_Transit::_Compute_Walk_to_Transit_Dijkstra_Tree() {
  Routable_Network& network = checked_network();
  const Nearest walkway = find_nearest(network, Walk_Tree_Agent_Implementation{}, _origin,
                                       [](const Link& link) { return link._touches_transit; });
  // The origin's own length counts, so a walkway of 80 m that touches transit itself gets 80. The
  // table isn't resized here and must already have a slot for this id.
  results(network)._walk_to_transit_cost[_origin->internal_id] = walkway.cost;
}

void Dijkstra_for_Driving::_Compute_Driving_Dijkstra_Tree() {
  Routable_Network& network = checked_network();
  // Looks for the marks that `Dijkstra_for_Unparking` sets, so those trees have to be grown before
  // this one.
  const Nearest road = find_nearest(network, Drive_to_Transit_Tree_Agent_Implementation{}, _origin,
                                    [](const Link& link) { return link._has_parking; });
  results(network)._drive_to_parking_cost[_origin->internal_id] = road.cost;
}

void Dijkstra_for_Walking_Truncated::_Compute_Walking_Truncated_Dijkstra_Tree() {
  Routable_Network& network = checked_network();
  // The detour through 60 may move the limit by its last digit, which decides about a link that ends right there.
  const float limit = the_routing_parameters().walkThreshold / 60 * 60;
  std::vector<Walkable_Link>& walkable = results(network)._walkable_links[_origin->internal_id];
  grow_multimodal_tree(network, Walk_Tree_Agent_Implementation{}, {&_origin, 1}, [&](Settled settled) {
    // Later links are at least as far, so the first at the limit ends the tree: with a limit of
    // 800, a link at 799 is kept and one at 800 is not.
    if (settled.cost >= limit) return Growth::stop;
    walkable.push_back({&link_of(network, settled), settled.cost});
    return Growth::go_on;
  });
  // The search found them by distance; readers are promised the network's order.
  std::ranges::sort(walkable, {}, [](const Walkable_Link& entry) { return entry.link->internal_id; });
  walkable.shrink_to_fit();
}

void Dijkstra_for_Heuristics::_Compute_MM_Dijkstra_Tree() {
  const Graph_Pool& graphs = checked_network()._graph_pool();
  const Link_Graph& links = graphs.multimodal_graph->links();
  // Both the cost table and the arrival graph have to exist by now, as neither optional is
  // checked. The worker's labels aren't needed, because `grow` keeps its costs in vectors of its
  // own.
  results(checked_network())._zone_heuristic_costs->fill(_origin->_internal_id, [&](Zone_Costs::Row costs) {
    for (const Link* link : _origin->_links) costs.start_with(links.edge_of(link));
    graphs.tree_results.arrival_graph->grow(
        _origin->_links, [&](Node node, bool on_foot, float cost) { costs.arrive(node, on_foot, cost); });
  });
}

void Driving_Tree_Truncated::_Compute_Driving_Truncated_Tree() {
  Routable_Network& network = checked_network();
  Road_Tree tree =
      network._compute_static_network_tree({.origins = {&_origin, 1}, .with_parents = true, .limit = _distance_limit});

  // For an origin that is no road the tree is empty and this is the end iterator, which the loop
  // below then never dereferences.
  const auto origin = std::ranges::find(tree.entries, _origin, &Road_Tree::Entry::link);
  std::unordered_map<int, float> times(tree.entries.size());
  // A tree that has any entry has one for its origin.
  for (const Road_Tree::Entry& entry : tree.entries) times[entry.link->uuid] = entry.time - origin->time;

  Tree_Results& shared = results(network);
  // Inserting may rehash the outer maps, which all these routers share. The times are complete
  // before the lock is taken, so it is held just for the two moves.
  const ScopedLock lock(shared.link_to_link_lock);
  shared._link_to_link_parents[_origin->uuid] = std::move(tree.parents);
  shared._link_to_link_times[_origin->uuid] = std::move(times);
}

}  // namespace Routing_Components::Implementations
