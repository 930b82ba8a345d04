/*
 * Checks which tree tables come into being under which settings, what set-up logs about stops, and
 * when the routers run. The tests alter or extend the small transit city, load it and, where the
 * trees must grow, turn it; then they read the tables, the log or a router's next revision.
 * Routers made by hand get their events before turn(), since the run is what carries these out.
 */
#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <utility>

#include "routing/trees/Tree_Routers.h"
#include "trees/Tree_City.h"

using namespace city;
using velmora::Revision;

namespace {

// A letter for each table that exists.
std::string tables(const velmora::Tree_Results& results) {
  // The first part is made a std::string so that + joins texts and doesn't add pointers. The
  // letters have a fixed order, which the expected strings must follow.
  return std::string(results._link_to_link_times.empty() ? "" : "L") +
         (results._walk_to_transit_cost.empty() ? "" : "T") + (results._walkable_links.empty() ? "" : "W") +
         (results._drive_to_parking_cost.empty() ? "" : "P") + (results._zone_heuristic_costs ? "Z" : "");
}

TEST(Tree_Set_Up, MakesOnlyTheTreesThatAreAskedForAndCanGrow) {
  struct Case {
    const char* why;
    int workers;
    std::function<void(City&)> change;
    const char* tables;
    bool unparks;
  };
  // An empty routing model loses the switches for T, W and P but keeps Z, so multimodal_dijkstra
  // is on unless it is switched off. Parking is marked even when no table is asked for; it takes
  // both multimodal routing and workers.
  for (const auto& [why, workers, change, expected, unparks] : std::initializer_list<Case>{
           {"all", 2, [](City&) {}, "LTWPZ", true},
           {"no workers", 0, [](City&) {}, "", false},
           {"roads only", 2, [](City& city) { city.scenario["multimodal_routing"] = "false"; }, "L", false},
           {"the default routing model", 2, [](City& city) { city.routing_model = {}; }, "LZ", true},
           {"every switch off", 1,
            [](City& city) {
              city.scenario.erase("build_link_to_link_trees");
              city.routing_model = {{"multimodal_dijkstra", "false"}};
            },
            "", true},
       }) {
    City plan = city_with_trees();
    change(plan);
    const Tree_City city(plan, workers);
    if (workers > 0) city.turn();
    EXPECT_EQ(tables(city.results()), expected) << why;
    EXPECT_EQ(city.link(grid.southward(4, 4))->_has_parking, unparks) << why;
    EXPECT_EQ(city.log.contains("# walk links"), unparks) << why;
  }
}

TEST(Tree_Set_Up, CountsTheWalkwaysAtStops) {
  // Eleven bus stops and five rail stops with parking, and a walkway that leads from one bus stop to the next.
  City plan = city_with_trees();
  plan.rows<io::Transit_Walk>().push_back(
      {900, stop(bus_agency, grid.node(0, 2)), stop(bus_agency, grid.node(1, 2)), 0, 0, 200});
  const Tree_City city(plan);
  // Sixteen stops give 16 walkways each way. The one between two bus stops leads into a stop and
  // out of one in both directions, which adds 2 to each count. The five with parking are scheduled
  // both ways, 5 + 5 = 10. These lines are written during set-up, so no turn is needed.
  for (const char* line :
       {"  # walk links into transit link:                18\n", "  # walk links into transit link (w/parking):    5\n",
        "  # walk links out of transit link:              18\n", "  # walk links out of transit link (w/parking):  5\n",
        "  # walk links scheduled for routing to detect drive links with parking:\t10\n"})
    EXPECT_TRUE(city.log.contains(line)) << line;
}

TEST(Tree_Router, RunsOnceAndMarksParkingBeforeAnySkimOrTreeReadsIt) {
  const Tree_City city(city_with_trees());
  const auto unparking = velmora::Make_Owned<Dijkstra_for_Unparking>();
  const auto driving = velmora::Make_Owned<Dijkstra_for_Driving>();
  unparking->schedule(city.link(along(walkway(grid.east_street(0, 0)))));
  driving->schedule(city.link(along(walkway(grid.east_street(0, 0)))));
  // The revisions set the order: parking is marked at (0, 0), before the driving tree starts at
  // (1, 1). After a run of two iterations the next revision lies in iteration 2, past the end, so
  // the router doesn't run again.
  EXPECT_EQ(unparking->next_revision(), Revision(0, 0));
  EXPECT_EQ(driving->next_revision(), Revision(1, 1));
  city.turn();
  EXPECT_EQ(unparking->next_revision(), Revision::raw(2, 0xFFFFFFFF));
}

TEST(Tree_Router, RefusesToRunOutOfTurnOrWithoutAnOrigin) {
  for (const auto& [revision, message] : {std::pair{Revision(1, 5), "Walk_to_Transit_Implementation: Should never"},
                                          std::pair{Revision(1, 0), "Origin zone is undefined."}}) {
    const Tree_City city(city_with_trees());
    const auto router = velmora::Make_Owned<Dijkstra_for_Walk_to_Transit>();
    // Loading the event directly bypasses schedule(), so the router has no origin. At (1, 5) the
    // revision itself is refused; at (1, 0) it is accepted, and the undefined origin stops the
    // run.
    router->Load_Event(&Dijkstra_for_Walk_to_Transit::Compute_Route_Event_Controller, revision);
    EXPECT_ANY_THROW(city.turn());
    EXPECT_TRUE(city.log.contains(message)) << message;
  }
}

}  // namespace
