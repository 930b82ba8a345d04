#include "network_reader/Network_Warnings.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <numbers>
#include <numeric>
#include <tuple>
#include <vector>

#include "core/Logging.h"
#include "network_reader/Finding.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Zone.h"
#include "transit_agencies_operations/Transit_Agency.h"
#include "transit_agencies_operations/Transit_Pattern.h"
#include "transit_agencies_operations/Transit_Route.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace velmora {
namespace {

// Who draws a new road may forget its turns, and it then seems as if nobody wanted it.
void warn_of_missing_turns(const Network& network) {
  Finding<Link> roads;
  for (const Link* link : network._links_container)
    if (link->is_road() && link->inbound_turn_movements.empty() && link->outbound_turn_movements.empty())
      roads.note(link);
  if (!roads.first) return;
  if (network._turn_movements_container.empty())
    Log::warn("The Connection table has no turn between any two roads: no road route leads beyond its first link.");
  else
    Log::warnStream() << roads.count << " road links have no turn in the Connection table, link " << roads.first->dbid
                      << " for one: nobody drives there from any other road, nor from there to any other.";
}

// Maps have islands, and streets that miss the next by a metre.
void warn_of_cut_off_places(const Network& network) {
  std::vector<int> next(network._links_container.size());  // a link of the same part; the part's own is its name
  std::iota(next.begin(), next.end(), 0);
  const auto part_of = [&next](const Link* link) {
    int i = link->internal_id;
    while (next[i] != i) i = next[i] = next[next[i]];
    return i;
  };
  for (const Turn_Movement* turn : network._turn_movements_container)
    next[part_of(turn->inbound_link)] = part_of(turn->outbound_link);

  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  std::vector<std::size_t> places_in(next.size());
  for (const Activity_Location* location : all)
    if (!location->_origin_links().empty()) ++places_in[part_of(location->_origin_links().front())];
  const auto largest = std::ranges::max_element(places_in) - places_in.begin();
  Finding<Activity_Location> places;
  for (const Activity_Location* location : all)
    if (!location->_origin_links().empty() &&
        std::ranges::none_of(location->_origin_links(), [&](const Link* link) { return part_of(link) == largest; }))
      places.note(location);
  if (!places.first || network._turn_movements_container.empty()) return;
  Log::warnStream() << places.count << " of " << all.size()
                    << " locations lie on roads that no turn joins to those of the others, location "
                    << places.first->_uuid
                    << " for one: no car gets there, and a day ends if its skims start there. Join or delete them.";
}

void warn_of_places_without_roads(const Network& network) {
  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  Finding<Activity_Location> places;
  for (const Activity_Location* location : all)
    if (location->_origin_links().empty()) places.note(location);
  if (!places.first) return;
  Log::warnStream() << places.count << " of " << all.size() << " locations have no road in Location_Links, location "
                    << places.first->_uuid << " for one: nobody gets there, and whoever lives there never leaves.";
}

void warn_of_trips_without_capacity(const Network& network) {
  Finding<Transit_Vehicle_Trip> full, without_seats;
  for (const Transit_Vehicle_Trip* trip : network._transit_vehicle_trips_container) {
    if (trip->_seated_capacity <= -trip->_standing_capacity)
      full.note(trip);
    else if (trip->_seated_capacity <= 0)
      without_seats.note(trip);
  }
  if (full.first)
    Log::warnStream() << full.count << " transit trips have no capacity, trip " << full.first->_uuid
                      << " for one: nobody boards them. Give the trip, its pattern or its route a \"total_capacity\".";
  if (without_seats.first)
    Log::warnStream() << without_seats.count << " transit trips have no seats, trip " << without_seats.first->_uuid
                      << " for one: skims leave them out, so that nobody rides them in a simulated day. Give the trip, "
                      << "its pattern or its route a \"seated_capacity\".";
}

// Timetables in minutes, and those that count from each trip's own start, are over before anybody is up.
void warn_of_timetables_in_other_units(const Network& network) {
  constexpr float early = 3600;
  constexpr std::size_t enough_trips = 10;
  const std::vector<Transit_Vehicle_Trip*>& trips = network._transit_vehicle_trips_container;
  if (trips.size() < enough_trips || std::ranges::any_of(trips, [](const Transit_Vehicle_Trip* trip) {
        return the_scenario().start_time_in_seconds + trip->_scheduled_arrival_times[trip->_number_of_stops - 1] >
               early;
      }))
    return;
  Log::warn(
      "No transit trip runs later than an hour after midnight: \"arrival\" and \"departure\" of "
      "Transit_Trips_Schedule have to be seconds from midnight.");
}

void warn_of_stops_without_walkway(const Network& network) {
  const auto is_walkway = [](const Link* link) { return link->link_type == Link_Components::Types::WALK; };
  Finding<Intersection> stops;
  for (const auto* nodes : {&network._intersections_container, &network._intersections_without_roads})
    for (const Intersection* node : *nodes)
      if (node->transit_agency && std::ranges::none_of(node->inbound_links, is_walkway)) stops.note(node);
  if (!stops.first) return;
  Log::warnStream() << stops.count << " transit stops are reached by no walkway, stop " << stops.first->dbid
                    << " for one: nobody can walk to them. Join them to the streets in Transit_Walk.";
}

void warn_of_places_without_walkways(const Network& network) {
  if (!the_scenario().multimodal_routing) return;
  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  Finding<Activity_Location> places;
  for (const Activity_Location* location : all)
    if (location->_origin_walk_links().empty()) places.note(location);
  if (!places.first) return;
  Log::warnStream() << places.count << " of " << all.size() << " locations have no walkway, location "
                    << places.first->_uuid << " for one: nobody walks there, nor takes transit. Fill \"walk_link\" of "
                    << "the Location table.";
}

// A map's layers may each count from an origin of their own, or in degrees.
void warn_of_places_far_from_their_roads(const Network& network) {
  constexpr float near_enough = 1000;
  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  Finding<Activity_Location> places;
  for (const Activity_Location* location : all) {
    if (location->_origin_links().empty()) continue;
    const Link& road = *location->_origin_links().front();
    const Intersection& node = *road.upstream_intersection;
    if (std::hypot(location->_x - node.x, location->_y - node.y) > near_enough + 2 * road.length) places.note(location);
  }
  if (4 * places.count <= all.size()) return;
  Log::warnStream() << places.count << " of " << all.size() << " locations lie far from their roads, location "
                    << places.first->_uuid
                    << " for one: \"x\" and \"y\" of the Location table have to be metres from the "
                    << "same origin as those of the Node table.";
}

// Feeds number the links of a pattern from wherever they like, and tools that sort them as texts put 10 before 2.
void warn_of_gaps_in_patterns(const Network& network) {
  Finding<Link> gaps;
  for (const Transit_Pattern* pattern : network._transit_patterns_container) {
    const Link* last = nullptr;
    for (const Link* link : pattern->_pattern_links) {
      if (last && last->downstream_intersection != link->upstream_intersection) gaps.note(link);
      last = link;
    }
  }
  if (!gaps.first) return;
  Log::warnStream() << gaps.count << " transit links don't begin at the stop where the one before them ends, link "
                    << gaps.first->dbid << " of pattern " << gaps.first->pattern->_uuid
                    << " for one: nobody rides on past that stop. \"index\" of Transit_Pattern_Links has to follow the "
                    << "way of the vehicle.";
}

// Tools that know the type of the routes leave that of their links at 0, a tram, which nobody takes for a bus.
void warn_of_links_without_type(const Network& network) {
  Finding<Link> links;
  for (const Link* link : network._links_container)
    if (link->pattern && link->link_type == Link_Components::Types::TRAM && link->pattern->_route->_type != 0)
      links.note(link);
  if (!links.first) return;
  Log::warnStream() << links.count << " transit links are trams, but their routes aren't, link " << links.first->dbid
                    << " for one: fill \"type\" of Transit_Links, since that of Transit_Routes doesn't count.";
}

// Where fares differ by route, several rules name the same two zones.
void warn_of_fares_without_effect(const Network& network) {
  Finding<Transit_Fare> fares;
  for (const Transit_Agency* agency : network._transit_agencies_container)
    for (const Transit_Fare* fare : agency->_fares)
      for (const Transit_Fare_Rule* rule : fare->_fare_rules)
        if (rule->_origin_zone && rule->_destination_zone &&
            agency->zone_fare(rule->_origin_zone, rule->_destination_zone) != fare->_price)
          fares.note(fare);
  if (!fares.first) return;
  Log::warnStream() << fares.count << " rows of Transit_Fare_Rules have no effect, one of fare " << fares.first->_uuid
                    << " for one: a later row gives the same two zones another price, which holds on all routes.";
}

// Published fares leave the time empty where a transfer has no limit. One that costs as much as a new ride needs none.
void warn_of_transfers_without_time(const Network& network) {
  Finding<Transit_Fare> fares;
  const auto is_cheaper = [](const std::vector<float>& added, int transfer) {
    return added[transfer] < 0.99f * added.front();
  };
  for (const Transit_Agency* agency : network._transit_agencies_container)
    for (const Transit_Fare* fare : agency->_fares)
      if (!agency->_has_zone_fares && fare->_transfer > 0 && fare->_transfer_duration <= 0 &&
          is_cheaper(agency->_fare_amounts, fare->_transfer))
        fares.note(fare);
  if (!fares.first) return;
  Log::warnStream() << fares.count << " fares with a transfer have no time for it, fare " << fares.first->_uuid
                    << " for one, so that each boarding is paid anew: \"transfer_duration\" of Transit_Fare_Attributes "
                    << "is the seconds from the first boarding to the last.";
}

// The links of one table whose length doesn't fit the way between their nodes. A stretched one had any length below the
// one that it has now, so that it may be too short, but says nothing of long ones.
struct Odd_Lengths {
  void note(const Link& link) {
    const Intersection &from = *link.upstream_intersection, &to = *link.downstream_intersection;
    const double way = std::hypot(to.x - from.x, to.y - from.y);
    ++links;
    if (2 * link.length < way) shorter.note(&link);
    if (link.is_stretched) return;
    ++links_as_given;
    if (way > 0 && link.length > 2.5 * way) longer.note(&link);
  }

