/*
 * Finds the cheapest road path from a query's origins to its destinations, led by a lower bound on
 * the cost still to come. `search` labels the origins and settles edges in order of estimate; if
 * estimates grow too large for the bound, it starts again with a default one. The settled costs
 * show how a plain straight-line search would have ranked equal ways, and the parents are followed
 * back to write the path. Labels, lists and path are members that each search reuses, so one
 * object can't run two at once.
 */
#include "routing/road/A_Star.h"

#include <algorithm>
#include <functional>

#include "core/Fatal_Error.h"
#include "routing/Straight_Line.h"
#include "routing/road/Road_Bounds.h"

namespace velmora {

A_Star::A_Star(const Link_Graph& links, Road_Bounds& bounds)
    : links_(links), bounds_(bounds), state_(links.edge_count()), settled_costs_(links.edge_count()) {
  path_.steps.reserve(links.edge_count());
}

template <class Steps>
const Road_Path& A_Star::search(const Steps& steps, const Routable_Agent& agent, const Road_Query& query) {
  path_.steps.clear();
  path_.travel_time = no_route;
  path_.money = 0;
  path_.expanded_links = 0;

  aim_at(query.destinations);
  if (query.origins.empty() || destinations_.empty()) return path_;
  if (!query.entry_delays.empty() && query.entry_delays.size() != query.origins.size())
    THROW_FATAL_ERROR("Start IDs and entry delays size mismatch!");

  const Road_Prices prices(agent, query.mode);
  // False means that an estimate reached the bound's limit. No steps have been written by then, so
  // the second attempt can start over; only the count of expanded links carries on and covers
  // both.
  if (!search_with(bounds_.towards(destinations_, agent, steps.times()), steps, prices, query))
    search_with(Road_Bound(), steps, prices, query);
  bounds_.note_search(path_.expanded_links, agent, steps.times());
  return path_;
}

// The template's body is in this file, so each kind of steps needs its own line here, or callers
// elsewhere fail to link.
template const Road_Path& A_Star::search(const Static_Steps&, const Routable_Agent&, const Road_Query&);
template const Road_Path& A_Star::search(const Time_Dependent_Steps&, const Routable_Agent&, const Road_Query&);

void A_Star::aim_at(std::span<Link* const> destinations) {
  destinations_.clear();
  destination_positions_.clear();
  for (const Link* link : destinations) {
    const Edge edge = links_.edge_of(link);
    if (edge == no_edge) continue;
    destinations_.push_back(edge);
    destination_positions_.push_back(links_.position(edge));
  }
}

// Every turn raises the estimate, so an edge is settled only after all those from which it can get the same cost. Its
// label is then the plain search's, with the very time by which history prices the next steps.
template <class Steps>
bool A_Star::search_with(const Road_Bound& bound, const Steps& steps, const Road_Prices& prices,
                         const Road_Query& query) {
  const Search_State::Scope scope(state_);
  label_origins(bound, steps.graph, prices, query);
  // Destinations still to be settled, as often as they are listed: one named twice counts twice,
  // here and where it is subtracted. One that is closed, or has neither a label nor admission,
  // isn't waited for.
  auto awaited = std::ranges::count_if(destinations_, [&](Edge edge) {
    return !state_.is_closed(edge) && (state_.open_cost(edge) < unreached || steps.admits(steps.graph.edge(edge)));
  });
  const auto line_of = [this](Edge edge) { return straight_line(edge); };
  const float least_line = line_of(std::ranges::min(destinations_, {}, line_of));
  const auto heuristic = [&bound](Edge edge) { return bound(edge); };
  const auto wins_tie = [this](Edge from, Edge rival) { return rival != no_edge && comes_first(from, rival); };

  Edge best = no_edge;
  while (awaited > 0) {
    const auto from = state_.settle_next();
    if (!from || from->estimate >= unreached) break;
    // A later destination costs at least this estimate and adds at least `least_line`. If the best
    // has 100 + 40 and the least line is 30, the search goes on up to an estimate of 110. Equal
    // sums go on too, since a tie may still be won.
    if (best != no_edge && from->estimate + least_line > plain_estimate(best)) break;
    if (from->estimate >= bound.exact_below()) return false;
    // Has to be stored before this edge is compared with another: `plain_estimate` reads it.
    settled_costs_[from->edge] = from->cost;
    if (const auto listed = std::ranges::count(destinations_, from->edge); listed > 0) {
      if (best == no_edge || comes_first(from->edge, best)) best = from->edge;
      awaited -= listed;
    }
    ++path_.expanded_links;
    if (const Edge soon = state_.upcoming(); soon != no_edge) bound.prefetch(links_.lowest_head(soon));
    Visit_Neighbors(state_, steps, *from, prices, heuristic, wins_tie);
  }
  if (best != no_edge) build_path(steps.graph, prices, best);
  return true;
}

void A_Star::label_origins(const Road_Bound& bound, const Road_Graph& graph, const Road_Prices& prices,
                           const Road_Query& query) {
  origins_.clear();
  for (std::size_t i = 0; i < query.origins.size(); ++i) {
    const Edge origin = links_.edge_of(query.origins[i]);
    if (origin == no_edge) continue;
    origins_.push_back(origin);
    // The delay is looked up by the place in the query, not in `origins_`, as unknown origins are
    // skipped.
    Label_Origin(state_, graph, origin, query.entry_delays.empty() ? 0 : query.entry_delays[i], prices,
                 std::cref(bound));
  }
  // An origin stays open: the traveller is on it already.
  for (const Link* link : query.excluded)
    if (const Edge edge = links_.edge_of(link); edge != no_edge && state_.open_cost(edge) >= unreached)
      state_.close(edge);
}

void A_Star::build_path(const Road_Graph& graph, const Road_Prices& prices, Edge last) {
  for (Edge edge = last; edge != no_edge; edge = state_.parent(edge))
    path_.steps.push_back({links_.link(edge), state_.time(edge)});
  std::ranges::reverse(path_.steps);
  for (const Path_Step& step : path_.steps) path_.money += prices.money(graph.edge(links_.edge_of(step.link)));
  path_.travel_time = state_.time(last);
  // The last link's own travel time doesn't count, unless the path is that link alone.
  if (path_.steps.size() > 1) path_.travel_time -= graph.edge(last).travel_time;
}

float A_Star::straight_line(Edge edge) const {
  return _estimated_cost_between(links_.position(edge), destination_positions_);
}

// Edges of equal estimate leave the plain search's queue as they entered it: the origins first, and the others in the
// order in which their parents left it.
bool A_Star::comes_first(Edge edge, Edge rival) const {
  while (edge != rival) {
    const float own = plain_estimate(edge), other = plain_estimate(rival);
    if (own != other) return own < other;
    if (state_.parent(edge) == state_.parent(rival)) return is_listed_first(edge, rival);
    edge = state_.parent(edge);
    rival = state_.parent(rival);
    // The shorter chain has run out at an origin, and origins were queued before all others.
    if (edge == no_edge || rival == no_edge) return edge == no_edge;
  }
  return false;
}

bool A_Star::is_listed_first(Edge edge, Edge sibling) const {
  const auto is_either = [=](Edge listed) { return listed == edge || listed == sibling; };
  const Edge parent = state_.parent(edge);
  // Without a parent both are origins, which go by their order in the query.
  if (parent == no_edge) return *std::ranges::find_if(origins_, is_either) == edge;
  const auto turns = links_.turns(parent);
  return links_.head(*std::ranges::find_if(turns, is_either, [this](Turn turn) { return links_.head(turn); })) == edge;
}

}  // namespace velmora
