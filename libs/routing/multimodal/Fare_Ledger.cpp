/*
 * Prices boardings along chains in which each links to the one before. `price` stores nothing, so
 * a candidate can be weighed first; `add` keeps it and returns the entry to pass as `previous`
 * next time. Flat fares fall due on boarding, zone fares on alighting.
 */
#include "routing/multimodal/Fare_Ledger.h"

#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "transit_agencies_operations/Transit_Agency.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {

Fare_Ledger::Boarding Fare_Ledger::price(Entry previous, const Transit_Vehicle_Trip& trip, const Link& link) const {
  const auto time = static_cast<float>(trip._scheduled_departure_times[link.index_along_pattern]);
  return price(previous, *trip._pattern->_route->_agency, link.upstream_intersection->transit_zone, time);
}

Fare_Ledger::Boarding Fare_Ledger::price(Entry previous, const Transit_Agency& agency, const Transit_Zone* zone,
                                         float time) const {
  // Keeps the true predecessor, while `previous` is walked back below to the last boarding with
  // the same agency.
  Boarding boarding = {previous, &agency, zone, 0, time, 0};
  if (agency._has_zone_fares || agency._fare_amounts.empty()) return boarding;

  while (previous != no_entry && boardings_[previous].agency != &agency) previous = boardings_[previous].previous;
  boarding.count = 1;
  if (previous != no_entry) {
    const Boarding& last = boardings_[previous];
    // Take amounts of 2.50 and 0.25 and a second duration of 7200. Boarding at 28800 costs 2.50,
    // and at 32400, 3600 into the window, 0.25. A third finds the amounts used up and opens a new
    // window at 2.50.
    if (last.count < agency._fare_amounts.size() && time - last.window_start <= agency._fare_durations[last.count]) {
      boarding.count = last.count + 1;
      boarding.window_start = last.window_start;
    }
  }
  boarding.fare = agency._fare_amounts[boarding.count - 1];
  return boarding;
}

Fare_Ledger::Entry Fare_Ledger::add(const Boarding& boarding) {
  boardings_.push_back(boarding);
  return static_cast<Entry>(boardings_.size() - 1);
}

float Fare_Ledger::alighting_fare(Entry entry, const Link& link) const {
  return alighting_fare(entry, link.downstream_intersection->transit_zone);
}

float Fare_Ledger::alighting_fare(Entry entry, const Transit_Zone* zone) const {
  const Boarding& boarding = boardings_[entry];
  return boarding.agency->zone_fare(boarding.zone, zone);
}

}  // namespace velmora
