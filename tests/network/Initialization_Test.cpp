#include <gmock/gmock.h>

#include "Read_City.h"
#include "core/World.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/traffic/Intersection_Traffic.h"
#include "traffic_simulator/traffic/Link_Traffic.h"
#include "traffic_simulator/traffic/Turn_Traffic.h"

namespace network_test {
namespace {

using namespace testing;
using Intersection_Components::Implementations::Node_Model;

TEST(Initialization, GivesLinksTheirTimes) {
  struct Case {
    const char* type;
    float free_flow_time, routing_time;
  };
  // 200 m at 10 m/s are posted as 20 mph, which is 8.9 m/s.
  for (const Case& row : {Case{"LOCAL", 20, 22}, {"WALK", 160, 160}, {"BIKEWAY", 40, 40}, {"FERRY", 1, 1}}) {
    Read_City read([&](City& city) {
      city.scenario["multimodal_network_input"] = "true";
      spur(city).type = row.type;
    });
    read.initialize();
    EXPECT_EQ(read.spur().link_fftt, row.free_flow_time) << row.type;
    EXPECT_EQ(read.spur().travel_time, row.routing_time) << row.type;
    EXPECT_EQ(read.spur().next_revision() == velmora::__revision_omega, !read.spur().is_road()) << row.type;
    EXPECT_EQ(read.network()._max_speed_limit_mph, 40);
  }
}

TEST(Initialization, FindsStreetParking) {
  struct Case {
    const char* type;
    const char* forbidden;
    bool at_the_curb;
  };
  for (const Case& row : {Case{"garage", "false", false}, {"meter", "false", true}, {"street", "true", false}}) {
    Read_City read([&](City& city) {
      city.rows<io::Parking>().front().type = row.type;
      city.scenario["force_no_street_parking_in_all_links"] = row.forbidden;
    });
    read.initialize();
    EXPECT_EQ(read.link(grid.eastward(0, 0)).has_street_parking, row.at_the_curb) << row.type;
  }
}

TEST(Initialization, MakesNoTrafficStateForAWorldWithoutWorkers) {
  Read_City read;
  read.initialize();
  EXPECT_THAT(read.network()._links_container, Each(Field(&Link::traffic, IsNull())));
  EXPECT_THAT(read.network()._intersections_container, Each(Field(&Intersection::traffic, IsNull())));
  EXPECT_THAT(read.network()._turn_movements_container, Each(Field(&Turn_Movement::traffic, IsNull())));
}

TEST(Initialization, SchedulesAgentsForTheEndOfTheFirstInterval) {
  Read_City read([](City& city) { spur(city).lanes_ba = 0; }, 2);
  read.initialize();
  EXPECT_THAT(read.network().next_revision(), FieldsAre(1u, 5u));
  EXPECT_THAT(read.spur().next_revision(), FieldsAre(2u, 5u));
  EXPECT_THAT(read.node(0, 0).next_revision(), FieldsAre(10u, 5u));
  EXPECT_EQ(read.spur().downstream_intersection->next_revision(), velmora::__revision_omega) << "no road leaves it";
}

TEST(Initialization, PreparesLinksAndTurnsForTraffic) {
  Read_City read({}, 1);
  read.initialize();
  // Two lanes of 1600 vehicles an hour and a pocket of 30 m, on 200 m at 20 m/s.
  const auto& link = *read.link(grid.eastward(1, 2)).traffic;
  EXPECT_NEAR(link.vehicle_storage, 2.15 * 200 / 1609.344 * 220, 0.01);
  EXPECT_NEAR(link.link_capacity, 2 * 1600 * 6 / 3600.0, 1e-4);
  EXPECT_EQ(link.link_bwtt, 52);
  EXPECT_THAT(link.upstream_departed_ring, SizeIs(2));
  EXPECT_THAT(link.downstream_departed_ring, SizeIs(9));
  EXPECT_THAT(link.delay_by_assignment_interval, SizeIs(60));
  EXPECT_THAT(std::tuple(link.left_pocket_lanes, link.right_pocket_lanes, link.pocket_length_meters),
              FieldsAre(1, 1, 40));

  const auto& through = *read.turn(grid.eastward(1, 2), grid.eastward(2, 2)).traffic;
  EXPECT_EQ(through.queue_capacity, 24);
  EXPECT_THAT(through.conflict_window, SizeIs(1));
  EXPECT_THAT(read.turn(grid.eastward(1, 2), grid.southward(2, 2)).traffic->conflicting_movements,
              UnorderedElementsAre(&read.turn(grid.southward(2, 3), grid.southward(2, 2)),
                                   &read.turn(grid.westward(3, 2), grid.southward(2, 2))));
}

TEST(Initialization, ChoosesTheNodeModel) {
  struct Case {
    const char* why;
    const char* traffic_model;
    bool signal;
    int signs;  // from the south, west, north and east
    Node_Model model;
    std::vector<std::size_t> weighted_groups;
  };
  for (const Case& row : std::initializer_list<Case>{
           {"without control each movement goes by itself", R"("MESOSCOPIC")", false, 0, Node_Model::uncontrolled, {}},
           {"but vehicle by vehicle they take turns", R"("LAGRANGIAN")", false, 0, Node_Model::uncontrolled, {16}},
           {"one sign ranks the movements", R"("MESOSCOPIC")", false, 1, Node_Model::two_way_stop, {9, 3, 3, 1}},
           {"signs all round make them equal", R"("MESOSCOPIC")", false, 4, Node_Model::all_way_stop, {16}},
           {"a signal goes before signs", R"("MESOSCOPIC")", true, 4, Node_Model::signalized, {}},
       }) {
    Read_City read([&](City& city) { city.scenario["traffic_model"] = row.traffic_model; }, 1);
    Intersection& node = read.node(2, 2);
    for (Link* approach : node.inbound_links.first(row.signs)) approach->has_stop_sign = true;
    if (row.signal) node.current_control_type = Intersection_Components::Types::PRE_TIMED_SIGNAL_CONTROL;
    read.initialize();

    std::vector<std::size_t> groups;
    for (const auto& group : node.traffic->weighted_node_groups) groups.push_back(group.size());
    EXPECT_EQ(node.traffic->node_model_type, row.model) << row.why;
    EXPECT_EQ(groups, row.weighted_groups) << row.why;
    EXPECT_EQ(node.inbound_links[0]->downstream_signalized, row.signal) << row.why;
  }
}

}  // namespace
}  // namespace network_test
