/*
 * Checks the links that multimodal routing adds to the streets: walkways, bikeways and transit
 * links. The tests load a city, some after changing its tables by SQL, and look at the ends and
 * attributes of single links or at the links that follow one in the routing graph. Links are
 * compared by codes, which are twice the link id plus 1 for the opposite direction.
 */
#include <array>

#include "Transit_City.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "transit_agencies_operations/Transit_Agency.h"

namespace city {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Reads the graph of the network that is loaded at the moment, through a static pointer, so a
// loaded city has to be alive during the call. The codes keep the order of the graph, which the
// callers compare too. On the way it checks that a turn is given exactly where a road leads to a
// road.
std::vector<int> successors(const Link& link) {
  std::vector<int> codes;
  const auto& graph = *MasterType_IntegratedModel::network->_routable_networks.front()->_graph_pool().multimodal_graph;
  graph.for_each_successor(graph.links().edge_of(&link), velmora::all_ways,
                           [&](velmora::Edge edge, velmora::Turn turn) {
                             const Link& next = *graph.links().link(edge);
                             EXPECT_EQ(turn != velmora::no_turn, link.is_road() && next.is_road());
                             codes.push_back(next.uuid);
                           });
  return codes;
}

TEST(Multimodal_Links, StopsMayHaveTheIdsThatFollowTheNodesAndIdsOf64Bits) {
  // The road nodes end at 36, so 37 would be the next one, and 4294967297 is 2^32 + 1, which would
  // become 1 in 32 bits. Looking up node 37 has to find nothing, while the links still lead to
  // stop 37.
  const Loaded_Transit loaded(transit_city({
      "INSERT INTO Transit_Stops VALUES (37, 2, 0, 2, 5, 6, 0, 1), (4294967297, 1, 3, 0, 0, 0, 0, 0)",
      "INSERT INTO Transit_Walk VALUES (900, 36, 37, 90, 270, 25), (901, 37, 4294967297, 0, 0, 0)",
      "INSERT INTO Transit_Bike VALUES (902, 36, 37, 90, 270, 25)",
  }));
  const Intersection& stop = *loaded.link(900).downstream_intersection;
  EXPECT_EQ(loaded.network().get_intersection_by_uuid(37, true), nullptr);
  EXPECT_EQ(stop.dbid, 37);
  EXPECT_EQ(stop.transit_agency->_uuid, rail_agency);
  EXPECT_EQ(stop.transit_zone->_uuid, 2);
  EXPECT_EQ(loaded.link(900, 1).upstream_intersection, &stop);
  EXPECT_EQ(loaded.link(900, 1).zone, -1);
  EXPECT_EQ(loaded.link(901, 1).upstream_intersection->dbid, 4294967297);
  EXPECT_EQ(loaded.link(901, 1).zone_index, 2);
  EXPECT_THAT((std::array{loaded.link(900).bearing, loaded.link(900, 1).bearing, loaded.link(902).bearing,
                          loaded.link(902, 1).bearing}),
              ElementsAre(270, 90, 270, 270));
}

TEST(Multimodal_Links, MayLeadToStopsAndDocksWhoseAgencyOrFareZoneWasNotRead) {
  // With foreign keys on, the database could refuse the unknown agency and zone. The load has to
  // accept them here and leave null pointers, which users of these links have to expect.
  const Loaded_Transit loaded(transit_city({"COMMIT", "PRAGMA foreign_keys = OFF", "BEGIN",
                                            "UPDATE Transit_Stops SET agency_id = 9, transit_zone_id = 9",
                                            "UPDATE Micromobility_Docks SET agency_id = 9"}));
  const Intersection& stop = *loaded.link(transit_link(pattern(1, 0), 0)).upstream_intersection;
  EXPECT_EQ(stop.transit_agency, nullptr);
  EXPECT_EQ(stop.transit_zone, nullptr);
  EXPECT_EQ(loaded.link(dock_bikeway(1)).downstream_intersection->micromobility_agency, nullptr);
}

TEST(Multimodal_Links, KnowTheDockThatTheyReachAndTheParkingThatTheyLeave) {
  const Loaded_Transit loaded(transit_city({"UPDATE Transit_Stops SET has_parking = 0 WHERE stop_id = 2000027"}));
  EXPECT_EQ(loaded.link(dock_bikeway(1)).regular_docks, 10);
  EXPECT_EQ(loaded.link(dock_bikeway(1)).charging_docks, 2);
  // Docks count in the direction that leads to them. The way back has none, and neither does the
  // walkway to the same dock.
  EXPECT_EQ(loaded.link(dock_bikeway(1), 1).regular_docks, 0);
  EXPECT_EQ(loaded.link(dock_walkway(1)).regular_docks, 0);
  EXPECT_TRUE(loaded.link(transit_link(pattern(3, 0), 0))._has_parking);
  // Parking belongs to the stop where a link begins, and the second link of this pattern begins at
  // the stop that has just lost its parking.
  EXPECT_FALSE(loaded.link(transit_link(pattern(3, 0), 1))._has_parking);
  EXPECT_EQ(loaded.link(transit_link(pattern(3, 0), 1)).link_type, Link_Components::Types::SUBWAY);
}

TEST(Multimodal_Links, LeadOnByTurnsFirstAndNeverOnOrOffRestrictedLanesWithoutOne) {
  constexpr int south = grid.east_street(4, 0);  // the two streets of the south-east corner
  constexpr int east = grid.north_street(5, 0);
  // Restricted lanes are links of their own, with the id of their street plus this offset.
  constexpr int lanes = 10'000'000;
  City city = transit_city();
  city.rows<io::Restricted_Lanes>() = {{south, 0, "", 1, 30, 2000}, {east, 0, "", 1, 30, 2000}};
  const Loaded_Transit loaded(city);

  EXPECT_THAT(successors(loaded.link(south)),
              ElementsAre(2 * east, 2 * (lanes + east), 2 * walkway(south) + 1, 2 * walkway(east),
                          2 * bikeway(south) + 1, 2 * bikeway(east)));
  // From the lanes one can drive on to the street or the lanes ahead, both by a turn. There is no
  // change to a walkway or bikeway, as that would leave the lanes without one.
  EXPECT_THAT(successors(loaded.link(lanes + south)), ElementsAre(2 * east, 2 * (lanes + east)));
  // The reverse holds as well: a walkway leads to the streets at the corner but not to their
  // restricted lanes.
  EXPECT_THAT(successors(loaded.link(walkway(south))),
              ElementsAre(2 * south + 1, 2 * east, 2 * walkway(south) + 1, 2 * walkway(east), 2 * bikeway(south) + 1,
                          2 * bikeway(east)));
  // At the end of a ride one can walk away from the stop, stay on board for the next link or
  // change to the other pattern that leaves from there.
  EXPECT_THAT(successors(loaded.link(transit_link(pattern(1, 0), 0))),
              ElementsAre(2 * stop_walkway(bus_agency, grid.node(1, 2)) + 1, 2 * transit_link(pattern(1, 0), 1),
                          2 * transit_link(pattern(1, 1), 4)));
}

TEST(Multimodal_Links, AreNotReadWithoutMultimodalRouting) {
  // Without these tables an attempt to read them would fail, so the load shows that it leaves them
  // alone. What remains are the 60 streets of the grid in two directions, 120 links.
  City city =
      transit_city({"DROP TABLE Transit_Walk", "DROP TABLE Transit_Agencies", "DROP TABLE Micromobility_Docks"});
  city.scenario["multimodal_routing"] = "false";
  const Loaded_Transit loaded(city);
  EXPECT_EQ(loaded.network()._links_container.size(), 120);
  EXPECT_THAT(loaded.network()._transit_routes_container, IsEmpty());
}

}  // namespace
}  // namespace city
