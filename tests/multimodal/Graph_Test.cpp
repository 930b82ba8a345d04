/*
 * Builds the multimodal graph of a city with two additional lines and compares the three costs
 * that trees read from each kind of link. A link that can't be used for a purpose must have the
 * cost `unreached`, so that no tree goes over it.
 */
#include <gmock/gmock.h>

#include "Transit_City.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"

namespace city {
namespace {

using velmora::unreached;

TEST(Multimodal_Graph, GivesTreesTheCostsOfEachKindOfLink) {
  struct Case {
    const char* why;
    int link;
    float heuristic_cost;
    float walk_cost;
    float drive_cost;
  };
  // The first line covers 1,000 m at 50 m/s, which is faster than the graph believes; the second
  // ends before its first trip.
  City city = city_with_transit({}, {.lines = {{{{0, 0}, {5, 0}}, {.speed = 50}}, {{{0, 1}, {5, 1}}, {.end = 0}}}});
  city.routing_model = {{"walkWeight", "4"}, {"bikeWeight", "2"}, {"ivtWeight", "1.5"}};
  const Loaded_City loaded(city);
  const auto& graph = *loaded.network()._routable_networks.front()->_graph_pool().multimodal_graph;
  EXPECT_EQ(graph.links().edge_count(), loaded.network()._links_container.size());
  // Heuristic costs are weighted seconds: a block on foot has 4 * 144 = 576. Walk costs are plain
  // metres, 200 for a block by either kind of way. Transit counts from arrival to arrival, 10 s at
  // the stop and 20 s of riding, times 1.5. The fast line would take 20 s but is held to 22.352
  // m/s, so it counts 44.7 s before the weight.
  for (const auto& [why, link, heuristic_cost, walk_cost, drive_cost] : std::initializer_list<Case>{
           {"road", 1, unreached, unreached, link_of(1).link_fftt},
           {"walkway", walkway(1), 4 * 144, 200, unreached},
           {"bikeway", bikeway(1), 2 * 72, 200, unreached},
           {"from arrival to arrival", transit_link(pattern(1, 0), 1), 1.5 * 30, unreached, unreached},
           {"no faster than 50 mph", transit_link(pattern(5, 0), 0), 1.5 * 1000 / 22.352, unreached, unreached},
           {"no trips", transit_link(pattern(6, 0), 0), unreached, unreached, unreached},
       }) {
    const velmora::Edge edge = graph.links().edge_of(&link_of(link));
    EXPECT_FLOAT_EQ(graph._heuristic_cost(edge), heuristic_cost) << why;
    EXPECT_EQ(graph._walk_cost(edge), walk_cost) << why;
    EXPECT_EQ(graph._drive_cost(edge), drive_cost) << why;
  }
}

}  // namespace
}  // namespace city
