/*
 * Builds and looks up the network's graph: it numbers nodes and links as they are added, finds
 * them by id, joins them to each other and sets their starting costs. An object's `internal_id` is
 * its position in its container, and the joining steps use it as an array index, so the containers
 * have to be complete before anything is attached. `_simulation_initialize` then picks control
 * plans, derives link features and, from these, the costs, in that order.
 */
#include "traffic_simulator/Network.h"

#include <algorithm>
#include <cstdint>
#include <ranges>

#include "core/Fatal_Error.h"
#include "core/Huge_Pages.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Toll_Schedule.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace Network_Components::Implementations {
namespace {

// Gives every owner, as its `list`, the items that name it, in their order. All lists share one array.
template <class Owner, class Item, class Owner_Of, class List>
void distribute(Network& network, const std::vector<Owner*>& owners, const std::vector<Item*>& items, Owner_Of owner_of,
                List list) {
  // A counting sort in two passes over the items. `next` first holds each owner's count, then the
  // start of its list, then the place of its next item. For items of owners 1, 0 and 1 the counts
  // are 1 and 2, the starts 0 and 1, and the items land at places 1, 0 and 2. Each owner's
  // `internal_id` has to be its position in `owners`.
  std::vector<int> owner_indexes;
  reserve_huge(owner_indexes, items.size());
  std::vector<std::uint32_t> next(owners.size());
  for (const Item* item : items) ++next[owner_indexes.emplace_back((item->*owner_of)->internal_id)];

  const std::span<Item*> lists = network.make_array<Item*>(items.size());
  std::uint32_t first = 0;
  for (std::size_t i = 0; i < owners.size(); ++i) {
    owners[i]->*list = lists.subspan(first, next[i]);
    // Adds the owner's count to `first` while leaving the start of its list in `next`.
    first += std::exchange(next[i], first);
  }
  for (std::size_t i = 0; i < items.size(); ++i) lists[next[owner_indexes[i]]++] = items[i];
}

}  // namespace

void Network::reserve_intersections(std::size_t count) {
  _intersections_container.reserve(count);
  _intersection_id_to_ptr_map.reserve(count);
}

void Network::reserve_links(std::size_t count) {
  reserve_huge(_links_container, count);
  _link_code_to_ptr_map.reserve(count);
}

void Network::add_intersection(Intersection* node) {
  // A later node with the same id replaces the earlier one in the map, yet both stay in the
  // container.
  _intersection_id_to_ptr_map.assign(node->uuid, node);
  add_stop_or_dock(node);
}

void Network::add_stop_or_dock(Intersection* place) {
  place->internal_id = static_cast<int>(_intersections_container.size());
  _intersections_container.push_back(place);
}

void Network::_add_link(Link* link) {
  const Types::Link_ID_Dir key = link->key();
  // The check comes before the code is computed: the largest id, 2^30 - 1, gives 2^31 - 1 for
  // direction 1, the most that a 32-bit int holds.
  if (!key.is_valid()) THROW_FATAL_ERROR(key << " has no link code: ids go from 0 to " << key.largest_id << '.');
  if (!_link_code_to_ptr_map.insert(key.code(), link))
    THROW_FATAL_ERROR("Duplicate link added: " << key.id << ", " << key.dir);
  link->uuid = key.code();
  link->internal_id = static_cast<int>(_links_container.size());
  _links_container.push_back(link);
}

void Network::attach_links_to_intersections(std::size_t road_links) {
  distribute(*this, _intersections_container, _links_container, &Link::downstream_intersection,
             &Intersection::inbound_links);
  distribute(*this, _intersections_container, _links_container, &Link::upstream_intersection,
             &Intersection::outbound_links);

  const auto roads_among = [&](std::span<Link* const> links) {
    const auto is_early = [&](const Link* link) { return static_cast<std::size_t>(link->internal_id) < road_links; };
    if (road_links == _links_container.size()) return links;
    // Each list is in `internal_id` order, so the first `road_links` links of the network form its
    // front, and a binary search finds their end. With 100 road links, a list of links 3, 40 and
    // 120 gives its first two.
    return links.first(std::ranges::partition_point(links, is_early) - links.begin());
  };
  for (Intersection* intersection : _intersections_container) {
    intersection->road_inbound_links = roads_among(intersection->inbound_links);
    intersection->road_outbound_links = roads_among(intersection->outbound_links);
  }
}

