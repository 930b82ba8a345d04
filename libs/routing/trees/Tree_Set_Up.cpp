/*
 * Chooses links or zones as origins and has the network make and schedule one tree for each, of
 * the router types that the scenario and the routing parameters switch on. Walkways are marked at
 * transit first, since the origins for the parking search are picked by those marks. The result
 * tables in `graphs` are sized or built before the trees of the same switch are scheduled.
 */
#include "routing/trees/Tree_Set_Up.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <vector>

#include "core/Logging.h"
#include "routing/Graph_Pool.h"
#include "routing/Routing_Parameters.h"
#include "routing/trees/Tree_Routers.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {
namespace {

// Keeps the order of `links`. `wanted` may be a lambda or a pointer to a member of Link, as
// copy_if calls it through std::invoke.
template <class Wanted>
std::vector<Link*> links_where(std::span<Link* const> links, Wanted wanted) {
  std::vector<Link*> chosen;
  std::ranges::copy_if(links, std::back_inserter(chosen), wanted);
  return chosen;
}

// Callers have to name `Tree`, which no argument reveals, while `Origin` follows from the list.
template <class Tree, class Origin>
void schedule_from_each(Network& network, const std::vector<Origin*>& origins) {
  execution_manager<Tree>()->task = "Trees for routing";
  for (Origin* origin : origins) network.make<Tree>()->schedule(origin);
}

// How many walkways meet transit at one of their ends.
struct Transit_Contacts {
  // Marks and counts a walkway if transit links are among its neighbours at that end.
  void mark(Link& walkway, std::span<Link* const> neighbours) {
    // No neighbours at all end here too, so a walkway with a dead end is neither marked nor
    // counted there.
    if (std::ranges::none_of(neighbours, &Link::is_transit)) return;
    // Marks are set and not cleared here, so what one end finds survives the call for the other
    // end.
    walkway._touches_transit = true;
    ++all;
    // Both conditions have to hold for the same link: a drive link with parking beside a transit
    // link without it doesn't count.
    if (std::ranges::none_of(neighbours, [](const Link* link) { return link->is_transit() && link->_has_parking; }))
      return;
    walkway._has_parking = true;
    ++with_parking;
  }

  int all = 0;
  int with_parking = 0;
};

void mark_walkways_at_transit(std::span<Link* const> walkways) {
  // One counter for each end: a walkway between two stops is counted in both, so the sum of the
  // two can exceed the number of walkways.
  Transit_Contacts into, out_of;
  for (Link* walkway : walkways) {
    into.mark(*walkway, walkway->downstream_intersection->outbound_links);
    out_of.mark(*walkway, walkway->upstream_intersection->inbound_links);
  }
  Log::infoStream() << "  # walk links into transit link:                " << into.all;
  Log::infoStream() << "  # walk links into transit link (w/parking):    " << into.with_parking;
  Log::infoStream() << "  # walk links out of transit link:              " << out_of.all;
  Log::infoStream() << "  # walk links out of transit link (w/parking):  " << out_of.with_parking;
}

void schedule_multimodal_trees(Network& network, Graph_Pool& graphs) {
  const Routing_Parameters& parameters = the_routing_parameters();
  const std::vector<Link*>& links = network._links_container;
  Tree_Results& results = graphs.tree_results;
  const auto walkways =
      links_where(links, [](const Link* link) { return link->link_type == Link_Components::Types::WALK; });
  mark_walkways_at_transit(walkways);

  // Reads the flag that marking sets on walkways, so it has to stay below that call.
  const auto at_parking = links_where(walkways, &Link::_has_parking);
  schedule_from_each<Dijkstra_for_Unparking>(network, at_parking);
  Log::infoStream() << "  # walk links scheduled for routing to detect drive links with parking:\t"
                    << at_parking.size();

  if (parameters._multimodal_dijkstra_walk_to_transit) {
    // The table has a slot for every link of the network, not just for the walkways that serve as
    // origins.
    results._walk_to_transit_cost.assign(links.size(), unreached);
    schedule_from_each<Dijkstra_for_Walk_to_Transit>(network, walkways);
  }
  if (parameters._multimodal_dijkstra_walk_truncated) {
    results._walkable_links.resize(links.size());
    schedule_from_each<Dijkstra_for_Walking_Truncated>(network, walkways);
  }
  if (parameters._multimodal_dijkstra_drive) {
    results._drive_to_parking_cost.assign(links.size(), unreached);
    schedule_from_each<Dijkstra_for_Driving>(
        network, links_where(links, [](const Link* link) { return lets_people_out(link->link_type); }));
  }
  if (parameters._multimodal_dijkstra) {
    // Getting on and getting off share a transfer's penalty.
    const float change_penalty = 0.5f * parameters.transferPenalty;
    // With a transferPenalty of 300 each change costs 150, so getting on and off again adds up to
    // 300. `multimodal_graph` is dereferenced here and has to be set by now if this switch is on.
    results.arrival_graph.emplace(*graphs.multimodal_graph, change_penalty);
    results._zone_heuristic_costs.emplace(*graphs.multimodal_graph, network._zones_by_index.size(), change_penalty);
    execution_manager<Dijkstra_for_Heuristics>()->objects_per_block = 1;  // few, and each takes long
    schedule_from_each<Dijkstra_for_Heuristics>(network, network._zones_by_index);
  }
}

}  // namespace

void schedule_tree_routers(Network& network, Graph_Pool& graphs) {
  // Leaves before anything is touched: walkways stay unmarked and the tables as they were.
  if (!world_can_run()) return;
  const Scenario& scenario = the_scenario();
  if (scenario.build_link_to_link_trees) schedule_from_each<Driving_Tree_Truncated>(network, network._links_container);
  if (scenario.multimodal_routing) schedule_multimodal_trees(network, graphs);
}

}  // namespace velmora
