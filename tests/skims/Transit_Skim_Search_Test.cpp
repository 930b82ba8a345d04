/*
 * Compares the transit skim search with its exhaustive variant, which has to find the same trips.
 * The test loads an even and an uneven city with transit, restricted lanes, vehicle loads, parking
 * and a ride-hailing service, then builds one graph for each skimmed mode. From three origins it
 * runs both variants on that graph and compares the results for all destinations exactly, without
 * a tolerance.
 */
#include "routing/skims/Transit_Skim_Search.h"

#include <gtest/gtest.h>

#include <random>
#include <tuple>
#include <vector>

#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/Ride_Hailing_Service.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/LOS_Value.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip.h"

namespace {

using namespace velmora;
using Vertex = Transit_Skim_Graph::Vertex;

// The trips from one location to all others, as far as a skim shows them.
std::vector<std::tuple<float, float, float, float, float, float, int>> trips_from(const Activity_Location& origin,
                                                                                  const Transit_Skim_Graph& graph,
                                                                                  Vehicle_Type_Keys mode,
                                                                                  bool exhaustive) {
  // The network and the parameters come from globals, so a city has to be loaded while this runs.
  const Multimodal_Graph& network = *the_network()._routable_networks[0]->_graph_pool().multimodal_graph;
  const Routing_Data data(the_routing_parameters(), {}, mode, 8 * 3600);
  const Skim_Timetable timetable(network, data);
  // Timetable, memory and search are made anew in each call, so nothing carries over from one
  // variant to the other.
  Skim_Memory memory;
  Transit_Skim_Search search(network, graph, timetable, data, memory, exhaustive);
  std::vector<Vertex> origins;
  // Modes that drive to transit start on the origin's road links, the others on its walk links.
  for (const Link* link : is_drive_to_transit(mode) ? origin._origin_links() : origin._origin_walk_links())
    origins.push_back(graph.vertex_of(network.links().edge_of(link)));
  search.run(origins);

  std::vector<std::tuple<float, float, float, float, float, float, int>> trips;
  for (const Vertex destination : graph.destinations()) {
    // A destination that isn't reached gets a cost of -1, so a trip that only one variant finds
    // shows up as a difference.
    const Skimmed_Trip trip = search.is_reached(destination) ? search.trip_to(destination) : Skimmed_Trip{.cost = -1};
    // Both kinds of waiting are added up, and so are boardings and pick-ups: the comparison sees
    // their sums, not how they are split.
    trips.emplace_back(trip.cost, trip.time, trip.walk_time, trip.car_time, trip.transit_wait() + trip.hailed_wait,
                       trip.money, trip.boardings + trip.pick_ups);
  }
  return trips;
}

// On an even grid nearly all trips tie with others.
TEST(Transit_Skim_Search, LeavesOutNothingThatChangesATrip) {
  for (const bool uneven : {false, true}) {
    city::City city({.size = 24, .uneven = uneven});
    add_transit(city);
    // Every ninth link, if it is local, gets a restriction whose fifth value varies from 8 to 30:
    // link 27 gets 8 + 27 % 23 = 12, link 45 gets 30. The rows have to be added before the city is
    // loaded.
    for (const io::Link& road : city.rows<io::Link>())
      if (road.type == "LOCAL" && road.link % 9 == 0)
        city.rows<io::Restricted_Lanes>().push_back(
            {static_cast<int>(road.link), 0, "", 1, 8.0 + road.link % 23, 2000});
    city.routing_model = {{"walkThreshold", "900"}, {"rail_walkThreshold", "1200"}, {"carWeight", "3"}};
    const city::Loaded_City loaded(city);
    // A fixed seed and plain remainders give the same loads and parking on each platform, which
    // the standard distributions don't promise. Both cities start from the same seed.
    std::mt19937 random(1);
    for (Transit_Vehicle_Trip* trip : loaded.network()._transit_vehicle_trips_container)
      for (int stop = 0; stop < trip->_number_of_stops; ++stop)
        trip->_expected_loads[stop] = static_cast<float>(random() % 90);
    for (Link* link : loaded.network()._links_container)
      if (link->is_road()) link->_has_parking = random() % 16 == 0;
    Ride_Hailing_Service service{"fleet", std::vector<bool>(loaded.network()._zones_by_index.size(), true), true};
    loaded.scenario().use_tnc_system = true;
    loaded.network()._person_tnc_operators = {&service};

    const auto& locations = loaded.network()._activity_locations_container;
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes) {
      const Multimodal_Graph& network = *the_network()._routable_networks[0]->_graph_pool().multimodal_graph;
      // The larger of the two walk thresholds, 1200, divided by the walking speed gives the limit
      // as a time.
      const Transit_Skim_Graph graph(network, mode, locations, 1200 / the_routing_parameters().walkSpeed);
      // The last index needs at least 30 locations, as the subtraction is unsigned and would wrap
      // around.
      for (const std::size_t origin : {std::size_t{0}, locations.size() / 2 + 12, locations.size() - 30})
        EXPECT_EQ(trips_from(*locations[origin], graph, mode, false), trips_from(*locations[origin], graph, mode, true))
            << static_cast<int>(mode) << " from " << origin;
    }
  }
}

}  // namespace
