/*
 * Builds small worlds and looks at the state that is prepared from the plan before any vehicle
 * moves, so no test here calls run(). A test may change the plan in a lambda, which is applied
 * before the world is built, and then reads links, turns, nodes, scenario values or the log.
 * Loaded_City stands for a world that is only loaded, whereas Traffic_City also has traffic states
 * to look at.
 */
#include "Traffic_City.h"

namespace traffic_test {
namespace {

using velmora::Node_Model;

TEST(Start, MakesNoTrafficStateForAWorldWithoutWorkers) {
  const Loaded_City city{City()};
  EXPECT_THAT(city.network()._links_container, Each(Field(&Link::traffic, IsNull())));
  EXPECT_THAT(city.network()._intersections_container, Each(Field(&Intersection::traffic, IsNull())));
  EXPECT_THAT(city.network()._turn_movements_container, Each(Field(&Turn_Movement::traffic, IsNull())));
}

TEST(Start, PreparesLinksAndTurns) {
  const Traffic_City city("MESOSCOPIC");
  // Two lanes of 1600 vehicles an hour and a pocket of 30 m, on 200 m at 20 m/s.
  const Link_Traffic& link = city.traffic(grid.eastward(1, 2));
  // The pocket's 30 m are 0.15 of the 200 m, hence 2.15 lanes. At 220 cars to a mile of lane that
  // is room for 58.8.
  EXPECT_NEAR(link.vehicle_storage, 2.15 * 200 / 1609.344 * 220, 0.01);
  EXPECT_NEAR(link._get_capacity(), 2 * 1600 * 6 / 3600.0, 1e-4);
  EXPECT_THAT(std::tuple(link.left_pocket_lanes, link.right_pocket_lanes, link.pocket_length_meters),
              FieldsAre(1, 1, 40));

  EXPECT_EQ(city.turn(grid.eastward(1, 2), grid.eastward(2, 2)).queue_capacity, 24);
  // The conflicts of this right turn are the other two ways into the same exit, straight on from
  // the north and left from the opposite road.
  EXPECT_THAT(city.turn(grid.eastward(1, 2), grid.southward(2, 2)).conflicting_movements,
              UnorderedElementsAre(&city.turn(grid.southward(2, 3), grid.southward(2, 2)),
                                   &city.turn(grid.westward(3, 2), grid.southward(2, 2))));
}

TEST(Start, ChoosesTheNodeModel) {
  struct Case {
    const char* why;
    const char* traffic_model;
    int x, y;
    Node_Model model;
    std::vector<int> lanes_by_group;
  };
  for (const Case& row : std::initializer_list<Case>{
           {"without control each movement goes by itself", "MESOSCOPIC", 3, 3, Node_Model::uncontrolled, {}},
           {"but vehicle by vehicle they take turns", "LAGRANGIAN", 3, 3, Node_Model::uncontrolled, {12}},
           {"one sign ranks the movements", "MESOSCOPIC", 3, 2, Node_Model::two_way_stop, {8, 3, 2, 1}},
           {"signs all round make them equal", "MESOSCOPIC", 1, 1, Node_Model::all_way_stop, {12}},
           {"a signal needs no groups", "MESOSCOPIC", 2, 2, Node_Model::signalized, {}},
       }) {
    const Traffic_City city(row.traffic_model, [](City& plan) {
      // The sign is there in each case, but only the node at 3, 2 may change its model for it.
      plan.rows<io::Sign>().push_back({.link = grid.north_street(3, 1), .dir = 0, .sign = "STOP"});
    });
    const Intersection_Traffic& node = *city.network().get_intersection_by_uuid(grid.node(row.x, row.y))->traffic;
    std::vector<int> groups;
    for (const auto& group : node.node_groups) {
      groups.push_back(0);
      // A group is told by the sum of its turn lanes. The vectors are compared in order, so the
      // ranks of the two-way stop must also come as 8, 3, 2, 1.
      for (const Turn_Traffic* turn : group.movements) groups.back() += turn->num_turn_lanes;
    }
    EXPECT_EQ(node.node_model_type, row.model) << row.why;
    EXPECT_EQ(groups, row.lanes_by_group) << row.why;
  }
}

TEST(Start, WarnsOfExitsThatShareTheLanesOfTheWayPast) {
  for (const auto& [type, lanes, warnings] : {std::tuple{"THRU", 1, 1u}, {"THRU", 2, 0u}, {"R_SPLIT", 1, 0u}}) {
    const Traffic_City city("MESOSCOPIC", [&](City& plan) {
      const int exit = grid.northward(2, 0);
      plan.street(street[1] / 2).type = plan.street(street[2] / 2).type = "FREEWAY";
      plan.street(street[1] / 2).lanes_ab = 2;
      plan.street(exit / 2).type = "RAMP";
      plan.street(exit / 2).lanes_ab = lanes;
      // The type of the connection is changed by a statement on the table itself. Of the three
      // cases only a THRU exit with a single lane gets the warning: a second lane or another type
      // is enough to avoid it.
      plan.sql.push_back("UPDATE Connection SET type = '" + std::string(type) + "' WHERE link = " +
                         std::to_string(street[1] / 2) + " AND dir = 0 AND to_link = " + std::to_string(exit / 2));
    });
    EXPECT_EQ(city.log.count("exits from highways are THRU"), warnings) << type << lanes;
  }
}

TEST(Start, HoldsSubStepsToTen) {
  const Traffic_City city("LAGRANGIAN", [](City& plan) { plan.scenario["lagrangian_coordinates_sub_steps"] = "12"; });
  EXPECT_EQ(city.scenario().lagrangian_coordinates_sub_steps, 10);
}

}  // namespace
}  // namespace traffic_test
