#include <algorithm>
#include <cmath>
#include <cstddef>
#include <span>
#include <string_view>
#include <vector>

#include "core/Faults.h"
#include "core/Logging.h"
#include "network_reader/Network_Warnings.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Road_Parts.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Parking.h"
#include "traffic_simulator/places/Zone.h"

namespace velmora {
namespace {

// Whoever draws a new road may forget its turns.
void warn_of_missing_turns(const Network& network) {
  Faults roads;
  for (const Link* link : network._links_container)
    if (link->is_road() && link->inbound_turn_movements.empty() && link->outbound_turn_movements.empty())
      roads.note(link->dbid);
  roads.warn("road links have no turn in the Connection table", "link",
             "nobody drives there from any other road, nor from there to any other. Add their turns.");
}

// Maps have islands, and streets that miss the next by a metre.
void warn_of_cut_off_places(const Network& network) {
  if (network._turn_movements_container.empty()) return;
  const Road_Parts parts(network);
  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  Faults places;
  for (const Activity_Location* location : all)
    if (!location->_origin_links().empty() && !parts.largest_has(*location)) places.note(location->_uuid);
  places.warn(
      "locations lie on roads to which no car gets from the others, or from which none comes back", "location",
      "a day ends if a whole zone is like them. Add the turns to these roads and back, or delete the locations.",
      all.size());
}

// `links` are the ways from a location by one kind of link.
void warn_of_places_without(std::span<Link* const> (Activity_Location::*links)() const, std::string_view fault,
                            std::string_view advice, const Network& network) {
  const std::vector<Activity_Location*>& all = network._activity_locations_container;
  Faults places;
  for (const Activity_Location* location : all)
    if ((location->*links)().empty()) places.note(location->_uuid);
  places.warn(fault, "location", advice, all.size());
}

void warn_of_places_without_links(const Network& network) {
  warn_of_places_without(
      &Activity_Location::_origin_links, "locations have no road in Location_Links",
      "nobody gets there, and whoever lives there never leaves. Give each a row with a \"link\" beside it.", network);
  if (!the_scenario().multimodal_routing) return;
  warn_of_places_without(
      &Activity_Location::_origin_walk_links, "locations have no walkway",
      "no walk or transit ride leads there, and a day refuses what people would walk or cycle to. \"walk_link\" of "
      "the Location table has to name a row of Transit_Walk.",
      network);
  const auto is_bikeway = [](const Link* link) { return link->link_type == Link_Components::Types::BIKEWAY; };
  if (std::ranges::none_of(network._links_container, is_bikeway)) return;
  warn_of_places_without(
      &Activity_Location::_origin_bike_links, "locations have no bikeway",
      "no route by bicycle or e-scooter leads there. \"bike_link\" of the Location table has to name a row of "
      "Transit_Bike.",
      network);
}

// Footpaths and streets from different layers of a map may cross without a node in common.
void warn_of_scattered_walkways(const Network& network) {
  constexpr int none = -1;
  std::vector<int> parts(network._intersections_container.size() + network._intersections_without_roads.size(), none);
  const auto enter = [&](const Intersection* start, int part) {
    std::vector<const Intersection*> found = {start};
    parts[start->internal_id] = part;
    while (!found.empty()) {
      const Intersection& node = *found.back();
      found.pop_back();
      for (const Link* link : node.outbound_links) {
        const Intersection* const next = link->downstream_intersection;
        if (link->link_type != Link_Components::Types::WALK || parts[next->internal_id] != none) continue;
        parts[next->internal_id] = part;
        found.push_back(next);
      }
    }
  };

  std::vector<std::size_t> sizes;  // by part, in locations
  std::size_t all = 0;
  for (const Activity_Location* location : network._activity_locations_container) {
    if (location->_origin_walk_links().empty()) continue;
    const Intersection* const node = location->_origin_walk_links().front()->upstream_intersection;
    if (parts[node->internal_id] == none) {
      enter(node, static_cast<int>(sizes.size()));
      sizes.push_back(0);
    }
    ++sizes[parts[node->internal_id]];
    ++all;
  }
  if (all == 0 || 2 * std::ranges::max(sizes) >= all) return;
  Log::warnStream() << "Transit_Walk falls into " << sizes.size() << " parts, the largest of which has "
                    << std::ranges::max(sizes) << " of " << all << " locations: nobody walks from one to another. Give "
                    << "it each street on which people walk, and join footpaths to them by common nodes.";
}

// Tools leave both columns empty, or at their default: all in the same place.
void warn_of_zones_without_position(const Network& network) {
  if (!the_scenario().use_tnc_system) return;
  Faults zones;
  const Zone* last = nullptr;
  for (const Zone* zone : network._zones_by_index) {
    const bool is_beside_last = last && zone->_x == last->_x && zone->_y == last->_y;
    if (!std::isfinite(zone->_x) || !std::isfinite(zone->_y) || is_beside_last) zones.note(zone->_uuid);
    last = zone;
  }
  zones.warn("zones have no position", "zone",
             "ride-hailing looks for cars in the wrong places. Fill \"x\" and \"y\" of the Zone table.");
}

// Garages and kerbs are looked for in the neighbourhood, too, and without `exact_parking_search` all facilities are.
void warn_of_hidden_lots(const Network& network) {
  if (!the_scenario().simulate_parking || !the_scenario().exact_parking_search) return;
  std::vector<bool> is_listed(network._parking_container.size());
  for (const Activity_Location* location : network._activity_locations_container)
    for (const auto* facilities : {&location->_free_parking_facilities, &location->_paid_parking_facilities})
      for (const Parking* parking : *facilities) is_listed[parking->_internal_id] = true;
  Faults lots;
  for (const Parking* parking : network._parking_container)
    if (parking->_parking_type == Parking_Components::Types::PARKING_TYPE::LOT && !is_listed[parking->_internal_id])
      lots.note(parking->_uuid);
  lots.warn("parking lots stand in no row of Location_Parking", "parking",
            "no driver finds them, and who finds no space anywhere parks for nothing. List them there, or set "
            "\"exact_parking_search\" to false.");
}

void warn_of_parking_without_price(const Network& network) {
  const auto is_empty = [](const Price_Window& it) { return std::isnan(it.price); };
  Faults facilities;
  for (const Parking* parking : network._parking_container)
    if (std::ranges::any_of(parking->_parking_rules,
                            [&](const Parking_Rule& rule) { return std::ranges::any_of(rule.prices, is_empty); }))
      facilities.note(parking->_uuid);
  facilities.warn("parking facilities have an empty \"price\" in Parking_Pricing", "parking",
                  "nobody parks there by it. Write 0 where parking is free.");
}

}  // namespace

void warn_of_missing_parts(const Network& network) {
  warn_of_missing_turns(network);
  warn_of_cut_off_places(network);
  warn_of_places_without_links(network);
  warn_of_scattered_walkways(network);
  warn_of_zones_without_position(network);
  warn_of_hidden_lots(network);
  warn_of_parking_without_price(network);
}

}  // namespace velmora
