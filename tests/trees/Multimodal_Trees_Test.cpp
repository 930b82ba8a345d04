/*
 * Runs small cities through a turn and compares the walking, driving, parking and zone trees with
 * costs worked out by hand. Each test builds a plan, loads it as a Tree_City and calls turn(),
 * during which the routers fill the tables behind results() and set _has_parking on links. The
 * tables of costs per link are indexed by internal_id, while the grid helpers give link codes, so
 * the tests go through city.link(). What a test reads before turn() shows the state in which no
 * tree has grown yet.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "trees/Tree_City.h"

using namespace city;
using testing::Pair;
using testing::UnorderedElementsAre;
using velmora::unreached;

namespace {

struct Cost_Case {
  const char* why;
  int link;
  float cost;
};

// Filters on is_road() before it looks at the flag, and gives codes, which compare directly with
// those of the grid helpers. They come in the order of the network's links, so callers compare
// them unordered.
std::vector<int> roads_with_parking(const Tree_City& city) {
  std::vector<int> codes;
  for (const Link* link : city.network()._links_container)
    if (link->is_road() && link->_has_parking) codes.push_back(link->uuid);
  return codes;
}

TEST(Unparking_Trees, MarkTheFirstStreetAtEachStopWithParking) {
  City plan = city_with_trees();
  plan.street(grid.north_street(2, 3)).type = "FREEWAY";  // would be the first at (2, 4)
  const Tree_City city(plan);
  // Loading the city marks nothing; the flags appear during the run.
  EXPECT_THAT(roads_with_parking(city), testing::IsEmpty());
  city.turn();
  EXPECT_THAT(roads_with_parking(city),
              UnorderedElementsAre(grid.westward(4, 0), grid.southward(4, 2), grid.southward(0, 4), grid.westward(2, 4),
                                   grid.southward(4, 4)));
}

// The cost includes the link on which it starts, so a street with parking costs its own 10 s. Here
// southward(2, 4) has the parking of its stop, which the freeway in the test above moved to
// westward(2, 4).
TEST(Driving_Trees, FindTheSecondsToTheNearestParking) {
  const Tree_City city(city_with_trees());
  city.turn();
  for (const auto& [why, link, cost] : std::initializer_list<Cost_Case>{
           {"a street with parking counts itself", grid.southward(2, 4), 10},
           {"the street before one", grid.southward(4, 5), 40},
           {"a detour over the arterials", grid.eastward(0, 0), 100},
           {"a walkway has no such tree", along(stop_walkway(rail_agency, grid.node(4, 4))), unreached},
       })
    EXPECT_EQ(city.results()._drive_to_parking_cost[city.link(link)->internal_id], cost) << why;
}

// Costs are in metres and include the first link as well as the way to the stop: two blocks of 200
// and a way of 10 make 410.
TEST(Walking_Trees, FindTheMetresToTheNearestStop) {
  const Tree_City city(city_with_trees());
  city.turn();
  for (const auto& [why, link, cost] : std::initializer_list<Cost_Case>{
           {"the way to a stop counts itself", along(stop_walkway(bus_agency, grid.node(2, 2))), 10},
           {"so does the way from it", against(stop_walkway(bus_agency, grid.node(2, 2))), 10},
           {"two blocks and the way to the stop", along(walkway(grid.east_street(0, 0))), 410},
           {"a road has no such tree", grid.eastward(0, 0), unreached},
       })
    EXPECT_EQ(city.results()._walk_to_transit_cost[city.link(link)->internal_id], cost) << why;
}

TEST(Multimodal_Trees, FindNothingWhereNoLineRuns) {
  const Tree_City city(city_with_trees({.bus = {}, .rail = {}}));
  city.turn();
  EXPECT_THAT(city.results()._walk_to_transit_cost, testing::Each(unreached));
  EXPECT_THAT(city.results()._drive_to_parking_cost, testing::Each(unreached));
}

TEST(Walking_Trees, ListWhatLiesStrictlyWithinTheLongestWalk) {
  City plan = city_with_trees();
  plan.routing_model["walkThreshold"] = "210";  // from the dock exactly to the next node
  const Tree_City city(plan);
  city.turn();

  const int on_foot = dock_walkway(grid.node(0, 0));
  const int by_bike = dock_bikeway(grid.node(0, 0));
  const auto& walkable = city.results()._walkable_links[city.link(against(on_foot))->internal_id];
  std::vector<std::pair<int, float>> found;
  for (const auto& [link, distance] : walkable) found.emplace_back(link->uuid, distance);
  // The walk starts with the 10 m of against(on_foot). Turning back makes 20, entering the dock's
  // bikeway also 20, and coming back from there 30. A walkway to the next node would end at 10 +
  // 200 = 210, which equals the threshold and is therefore left out.
  EXPECT_THAT(found, UnorderedElementsAre(Pair(against(on_foot), 10), Pair(along(on_foot), 20),
                                          Pair(along(by_bike), 20), Pair(against(by_bike), 30)));
  // The check above ignores the order, so the order by internal_id needs one of its own.
  EXPECT_TRUE(std::ranges::is_sorted(walkable, {}, [](const auto& entry) { return entry.link->internal_id; }));
}

TEST(Zone_Trees, GiveTheWeightedCostFromAZoneOrNoInformation) {
  const Tree_City city(city_with_trees());
  // Translates link codes to edges of the multimodal graph, because the zone table is asked by
  // edge.
  const auto mean_cost = [&](int zone_index, const std::vector<int>& links) {
    std::vector<velmora::Edge> edges;
    for (const int code : links)
      edges.push_back(city.routable()._graph_pool().multimodal_graph->links().edge_of(city.link(code)));
    return city.results()._zone_heuristic_costs->mean_cost(zone_index, edges);
  };
  const int own_walkway = along(walkway(grid.east_street(0, 0)));
  const int off_the_bus = against(stop_walkway(bus_agency, grid.node(4, 2)));
  EXPECT_EQ(mean_cost(0, {own_walkway}), std::nullopt) << "before the tree has run";
  city.turn();

  struct Case {
    const char* why;
    int zone_index;
    std::vector<int> links;
    std::optional<float> cost;
  };
  // The bus case adds up to 60 + 450 + 3 * 7 = 531. From zone 1 the same link costs just the walk,
  // 21, and the mean of the two destinations is 481.5. A destination without information turns the
  // whole answer into nullopt; it is not left out of the mean.
  for (const auto& [why, zone_index, links, cost] : std::initializer_list<Case>{
           {"a walkway of the zone: 144 s, three times", 0, {own_walkway}, 432},
           {"two hops by bus, half a penalty for getting off, and 7 s on foot, three times",
            0,
            {off_the_bus},
            60 + 450 + 21},
           {"each zone has its own row", 1, {off_the_bus}, 21},
           {"several destinations count with their mean", 0, {own_walkway, off_the_bus}, (432 + 531) / 2.0f},
           {"no trip by transit ends on a road", 0, {grid.eastward(0, 0)}, std::nullopt},
           {"nor on a bikeway", 0, {along(bikeway(grid.east_street(0, 0)))}, std::nullopt},
           {"one unknown destination spoils the mean", 0, {own_walkway, grid.eastward(0, 0)}, std::nullopt},
           {"a link without a zone", -1, {own_walkway}, std::nullopt},
       })
    EXPECT_EQ(mean_cost(zone_index, links), cost) << why;
}

// The est_cost of the first element shows which estimate the search uses. Before turn() it is
// about 2 * 432 = 864; afterwards a bus query takes 432 from the table of the zone, while a
// walking query stays at 864.
TEST(Zone_Trees, GiveTheMultimodalSearchItsEstimateOnceTheyHaveGrown) {
  const Tree_City city(city_with_trees());
  const velmora::Candidate origin = {city.link(along(walkway(grid.east_street(0, 0)))), 200};
  const velmora::Candidate destination = {city.link(along(walkway(grid.east_street(2, 0)))), 200};
  const auto first_estimate = [&](Vehicle_Type_Keys mode) {
    const velmora::Multimodal_Query query = {{&origin, 1}, {&destination, 1}, mode};
    return city.routable()._compute_multimodal_network_path({}, query).elements.at(0).est_cost;
  };
  EXPECT_NEAR(first_estimate(Vehicle_Type_Keys::BUS), 2 * 432, 2) << "the lower bound";
  city.turn();
  EXPECT_EQ(first_estimate(Vehicle_Type_Keys::BUS), 432) << "the destination lies in the origin's zone";
  EXPECT_NEAR(first_estimate(Vehicle_Type_Keys::WALK), 2 * 432, 2) << "the tables don't describe a walk";
}

// With multimodal_dijkstra off, the bus query of the test above still gets about 864 after the
// run, where a grown table would give 432.
TEST(Zone_Trees, LeaveTheLowerBoundToARunThatDoesWithoutThem) {
  City plan = city_with_trees();
  plan.routing_model["multimodal_dijkstra"] = "false";
  const Tree_City city(plan);
  city.turn();
  const velmora::Candidate origin = {city.link(along(walkway(grid.east_street(0, 0)))), 200};
  const velmora::Candidate destination = {city.link(along(walkway(grid.east_street(2, 0)))), 200};
  const velmora::Multimodal_Query query = {{&origin, 1}, {&destination, 1}, Vehicle_Type_Keys::BUS};
  EXPECT_NEAR(city.routable()._compute_multimodal_network_path({}, query).elements.at(0).est_cost, 2 * 432, 2);
}

}  // namespace