  void warn(const Finding<Link>& found, const char* how) const {
    Log::warnStream() << found.count << " of " << links << ' ' << name << " are far " << how
                      << " than the way between their nodes, link " << found.first->dbid
                      << " for one: coordinates and lengths have to be metres, and none may be missing.";
  }

  const char* name;
  bool (*has)(const Link&);
  std::size_t links = 0, links_as_given = 0;
  Finding<Link> shorter = {}, longer = {};
};

// Coordinates in feet make every link seem less than a third of the way between its nodes, lengths in feet three times
// as long, and coordinates in degrees a hundred thousand times. Few ways wind that much, and none is shorter than the
// straight one, so there a quarter is enough. Of roads one is: drawn without a length, it draws the traffic of a town.
void warn_of_wrong_lengths(const Network& network) {
  using namespace Link_Components::Types;
  Odd_Lengths kinds[] = {{"road links", [](const Link& link) { return link.is_road(); }},
                         {"links of Transit_Walk", [](const Link& link) { return link.link_type == WALK; }},
                         {"links of Transit_Bike", [](const Link& link) { return link.link_type == BIKEWAY; }},
                         {"links of Transit_Links", [](const Link& link) { return link.is_transit(); }}};
  for (const Link* link : network._links_container)
    for (Odd_Lengths& kind : kinds)
      if (kind.has(*link)) kind.note(*link);

  for (const Odd_Lengths& kind : kinds) {
    const bool has_short_road = kind.shorter.first && kind.shorter.first->is_road();
    if (has_short_road || 4 * kind.shorter.count > kind.links) kind.warn(kind.shorter, "shorter");
    if (2 * kind.longer.count > kind.links_as_given) kind.warn(kind.longer, "longer");
  }
}

// The area gives the length of trips within a zone. In hectares or square kilometres it is a ten-thousandth or less, in
// square feet ten times as much.
void warn_of_areas_in_other_units(const Network& network) {
  double left = 0, right = 0, bottom = 0, top = 0, area = 0;
  for (const Activity_Location* place : network._activity_locations_container) {
    const bool is_first = place == network._activity_locations_container.front();
    left = is_first ? place->_x : std::min<double>(left, place->_x);
    right = is_first ? place->_x : std::max<double>(right, place->_x);
    bottom = is_first ? place->_y : std::min<double>(bottom, place->_y);
    top = is_first ? place->_y : std::max<double>(top, place->_y);
  }
  for (const Zone* zone : network._zones_by_index) area += zone->_area;
  const double region = (right - left) * (top - bottom), longest_side = std::max(right - left, top - bottom);
  const bool is_small = area * 1000 < region, is_large = region > 0 && area > 8 * longest_side * longest_side;
  if (!is_small && !is_large) return;
  Log::warnStream() << "The zones' areas add up to " << area << ", but their locations spread over " << region
                    << " square metres: trips within a zone are far too " << (is_small ? "short" : "long")
                    << ". Column \"area\" of the Zone table has to be square metres.";
}

void warn_of_speeds_in_other_units(const Network& network) {
  constexpr float fastest = 100;  // mph
  Finding<Link> links;
  for (const Link* link : network._links_container)
    if (link->is_road() && link->speed_limit > fastest) links.note(link);
  if (!links.first) return;
  Log::warnStream() << links.count << " road links are faster than 45 m/s, which is 160 km/h, link "
                    << links.first->dbid << " for one: \"fspd_ab\" and \"fspd_ba\" have to be metres a second.";
}

// How far the bearing is off the straight way to the link's end, from 0 to 180 degrees.
double degrees_off_course(const Link& link) {
  const Intersection &from = *link.upstream_intersection, &to = *link.downstream_intersection;
  const double course = std::atan2(to.x - from.x, to.y - from.y) * 180 / std::numbers::pi;  // clockwise from north
  return std::abs(std::remainder(link.bearing - course, 360));
}

// Few roads bend so much. Other tools know the bearings from node_a to node_b at both ends, or none at all.
void warn_of_wrong_bearings(const Network& network) {
  constexpr double much = 80;
  Finding<Link> links;
  std::size_t roads = 0;
  for (const Link* link : network._links_container) {
    roads += link->is_road();
    if (link->is_road() && degrees_off_course(*link) > much) links.note(link);
  }
  if (4 * links.count <= roads) return;
  Log::warnStream() << links.count << " of " << roads
                    << " road links have a bearing that doesn't lead to their end, link " << links.first->dbid
                    << " for one, so that signals and signs mistake who crosses whose way: "
                    << "\"bearing_a\" and \"bearing_b\" say how a vehicle heads as it arrives at that node.";
}

// Garages and kerbs are looked for in the neighbourhood, too, and without `exact_parking_search` all facilities are.
void warn_of_hidden_lots(const Network& network) {
  if (!the_scenario().simulate_parking || !the_scenario().exact_parking_search) return;
  std::vector<bool> is_listed(network._parking_container.size());
  for (const Activity_Location* location : network._activity_locations_container)
    for (const auto* facilities : {&location->_free_parking_facilities, &location->_paid_parking_facilities})
      for (const Parking* parking : *facilities) is_listed[parking->_internal_id] = true;
  Finding<Parking> lots;
  for (const Parking* parking : network._parking_container)
    if (parking->_parking_type == Parking_Components::Types::PARKING_TYPE::LOT && !is_listed[parking->_internal_id])
      lots.note(parking);
  if (!lots.first) return;
  Log::warnStream() << lots.count << " parking lots stand in no row of Location_Parking, parking " << lots.first->_uuid
                    << " for one: no driver finds them, and who finds no space anywhere parks for nothing. List them "
                    << "there, or set \"exact_parking_search\" to false.";
}

void warn_of_zones_without_position(const Network& network) {
  if (!the_scenario().use_tnc_system) return;
  Finding<Zone> zones;
  for (const Zone* zone : network._zones_by_index)
    if (!std::isfinite(zone->_x) || !std::isfinite(zone->_y)) zones.note(zone);
  if (!zones.first) return;
  Log::warnStream() << zones.count << " zones have no position, zone " << zones.first->_uuid
                    << " for one: ride-hailing "
                    << "looks for cars in the wrong places. Fill \"x\" and \"y\" of the Zone table.";
}

}  // namespace

void warn_of_unusable_parts(const Network& network) {
  warn_of_missing_turns(network);
  warn_of_cut_off_places(network);
  warn_of_places_without_roads(network);
  warn_of_trips_without_capacity(network);
  warn_of_timetables_in_other_units(network);
  warn_of_stops_without_walkway(network);
  warn_of_places_without_walkways(network);
  warn_of_places_far_from_their_roads(network);
  warn_of_gaps_in_patterns(network);
  warn_of_links_without_type(network);
  warn_of_fares_without_effect(network);
  warn_of_transfers_without_time(network);
  warn_of_wrong_lengths(network);
  warn_of_areas_in_other_units(network);
  warn_of_speeds_in_other_units(network);
  warn_of_wrong_bearings(network);
  warn_of_zones_without_position(network);
  warn_of_hidden_lots(network);
}

}  // namespace velmora
