/*
 * Searches the road graph by A* with the straight line to the destinations as its estimate.
 * `search` picks the graph and `search_by` labels the origins, settles edges and traces the route
 * back. The search state and the path are members that each search uses again.
 */
#include "loaded_city/Straight_Line_Search.h"

#include <algorithm>
#include <vector>

#include "routing/Graph_Pool.h"
#include "routing/Straight_Line.h"

namespace city {

using namespace velmora;

Straight_Line_Search::Straight_Line_Search(Graph_Pool& graphs)
    : graphs_(graphs), state_(graphs.road_links.edge_count()) {}

const Road_Path& Straight_Line_Search::search(const Routable_Agent& agent, const Road_Query& query, float departure) {
  // The path still holds the last answer. If no destination can be reached, its steps stay empty.
  path_.steps.clear();
  path_.expanded_links = 0;
  if (const auto& graph = graphs_.time_dependent_graph)
    search_by(graph->steps(graph->blend_parameters(agent), agent.gap, departure), agent, query);
  else
    search_by(Static_Steps{graphs_.static_graph, agent.use_mask}, agent, query);
  return path_;
}

template <class Steps>
void Straight_Line_Search::search_by(const Steps& steps, const Routable_Agent& agent, const Road_Query& query) {
  const Link_Graph& links = graphs_.road_links;
  std::vector<Edge> destinations;
  std::vector<Link_Graph::Position> targets;
  // `destinations` is for recognizing the end, `targets` for the estimate; both are filled in one
  // pass.
  for (const Link* link : query.destinations)
    targets.push_back(links.position(destinations.emplace_back(links.edge_of(link))));
  const auto heuristic = [&](Edge edge) { return _estimated_cost_between(links.position(edge), targets); };

  const Search_State::Scope scope(state_);
  const Road_Prices prices(agent, query.mode);
  for (const Link* link : query.origins) Label_Origin(state_, steps.graph, links.edge_of(link), 0, prices, heuristic);
  while (const auto from = state_.settle_next()) {
    // Tested on settling and not on labelling, since a labelled edge may still be reached at a
    // lower cost.
    if (std::ranges::find(destinations, from->edge) != destinations.end()) {
      // Parents lead from the destination back to the origin, hence the reversal below.
      for (Edge edge = from->edge; edge != no_edge; edge = state_.parent(edge))
        path_.steps.push_back({links.link(edge), state_.time(edge)});
      std::ranges::reverse(path_.steps);
      return;
    }
    // The destination returns before this, so it isn't counted.
    ++path_.expanded_links;
    Visit_Neighbors(state_, steps, *from, prices, heuristic);
  }
}

}  // namespace city
