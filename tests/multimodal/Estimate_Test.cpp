/*
 * Checks that the estimates which guide the multimodal search change how far it looks but not what
 * it finds. Random requests are answered twice, by the guided search and by an exhaustive one, in
 * cities with ties, crowds, odd schedules and forbidden cycling. Other tests give the search a
 * tight scan limit or fill the zone tables by hand, to see where an estimate comes from and that a
 * misleading one does no harm. Each city must stay loaded while it is asked.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <random>
#include <span>

#include "Transit_City.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"

namespace city {
namespace {

// Asks by every mode between random locations, and returns how many requests had an answer.
int expect_answers_of_exhaustive_search(const Grid& grid) {
  // The fixed seed gives the same requests in each run, so that a failure can be repeated.
  std::mt19937 random(1);
  // Locations are numbered from 1, so a grid of size 24 has 1 to 576.
  const auto any_location = [&] { return 1 + static_cast<int>(random() % (grid.size * grid.size)); };
  int answered = 0;
  for (int key = 0; key <= static_cast<int>(Mode::MICROM_NODOCK_AND_TRANSIT); ++key) {
    const auto mode = static_cast<Mode>(key);
    // The mode is checked in the loop's condition, so keys that aren't multimodal are passed over
    // without drawing a random number.
    for (int request = 0; request < 25 && is_multimodal(mode); ++request) {
      const int from = any_location();
      const int to = any_location();
      // Departures lie within an hour of eight, while the morning lines run.
      const int departure = eight - 3600 + static_cast<int>(random() % 7200);
      const Route route = ask(compute_multimodal_route, from, to, departure, key);
      const Route expected = ask_exhaustively(from, to, departure, mode);
      // Costs are compared exactly: an estimate may steer the search but must not enter the sum.
      EXPECT_EQ(route.cost, expected.cost) << "mode " << key << ": " << from << " to " << to << " at " << departure;
      // Among routes of equal cost both searches must also choose the same one.
      EXPECT_EQ(route.links, expected.links);
      // Two empty answers agree as well, so callers ask for a minimum of real ones.
      answered += !route.links.empty();
    }
  }
  return answered;
}

// Lines only around eight, so that the city is quickly written.
Transit_Plan morning_lines() {
  Transit_Plan plan;
  plan.rail.spacing = 8;
  for (Service* service : {&plan.bus.service, &plan.rail.service}) {
    service->first_departure = 7 * 3600;
    service->end = 10 * 3600;
  }
  return plan;
}

// All blocks of an even grid are alike, so many routes tie and the choice among them is put to the
// test.
TEST(Multimodal_Estimate, ChangesNoRouteWhereManyCostTheSame) {
  const Grid grid = {.size = 24};
  const Loaded_City loaded(city_with_transit(grid, morning_lines()));
  EXPECT_GT(expect_answers_of_exhaustive_search(grid), 200);
}

TEST(Multimodal_Estimate, ChangesNoRouteWithCrowdsRideHailingAndTripsBeyondTheUsualCostLimit) {
  const Grid grid = {.size = 24, .uneven = true};
  City city = city_with_transit(grid, morning_lines());
  // Every weight here moves costs away from the defaults, and an estimate that ignored one of them
  // could be too high and hide the best route.
  city.routing_model = {{"walkWeight", "20"},       {"rail_walkWeight", "12"},  {"waitWeight", "15"},
                        {"rail_waitWeight", "15"},  {"tncWeight", "60"},        {"walkThreshold", "1200"},
                        {"costThreshold", "40000"}, {"transferPenalty", "2000"}};
  const Loaded_City loaded(city);
  // Without a fleet no rides are offered, and the modes with hailed rides would go untested.
  const Ride_Hailing fleet(loaded);
  std::mt19937 random(2);
  // Loads from 0 to 89 range from empty vehicles to ones beyond the 80 places of a bus, so some
  // trips cost more and some can't be boarded.
  for (Transit_Vehicle_Trip* trip : loaded.network()._transit_vehicle_trips_container)
    for (int stop = 0; stop < trip->_number_of_stops; ++stop)
      trip->_expected_loads[stop] = static_cast<float>(random() % 90);
  EXPECT_GT(expect_answers_of_exhaustive_search(grid), 200);
}

TEST(Multimodal_Estimate, ChangesNoRouteAndNoneIsFatalOnOddDataThatLoads) {
  const Grid grid = {.size = 12};
  City city = city_with_transit(grid, morning_lines());
  // With 45 s added, a bus leaves its first stop at second 45 but reaches the next at 20. With 200
  // s per stop added, every second trip is 600 s late at stop 3 and is overtaken by those behind
  // it. Lengths and setbacks of zero make links that cost nothing, which must not upset the
  // search.
  city.sql = {"UPDATE Transit_Walk SET length = 0 WHERE walk_link % 7 = 0",
              "UPDATE Transit_Bike SET length = 0 WHERE bike_link % 5 = 0",
              "UPDATE Location SET walk_setback = 0, bike_setback = 0",
              // Buses leave a stop after they have reached the next, and every other one overtakes.
              "UPDATE Transit_Trips_Schedule SET departure = departure + 45 WHERE trip_id % 3 = 0",
              "UPDATE Transit_Trips_Schedule SET arrival = arrival + 200 * \"index\", departure = departure + 200 * "
              "\"index\" WHERE trip_id % 2 = 0"};
  const Loaded_City loaded(city);
  EXPECT_GT(expect_answers_of_exhaustive_search(grid), 200);
}

// The limit is negative, so even a ride of no length is beyond it. Fewer requests can be answered,
// hence the lower minimum.
TEST(Multimodal_Estimate, ChangesNoRouteWhereANegativeLimitForbidsCycling) {
  const Grid grid = {.size = 12};
  City city = city_with_transit(grid, morning_lines());
  city.routing_model["bikeThreshold"] = "-100000";
  const Loaded_City loaded(city);
  EXPECT_GT(expect_answers_of_exhaustive_search(grid), 100);
}

// Without "multimodal_dijkstra" too.
TEST(Multimodal_Estimate, KeepsALongTripWithinTheScanLimit) {
  const Grid grid = {.size = 48, .uneven = true};
  for (const char* has_tables : {"true", "false"}) {
    City city = city_with_transit(grid, morning_lines());
    // The limit is small for 48 by 48 nodes: a search that spread evenly would use it up before it
    // got across the city.
    city.routing_model = {{"scanThreshold", "600"}, {"multimodal_dijkstra", has_tables}};
    const Loaded_City loaded(city);
    const Route route = ask(compute_multimodal_route, grid.location(1, 1), grid.location(46, 45), eight, QUENDAR_BUS);
    EXPECT_FALSE(route.links.empty()) << has_tables;
  }
}

// The first estimate is read before and after a row of the table is filled, and must come from the
// network's distances first and from the table then.
TEST(Multimodal_Estimate, ComesFromTheZoneTablesWhereTheyAreFilled) {
  const Loaded_City loaded(city_with_transit());
  const Grid grid;
  Routable_Network& routing = *loaded.network()._routable_networks.front();
  Graph_Pool& graphs = routing._graph_pool();
  const velmora::Multimodal_Graph& graph = *graphs.multimodal_graph;
  auto& tables =
      graphs.tree_results._zone_heuristic_costs.emplace(graph, loaded.network()._zones_by_index.size(), 450.0f);
  // The 100 is a distance in metres along the link, half a block.
  const velmora::Candidate origin = {&link_of(walkway(grid.east_street(0, 0))), 100};
  const velmora::Candidate destination = {&link_of(walkway(grid.east_street(2, 0))), 100};
  const auto first_estimate = [&] {
    return routing._compute_multimodal_network_path({}, {{&origin, 1}, {&destination, 1}, Mode::BUS})
        .elements.at(0)
        .est_cost;
  };
  // The row is still empty. From the end of the first block it is one block and a half on foot, at
  // a weight of 3: 3 * (144 + 72) = 648.
  EXPECT_NEAR(first_estimate(), 3 * (144 + 72), 2);
  // Only one entry is filled: arriving on foot at the end of the second block costs 123.
  tables.fill(0, [&](velmora::Zone_Costs::Row costs) {
    const velmora::Edge arrival = graph.links().edge_of(&link_of(walkway(grid.east_street(1, 0))));
    costs.arrive(graph.edge(arrival).to, /*on_foot=*/true, 123);
  });
  // The entry's 123 and the block next to it, 3 * 144 = 432, make 555 in place of about 648.
  EXPECT_EQ(first_estimate(), 123 + 3 * 144);
}

