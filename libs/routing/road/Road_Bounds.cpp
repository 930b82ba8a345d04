/*
 * Keeps the least cost of each link and turn, and makes landmark tables from them at four prices
 * of distance, out of which `towards` picks or mixes a bound for an agent. `allow_for` and
 * `count_on_turns` change those least costs but only mark the tables as outdated; the next search
 * that needs one makes it anew in `table_of`. `note_search` adds up the work of searches until
 * tables for their own times are earned, which `towards` then prefers. Searches read the costs
 * without a lock, hence the rule that none may run during a change.
 */
#include "routing/road/Road_Bounds.h"

#include <algorithm>
#include <cstddef>
#include <memory>
#include <utility>

#include "routing/road/Historical_Times.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"

namespace velmora {
namespace {

// Other agents get the bound of 0. A value of time of 0 would divide by zero, and a negative price
// would lie below the lowest rung, where `mixture_for` has nothing to return.
bool is_plain(const Routable_Agent& agent) {
  return agent.value_of_time > 0 && agent.cost_per_mile >= 0 && agent.stopping_penalty_weight >= 0;
}

}  // namespace

// Dollars a metre over dollars an hour, times 3600: at 0.0001 dollars a metre and 18 dollars an
// hour, a metre is worth 0.02 seconds.
float price_of_distance(const Routable_Agent& agent) {
  return meters_to_miles(agent.cost_per_mile) / agent.value_of_time * 3600;
}

Road_Bounds::Road_Bounds(const Road_Graph& roads, By_Turn<float> savings, float usual_price)
    : links_(roads.links()), savings_(std::move(savings)) {
  // The factor 0 gives every price that is not negative a rung at or below it. The factor 1 puts
  // the usual price exactly on a rung, so it needs no mixture.
  for (std::size_t i = 0; i < rungs_.size(); ++i) rungs_[i].price = price_factors[i] * usual_price;

  // Traffic will publish the times at free flow, which is faster than the speed limit.
  const bool has_traffic = world_can_run();
  floors_.reserve(links_.edge_count());
  for (const Edge edge : links_.edges()) {
    const Road_Edge& road = roads.edge(edge);
    const float time = has_traffic ? std::min(road.travel_time, links_.link(edge)->link_fftt) : road.travel_time;
    floors_.push_back(floor_of(time, road.length, road.tolls));
  }
}

// With rungs at 0, 0.01, 0.04 and 0.16, a price of 0.02 lies a third of the way from the second to
// the third, so the share is 1/3. A price beyond the last rung uses that rung alone, which still
// bounds it from below, as costs only rise with the price.
auto Road_Bounds::mixture_for(const Routable_Agent& agent) -> Mixture {
  const float price = price_of_distance(agent);
  const auto above = std::ranges::upper_bound(rungs_, price, {}, &Rung::price);
  Rung& below = above[-1];
  if (above == rungs_.end() || price == below.price) return {below, below, 0};
  return {below, *above, (price - below.price) / (above->price - below.price)};
}

Road_Bound Road_Bounds::towards(std::span<const Edge> destinations, const Routable_Agent& agent,
                                const Time_Source& times) {
  if (!is_plain(agent)) return {};
  // Chosen for each rung by itself: a mixture may join an own table with a lasting one, since each
  // bound holds at its own price.
  const auto best_table = [&](Rung& rung) {
    const Road_Bound::Table own = may_earn_tables(times) ? own_tables_.find({times, rung.price}) : nullptr;
    return own ? own : table_of(rung);
  };
  const auto [below, above, share] = mixture_for(agent);
  if (&below == &above) return {best_table(below), destinations};
  return {best_table(below), best_table(above), share, destinations};
}

void Road_Bounds::note_search(std::size_t links, const Routable_Agent& agent, const Time_Source& times) {
  constexpr std::size_t links_of_a_short_trip = 100;
  if (links < links_of_a_short_trip || !is_plain(agent) || !may_earn_tables(times)) return;
  const auto note = [&](const Rung& rung) {
    const Passing_Tables::Key key = {times, rung.price};
    // Only the caller whose links tipped the count gets true. It makes the table outside the lock
    // of `own_tables_`, so other searches go on meanwhile.
    if (own_tables_.is_earned_by(key, links, links_.edge_count()))
      own_tables_.add(key, std::make_shared<const Landmark_Table>(links_, least_costs(rung.price, times)));
  };
  const auto [below, above, share] = mixture_for(agent);
  note(below);
  // A price on a single rung is noted once, or the same links would count twice.
  if (&below != &above) note(above);
}

// Before any traffic the times of the moment are those that the lasting tables rest on.
bool Road_Bounds::may_earn_tables(const Time_Source& times) const { return !times.current || has_traffic_; }

void Road_Bounds::allow_for(Edge edge, float travel_time, const Tolls& tolls, std::uint32_t turn_index,
                            float turn_penalty) {
  // Tested first, so that once it is set, publishing threads only read the flag that they share.
  if (!has_traffic_) has_traffic_ = true;
  own_tables_.expire();
  Floor& floor = floors_[edge];
  const Floor now = floor_of(travel_time, floor.length, tolls);
  // From a floor of 12 seconds, a published 15 changes nothing, while 10 replaces it. A rebate
  // sets time and length to 0, and as the length is taken from the floor, the link stays free
  // afterwards.
  if (now.travel_time < floor.travel_time || now.length < floor.length) {
    floor = now;
    outdate_tables();
  }
  const auto turns = links_.turns(edge);
  // If a turn has counted as costing 8 seconds, its saving is -8; a penalty of 6 then raises that
  // to -6 and outdates the tables.
  if (turn_index < turns.size() && -turn_penalty > savings_[turns[turn_index]]) {
    savings_[turns[turn_index]] = -turn_penalty;
    outdate_tables();
  }
}

void Road_Bounds::count_on_turns(std::span<const Road_Graph* const> graphs) {
  for (const Turn turn : indexes(Turn{0}, static_cast<Turn>(links_.turn_count()))) {
    const auto saving = [turn](const Road_Graph* graph) { return -graph->turn_penalty(turn); };
    // The cheapest graph decides: penalties of 5 and 8 seconds give a saving of -5. This replaces
    // the old value even if that was larger. `graphs` must not be empty, as there would be no
    // maximum.
    savings_[turn] = saving(std::ranges::max(graphs, {}, saving));
  }
  outdate_tables();
}

void Road_Bounds::outdate_tables() {
  for (Rung& rung : rungs_) rung.is_current = false;
}

// What a rebate is worth in seconds depends on who gets it, so such a link counts as free.
auto Road_Bounds::floor_of(float travel_time, float length, const Tolls& tolls) -> Floor {
  return std::ranges::min(tolls) < 0 ? Floor{0, 0} : Floor{travel_time, length};
}

const Road_Bound::Table& Road_Bounds::table_of(Rung& rung) {
  if (rung.is_current) return rung.table;
  const std::scoped_lock lock(making_);
  // Asked again under the lock, since another thread may have made the table while this one
  // waited.
  if (!rung.is_current) {
    rung.table.reset();  // first, so that there is no time with both in memory
    rung.table = std::make_shared<const Landmark_Table>(links_, least_costs(rung.price));
  }
  // Set after the table is in place, because a thread that sees it true reads the table without
  // the lock.
  rung.is_current = true;
  return rung.table;
}

By_Turn<float> Road_Bounds::least_costs(float price) const {
  By_Turn<float> costs(links_.turn_count());
  for (const Edge edge : links_.edges()) {
    for (const Turn turn : links_.turns(edge)) {
      const Floor& next = floors_[links_.head(turn)];
      // With 10 seconds for the link, a saving of 2 and 100 metres at 0.02, the turn and its link
      // cost 10 - 2 + 2 = 10.
      costs[turn] = next.travel_time - savings_[turn] + price * next.length;
    }
  }
  return costs;
}

// The lesser of the times that count, for each turn and the link after it. A link that has ever paid a rebate is free;
// so is one that takes no time, since history doesn't count there.
By_Turn<float> Road_Bounds::least_costs(float price, const Time_Source& times) const {
  // Without current times, `unreached` lets the minimum below take the value from history. With
  // both, a penalty of 4 now and a least of -1 give -1.
  By_Turn<float> costs(links_.turn_count(), unreached);
  if (times.current) costs = times.current->turn_penalties();
  if (times.history)
    std::ranges::transform(costs, times.history->least, costs.begin(), [](float a, float b) { return std::min(a, b); });
  for (const Edge edge : links_.edges()) {
    for (const Turn turn : links_.turns(edge)) {
      const Edge next = links_.head(turn);
      const float time = times.current ? times.current->edge(next).travel_time : floors_[next].travel_time;
      costs[turn] = time > 0 && floors_[next].length > 0 ? costs[turn] + time + price * floors_[next].length : 0;
    }
  }
  return costs;
}

}  // namespace velmora