void Network::attach_turns_to_links() {
  distribute(*this, _links_container, _turn_movements_container, &Turn_Movement::inbound_link,
             &Link::outbound_turn_movements);
  distribute(*this, _links_container, _turn_movements_container, &Turn_Movement::outbound_link,
             &Link::inbound_turn_movements);
}

Link_Extras& Network::extras_of(Link& link) {
  if (!link.extras) link.extras = make<Link_Extras>();
  return *link.extras;
}

Link* Network::opposite_of(const Link& link) const {
  return get_link_ptr({link.dbid, 1 - link.direction}, /*allow_missing=*/true);
}

Link* Network::get_link_ptr(Types::Link_ID_Dir key, bool allow_missing) const {
  // An invalid key has to stop here, since its code could be another link's: id 12 with direction
  // 2 would give 26, the code of link 13, direction 0.
  Link* const link = key.is_valid() ? _link_code_to_ptr_map.find(key.code()) : nullptr;
  if (link || allow_missing) return link;
  THROW_FATAL_ERROR("Link and direction does not exist!: " << static_cast<unsigned>(key.id) << ','
                                                           << static_cast<unsigned>(key.dir));
}

Intersection* Network::get_intersection_by_uuid(int node, bool allow_missing) const {
  Intersection* const intersection = _intersection_id_to_ptr_map.find(node);
  if (intersection || allow_missing) return intersection;
  THROW_FATAL_ERROR("Intersection does not exist!: " << static_cast<unsigned>(node));
}

Activity_Location* Network::get_location_by_uuid(int location, bool allow_missing) const {
  Activity_Location* const found = _network_io_maps.location_id_to_ptr_map.find(location);
  if (found || allow_missing) return found;
  THROW_FATAL_ERROR("Location " << location << " does not exist");
}

Parking* Network::get_parking_by_uuid(int parking, bool allow_missing) const {
  Parking* const found = _parking_id_to_ptr_map.find(parking);
  if (found || allow_missing) return found;
  THROW_FATAL_ERROR("Parking " << static_cast<unsigned>(parking) << " does not exist");
}

Turn_Movement* Network::find_turn_movement(const Link& inbound, const Link& outbound) {
  // Goes backwards, so that among several movements between the same two links the last in the
  // network's order wins.
  for (Turn_Movement* movement : inbound.outbound_turn_movements | std::views::reverse)
    if (movement->outbound_link == &outbound) return movement;
  return nullptr;
}

void Network::_simulation_initialize(Active_Mode_Speeds speeds) {
  const Scenario& scenario = the_scenario();
  _active_mode_speeds = speeds;
  _junction_rules =
      Turn_Movement_Components::Types::configure_conflicting_matrix(scenario.left_hand_driving, scenario.turn_on_red);

  // Plans come before the features, which read whether the downstream node is signalized. The
  // speeds above have to be set by then too, for walkways and bikeways.
  choose_current_control_plans();
  for (Link* link : _links_container) link->_initialize_features(*this);
  _construct_network_cost();
}

void Network::choose_current_control_plans() {
  const auto time_of_day = static_cast<int>(velmora::time_of_day(the_scenario(), 0));
  for (const Intersection* node : _intersections_container)
    if (node->intersection_control) node->intersection_control->choose_current_plan(time_of_day);
}

void Network::_construct_network_cost() {
  for (Link* link : _links_container) {
    // This stands for links that aren't roads; a road's value is replaced below by the time at its
    // speed limit.
    link->travel_time = link->link_fftt;
    if (!link->is_road()) continue;
    link->travel_time = link->whole_seconds_at(to_meters_per_second(link->speed_limit));
    set_tolls(*link, scheduled_tolls(*link, 0));
    _max_speed_limit_mph = std::max(_max_speed_limit_mph, link->speed_limit);
  }
}

}  // namespace Network_Components::Implementations
