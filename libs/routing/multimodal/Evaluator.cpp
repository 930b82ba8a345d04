/*
 * Grows a multimodal search by one closed edge at a time. `Visit_Multimodal_Neighbors` picks the
 * ways open to the label and hands each successor to the rule of its way, which checks limits,
 * works out time, money and cost, and ends in `relax`. There the candidate is compared with what
 * the edge has, and if better it is labelled and queued. A label's `trip` and `seq` carry the
 * traveller's state from hop to hop: aboard which vehicle and at which stop, on a shared bicycle,
 * or on their own.
 */
#include "routing/multimodal/Evaluator.h"

#include <algorithm>
#include <cstddef>

#include "routing/multimodal/Ride_Hailing.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {
namespace {

using Walking = Mode_Rules::Walking;
using Cycling = Mode_Rules::Cycling;
using Driving = Mode_Rules::Driving;
using Measure = float Path_Measures::*;

std::int32_t seq_on(Cycling bicycle) {
  if (bicycle == Cycling::docked) return seq_on_docked_vehicle;
  return bicycle == Cycling::dockless ? seq_on_dockless_vehicle : seq_by_own_means;
}

Ways ways_of(const Mode_Rules& rules) {
  return (rules.walking == Walking::never ? 0 : only(Way::walk)) |
         (rules.cycling == Cycling::never ? 0 : only(Way::bike)) |
         (rules.driving == Driving::never ? 0 : only(Way::road)) |
         (rules.lines == Mode_Rules::Lines::none ? 0 : only(Way::transit));
}

// Only a hailed car is there after another leg.
Ways ways_off_road(const Mode_Rules& rules) {
  return ways_of(rules) & ~(rules.driving == Driving::hailed ? 0 : only(Way::road));
}

}  // namespace

// The ways are worked out from `rules_`, so that member has to stay declared before them.
Evaluator::Evaluator(const Multimodal_Graph& graph, const Routing_Data& data, Multimodal_Labels& labels,
                     std::span<const Destination> destinations, Estimate* estimate)
    : graph_(graph),
      data_(data),
      labels_(labels),
      destinations_(destinations),
      estimate_(estimate),
      rules_(Mode_Rules::for_routes(data.mode)),
      ways_(ways_of(rules_)),
      ways_off_road_(ways_off_road(rules_)) {}

// On a walkway or bikeway `seconds` replaces the travel time of the edge; on a road it is ignored
// and the whole time counts. The lookup goes through `edge`, so a trip that starts on a
// destination's edge is measured by that destination's part.
Multimodal_Label Evaluator::origin_label(Edge origin, float seconds) const {
  const Multimodal_Edge& first = edge(origin);
  Multimodal_Label label;
  Path_Measures& path = label.path;
  path.time = first.travel_time;
  path.monetary_cost = first.toll;
  if (first.way == Way::walk) {
    path.walk_time = path.time = seconds;
    path.cost = data_.walk_weight * path.time;
  } else if (first.way == Way::bike) {
    path.bike_time = path.time = seconds;
    path.cost = data_.bike_weight * path.time;
    label.seq = seq_on(rules_.cycling);
  } else if (rules_.driving == Driving::hailed) {
    path.car_time = path.time;
    const Hailed_Price price = price_of({first.length, path.time, &link(origin)}, data_);
    path.monetary_cost = price.money;
    path.tnc_count = 1;
    path.tnc_wait_time = price.wait;
    path.cost = price.cost;
  } else {
    path.car_time = path.time;
    path.cost = data_.car_weight * path.time + data_.seconds_worth(first.toll);
  }
  return label;
}

