/*
 * Checks how a new multimodal path is joined to a trip under way. The fixture builds a plan with
 * two units travelled, and the tests splice a path into it, append one after unparking, or pass
 * input that must be refused with the plan untouched. Expected costs and times combine what the
 * traveller has experienced with the estimates in the path.
 */
#include "Drives.h"
#include "city/Transit.h"

namespace city {
namespace {

using Cause = Scenario_Components::Types::Cause_For_Enroute_Switching;
using Path = std::vector<velmora::Multimodal_Path_Element>;

// A traveller who has boarded twice, last after a wait of 50 s, got to the end of that link at second 1100, and is on
// the third of four units. A transfer costs 900 s, and waiting for a bus weighs 3.
class Multimodal_Splice : public testing::Test {
 protected:
  Multimodal_Splice() {
    plan->trajectory_container[1].link = bus;
    plan->_upgrade_trajectory_to_mm();
    plan->departed_time = 500;
    plan->current_trajectory_index = 2;
    leg(0).exp.wait_count = 1;
    // Start 1000 plus 100 s of travel gives the second 1100 from which the new estimates run.
    leg(1).exp = {{.time = 100, .bus_wait_time = 50, .wait_count = 2}, 1000};
    leg(1).est.time = 80;
  }

  static City transit_city() {
    City city;
    add_transit(city);
    return city;
  }
  Multimodal_Trajectory_Unit& leg(int unit) const { return *plan->trajectory_container[unit].multimodal.operator->(); }

  // Members are initialised in the order they are declared, so the roads must come before the
  // links, plan and path taken from them.
  const Roads roads{transit_city()};
  Link* const bus = *std::ranges::find(roads.network()._links_container, Link_Components::Types::BUS, &Link::link_type);
  Link* const road = roads.link(grid.eastward(0, 1));
  const std::unique_ptr<Movement_Plan> plan = plan_along(roads, southern_streets(4));
  Path path = {
      {.link = bus, .seq = 1, .arr_time = 1110, .out = {}},
      {.link = bus, .seq = 4, .arr_time = 1200, .out = {.cost = 200, .time = 90, .bus_wait_time = 60, .wait_count = 1}},
      {.link = road, .arr_time = 1230, .out = {.cost = 240, .time = 120, .bus_wait_time = 60, .wait_count = 1}}};
};

TEST_F(Multimodal_Splice, CarriesBoardingsAndTimesOn) {
  plan->_update_multimodal_trajectory(path, Cause::MISSED_TRIP);
  // The first path element stands for the link just travelled, so units 0 and 1 stay and only the
  // other two elements are added.
  ASSERT_EQ(plan->trajectory_container.size(), 4U);
  EXPECT_EQ(leg(1).exp.cost, 3 * 50 + 900);

  EXPECT_EQ(leg(2).sequence, 3);
  EXPECT_EQ(leg(2).est.wait_count, 3);
  EXPECT_EQ(leg(2).est.transfer_pen, 3 * 900);
  // The path costs 200 and transfers add 1800. It starts at 1110, 10 s after the traveller is
  // there, and that wait weighs 3. The same 10 s turn a time of 90 into 100 and a bus wait of 60
  // into 70.
  EXPECT_EQ(leg(2).est.cost, 200 + 2 * 900 + 3 * 10);
  EXPECT_EQ(leg(2).exp.start_time, 1100);
  EXPECT_EQ(leg(2).est.time, 100);
  EXPECT_EQ(leg(2).est.bus_wait_time, 70);
  EXPECT_EQ(leg(2).est.rail_wait_time, 0);

  // Path costs are cumulative, so the last unit gets 240 - 200.
  EXPECT_EQ(leg(3).est.cost, 40);
  const Trajectory_Unit& last = plan->trajectory_container[3];
  // Arrival at 1200 less departure at 500.
  EXPECT_EQ(last.estimated_link_accepting_time, 700);
  EXPECT_EQ(last.switch_number, 1);
  EXPECT_EQ(last.switch_cause, Cause::MISSED_TRIP);
}

TEST_F(Multimodal_Splice, UnparkingAppendsTheWholePathAndIsNoSwitch) {
  plan->_update_multimodal_trajectory(std::span(path).last(1), Cause::UNPARKING);
  ASSERT_EQ(plan->trajectory_container.size(), 5U);
  EXPECT_EQ(plan->current_trajectory_index, 1);
  EXPECT_EQ(plan->number_of_switches, 0);
  EXPECT_EQ(plan->trajectory_container[4].link, road);
  // 1000 + 100 experienced + 80 estimated on the unit before.
  EXPECT_EQ(leg(4).est.start_time, 1180);
}

TEST_F(Multimodal_Splice, IsRefusedBeforeAnythingChanges) {
  const std::vector<int> before = codes_of(*plan);
  path[2].link = bus;
  path[2].seq = 6;
  // Sequences are one less than the path's: 4 gives 3 and 6 gives 5.
  EXPECT_FATAL(plan->_update_multimodal_trajectory(path, Cause::MISSED_TRIP), "Sequences are:\t3\t and:\t5");
  // At index 0 there is no travelled unit to join the path to.
  plan->current_trajectory_index = 0;
  EXPECT_THROW(plan->_update_multimodal_trajectory(path, Cause::MISSED_TRIP), std::out_of_range);
  EXPECT_EQ(codes_of(*plan), before);
  // A splice would have made this 1050, so the checks come before the first write.
  EXPECT_EQ(leg(1).exp.cost, 0);
  EXPECT_EQ(plan->number_of_switches, 0);
}

}  // namespace
}  // namespace city
