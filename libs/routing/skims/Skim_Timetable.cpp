#include "routing/skims/Skim_Timetable.h"

#include <algorithm>
#include <limits>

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
}

std::size_t Skim_Timetable::first_run_from(const Hop& hop, float time, std::size_t guess) const {
  const auto may_leave = [&, latest = &latest_departures_[hop.first_run]](std::size_t run) {
    return static_cast<float>(hop.in_order ? runs(hop)[run].departure : latest[run]) >= time;
  };
  while (guess > 0 && may_leave(guess - 1)) --guess;
  while (guess < hop.run_count && !may_leave(guess)) ++guess;
  return guess;
}

}  // namespace velmora
