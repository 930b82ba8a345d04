#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>

#include "core/Component.h"
#include "core/Model.h"
#include "routing/Link_Graph.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/road/Road_Bounds.h"
#include "routing/road/Road_Graph.h"
#include "routing/road/Time_Dependent_Graph.h"
#include "routing/trees/Tree_Results.h"

namespace velmora {

// The graphs of a network. There is one pool, which all routable networks share: searches only read it,
// but for the tables of the bounds.
template <>
class Graph_Pool_Implementation<MasterType_IntegratedModel> final : public Component<Graph_Pool, Data_Object> {
 public:
  // Builds the graphs that the scenario asks for, from a network whose links have their costs.
  Graph_Pool_Implementation(const Network& network, const Scenario& scenario);
  ~Graph_Pool_Implementation();

  // The roads with the costs that all traffic measured last.
  Road_Graph& current_graph() { return time_dependent_graph ? time_dependent_graph->current() : static_graph; }

  const Link_Graph road_links;
  Road_Graph static_graph;
  std::optional<Time_Dependent_Graph> time_dependent_graph;  // with "time_dependent_routing"
  std::optional<Road_Graph> connected_graph;  // the costs that connected vehicles report, where they switch by them
  Road_Bounds road_bounds;                    // for all three
  std::optional<Multimodal_Graph> multimodal_graph;  // with "multimodal_routing"
  std::once_flag lack_of_multimodal_graph;           // has been warned of
  std::atomic<bool> has_closed_roads = false;        // since the first closure, for searches that needn't look before

  // Stays empty in a world without workers, where no tree router runs.
  Tree_Results tree_results;

  // What all threads share that are no workers, each for as long as it holds `Between_Steps`. It is made on first use.
  Routable_Network& network_for_guests();

 private:
  std::unique_ptr<Routable_Network> network_for_guests_;
};

}  // namespace velmora