// An off-road label that `walked_nodes` calls late makes no moves. A label is entered there only
// when walking is all that is left to it at the node; one that could still cycle, ride or be
// picked up is not.
bool Evaluator::Visit_Multimodal_Neighbors(Edge from) {
  const Multimodal_Label& label = labels_[from];
  const Multimodal_Edge& current = graph_.edge(from);
  improved_ = false;
  const bool off_road = current.way != Way::road;
  if (off_road && labels_.walked_nodes().is_late(current.to, label.path)) return false;
  Ways ways = off_road ? ways_off_road_ : ways_;
  if (!may_walk(from, label))
    ways &= ~only(Way::walk);
  else if (off_road && (ways & graph_.ways_from(current.to)) == only(Way::walk))
    labels_.walked_nodes().add(current.to, label.path);
  std::uint32_t rank = 0;
  graph_.for_each_successor(from, ways, [&](Edge to, Turn turn) {
    // The capture takes a number for each successor, closed ones included, so a rank does not
    // depend on what the search has closed. The move itself is built only when called, which
    // spares closed edges the scan of the destinations.
    const auto move = [&, place = rank++] { return Move{from, label, current, to, edge(to), turn, place}; };
    if (labels_.is_closed(to)) return;
    switch (graph_.edge(to).way) {
      case Way::walk:
        Evaluate_Walk_Neighbor(move());
        break;
      case Way::bike:
        Evaluate_Bike_Neighbor(move());
        break;
      case Way::road:
        if (data_.has_closed_roads && is_closed_road(link(to))) break;
        if (rules_.driving == Driving::hailed)
          Evaluate_TNC_Drive_Neighbor(move());
        else
          Evaluate_Drive_Neighbor(move());
        break;
      case Way::transit:
        Evaluate_Transit_Neighbor(move());
        break;
    }
  });
  return improved_;
}

// A destination may lie partway along an edge, so its own `part` stands in for the whole when the
// edge is entered.
const Multimodal_Edge& Evaluator::edge(Edge edge) const {
  for (const Destination& destination : destinations_)
    if (destination.edge == edge) return destination.part;
  return graph_.edge(edge);
}

// Who drives first may walk only after more than `shortest_leg` in the car. Where walking is
// always allowed, a docked vehicle still has to be left at an edge with a dock.
bool Evaluator::may_walk(Edge from, const Multimodal_Label& label) const {
  const Path_Measures& path = label.path;
  if (rules_.walking == Walking::after_driving) return path.car_time > shortest_leg;
  if (rules_.walking == Walking::after_hailed_ride)
    return may_walk_after_rides(path.tnc_count, path.car_time,
                                graph_.edge(from).way == Way::road ? &link(from) : nullptr, data_);
  return rules_.walking == Walking::always && (label.seq != seq_on_docked_vehicle || graph_.edge(from).has_dock);
}

void Evaluator::Evaluate_Walk_Neighbor(const Move& move) {
  go_by_muscle(move, &Path_Measures::walk_time, data_.walk_weight, data_.walk_time_threshold, seq_by_own_means);
}

// Only picking up a docked vehicle needs a dock on the next edge; whoever rides one already passes
// edges without.
void Evaluator::Evaluate_Bike_Neighbor(const Move& move) {
  if (rules_.cycling == Cycling::docked && move.label.seq != seq_on_docked_vehicle && !move.next.has_dock) return;
  go_by_muscle(move, &Path_Measures::bike_time, data_.bike_weight, data_.bike_time_threshold, seq_on(rules_.cycling));
}

void Evaluator::go_by_muscle(const Move& move, Measure total, float weight, float limit, std::int32_t seq) {
  const float time = move.next.travel_time;
  if (!(move.label.path.*total + time <= limit)) return;
  relax(move, move.label.path.cost + weight * time, [&](Multimodal_Label& label) {
    label.path.*total = longer(label.path.*total, time);
    label.path.time += time;
    label.seq = seq;
  });
}

// Unless the mode drives all the way, the car may take up to half the estimated trip: with an
// estimate of 1800 seconds, a move that brings the car time to 901 is dropped.
void Evaluator::Evaluate_Drive_Neighbor(const Move& move) {
  const Path_Measures& before = move.label.path;
  const float time = road_time(move);
  if (rules_.driving != Driving::all_the_way && before.car_time + time > 0.5f * data_.od_travel_time_estimate) return;
  const float money = meters_to_miles(move.next.length) * data_.cost_per_mile + move.next.toll;
  relax(move, before.cost + data_.car_weight * time + data_.seconds_worth(money), [&](Multimodal_Label& label) {
    label.path.car_time += time;
    label.path.time += time;
    label.path.monetary_cost += money;
  });
}

