#include "routing/skims/Skim_Timetable.h"

#include <algorithm>
#include <limits>
#include <tuple>
#include <utility>

#include "core/Huge_Pages.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {

Skim_Timetable::Skim_Timetable(const Multimodal_Graph& graph, const Routing_Data& data) : parallel_lines_(graph) {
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
}

std::size_t Skim_Timetable::first_run_from(const Hop& hop, float time, std::size_t guess) const {
  const auto may_leave = [&, latest = &latest_departures_[hop.first_run]](std::size_t run) {
    return static_cast<float>(hop.in_order ? runs(hop)[run].departure : latest[run]) >= time;
  };
  while (guess > 0 && may_leave(guess - 1)) --guess;
  while (guess < hop.run_count && !may_leave(guess)) ++guess;
  return guess;
}

// Half the mean gap between the line's own trips, however uneven its headway (where they overtake each other, at least
// nothing), times what the others leave of it for those who come at any time and take what gets them there first.
float Skim_Timetable::first_wait(std::uint32_t hop, std::size_t run, float wait, std::uint32_t hops,
                                 std::vector<Run>& rides) const {
  const std::span<const Run> own = runs(hops_[hop]);
  if (run == 0 || wait == 0) return 0.5f * wait;
  const bool last = run + 1 == own.size();
  const Run& after = own[last ? run : run + 1];
  rides = {own[run - 1], own[run], after};
  const float alone =
      std::max(0.0f, (last ? 0.5f : 0.25f) * static_cast<float>(after.departure - rides.front().departure));
  add_others(hop, hops, wait, rides);
  if (rides.size() == 3) return alone;

  // By when they get to the next stop, less the time that the line itself takes.
  const auto lost = [ride = own[run].arrival - own[run].departure](std::span<const Run> all) {
    double sum = 0;
    int arrival = all.back().arrival;
    for (std::size_t i = all.size() - 1; i > 0; --i) {
      arrival = std::min(arrival, all[i].arrival);
      const double gap = all[i].departure - all[i - 1].departure;
      sum += gap * (gap / 2 + arrival - all[i].departure - ride);
    }
    return sum;
  };
  const double lost_alone = lost(std::span(rides).first(3));
  std::ranges::sort(rides, {}, &Run::departure);
  return lost_alone > 0 ? alone * static_cast<float>(std::clamp(lost(rides) / lost_alone, 0.0, 1.0)) : alone;
}

// Adds what others offer between the first ride and the third. One of their vehicles may leave before the second, which
// overtakes it; if several do, nobody who can take them waits for it, so their lines don't count.
void Skim_Timetable::add_others(std::uint32_t hop, std::uint32_t hops, float wait, std::vector<Run>& rides) const {
  const auto from = static_cast<float>(rides[0].departure);
  const int departure = rides[1].departure;
  const int end = rides[2].departure;
  std::size_t early = 0, early_end = 0;  // the rides of the line whose vehicle leaves before
  int sooner = 0;
  for (const Parallel_Lines::Other& other : parallel_lines_.beside(hop)) {
    if (other.hops < hops) continue;
    const std::size_t known = rides.size();
    const int sooner_before = sooner;
    const Hop& first = hops_[other.first];
    for (std::size_t i = first_run_from(first, from, guess_run(first, from)); i < first.run_count; ++i) {
      const int time = runs(first)[i].departure;
      if (time >= end) break;
      sooner += time < departure && static_cast<float>(departure - time) <= wait;
      rides.push_back({time, runs(hops_[other.last])[i].arrival});
    }
    if (sooner == sooner_before) continue;
    if (sooner == 1)
      std::tie(early, early_end) = std::pair(known, rides.size());
    else
      rides.resize(known);
  }
  const auto at = [&](std::size_t i) { return rides.begin() + static_cast<std::ptrdiff_t>(i); };
  if (sooner > 1) rides.erase(at(early), at(early_end));
}

}  // namespace velmora
