/*
 * Fills the network from the supply database in one fixed sequence: roads first, then transit and
 * walkways, then turns, zones and the places that lie in them. Flags of the scenario decide which
 * optional tables are read. The steps share the network through `_network_reference` and report
 * their progress to `reading_`.
 */
#include "network_reader/Network_DB_Reader.h"

#include <algorithm>
#include <vector>

#include "core/Logging.h"
#include "io/Database.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/charging/Charging_Network.h"

namespace Network_Components::Implementations {
namespace {

// Roughly the shares of the time that a region's tables take.
constexpr double after_roads = 0.2;
// Shares count from the start, not from the step before: walkways end at 0.6, 0.4 after the roads.
// Without multimodal routing, progress goes from 0.2 straight to 0.9.
constexpr double after_walkways = 0.6;
constexpr double after_timetables = 0.8;
constexpr double after_turns = 0.9;

}  // namespace

// Each step looks up what earlier ones built: their order matters.
void Network_DB_Reader::_read_network_data(Network& network) {
  _network_reference = &network;
  const Scenario& scenario = the_scenario();

  Log::info("Open database: " + scenario.database_name + "...");
  Database db = scenario.open_input_databases();
  // It needs a name to stay open for all the reads below. Its destructor rolls it back, before
  // `db` is released.
  const odb::transaction never_committed(db->begin());
  Log::info("done.");

  if (scenario.multimodal_routing) _read_operators(db);
  _read_intersection_data(db);
  _read_link_data(db);
  reading_.has_done(after_roads);
  // Has to be taken before the multimodal step, so that it counts only the links that the road
  // tables gave.
  const std::size_t road_links = network._links_container.size();
  if (scenario.multimodal_routing) _read_multimodal_network(db);
  network.attach_links_to_intersections(road_links);
  _read_toll_data(db);
  _read_electric_grid_transmission_data(db);
  _read_electricity_provider_data(db);
  _read_turn_movement_data(db);
  reading_.has_done(after_turns);
  _read_zone_data(db);
  // Stops and docks are read before the zones, so this has to wait until here.
  if (scenario.multimodal_routing) _check_zones_of_stops_and_docks();
  _read_land_use(db);
  _read_activity_location_data(db);
  _read_pocket_data(db);
  if (scenario.fix_connectivity_penetration_rate_cv) {
    _read_traffic_incidents_data(db);
    _read_rsu_data(db);
  }
  _read_parking_data(db);
  // Made even if `EV_charging` is off; only its data is then left out.
  network._charging = network.make<Charging_Network>();
  if (scenario.EV_charging) _read_EV_charging_data(db);
  if (!scenario.multimodal_network_input) _remove_intersections_without_roads();
}

void Network_DB_Reader::_read_operators(Database& db) {
  _read_transit_agency_data(db);
  _read_transit_route_data(db);
  _read_transit_fare_data(db);
  _read_micromobility_agency_data(db);
}

void Network_DB_Reader::_read_multimodal_network(Database& db) {
  _read_stop_and_dock_data(db);
  _read_transit_pattern_data(db);
  _read_transit_vehicle_trip_data(db);
  if (the_scenario().multimodal_trip_interruption_scenario) _read_transit_vehicle_trip_interruption_data(db);
  _read_mm_link_data(db);
  reading_.has_done(after_walkways);
  _add_transit_links_based_on_patterns(db);
  _read_transit_schedule_data(db);
  reading_.has_done(after_timetables);
  if (_real_time_load_estimation) _read_transit_prior_data(db);
}

void Network_DB_Reader::_remove_intersections_without_roads() {
  std::vector<Intersection*>& all = _network_reference->_intersections_container;
  // A link in either direction is enough to stay. Those that stay keep their order, and `removed`
  // is the range behind them.
  const auto removed = std::ranges::stable_partition(all, [](const Intersection* intersection) {
    return !intersection->road_inbound_links.empty() || !intersection->road_outbound_links.empty();
  });
  int next_id = 0;
  // Ids follow the new positions. This runs before the erase, so removed ones are numbered too: of
  // five intersections with two removed, those that stay get 0 to 2, the others 3 and 4.
  for (Intersection* intersection : all) intersection->internal_id = next_id++;
  // Copied before the erase, which invalidates `removed`. Only pointers leave the container, and
  // the intersections stay reachable through this second list.
  _network_reference->_intersections_without_roads.assign(removed.begin(), removed.end());
  all.erase(removed.begin(), removed.end());
}

}  // namespace Network_Components::Implementations
