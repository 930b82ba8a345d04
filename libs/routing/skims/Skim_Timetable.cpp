#include "routing/skims/Skim_Timetable.h"

#include <algorithm>
#include <limits>

#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {

Skim_Timetable::Skim_Timetable(const Multimodal_Graph& graph, const Routing_Data& data) {
  hops_.reserve(graph.hops().size());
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
                     .type = link.link_type});
    int latest = std::numeric_limits<int>::min();
    for (const Transit_Vehicle_Trip* trip : hop.pattern->_trips) {
      const auto seats = static_cast<float>(trip->_seated_capacity);
      const float load = trip->_expected_loads[hop.stop];
      runs_.push_back({.departure = trip->_scheduled_departure_times[hop.stop],
                       .arrival = trip->_scheduled_arrival_times[hop.stop + 1],
                       .crowding_penalty = data.crowding_penalty(load, 2 * seats).value_or(unreached),
                       .stand_weight = load > seats ? data.stand_weight : 0});
      latest = std::max(latest, runs_.back().departure);
      latest_departures_.push_back(latest);
    }
  }
}

std::size_t Skim_Timetable::first_run_from(const Hop& hop, float time) const {
  const auto latest = std::span(latest_departures_).subspan(hop.first_run, hop.run_count);
  const auto has_left = [time](int departure) { return static_cast<float>(departure) < time; };
  // Most lines keep a headway, so the guess is good.
  const auto span = static_cast<float>(latest.back() - latest.front());
  const float share = span > 0 ? (time - static_cast<float>(latest.front())) / span : 0;
  auto run = static_cast<std::size_t>(std::clamp(share, 0.0f, 1.0f) * static_cast<float>(latest.size() - 1));
  while (run > 0 && !has_left(latest[run - 1])) --run;
  while (run < latest.size() && has_left(latest[run])) ++run;
  return run;
}

}  // namespace velmora