// Leaving anything but a road for a road is a new pick-up, which needs time spent on transit
// before it and an available service. Further road edges belong to the same ride and raise no
// count. With one ride behind, a pick-up makes two, and is dropped if the threshold is 1.
void Evaluator::Evaluate_TNC_Drive_Neighbor(const Move& move) {
  const Path_Measures& before = move.label.path;
  const bool pick_up = move.current.way != Way::road;
  if (pick_up && !(before.transit_ivt_time() > 0 && _Evaluate_FMLM_Availability(link(move.to)))) return;
  const std::int32_t pick_ups = before.tnc_count + pick_up;
  if (static_cast<float>(pick_ups) > data_.tnc_wait_count_threshold) return;
  const float time = road_time(move);
  if (before.car_time + time > data_.fmlm_proportion * data_.od_travel_time_estimate) return;

  const Hailed_Price price = price_of({.metres = move.next.length,
                                       .seconds = time,
                                       .hailed_from = pick_up ? &link(move.from) : nullptr,
                                       .elapsed = before.time,
                                       .vehicles = before.wait_count + pick_ups},
                                      data_);
  relax(move, before.cost + data_.seconds_worth(price.money) + price.cost, [&](Multimodal_Label& label) {
    label.path.car_time += time;
    label.path.time += time;
    label.path.tnc_count = pick_ups;
    label.path.tnc_wait_time += price.wait;
    label.path.transfer_pen += price.penalty;
    label.path.monetary_cost += price.money;
  });
}

void Evaluator::Evaluate_Transit_Neighbor(const Move& move) {
  const auto type = move.next.type;
  if (move.next.hop == no_hop || !rules_.rides(type) || move.label.seq == seq_on_docked_vehicle) return;
  if (move.label.path.wait_count == 0 && !rules_.boards_first(type, link(move.to)._has_parking)) return;
  // Most stops are reached in several ways, and few are worth a look at the timetable.
  constexpr float rounding = 0.99f;
  // The bound has to stay below the true cost despite float rounding, or a better ride would be
  // missed. At a label cost of 500, a weight of 1 and a least ride of 100 seconds it is 599, so a
  // stop already labelled at 598 is skipped.
  const float least_time = rounding * graph_.hops()[move.next.hop].least_ride;
  if (labels_.open_cost(move.to) < move.label.path.cost + data_.ivt_weight_on(type) * least_time) return;
  if (const std::optional<Ride> ride = ride_on(move)) take(move, *ride);
  // Boarding is tried even after riding on, and has to improve on the label that the ride may just
  // have left.
  if (const std::optional<Ride> ride = next_boarding(move)) take(move, *ride);
}

void Evaluator::take(const Move& move, const Ride& ride) {
  const Path_Measures& before = move.label.path;
  const auto type = move.next.type;
  const std::int32_t boardings = before.wait_count + ride.boards;
  if (static_cast<float>(boardings) > data_.transit_wait_count_threshold) return;
  if (rules_.driving == Driving::hailed &&
      before.transit_ivt_time() + ride.in_vehicle > 2 * data_.fmlm_proportion * data_.od_travel_time_estimate)
    return;

  // Hailed cars count as vehicles too. With a penalty of 300, the second vehicle adds 300, the
  // third 600 and the fourth 1200, while staying aboard adds nothing. After one hailed ride, the
  // first boarding is thus already the second vehicle.
  const float transfer = ride.boards ? penalty_of_boarding(before.tnc_count + boardings, data_.transfer_penalty) : 0;
  const bool stands = ride.load > static_cast<float>(ride.trip->_seated_capacity);
  const float standing = stands ? data_.stand_weight * ride.in_vehicle : 0;
  const float cost = before.cost + data_.wait_weight_on(type) * ride.wait +
                     data_.ivt_weight_on(type) * ride.in_vehicle + transfer + standing + ride.crowding_penalty;

  relax(move, cost, [&](Multimodal_Label& label) {
    label.trip = ride.trip;
    // The stop at which the hop ends: `ride_on` lets the traveller stay aboard only if the next
    // hop starts at this very stop.
    label.seq = static_cast<std::int32_t>(graph_.hops()[move.next.hop].stop) + 1;
    Path_Measures& path = label.path;
    path.wait_count = boardings;
    path.time = std::max(path.time, ride.time_after);
    path.transfer_pen += transfer;
    path.standing_pen += standing;
    path.capacity_pen += ride.crowding_penalty;
    // Lines of no particular class have counted towards cost, clock and boardings by now, but have
    // no wait or in-vehicle measure to add to.
    if (line_class(type) == Line_Class::other) return;
    const auto [wait_time, ivt_time] = measures_of(line_class(type));
    path.*wait_time += ride.wait;
    path.*ivt_time = longer(path.*ivt_time, ride.in_vehicle);
  });
}

