#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <span>

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Routable_Agent.h"
#include "routing/multimodal/Multimodal_A_Star.h"
#include "routing/road/A_Star.h"
#include "routing/road/Road_Path.h"
#include "routing/trees/Road_Tree.h"

namespace velmora {
struct Skim_Memory;
}

namespace Routing_Components::Implementations {

// What one thread searches on: the shared graphs, and labels of its own. It serves one search at a time, and a search
// allocates nothing once warm. Times are seconds.
template <>
class Routable_Network_Implementation<MasterType_IntegratedModel> final
    : public Component<Routable_Network, Data_Object> {
 public:
  // Reads `the_routing_parameters`, before the network is read, and reports their use where the global scenario says.
  static void static_initialize(const std::filesystem::path& file);

  // `current` is the graph of the pool whose costs it takes for those of the moment.
  Routable_Network_Implementation(Graph_Pool& graphs, Road_Graph& current);

  // The cheapest road path at the travel times that were published last; with "time_dependent_routing" at those of
  // empty roads. The answer is valid until the next road search.
  const Road_Path& _compute_static_network_path(const Routable_Agent& agent, const Road_Query& query);

  // The same at the times that a trip from `departure` on may expect; fatal without "time_dependent_routing".
  const Road_Path& _compute_time_dependent_network_path(const Routable_Agent& agent, const Road_Query& query,
                                                        float departure);

  // The time-dependent path if the scenario has "time_dependent_routing", else the static one.
  const Road_Path& compute_road_path(const Routable_Agent& agent, const Road_Query& query, float departure);

  // The tree over the graph that `compute_road_path` uses, for a departure now.
  Road_Tree _compute_static_network_tree(const Road_Tree_Query& query);

  // The cheapest path that the query's mode allows; fatal without "multimodal_routing". The answer is valid until the
  // next multimodal search.
  const Multimodal_Path& _compute_multimodal_network_path(const Routable_Agent& agent, const Multimodal_Query& query) {
    return multimodal_search().search(agent, query);
  }

  // Publishes a road link's travel time and tolls, and the cost of one of its outbound turns, to the graph that
  // `compute_road_path` uses, and so to every routable network of the same kind: the ordinary ones, or
  // those of connected vehicles. No search may run meanwhile.
  void _update_edge_turn_cost(const Link& link, float travel_time, std::uint32_t outbound_turn_index, float turn_cost,
                              const Tolls& tolls);

  // To be called once, when every turn that costs anything has been published to all kinds of routable networks: it
  // makes road searches faster. No search may run meanwhile.
  void count_on_turn_costs();

  // How long after `start_time` a traveller who then enters the first of these road links enters the last; fatal
  // without "time_dependent_routing".
  float _update_time_dependent_network_eta(float start_time, std::span<Link* const> links, float gap) const;

  Graph_Pool& _graph_pool() const { return graphs_; }
  // This thread's labels for the edges of the road graphs.
  Search_State& road_labels() { return road_search_.state(); }
  // Those for trees over the multimodal graph, which has to exist. They are made on first use.
  Search_State& tree_labels() { return multimodal_search().labels().state(); }
  // What its transit skims use again and again. It is made on first use.
  Skim_Memory& skim_memory();

 private:
  Time_Dependent_Steps time_dependent_steps(const Routable_Agent& agent, float departure) const;
  Multimodal_A_Star& multimodal_search();

  Graph_Pool& graphs_;
  Road_Graph& current_;
  A_Star road_search_;
  std::optional<Multimodal_A_Star> multimodal_search_;  // from its first use on
  std::shared_ptr<Skim_Memory> skim_memory_;            // the same
};

}  // namespace Routing_Components::Implementations

namespace velmora {

// Builds the graphs of a network after its `_simulation_initialize`, and gives it a routable network for each worker
// thread, at least one, and as many again if connected vehicles switch routes. The network owns them, and the tree
// routers that are scheduled with them.
void _construct_routable_networks(Network& network);

}  // namespace velmora
