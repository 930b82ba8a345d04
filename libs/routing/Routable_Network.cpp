/*
 * Runs road and multimodal searches for one thread over graphs that all threads share, and
 * publishes new costs to those graphs. A road query picks its graph by whether the pool has a
 * time-dependent one, then goes to the thread's own A* search. Published costs change both the
 * current graph and the bounds that guide the searches, which is why no search may run at that
 * time. The networks are built one per thread, in the order of thread ids, so that an id serves as
 * an index.
 */
#include "routing/Routable_Network.h"

#include <algorithm>
#include <vector>

#include "core/Fatal_Error.h"
#include "core/World.h"
#include "routing/Graph_Pool.h"
#include "routing/Routing_Parameters.h"
#include "routing/skims/Skimmed_Trip.h"
#include "routing/trees/Tree_Set_Up.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace Routing_Components::Implementations {

// Without run files the usage report gets an empty path. The parameters are in force for the whole
// process once this returns.
void Routable_Network::static_initialize(const std::filesystem::path& file) {
  const Run_Files* files = MasterType_IntegratedModel::run_files;
  use_routing_parameters(read_routing_parameters(file, files ? files->usage_report_file : std::filesystem::path()));
}

Routable_Network::Routable_Network_Implementation(Graph_Pool& graphs, Road_Graph& current)
    : graphs_(graphs), current_(current), road_search_(graphs.road_links, graphs.road_bounds) {}

// When there is a time-dependent graph, `current_` holds costs of the moment that belong to the
// time-dependent search, so the static search takes the pool's static graph instead.
const Road_Path& Routable_Network::_compute_static_network_path(const Routable_Agent& agent, const Road_Query& query) {
  const Road_Graph& graph = graphs_.time_dependent_graph ? graphs_.static_graph : current_;
  return road_search_.search(Static_Steps{graph, agent.use_mask}, agent, query);
}

const Road_Path& Routable_Network::_compute_time_dependent_network_path(const Routable_Agent& agent,
                                                                        const Road_Query& query, float departure) {
  return road_search_.search(time_dependent_steps(agent, departure), agent, query);
}

const Road_Path& Routable_Network::compute_road_path(const Routable_Agent& agent, const Road_Query& query,
                                                     float departure) {
  return graphs_.time_dependent_graph ? _compute_time_dependent_network_path(agent, query, departure)
                                      : _compute_static_network_path(agent, query);
}

void Routable_Network::_update_edge_turn_cost(const Link& link, float travel_time, std::uint32_t outbound_turn_index,
                                              float turn_cost, const Tolls& tolls) {
  const Edge edge = graphs_.road_links.edge_of(&link);
  // Checked before anything is changed, so a link outside the graph leaves costs and bounds as
  // they were.
  if (edge == no_edge)
    THROW_FATAL_ERROR("ERROR in update_edge_turn_cost: edge not found, id="
                      << link.uuid << ", edge_cost=" << travel_time << ", outbound_turn_index=" << outbound_turn_index
                      << ", turn_cost'" << turn_cost << " s\n");
  current_.update(edge, travel_time, tolls, outbound_turn_index, turn_cost);
  // A turn cost of `unreached` or more closes the turn. The flag belongs to the pool, so one
  // closed turn in either kind of network sets it for both, and a later lower cost does not reset
  // it here.
  if (turn_cost >= unreached) graphs_.has_closed_roads = true;
  // The bounds are shared by the ordinary and the connected graphs, so they have to hold for the
  // costs of both. A* finds the cheapest path only if its bounds never exceed the real costs.
  graphs_.road_bounds.allow_for(edge, travel_time, tolls, outbound_turn_index, turn_cost);
}

void Routable_Network::count_on_turn_costs() {
  if (graphs_.time_dependent_graph) return;  // history may have a turn cheaper than it is now
  std::vector<const Road_Graph*> graphs = {&graphs_.static_graph};
  // Connected vehicles search with the same bounds, so their turn costs have to be taken into
  // account as well.
  if (graphs_.connected_graph) graphs.push_back(&*graphs_.connected_graph);
  graphs_.road_bounds.count_on_turns(graphs);
}

float Routable_Network::_update_time_dependent_network_eta(float start_time, std::span<Link* const> links,
                                                           float gap) const {
  // Made before the test for an empty list, so that a missing time-dependent graph is fatal even
  // then.
  const auto steps = time_dependent_steps({.gap = gap}, start_time);
  if (links.empty()) return 0;
  const Link_Graph& roads = graphs_.road_links;
  const auto edge_of = [&roads](const Link* link) {
    const Edge edge = roads.edge_of(link);
    if (edge == no_edge) THROW_FATAL_ERROR("An arrival time needs road links, but got link " << link->uuid);
    return edge;
  };

  Edge current = edge_of(links.front());
  float elapsed = steps.graph.edge(current).travel_time;
  for (const Link* link : links.subspan(1)) {
    const Edge next = edge_of(link);
    for (const Turn turn : roads.turns(current)) {
      if (roads.head(turn) != next) continue;
      // Each step is priced at the time gathered so far, so a later link sees the conditions of a
      // later hour. Two links without a turn between them add nothing.
      elapsed += steps.times_at(elapsed)(turn, steps.graph.edge(next));
      break;  // a turn that the tables list twice is still driven once
    }
    current = next;
  }
  // The sum includes driving the last link, but the answer is the moment of entering it. For a
  // single link of 30 seconds that is 30 - 30 = 0.
  return elapsed - steps.graph.edge(current).travel_time;
}

Time_Dependent_Steps Routable_Network::time_dependent_steps(const Routable_Agent& agent, float departure) const {
  const auto& graph = graphs_.time_dependent_graph;
  if (!graph) THROW_FATAL_ERROR("There is no time-dependent graph: \"time_dependent_routing\" is off.");
  const Time_Dependent_Steps steps = graph->steps(graph->blend_parameters(agent), agent.gap, departure);
  // Only the blend comes from the time-dependent graph. The costs of the moment are those of
  // `current_`, which differ between ordinary and connected networks.
  return {current_, steps.blend};
}

Skim_Memory& Routable_Network::skim_memory() {
  if (!skim_memory_) skim_memory_ = std::make_shared<Skim_Memory>();
  return *skim_memory_;
}

// The test comes first on every call, so the search is only ever made over a graph that exists. It
// then stays for the life of this network, and its labels are used again.
Multimodal_A_Star& Routable_Network::multimodal_search() {
  if (!graphs_.multimodal_graph) THROW_FATAL_ERROR("There is no multimodal graph: \"multimodal_routing\" is off.");
  return multimodal_search_ ? *multimodal_search_ : multimodal_search_.emplace(graphs_);
}

}  // namespace Routing_Components::Implementations

namespace velmora {

void _construct_routable_networks(Network& network) {
  const Scenario& scenario = the_scenario();
  Graph_Pool& graphs = *network.make<Graph_Pool>(network, scenario);
  // At least one, since threads that are no workers go through the first network to reach the
  // pool.
  const int threads = std::max(1, World::Instance().num_threads());
  for (int thread = 0; thread < threads; ++thread) {
    network._routable_networks.push_back(network.make<Routable_Network>(graphs, graphs.current_graph()));
    if (graphs.connected_graph)
      network._realtime_routable_networks.push_back(network.make<Routable_Network>(graphs, *graphs.connected_graph));
  }
  schedule_tree_routers(network, graphs);
}

}  // namespace velmora
