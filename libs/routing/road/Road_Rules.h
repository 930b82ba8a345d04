// What moving over the roads costs, and the one step that all road searches share.
#pragma once

#include <cstddef>
#include <cstdint>

#include "core/Prefetch.h"
#include "routing/Routable_Agent.h"
#include "routing/Search_State.h"
#include "routing/road/Passing_Tables.h"
#include "routing/road/Road_Graph.h"
#include "routing/road/Travel_Time_Blend.h"
#include "scenario_manager/Vehicle_Type_Keys.h"
#include "traffic_simulator/Traffic_Units.h"

namespace velmora {

// What an agent in a vehicle of one mode pays for a link besides time. Sums keep their order: routes depend on it.
class Road_Prices {
 public:
  Road_Prices(const Routable_Agent& agent, Vehicle_Type_Keys mode) : agent_(agent), toll_class_(toll_class(mode)) {}

  // Dollars.
  float money(const Road_Edge& edge) const {
    return meters_to_miles(agent_.cost_per_mile * edge.length) + edge.tolls[toll_class_];
  }

  // The cost at the end of `edge` from two parts in seconds, such as the cost so far and the time of the step.
  float cost(const Road_Edge& edge, float first, float second) const {
    return money(edge) / agent_.value_of_time * 3600 + first + second +
           agent_.stopping_penalty_weight * edge.stopping_factor;
  }

 private:
  Routable_Agent agent_;
  std::size_t toll_class_;
};

// Steps at the current times, over the links whose `use_code` shares a bit with the agent's `use_mask`.
struct Static_Steps {
  bool admits(const Road_Edge& next) const { return next.use_code & use_mask; }
  // A function of a turn and the link after it: the seconds that they take from so many after the departure on.
  auto times_at(float /*elapsed*/) const {
    return [this](Turn turn, const Road_Edge& next) { return next.travel_time + graph.turn_penalty(turn); };
  }
  // Starts to load what `times_at` reads of an edge's turns.
  void prefetch_times(Edge /*from*/, float /*elapsed*/) const {}

  Time_Source times() const { return {.current = &graph}; }

  const Road_Graph& graph;
  std::uint64_t use_mask;
};

// Steps at the times that are expected when the traveller gets there. Every lane is open.
struct Time_Dependent_Steps {
  bool admits(const Road_Edge&) const { return true; }
  auto times_at(float elapsed) const {
    return [this, arrival = blend.arrival(blend.departure() + elapsed)](Turn turn, const Road_Edge& next) {
      return blend.time_dep_cost_between(number(turn), graph.turn_penalty(turn), next.travel_time, arrival);
    };
  }
  void prefetch_times(Edge from, float elapsed) const {
    prefetch(blend.arrival(blend.departure() + elapsed).penalties + number(*graph.links().turns(from).begin()));
  }
  Time_Source times() const { return {blend.is_history_only() ? nullptr : &graph, &blend.history()}; }

  const Road_Graph& graph;
  Travel_Time_Blend blend;
};

// Labels an edge as the start of a search, to be entered after `entry_delay` seconds. `heuristic(edge)` is the cost
// that is expected from the end of an edge on.
template <class Heuristic>
void Label_Origin(Search_State& state, const Road_Graph& graph, Edge origin, float entry_delay,
                  const Road_Prices& prices, Heuristic heuristic) {
  const Road_Edge& edge = graph.edge(origin);
  const float cost = prices.cost(edge, edge.travel_time, entry_delay);
  if (state.improves(origin, cost))
    state.reach(origin, {cost, edge.travel_time + entry_delay, no_edge}, cost + heuristic(origin));
}

struct First_Way_Stays {
  bool operator()(Edge /*from*/, Edge /*rival*/) const { return false; }
};

// Labels the edges that are cheaper to reach over `from` than in any way known so far. Where the way known so far
// costs the same, `wins_tie(from, rival)` says whether `from` takes over from that way's last edge but one.
template <class Steps, class Heuristic, class Wins_Tie = First_Way_Stays>
[[gnu::always_inline]] inline void Visit_Neighbors(Search_State& state, const Steps& steps, Search_State::Settled from,
                                                   const Road_Prices& prices, Heuristic heuristic,
                                                   Wins_Tie wins_tie = {}) {
  const Link_Graph& links = steps.graph.links();
  // Each step reads a chain of arrays, each index from the one before: without this it would mostly wait for memory.
  if (const Edge soon = state.upcoming(); soon != no_edge) {
    steps.graph.prefetch_successors(soon);
    steps.prefetch_times(soon, state.time(soon));
    state.prefetch_labels(links.lowest_head(soon));
  }
  const float elapsed = state.time(from.edge);
  const auto time_of = steps.times_at(elapsed);
  for (const Turn turn : links.turns(from.edge)) {
    const Edge to = links.head(turn);
    if (state.is_closed(to)) continue;
    const Road_Edge& edge = steps.graph.edge(to);
    const float time = time_of(turn, edge);
    const float cost = prices.cost(edge, from.cost, time);
    if (state.improves(to, cost) && steps.admits(edge))
      state.reach(to, {cost, elapsed + time, from.edge}, cost + heuristic(to));
    else if (cost == state.open_cost(to) && cost < unreached && wins_tie(from.edge, state.parent(to)))
      state.redirect(to, {cost, elapsed + time, from.edge});
  }
}

}  // namespace velmora