// Tables that make every detour look free use up the scan limit.
TEST(Multimodal_Estimate, FromTheZoneTablesNeverCostsTheRoute) {
  const Grid grid = {.size = 48, .uneven = true};
  City city = city_with_transit(grid, morning_lines());
  city.routing_model = {{"scanThreshold", "600"}};
  const Loaded_City loaded(city);
  const auto cost = [&] {
    return ask(compute_multimodal_route, grid.location(1, 1), grid.location(46, 45), eight, QUENDAR_BUS).cost;
  };
  // The cost is taken first, while the zone tables are still unfilled.
  const float expected = cost();
  Graph_Pool& graphs = loaded.network()._routable_networks.front()->_graph_pool();
  const std::vector<Zone*>& zones = loaded.network()._zones_by_index;
  const velmora::Multimodal_Graph& graph = *graphs.multimodal_graph;
  auto& tables = graphs.tree_results._zone_heuristic_costs.emplace(graph, zones.size(), 0.0f);
  for (const Zone* zone : zones)
    tables.fill(zone->_internal_id, [&](velmora::Zone_Costs::Row costs) {
      // Each link becomes a start, so the table sees no cost anywhere and gives the search no
      // direction.
      for (const velmora::Edge edge : graph.links().edges()) costs.start_with(edge);
    });
  EXPECT_EQ(cost(), expected);
}

}  // namespace
}  // namespace city
