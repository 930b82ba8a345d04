#include "routing/road/A_Star.h"

#include <algorithm>

#include "core/Fatal_Error.h"
#include "routing/Straight_Line.h"

namespace velmora {

A_Star::A_Star(std::size_t edge_count) : state_(edge_count) { path_.steps.reserve(edge_count); }

template <class Steps>
const Road_Path& A_Star::search(const Steps& steps, const Routable_Agent& agent, const Road_Query& query) {
  const Link_Graph& links = steps.graph.links();
  path_.steps.clear();
  path_.travel_time = no_route;
  path_.money = 0;
  path_.expanded_links = 0;

  aim_at(links, query.destinations);
  if (query.origins.empty() || destinations_.empty()) return path_;
  if (!query.entry_delays.empty() && query.entry_delays.size() != query.origins.size())
    THROW_FATAL_ERROR("Start IDs and entry delays size mismatch!");

  const Search_State::Scope scope(state_);
  const Road_Prices prices(agent, query.mode);
  const auto heuristic = [&links, targets = std::span(destination_positions_)](Edge edge) {
    return _estimated_cost_between(links.position(edge), targets);
  };
  for (std::size_t i = 0; i < query.origins.size(); ++i)
    if (const Edge origin = links.edge_of(query.origins[i]); origin != no_edge)
      Label_Origin(state_, steps.graph, origin, query.entry_delays.empty() ? 0 : query.entry_delays[i], prices,
                   heuristic);
  // An origin stays open: the traveller is on it already.
  for (const Link* link : query.excluded)
    if (const Edge edge = links.edge_of(link); edge != no_edge && state_.open_cost(edge) >= unreached)
      state_.close(edge);

  while (const auto from = state_.settle_next()) {
    if (std::ranges::find(destinations_, from->edge) != destinations_.end()) {
      build_path(steps.graph, prices, from->edge);
      break;
    }
    ++path_.expanded_links;
    Visit_Neighbors(state_, steps, *from, prices, heuristic);
  }
  return path_;
}

template const Road_Path& A_Star::search(const Static_Steps&, const Routable_Agent&, const Road_Query&);
template const Road_Path& A_Star::search(const Time_Dependent_Steps&, const Routable_Agent&, const Road_Query&);

void A_Star::aim_at(const Link_Graph& links, std::span<Link* const> destinations) {
  destinations_.clear();
  destination_positions_.clear();
  for (const Link* link : destinations) {
    const Edge edge = links.edge_of(link);
    if (edge == no_edge) continue;
    destinations_.push_back(edge);
    destination_positions_.push_back(links.position(edge));
  }
}

void A_Star::build_path(const Road_Graph& graph, const Road_Prices& prices, Edge last) {
  for (Edge edge = last; edge != no_edge; edge = state_.parent(edge))
    path_.steps.push_back({graph.links().link(edge), state_.time(edge)});
  std::ranges::reverse(path_.steps);
  for (const Path_Step& step : path_.steps) path_.money += prices.money(graph.edge(graph.links().edge_of(step.link)));
  path_.travel_time = state_.time(last);
  if (path_.steps.size() > 1) path_.travel_time -= graph.edge(last).travel_time;
}

}  // namespace velmora
