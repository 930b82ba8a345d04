/*
 * Turns locations and roads into places where a car can stop, and measures between them. A `Place`
 * answers from its location if it has one and from its link otherwise, so the link must be set
 * whenever the location is null. Coordinates are in meters, while the distances handed out are in
 * miles.
 */
#include "tnc_operator/TNC_Operator_Types.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "core/Fatal_Error.h"
#include "scenario_manager/Name_Table.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Zone.h"

namespace TNC_Operator_Components::Types {

TNC_Operator_Delivery_Types tnc_delivery_type_from_string(std::string_view text) {
  static constexpr velmora::Named<TNC_Operator_Delivery_Types> names[] = {
      {mixed, "mixed"}, {person, "person"}, {meals_and_grocery, "meals_and_grocery"}, {relocator, "relocator"}};
  if (text.empty()) THROW_FATAL_ERROR("TNC Delivery Type not specified in input" << velmora::allowed_names(names));
  // The name must match one in the table; otherwise the message lists those allowed.
  const auto type = velmora::key_named(names, text);
  if (!type) THROW_FATAL_ERROR("Unknown TNC Delivery Type: " << text << velmora::allowed_names(names));
  return *type;
}

}  // namespace TNC_Operator_Components::Types

namespace velmora {

Place Place::at(Activity_Location& location) {
  if (location._destination_links().empty())
    THROW_FATAL_ERROR("No ride-hailing car can stop at location " << location._uuid << ", which lies on no road.");
  return {&location, location._destination_links().front()};
}

Place Place::on(Link& road) {
  return {road.activity_locations.empty() ? nullptr : road.activity_locations.front(), &road};
}

// A location must have its zone, as that is read without a check.
int Place::zone_index() const { return location ? location->_zone->_internal_id : link->zone_index; }

Point Place::point() const { return location ? location->position() : position_of(*link); }

bool Place::is_closed() const {
  const auto is_closed = [](const Link* road) { return road->traffic->is_closed(); };
  // One open road is enough to keep a location open. An empty list would count as closed, but
  // `Place::at` admits no such location.
  return location ? std::ranges::all_of(location->_destination_links(), is_closed) : is_closed(link);
}

std::vector<Link*> Place::roads() const {
  std::vector<Link*> roads = {link};
  // Leaves out the link that is already first, so with own road A and origin links A, B and C the
  // result is A, B, C.
  if (location)
    std::ranges::remove_copy(location->_origin_links(), std::back_inserter(roads), link);
  else if (Link* const back = the_network().opposite_of(*link))
    roads.push_back(back);
  return roads;
}

Point position_of(const Link& link) { return {link.upstream_intersection->x, link.upstream_intersection->y}; }

// Points 3000 m apart one way and 4000 m the other are 5000 m apart, about 3.1 miles.
float miles_between(Point a, Point b) { return meters_to_miles(std::sqrt(squared_distance(a, b))); }

// For one and the same link this is the distance between its ends, not 0.
float miles_spanned(const Link& from, const Link& to) {
  return miles_between(position_of(from), {to.downstream_intersection->x, to.downstream_intersection->y});
}

}  // namespace velmora
