/*
 * Finds the cheapest trips from a set of origin links over a transit skim graph, settling links by
 * rising cost. The constructor resets the borrowed memory, run does the search, and trip_to reads
 * a result back. To settle a link, its state is put into members such as from_, cost_, time_ and
 * trip_; the steps by road, on foot and by vehicle extend the trip from these, so they make sense
 * only while that link is being settled. A label holds the cost, the time and the running leg; a
 * full trip record is stored only when a label can't express the change.
 */
#include "routing/skims/Transit_Skim_Search.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>

#include "core/Huge_Pages.h"
#include "core/Prefetch.h"
#include "routing/multimodal/Ride_Hailing.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Agency.h"

namespace velmora {
namespace {

using Driving = Mode_Rules::Driving;
using Walking = Mode_Rules::Walking;

// The queue loses nothing by this division, and takes out so many links at a time that their data can be loaded ahead.
float key(float cost) { return cost / 16; }

}  // namespace

Transit_Skim_Search::Transit_Skim_Search(const Multimodal_Graph& network, const Transit_Skim_Graph& graph,
                                         const Skim_Timetable& timetable, const Routing_Data& data, Skim_Memory& memory,
                                         bool exhaustive)
    : network_(network),
      graph_(graph),
      timetable_(timetable),
      data_(data),
      memory_(memory),
      exhaustive_(exhaustive),
      roads_end_(graph.rules().driving != Driving::hailed && !data.blend),
      destinations_left_(graph.destinations().size()) {
  // The memory is lent from search to search: from here on the trips and labels of the one before
  // are gone, so its results must have been read by then.
  memory_.trips.clear();
  if (memory_.trips.capacity() == 0) reserve_huge(memory_.trips, graph.vertex_count());
  if (memory_.labels.capacity() < graph.vertex_count()) {
    // Emptied first so that growing has no old labels to move; the assign below sets each of them
    // anew anyway.
    memory_.labels = {};
    reserve_huge(memory_.labels, graph.vertex_count());
  }
  memory_.labels.assign(graph.vertex_count(), {});
  memory_.open.clear();
  constexpr float none = std::numeric_limits<float>::infinity();
  if (memory_.nodes.capacity() < graph.node_count()) reserve_huge(memory_.nodes, graph.node_count());
  memory_.nodes.resize(graph.node_count());
  // The infinities mean that nobody has come by yet, so the first arrival with a finite walk or
  // cost sets the marks. The last field counts down the roads that are still to be reached.
  for (Node node = 0; node < graph.node_count(); ++node)
    memory_.nodes[node] = {none, none, none, graph.roads_from(node)};
  memory_.fares.clear();
}

void Transit_Skim_Search::run(std::span<const Vertex> origins) {
  // An origin that is listed twice starts once; its cost depends on the link alone, so a second
  // start could not be cheaper.
  for (const Vertex origin : origins)
    if (!is_reached(origin)) start(origin);
  // Infinite until no destination is left to count, then fixed once. That is enough, since labels
  // only get cheaper: with unsettled destinations at 900 and 1200 the search goes on to 1200, even
  // if the second falls to 1000 meanwhile. An exhaustive search keeps it infinite and empties the
  // queue.
  float end = std::numeric_limits<float>::infinity();
  while (!memory_.open.empty()) {
    // To be asked before pop: nothing upcoming means that pop has to take out a new batch, while
    // afterwards it would only tell whether entries remain.
    const bool is_new_batch = memory_.open.upcoming().empty();
    const Open_Set::Entry next = memory_.open.pop();
    load_ahead(is_new_batch);
    // A label that was lowered has left an entry behind, which no longer carries its cost.
    Label& known = memory_.labels[number(next.edge)];
    // The settled bit shares a field with the index of the trip. It stops a second entry that
    // carries the same cost.
    if (known.cost != next.cost || (known.trip & settled)) continue;
    if (next.cost >= end) return;
    known.trip |= settled;
    settle(number(next.edge), next.cost);
    if (destinations_left_ == 0 && !exhaustive_ && std::isinf(end)) end = last_cost();
  }
}

// A search waits mostly for memory. What one step has loaded tells the next what to load. The links that leave the
// queue next are made ready together when they are a new batch, and one by one from then on.
void Transit_Skim_Search::load_ahead(bool is_new_batch) const {
  const auto upcoming = memory_.open.upcoming();
  const auto load = [&](std::size_t lead, auto step) {
    // The i-th entry from the back is the i-th to leave. Within a batch only i == lead is loaded,
    // because those before it had their turn at earlier pops: with 30 upcoming, that is the 24th,
    // then the 18th, 12th, 8th and 4th.
    for (std::size_t i = is_new_batch ? 1 : lead; i <= std::min(lead, upcoming.size()); ++i)
      step(number(upcoming[upcoming.size() - i].edge));
  };
  const auto load_link = [&](Vertex vertex) {
    prefetch(&label(vertex));
    graph_.prefetch_link(vertex);
  };
  load(24, load_link);
  // This reads the label and the link that the step before has asked for. The leads must fall from
  // step to step, or a step would itself wait for the memory that it needs to find the next
  // addresses.
  load(18, [&](Vertex vertex) {
    const Skim_Link& link = graph_.link(vertex);
    prefetch(&memory_.trips[trip_in(label(vertex))]);
    graph_.prefetch_node(link.to);
    prefetch(&memory_.nodes[link.to]);
    if (link.way == Way::road && link.next_roads != 0) load_link(link.first_next);
    if (link.way == Way::transit) timetable_.prefetch(link.hop);
  });
  load(12, [&](Vertex vertex) {
    const Skim_Link& link = graph_.link(vertex);
    const auto exits = graph_.exits(link.to);
    for (std::size_t i = 0; i < exits.size(); i += Transit_Skim_Graph::links_in_line) load_link(exits[i]);
    if (link.way == Way::transit)
      timetable_.prefetch_next(timetable_.hop(link.hop), memory_.trips[trip_in(label(vertex))].run);
  });
  load(8, [&](Vertex vertex) {
    for (const Vertex next : graph_.exits(graph_.link(vertex).to))
      if (const Skim_Link& link = graph_.link(next); link.way == Way::transit)
        timetable_.prefetch(link.hop);
      else
        prefetch(&memory_.nodes[link.to]);
  });
  load(4, [&](Vertex vertex) {
    if (!graph_.link(vertex).meets_transit) return;
    for (const Vertex next : graph_.exits(graph_.link(vertex).to))
      if (const Skim_Link& link = graph_.link(next); link.way == Way::transit)
        timetable_.prefetch_runs(timetable_.hop(link.hop), data_.start_time + label(vertex).time);
  });
}

// From there on, nothing changes a trip to a destination.
float Transit_Skim_Search::last_cost() const {
  // Settled destinations don't count. If all are settled the result is 0, and the next valid entry
  // ends the search.
  float cost = 0;
  for (const Vertex destination : graph_.destinations())
    if (!(label(destination).trip & settled)) cost = std::max(cost, label(destination).cost);
  return cost;
}

Skimmed_Trip Transit_Skim_Search::trip_to(Vertex vertex) const {
  const Label& known = label(vertex);
  Skimmed_Trip trip = memory_.trips[trip_in(known)];
  // A label comes in two forms. With own_trip its record is the whole trip; without, the record is
  // the trip before the current leg, and the label supplies the cost, the time and the walking or
  // car time, the latter as totals of the trip and not of this link.
  if (known.trip & own_trip) return trip;
  trip.cost = known.cost;
  trip.time = known.time;
  if (graph_.link(vertex).way == Way::walk) {
    trip.walk_time = known.leg_time;
  } else {
    trip.car_time = known.leg_time;
    // One toll at most is missing from the record, since trip_before lets no label build on a road
    // with a toll. If road A is free and B costs 2, B still refers to the record of A's leg and
    // the 2 is added here; going on from B stores a record that includes it.
    trip.money += graph_.toll(vertex);
  }
  return trip;
}

void Transit_Skim_Search::start(Vertex origin) {
  const Skim_Link& link = graph_.link(origin);
  Skimmed_Trip trip;
  trip.time = link.time;
  if (link.way == Way::walk) {
    trip.walk_time = link.time;
    trip.cost = data_.walk_weight * link.time;
  } else if (graph_.rules().driving == Driving::hailed) {
    trip.car_time = link.time;
    const Hailed_Price price =
        price_of({network_.edge(graph_.edge(origin)).length, link.time, &network_link(origin)}, data_);
    trip.money = price.money;
    trip.pick_ups = 1;
    trip.hailed_wait = price.wait;
    trip.cost = price.cost;
  } else {
    trip.car_time = link.time;
    trip.money = graph_.toll(origin);
    trip.cost = data_.car_weight * link.time + data_.seconds_worth(trip.money);
  }
  // Even a plain walk or drive gets a full record here, so that later labels have one to refer to.
  reach(origin, trip);
}

void Transit_Skim_Search::settle(Vertex vertex, float cost) {
  from_ = vertex;
  cost_ = cost;
  alighting_fare_ = 0;
  const Skim_Link& link = graph_.link(from_);
  const Label& end = label(vertex);
  // This refers into memory_.trips, which may move as soon as a step stores a trip, so it is read
  // only before the steps below.
  const Skimmed_Trip& known = memory_.trips[trip_in(end)];
  std::tie(walk_time_, car_time_) = std::tie(known.walk_time, known.car_time);
  time_ = end.time;
  if (end.trip & own_trip) {
    trip_ = trip_in(end);
  } else {
    // The record is made only when a step asks for it; many links are left again without one.
    trip_ = no_trip;
    trip_before_ = trip_in(end);
    (link.way == Way::walk ? walk_time_ : car_time_) = end.leg_time;
  }
  // Only a transit link can leave a fare to pay on alighting. For the others the test is repeated
  // from when they were queued, as someone with less walking may have passed the node since.
  if (link.way == Way::transit)
    alighting_fare_ = fare_due(known, timetable_.hop(link.hop));
  else if (gains_nothing(link, walk_time_))
    return;
  if (link.way == Way::road || link.meets_roads) go_on_by_road(link);
  leave_road_or_vehicle(link);
}

float Transit_Skim_Search::fare_due(const Skimmed_Trip& trip, const Hop& last) const {
  return last.agency->_has_zone_fares ? memory_.fares.alighting_fare(trip.latest_boarding, last.alighting_zone) : 0;
}

// Nobody gets further from there than those who came before.
inline bool Transit_Skim_Search::gains_nothing(const Skim_Link& link, float walk_time) const {
  // Those who left this node on foot before came at no higher cost. If least_walk is 300, an
  // arrival with 300 or 350 seconds can reach nothing that they could not, while one with 250 may
  // get further before the walking limit. With transit or roads to enter, the rest of the trip
  // matters too. A road must also find all roads after it reached, which settles the matter only
  // where roads_end_ holds.
  const Skim_Memory::Node_State& end = memory_.nodes[link.to];
  return walk_time >= end.least_walk && !link.meets_transit && !link.meets_roads && !exhaustive_ &&
         (link.way != Way::road || (end.roads_left == 0 && roads_end_));
}

std::uint32_t Transit_Skim_Search::stored_trip() {
  if (trip_ == no_trip) {
    // Kept in trip_ so that all links reached from this one share a single record.
    trip_ = static_cast<std::uint32_t>(memory_.trips.size());
    memory_.trips.push_back(trip_to(from_));
  }
  return trip_;
}

inline std::uint32_t Transit_Skim_Search::trip_before(Way leg) {
  // A leg continues on the same record as long as only its time and cost grow. A change between
  // walking and driving, or a toll to keep, needs the trip so far to be stored first.
  const bool goes_on =
      trip_ == no_trip && graph_.link(from_).way == leg && (leg == Way::walk || graph_.toll(from_) == 0);
  return goes_on ? trip_before_ : stored_trip();
}

void Transit_Skim_Search::go_on_by_road(const Skim_Link& link) {
  const bool hails = graph_.rules().driving == Driving::hailed;
  if (link.way == Way::road) {
    const Link_Graph& links = network_.links();
    // Counts in step with for_each_road_after, which goes turn by turn, so it must advance for
    // roads that are refused as well. Without blended data the number has no network turn behind
    // it.
    std::uint32_t turn = data_.blend ? number(links.first_turn(graph_.edge(from_))) : 0;
    graph_.for_each_road_after(from_, [&](Vertex next) {
      hails ? hail(next, Turn{turn}, false) : drive(next, Turn{turn});
      ++turn;
    });
  } else if (trip().transit_time() > (hails ? 0 : shortest_leg)) {
    // A hailed car may pick up right at the vehicle or after a walk; one's own is entered from a
    // walkway only.
    for (const Vertex next : graph_.roads_to_enter(link.to))
      if (hails)
        hail(next, no_turn, true);
      else if (link.way == Way::walk)
        drive(next, no_turn);
  }
}

void Transit_Skim_Search::leave_road_or_vehicle(const Skim_Link& link) {
  float& least_walk = memory_.nodes[link.to].least_walk;
  // may_walk comes last because it may have to store a trip, which is wasted on those who have
  // walked too long anyway.
  const bool walks = (walk_time_ < least_walk || exhaustive_) && may_walk(link);
  if (!walks && !link.meets_transit) return;
  if (link.meets_transit) prepare_to_ride();
  for (const Vertex next : graph_.exits(link.to)) {
    if (graph_.link(next).way == Way::transit)
      ride(next);
    else if (walks)
      walk(next);
  }
  // Whoever still has a fare to pay may be overtaken by one who comes later.
  if (walks && alighting_fare_ == 0) least_walk = walk_time_;
}

void Transit_Skim_Search::prepare_to_ride() {
  // The penalty depends on how many vehicles the trip has used, hailed cars included, so it is the
  // same for each link boarded from here. Who stays seated doesn't pay it.
  next_penalty_ = penalty_of_boarding(trip().pick_ups + trip().boardings + 1, data_.transfer_penalty);
}

bool Transit_Skim_Search::may_walk(const Skim_Link& link) {
  switch (graph_.rules().walking) {
    case Walking::always:
      return true;
    case Walking::after_driving:
      // Uses car_time_ rather than the trip, so that no record is stored just to ask.
      return link.way != Way::road || car_time_ > shortest_leg;
    case Walking::after_hailed_ride:
      return may_walk_after_rides(trip().pick_ups, trip().car_time,
                                  link.way == Way::road ? &network_link(from_) : nullptr, data_);
    default:
      return false;
  }
}

inline void Transit_Skim_Search::walk(Vertex next) {
  const Skim_Link& link = graph_.link(next);
  if (!(walk_time_ + link.time <= data_.walk_time_threshold)) return;
  float cost = cost_ + data_.walk_weight * link.time;
  if (alighting_fare_ > 0) cost += data_.seconds_worth(alighting_fare_);
  if (!improves(next, cost)) return;
  const float walk_time = longer(walk_time_, link.time);
  if (alighting_fare_ > 0) {
    // A label has no room for money, so a walk that settles a fare needs a record of its own.
    Skimmed_Trip longer_trip = trip();
    longer_trip.cost = cost;
    longer_trip.walk_time = walk_time;
    longer_trip.time += link.time;
    longer_trip.money += alighting_fare_;
    return reach(next, longer_trip);
  }
  count(next);
  memory_.labels[next] = {cost, time_ + link.time, walk_time, trip_before(Way::walk)};
  Skim_Memory::Node_State& end = memory_.nodes[link.to];
  // Trips come to the start of a walkway by rising cost, so the first over it without a fare to pay is the cheapest.
  // Who gets to its end for no less than another, and has walked no less, gains nothing there.
  const bool is_second = cost >= end.first_cost && walk_time >= end.first_walk;
  // For a second arrival least_walk stands in for the walking time. That makes the comparison of
  // walking true, and leaves only transit and roads at the end as reasons to go on. Whoever isn't
  // queued keeps the label all the same, so a destination still has its value.
  if (gains_nothing(link, is_second ? end.least_walk : walk_time)) return;
  if (cost < end.first_cost) std::tie(end.first_cost, end.first_walk) = std::tuple(cost, walk_time);
  queue(next);
}

inline void Transit_Skim_Search::drive(Vertex next, Turn turn) {
  const float time = road_time(next, turn);
  // No alighting fare appears here, since driving goes on only from a road or a walkway, where
  // none is due.
  const float cost = cost_ + data_.car_weight * time + data_.seconds_worth(graph_.toll(next));
  if (!improves(next, cost) || is_closed(next)) return;
  count(next);
  // Has to come before the label is written: a road lowers the count only when it is reached for
  // the first time, not when it is reached again for less.
  memory_.nodes[graph_.link(from_).to].roads_left -= !is_reached(next);
  memory_.labels[next] = {cost, time_ + time, car_time_ + time, trip_before(Way::road)};
  if (!gains_nothing(graph_.link(next), walk_time_)) queue(next);
}

void Transit_Skim_Search::hail(Vertex next, Turn turn, bool pick_up) {
  Skimmed_Trip longer_trip = trip();
  const int pick_ups = longer_trip.pick_ups + pick_up;
  if (static_cast<float>(pick_ups) > data_.tnc_wait_count_threshold) return;
  const float time = road_time(next, turn);
  // The limit is on all car time of the trip: with a proportion of 0.5 and an estimate of 3600
  // seconds, 1790 so far and 20 more are refused.
  if (longer_trip.car_time + time > data_.fmlm_proportion * data_.od_travel_time_estimate) return;

  const Hailed_Price price = price_of({.metres = network_.edge(graph_.edge(next)).length,
                                       .seconds = time,
                                       .hailed_from = pick_up ? &network_link(from_) : nullptr,
                                       .elapsed = longer_trip.time,
                                       .vehicles = longer_trip.boardings + pick_ups},
                                      data_);
  const float money = price.money + alighting_fare_;
  const float cost = cost_ + data_.seconds_worth(money) + price.cost;
  if (!improves(next, cost) || is_closed(next)) return;
  longer_trip.cost = cost;
  longer_trip.car_time += time;
  longer_trip.time += time;
  longer_trip.pick_ups = static_cast<std::uint16_t>(pick_ups);
  longer_trip.hailed_wait += price.wait;
  longer_trip.money += money;
  reach(next, longer_trip);
}

inline float Transit_Skim_Search::road_time(Vertex next, Turn turn) const {
  return data_.road_time(network_, turn, graph_.link(next).time, time_);
}

void Transit_Skim_Search::ride(Vertex next) {
  const Skim_Link& link = graph_.link(next);
  if (trip().boardings == 0 && !link.is_first_ride) return;
  const Hop& hop = timetable_.hop(link.hop);
  const Skim_Link& last = graph_.link(from_);
  const bool stays = last.way == Way::transit && hop.follows(timetable_.hop(last.hop));

  // Most stops are reached in several ways, and few are worth a look at the timetable.
  constexpr float rounding = 0.9999f;
  // A lower bound without wait, crowding or fare. The factor leaves room for rounded sums: at a
  // bound of 1000, a label of 999.95 still gets a look at the timetable and one of 999.8 doesn't.
  const float least = cost_ + data_.ivt_weight_on(hop.type) * hop.least_ride + (stays ? 0 : next_penalty_);
  if (label(next).cost < rounding * least) return;
  // However long the vehicle stands, and whichever leaves first.
  if (stays) take(next, hop, trip().run, double{data_.start_time} + trip().time, 0, /*boards=*/false);
  // Tried even after staying on, as another line may serve the same link; the cheaper of the two
  // keeps the label.
  board(next, hop, last.way == Way::transit && hop.pattern == timetable_.hop(last.hop).pattern);
}

// Takes the first vehicle that the traveller can get into, unless the traveller's own comes before it.
void Transit_Skim_Search::board(Vertex next, const Hop& hop, bool from_same_line) {
  const std::span<const Run> runs = timetable_.runs(hop);
  const double now = double{data_.start_time} + trip().time;
  const auto time = static_cast<float>(now);
  const std::size_t guess = from_same_line ? trip().run : timetable_.guess_run(hop, time);
  for (std::size_t i = timetable_.first_run_from(hop, time, guess); i < runs.size(); ++i) {
    const auto wait = static_cast<float>(runs[i].departure - now);
    // The search used the time rounded to a float, so the run that it found may have left a moment
    // before the exact one.
    if (wait < 0) continue;
    if (from_same_line && i == trip().run) return;
    // A negative penalty marks a run that nobody can get into; the next one is tried.
    if (timetable_.crowd(hop, i).penalty < 0) continue;
    const float counted = trip().boardings == 0 ? first_wait(runs, i, wait) : wait;
    return take(next, hop, static_cast<std::uint32_t>(i), runs[i].departure, counted, /*boards=*/true);
  }
}

// Half the headway around the trip; where trips overtake each other, at least nothing.
float Transit_Skim_Search::first_wait(std::span<const Run> runs, std::size_t run, float wait) const {
  // With departures at 600, 1200 and 2000, the middle run counts 0.25 * 1400 = 350 seconds and the
  // last, with no run after it, 0.5 * 800 = 400. The first has none before it, so half the actual
  // wait counts.
  if (run == 0 || wait == 0) return 0.5f * wait;
  const bool last = run + 1 == runs.size();
  const auto around = static_cast<float>(runs[last ? run : run + 1].departure - runs[run - 1].departure);
  return std::max(0.0f, (last ? 0.5f : 0.25f) * around);
}

// The clock is set from the timetable, since a sum could be rounded past the departure from the next stop.
void Transit_Skim_Search::take(Vertex next, const Hop& hop, std::uint32_t run, double start, float wait, bool boards) {
  const Skimmed_Trip& before = trip();
  const int boardings = before.boardings + boards;
  if (static_cast<float>(boardings) > data_.transit_wait_count_threshold) return;
  const Run& vehicle = timetable_.runs(hop)[run];
  const Skim_Timetable::Crowd crowd = timetable_.crowd(hop, run);
  // For those who stay, start is their arrival at the stop, so standing there counts as riding: in
  // at 36000, off at 36030 and on at 36100 makes 100 seconds. A ride lasts at least one second,
  // whatever the timetable says.
  const double arrival = std::max<double>(vehicle.arrival, start + 1);
  const auto in_vehicle = static_cast<float>(arrival - start);
  float cost = cost_ + data_.wait_weight_on(hop.type) * wait + data_.ivt_weight_on(hop.type) * in_vehicle +
               (boards ? next_penalty_ : 0) + crowd.stand_weight * in_vehicle + (boards ? crowd.penalty : 0);
  if (!improves(next, cost)) return;

  Skimmed_Trip longer_trip = before;
  if (boards) {
    // The ledger is asked only if the ride is an improvement without its fare, and gets a new
    // entry only if it still is with it. Here the fare for leaving the vehicle before falls due
    // too; staying on doesn't raise it.
    const Fare_Ledger::Boarding boarding = memory_.fares.price(before.latest_boarding, *hop.agency, hop.boarding_zone,
                                                               static_cast<float>(vehicle.departure));
    const float fare = alighting_fare_ + boarding.fare;
    cost += data_.seconds_worth(fare);
    if (!improves(next, cost)) return;
    longer_trip.latest_boarding = memory_.fares.add(boarding);
    longer_trip.money += fare;
  }
  longer_trip.cost = cost;
  longer_trip.run = run;
  longer_trip.boardings = static_cast<std::uint16_t>(boardings);
  // Rounding to a float must not let the clock of the trip run backwards.
  longer_trip.time = std::max(longer_trip.time, static_cast<float>(arrival - data_.start_time));
  // A skim shows the sum of all lines, in which a ferry stands with the buses.
  const Line_Class line = line_class(hop.type);
  const auto index = static_cast<std::size_t>(line == Line_Class::other ? Line_Class::bus : line);
  longer_trip.waits[index] += wait;
  longer_trip.ride_times[index] = longer(longer_trip.ride_times[index], in_vehicle);
  reach(next, longer_trip);
}

inline void Transit_Skim_Search::queue(Vertex next) {
  const float cost = label(next).cost;
  // The entry carries the exact cost beside the coarser key, for run to compare with the label.
  // Its edge is a vertex of the skim graph, not an edge of the network.
  memory_.open.push({key(cost), Edge{next}, cost});
}

void Transit_Skim_Search::reach(Vertex next, const Skimmed_Trip& trip) {
  count(next);
  Label& known = memory_.labels[next];
  if (known.trip & own_trip) {
    // Later labels may refer to this record once the link is settled, so it can be overwritten
    // only before that. A label without its own record refers to a shared one, which must stay as
    // it is; hence the new record below.
    memory_.trips[trip_in(known)] = trip;
  } else {
    known.trip = static_cast<std::uint32_t>(memory_.trips.size()) | own_trip;
    memory_.trips.push_back(trip);
  }
  known.cost = trip.cost;
  known.time = trip.time;
  queue(next);
}

}  // namespace velmora