// The clock is set from the timetable, since a sum could be rounded past the departure from the next stop.
auto Evaluator::ride_from(const Transit_Vehicle_Trip& trip, std::uint32_t stop, double start) const -> Ride {
  // A hop takes at least a second, even if the timetable has the vehicle arrive no later than the
  // start: from 1000 with an arrival at 990, the traveller gets there at 1001.
  const double arrival = std::max<double>(trip._scheduled_arrival_times[stop + 1], start + 1);
  return {.trip = &trip,
          .in_vehicle = static_cast<float>(arrival - start),
          .time_after = static_cast<float>(arrival - data_.start_time),
          .load = trip._expected_loads[stop]};
}

// The move's hop for a traveller who is on board already: however long the vehicle stands, and whichever leaves first.
auto Evaluator::ride_on(const Move& move) const -> std::optional<Ride> {
  const Transit_Vehicle_Trip* const trip = move.label.trip;
  const Transit_Hop& hop = graph_.hops()[move.next.hop];
  if (!trip || trip->_pattern != hop.pattern || move.label.seq != static_cast<std::int32_t>(hop.stop)) return {};
  if (!trip->serves_at(trip->_scheduled_departure_times[hop.stop])) return {};
  // The ride starts at the traveller's clock, not at the departure, so standing at the stop counts
  // as time in the vehicle: in at 600, off at 630 and there at 700 makes 100 seconds.
  return ride_from(*trip, hop.stop, double{data_.start_time} + move.label.path.time);
}

// The first trip over the move's hop that the traveller can get into, unless the traveller's own comes before it.
auto Evaluator::next_boarding(const Move& move) const -> std::optional<Ride> {
  const Multimodal_Label& label = move.label;
  const Transit_Hop& hop = graph_.hops()[move.next.hop];
  const auto& timetable = hop.pattern->_timetable;
  const std::span<const int> departures = timetable.departures_at(hop.stop);
  const double now = double{data_.start_time} + label.path.time;
  const bool first = label.path.wait_count == 0;
  // The first boarding may be waited for twice as long: with a threshold of 900 seconds, 1800 then
  // and 900 at later ones.
  const float longest_wait = first ? 2 * data_.wait_threshold : data_.wait_threshold;

  for (std::size_t i = timetable.first_trip_from(hop.stop, static_cast<float>(now)); i < departures.size(); ++i) {
    const Transit_Vehicle_Trip& trip = *hop.pattern->_trips[i];
    const auto wait = static_cast<float>(departures[i] - now);
    // The lookup took the clock rounded to a float, so a trip that has just left can still turn up
    // here.
    if (wait < 0 || !trip.serves_at(departures[i])) continue;
    // Departures are taken in rising order, so once one is too far off the later ones are too. The
    // traveller's own trip is left to `ride_on`.
    if (&trip == label.trip || wait > longest_wait) break;

    Ride ride = ride_from(trip, hop.stop, departures[i]);
    const float places = static_cast<float>(trip._seated_capacity) + static_cast<float>(trip._standing_capacity);
    const std::optional<float> crowding = data_.crowding_penalty(ride.load, places);
    // A vehicle with no room is passed over, and the wait for the next one still runs from the
    // traveller's arrival.
    if (!crowding) continue;
    ride.boards = true;
    ride.crowding_penalty = *crowding;
    ride.wait = wait;
    return ride;
  }
  return std::nullopt;
}

float Evaluator::road_time(const Move& move) const {
  return data_.road_time(graph_, move.turn, move.next.travel_time, move.label.path.time);
}

// The estimate is asked only for a cost that improves, and an edge from which it sees no trip
// within the limit stays unlabelled. The label starts as the previous one with `trip` and `seq`
// cleared, so that walking or driving off ends a ride. `finish` has to run after that, since
// transit and cycling set these again, and queueing comes last, when the label is complete.
template <class Finish>
void Evaluator::relax(const Move& move, float cost, Finish finish) {
  if (!labels_.improves(move.to, cost, move.from, move.rank)) return;
  const float estimate = estimate_ ? estimate_->after(move.to, cost) : 0;
  if (estimate >= unreached) return;
  Multimodal_Label& label = labels_.place(move.to, move.label);
  label.path.cost = cost;
  label.trip = nullptr;
  label.seq = seq_by_own_means;
  label.parent = move.from;
  label.rank = move.rank;
  finish(label);
  labels_.queue(move.to, estimate);
  // A search waits mostly for memory, and it will go on from here before long.
  const Edge first = graph_.first_leaving(move.next.to);
  graph_.prefetch(first);
  labels_.prefetch(first);
  improved_ = true;
}

}  // namespace velmora
