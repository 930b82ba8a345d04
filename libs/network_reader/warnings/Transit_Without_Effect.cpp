#include <algorithm>
#include <cstddef>
#include <vector>

#include "core/Faults.h"
#include "core/Logging.h"
#include "network_reader/Network_Warnings.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "transit_agencies_operations/Transit_Agency.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {
namespace {

void warn_of_missing_trips(const Network& network) {
  if (network._transit_patterns_container.empty() || !network._transit_vehicle_trips_container.empty()) return;
  Log::warn("The Transit_Trips table is empty: nobody rides transit. Fill it with the trips of one day's timetable.");
}

// A feed read without its calendar has the trips of all days, which look like a better service. Many of them run at the
// same times on several days, but hardly any on the same one.
void warn_of_repeated_trips(const Network& network) {
  Faults repeated;
  const auto leave_together = [](const Transit_Vehicle_Trip* a, const Transit_Vehicle_Trip* b) {
    return a->_scheduled_departure_times[0] == b->_scheduled_departure_times[0];
  };
  for (const Transit_Pattern* pattern : network._transit_patterns_container)
    for (std::size_t trip = 1; trip < pattern->_trips.size(); ++trip)
      if (leave_together(pattern->_trips[trip - 1], pattern->_trips[trip])) repeated.note(pattern->_trips[trip]->_uuid);
  if (50 * repeated.count() <= network._transit_vehicle_trips_container.size()) return;
  repeated.warn("transit trips leave at the same time as another of their pattern", "trip",
                "Transit_Trips may only hold the trips of one day.");
}

// Whoever adds the time at a stop to the departures may forget the arrivals after it.
void warn_of_rides_back_in_time(const Network& network) {
  Faults trips;
  for (const Transit_Vehicle_Trip* trip : network._transit_vehicle_trips_container) {
    int stop = 1;
    while (stop < trip->_number_of_stops &&
           trip->_scheduled_arrival_times[stop] >= trip->_scheduled_departure_times[stop - 1])
      ++stop;
    if (stop < trip->_number_of_stops) trips.note(trip->_uuid);
  }
  trips.warn("transit trips reach a stop before they leave the last one", "trip",
             "rides are too short. No \"departure\" of Transit_Trips_Schedule may be later than the next \"arrival\".");
}

// Routes need places, and the skims by which people choose need seats. Published timetables have neither.
void warn_of_trips_without_capacity(const Network& network) {
  Faults trips;
  for (const Transit_Vehicle_Trip* trip : network._transit_vehicle_trips_container)
    if (trip->_seated_capacity <= 0 || trip->_seated_capacity <= -trip->_standing_capacity) trips.note(trip->_uuid);
  trips.warn(
      "transit trips have no seats, or no places at all", "trip",
      "nobody rides them in a simulated day. Fill \"seated_capacity\" and \"total_capacity\" of Transit_Routes, of "
      "which \"traffic_scale_factor\" has to leave at least one.");
}

void warn_of_stops_without_walkway(const Network& network) {
  const auto is_walkway = [](const Link* link) { return link->link_type == Link_Components::Types::WALK; };
  const auto is_stop = [&stops = network._network_io_maps.stop_id_to_node_map](const Intersection* node) {
    return stops.find(node->dbid) == node;
  };
  Faults stops;
  for (const auto* nodes : {&network._intersections_container, &network._intersections_without_roads})
    for (const Intersection* node : *nodes)
      if (is_stop(node) && std::ranges::none_of(node->inbound_links, is_walkway)) stops.note(node->dbid);
  stops.warn("transit stops are reached by no walkway", "stop",
             "nobody can walk to them. Join them to the streets in Transit_Walk.");
}

// Tools that sort the numbers of a pattern's links as texts put 10 before 2.
void warn_of_gaps_in_patterns(const Network& network) {
  Faults gaps;
  for (const Transit_Pattern* pattern : network._transit_patterns_container) {
    const Link* last = nullptr;
    for (const Link* link : pattern->_pattern_links) {
      if (last && last->downstream_intersection != link->upstream_intersection) gaps.note(link->dbid);
      last = link;
    }
  }
  gaps.warn("transit links don't begin at the stop where the one before them ends", "link",
            "nobody rides on past that stop. \"index\" of Transit_Pattern_Links has to follow the way of the vehicle.");
}

// Tools that know the type of the routes leave that of their links at 0, a tram, which nobody takes for a bus.
void warn_of_links_without_type(const Network& network) {
  Faults links;
  for (const Link* link : network._links_container)
    if (link->pattern && link->link_type == Link_Components::Types::TRAM && link->pattern->_route->_type != 0)
      links.note(link->dbid);
  links.warn("transit links are trams, but their routes aren't", "link",
             "fill \"type\" of Transit_Links, since that of Transit_Routes doesn't count.");
}

// Where fares differ by route, several rules name the same two zones.
void warn_of_fares_without_effect(const Network& network) {
  Faults rules;
  for (const Transit_Agency* agency : network._transit_agencies_container)
    for (const Transit_Fare* fare : agency->_fares)
      for (const Transit_Fare_Rule* rule : fare->_fare_rules)
        if (rule->_origin_zone && rule->_destination_zone &&
            agency->zone_fare(rule->_origin_zone, rule->_destination_zone) != fare->_price)
          rules.note(fare->_uuid);
  rules.warn(
      "rows of Transit_Fare_Rules have no effect", "one of fare",
      "a later row gives the same two zones another price, which holds on all routes. Keep the one that is to count.");
}

// Published fares leave the time empty where a transfer has no limit. One that costs as much as a new ride needs none.
void warn_of_transfers_without_time(const Network& network) {
  Faults fares;
  const auto is_cheaper = [](const std::vector<float>& added, int transfer) {
    return added[transfer] < 0.99f * added.front();
  };
  for (const Transit_Agency* agency : network._transit_agencies_container)
    for (const Transit_Fare* fare : agency->_fares)
      if (!agency->_has_zone_fares && fare->_transfer > 0 && fare->_transfer_duration <= 0 &&
          is_cheaper(agency->_fare_amounts, fare->_transfer))
        fares.note(fare->_uuid);
  fares.warn(
      "fares with a transfer have no time for it", "fare",
      "each boarding is paid anew. \"transfer_duration\" of Transit_Fare_Attributes is the seconds from the first "
      "boarding to the last.");
}

}  // namespace

void warn_of_transit_without_effect(const Network& network) {
  warn_of_missing_trips(network);
  warn_of_repeated_trips(network);
  warn_of_rides_back_in_time(network);
  warn_of_trips_without_capacity(network);
  warn_of_stops_without_walkway(network);
  warn_of_gaps_in_patterns(network);
  warn_of_links_without_type(network);
  warn_of_fares_without_effect(network);
  warn_of_transfers_without_time(network);
}

}  // namespace velmora
