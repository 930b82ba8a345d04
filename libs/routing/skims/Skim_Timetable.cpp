#include "routing/skims/Skim_Timetable.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <utility>

#include "core/Huge_Pages.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {

Skim_Timetable::Skim_Timetable(const Multimodal_Graph& graph, const Routing_Data& data) {
  std::size_t runs = 0;
  for (const Transit_Hop& hop : graph.hops()) runs += hop.pattern->_trips.size();
  reserve_huge(hops_, graph.hops().size());
  reserve_huge(runs_, runs);
  reserve_huge(crowds_, runs);
  reserve_huge(latest_departures_, runs);
  for (const Transit_Hop& hop : graph.hops()) {
    const Link& link = *graph.links().link(hop.edge);
    hops_.push_back({.pattern = hop.pattern,
                     .stop = hop.stop,
                     .first_run = static_cast<std::uint32_t>(runs_.size()),
                     .run_count = static_cast<std::uint32_t>(hop.pattern->_trips.size()),
                     .agency = hop.pattern->_route->_agency,
                     .boarding_zone = link.upstream_intersection->transit_zone,
                     .alighting_zone = link.downstream_intersection->transit_zone,
                     .least_ride = hop.least_ride,
                     .first_departure = 0,
                     .runs_per_second = 0,
                     .in_order = true,
                     .is_crowded = false,
                     .type = link.link_type});
    int latest = std::numeric_limits<int>::min();
    for (const Transit_Vehicle_Trip* trip : hop.pattern->_trips) {
      const auto seats = static_cast<float>(trip->_seated_capacity);
      const float load = trip->_expected_loads[hop.stop];
      runs_.push_back({.departure = trip->_scheduled_departure_times[hop.stop],
                       .arrival = trip->_scheduled_arrival_times[hop.stop + 1]});
      crowds_.push_back({.penalty = data.crowding_penalty(load, 2 * seats).value_or(-1),
                         .stand_weight = load > seats ? data.stand_weight : 0});
      if (crowds_.back().penalty != 0 || crowds_.back().stand_weight != 0) hops_.back().is_crowded = true;
      if (runs_.back().departure < latest) hops_.back().in_order = false;
      latest = std::max(latest, runs_.back().departure);
      latest_departures_.push_back(latest);
    }
    const int first = runs_[hops_.back().first_run].departure;
    hops_.back().first_departure = static_cast<float>(first);
    hops_.back().runs_per_second =
        static_cast<float>(hops_.back().run_count - 1) / static_cast<float>(std::max(1, latest - first));
  }
  find_companions(graph);
}

void Skim_Timetable::find_companions(const Multimodal_Graph& graph) {
  const auto stops = [&](std::uint32_t hop) {
    const Multimodal_Edge& link = graph.edge(graph.hops()[hop].edge);
    return std::pair(link.from, link.to);
  };
  const auto goes_on = [&](std::uint32_t hop) { return hop + 1 < hops_.size() && hops_[hop + 1].follows(hops_[hop]); };
  std::vector<std::uint32_t> by_stops(hops_.size());
  std::iota(by_stops.begin(), by_stops.end(), 0);
  std::ranges::stable_sort(by_stops, {}, stops);
  for (std::uint32_t hop = 0; hop < hops_.size(); ++hop) {
    companions_.add();
    if (hops_[hop].run_count == 1) continue;  // it has no headway to share
    for (const std::uint32_t other : std::ranges::equal_range(by_stops, stops(hop), {}, stops)) {
      const Hop& its = hops_[other];
      if (its.pattern == hops_[hop].pattern || its.agency != hops_[hop].agency || its.type != hops_[hop].type) continue;
      std::uint32_t shared = 1;
      for (std::uint32_t a = hop, b = other; goes_on(a) && goes_on(b) && stops(a + 1) == stops(b + 1); ++a, ++b)
        ++shared;
      companions_.append({other, shared});
    }
  }
}

std::size_t Skim_Timetable::first_run_from(const Hop& hop, float time, std::size_t guess) const {
  const auto may_leave = [&, latest = &latest_departures_[hop.first_run]](std::size_t run) {
    return static_cast<float>(hop.in_order ? runs(hop)[run].departure : latest[run]) >= time;
  };
  while (guess > 0 && may_leave(guess - 1)) --guess;
  while (guess < hop.run_count && !may_leave(guess)) ++guess;
  return guess;
}

// The gaps between the departures of all, each squared, tell the mean wait of those who come at any time. The wait for
// one line alone is half its mean gap, however uneven its headway; where trips overtake each other, at least nothing.
float Skim_Timetable::first_wait(std::uint32_t hop, std::size_t run, float wait, std::uint32_t hops,
                                 std::vector<int>& departures) const {
  const std::span<const Run> own = runs(hops_[hop]);
  if (run == 0 || wait == 0) return 0.5f * wait;
  const bool last = run + 1 == own.size();
  const int before = own[run - 1].departure;
  const int departure = own[run].departure;
  const int after = own[last ? run : run + 1].departure;
  const float alone = std::max(0.0f, (last ? 0.5f : 0.25f) * static_cast<float>(after - before));

  departures = {before, departure, after};
  for (const Companion& other : companions_.group(hop)) {
    if (other.hops < hops) continue;
    const std::size_t known = departures.size();
    const Hop& its = hops_[other.hop];
    const auto from = static_cast<float>(before);
    for (std::size_t i = first_run_from(its, from, guess_run(its, from)); i < its.run_count; ++i) {
      const int time = runs(its)[i].departure;
      if (time >= after) break;
      if (time < departure && static_cast<float>(departure - time) <= wait) {
        departures.resize(known);
        break;
      }
      departures.push_back(time);
    }
  }
  if (departures.size() == 3) return alone;
  const auto squared_gaps = [](std::span<const int> times) {
    double sum = 0;
    for (std::size_t i = 1; i < times.size(); ++i) sum += std::pow(times[i] - times[i - 1], 2);
    return sum;
  };
  const double own_gaps = squared_gaps(std::span(departures).first(3));
  std::ranges::sort(departures);
  return alone * static_cast<float>(std::min(1.0, squared_gaps(departures) / own_gaps));
}

bool Skim_Timetable::has_fork(std::uint32_t hop, std::uint32_t hops) const {
  return std::ranges::any_of(companions_.group(hop), [&](const Companion& other) { return other.hops == hops; });
}

}  // namespace velmora
