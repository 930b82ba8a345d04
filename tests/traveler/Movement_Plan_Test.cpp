/*
 * Follows a plan's list of links and times as it is set from a path, partly replaced on the way,
 * copied, cleared and read for position and delay, and then checks on which links a trip starts
 * and ends. Each test gets a fresh plan of three links from the fixture. Tests that depend on the
 * current time, the scenario or zones load roads first, because the plan takes these from the
 * loaded network and not from its arguments.
 */
#include "traveler_simulator/Movement_Plan.h"

#include <gmock/gmock.h>

#include <array>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "loaded_city/Roads.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/skims/LOS_Value.h"
#include "traveler_simulator/Trip_Records.h"

namespace {

using Scenario_Components::Types::Cause_For_Enroute_Switching;
using testing::ElementsAre;
using velmora::Path_Step;

// A plan along the first three of four links of 100 m and 10 s; the last one is a walkway.
class Planned_Trip : public testing::Test {
 protected:
  Planned_Trip() {
    for (Link& link : links) {
      link.length = 100;
      link.link_fftt = 10;
    }
    links[3].link_type = Link_Components::Types::WALK;
    plan._set_trajectory(std::vector<Path_Step>{{&links[0], 12}, {&links[1], 30}, {&links[2], 45}});
  }

  template <class Value>
  std::vector<Value> column(Value Trajectory_Unit::*member) const {
    std::vector<Value> values;
    for (const Trajectory_Unit& unit : plan.trajectory_container) values.push_back(unit.*member);
    return values;
  }

  std::array<Link, 4> links;
  Movement_Plan plan;
};

// Times in the path add up from the start, so a unit's own time is the difference from the step
// before: 30 - 12 = 18. A link accepts the traveller its 10 s of free flow before the step's time,
// 30 - 10 = 20, but the first one does so at 0. Ids are consecutive, so the temporary plan gets
// the next one.
TEST_F(Planned_Trip, TakesItsTimesFromThePath) {
  EXPECT_THAT(column(&Trajectory_Unit::est_time), ElementsAre(12, 18, 15));
  EXPECT_THAT(column(&Trajectory_Unit::estimated_link_accepting_time), ElementsAre(0, 20, 35));
  EXPECT_EQ(plan.length, 300);
  EXPECT_EQ(plan._set_trajectory({}), 0);
  EXPECT_EQ(Movement_Plan().id, plan.id + 1);
}

TEST_F(Planned_Trip, ANewRouteReplacesWhatLiesAhead) {
  const std::vector<Path_Step> path = {{&links[1], 10}, {&links[0], 25}, {&links[3], 40}};
  // The trip hasn't begun, so there is no current unit from which a new route could go on.
  EXPECT_THROW(plan._update_trajectory(path, Cause_For_Enroute_Switching::GRIDLOCK), std::out_of_range);

  plan.departed_time = 100;
  plan.access_egress_ovtt = 10;  // on the way to the car
  plan.current_trajectory_index = 1;
  plan.trajectory_container[1].enter_time = 150;
  // The path begins with the link the traveller is on, which isn't added again. Its times count
  // from the entry into that link, after 150 - 100 - 10 = 40 s of driving. The next link accepts
  // at 40 + 25 - 10 = 55 and the last at 40 + 40 - 10 = 70. The result is the new length, four
  // links of 100 m.
  EXPECT_EQ(plan._update_trajectory(path, Cause_For_Enroute_Switching::GRIDLOCK), 400);
  EXPECT_THAT(column(&Trajectory_Unit::link), ElementsAre(&links[0], &links[1], &links[0], &links[3]));
  EXPECT_THAT(column(&Trajectory_Unit::estimated_link_accepting_time), ElementsAre(0, 20, 55, 70));
  EXPECT_THAT(column(&Trajectory_Unit::switch_number), ElementsAre(0, 0, 1, 1));
  EXPECT_EQ(plan.trajectory_container[1].switch_cause, Cause_For_Enroute_Switching::NO_SWITCHING);
  EXPECT_EQ(plan.trajectory_container[2].switch_cause, Cause_For_Enroute_Switching::GRIDLOCK);
}

TEST_F(Planned_Trip, KnowsWhereTheTravellerIs) {
  plan.trajectory_container[2].link = &links[3];
  struct Case {
    const char* why;
    int index;
    Link* current;
    Link* next;
    bool last_road;
  };
  for (const auto& [why, index, current, next, last_road] : std::initializer_list<Case>{
           {"before the start", -1, nullptr, &links[0], false},
           {"a walkway follows", 1, &links[1], &links[3], true},
           {"at the end", 2, &links[3], nullptr, true},
       }) {
    plan.current_trajectory_index = index;
    EXPECT_EQ(plan._current_link(), current) << why;
    EXPECT_EQ(plan._next_link(), next) << why;
    EXPECT_EQ(plan.is_on_last_road_link(), last_road) << why;
  }
}

TEST_F(Planned_Trip, CopiesAndClearsRangesOfUnits) {
  plan.trajectory_container[0].energy_used = 7;
  // Copies of the first two units go in before index 1. They keep the estimates but not the energy
  // used. The source is the very container that grows, which the method has to cope with.
  plan._copy_trajectory(1, 2, plan.trajectory_container);
  EXPECT_THAT(column(&Trajectory_Unit::est_time), ElementsAre(12, 12, 18, 18, 15));
  EXPECT_THAT(column(&Trajectory_Unit::energy_used), ElementsAre(7, 0, 0, 0, 0));
  // The end is exclusive: units 1, 2 and 3 go and two are left. That puts the end of 3 below out
  // of range, while the other call begins behind its end.
  plan._clear_trajectory(1, 4);
  EXPECT_THAT(column(&Trajectory_Unit::est_time), ElementsAre(12, 15));
  EXPECT_FATAL(plan._clear_trajectory(2, 1), "invalid begining or ending offset");
  EXPECT_FATAL(plan._clear_trajectory(0, 3), "invalid begining or ending offset");
}

TEST_F(Planned_Trip, CountsOnlyTimeBeyondFreeFlowAsDelay) {
  const city::Roads roads(city::City{});
  plan.current_trajectory_index = 0;
  // The unit was entered at 0 and takes 10 s at free flow. At 9 s the difference is negative and
  // counts as 0; at 14.6 s the excess of 4.6 s comes out as 5.
  for (const auto& [now, delay] : {std::pair{9.0f, 0}, {14.6f, 5}}) {
    roads.network()._start_of_current_simulation_interval_relative = now;
    EXPECT_EQ(plan._get_current_link_experienced_delay(), delay);
  }
}

TEST_F(Planned_Trip, RecordsTheTimeOfTheSkimsOnlyIfTheyKnewAWay) {
  using velmora::unavailable;
  // NAN needs a case of its own, as every ordered comparison with it is false.
  for (const auto& [skimmed, recorded] : {std::pair(600.0f, 600.0f), {unavailable, 0}, {INFINITY, 0}, {NAN, 0}}) {
    plan.skim_travel_time = skimmed;
    EXPECT_EQ(velmora::recorded_skim_time(plan), recorded) << skimmed;
  }
}

TEST_F(Planned_Trip, StartsAndEndsOnTheLinksOfItsMode) {
  const city::Roads roads(city::City{});
  Link *const road = &links[0], *const walkway = &links[3];
  Activity_Location place, roadside, nowhere;
  place._drive_links = roadside._drive_links = {road};
  place._walk_access.add(walkway, 1, 1);
  struct Case {
    const char* why;
    Vehicle_Type_Keys mode;
    bool multimodal;
    Activity_Location* destination;
    Link* first;
    Link* last;
  };
  // Every trip starts at a place with both kinds of links. If the destination lacks the kind on
  // which the mode ends, the update fails and leaves the origin's link null too, although the
  // destination itself is set.
  for (const auto& [why, mode, multimodal, destination, first, last] : std::initializer_list<Case>{
           {"by car", Vehicle_Type_Keys::SOV, true, &place, road, road},
           {"by bus", Vehicle_Type_Keys::BUS, true, &place, walkway, walkway},
           {"by bus where only roads are routed", Vehicle_Type_Keys::BUS, false, &place, road, road},
           {"by car to transit", Vehicle_Type_Keys::PARK_AND_RIDE, true, &place, road, walkway},
           {"on foot to a place without walkway", Vehicle_Type_Keys::WALK, true, &roadside, nullptr, nullptr},
           {"to a place without links", Vehicle_Type_Keys::SOV, true, &nowhere, nullptr, nullptr},
       }) {
    roads.scenario().multimodal_routing = multimodal;
    Movement_Plan trip;
    trip.mode(mode);
    EXPECT_EQ(trip._Update_Locations(&place, destination), first != nullptr) << why;
    EXPECT_EQ(trip.destination_location, destination) << why;
    EXPECT_EQ(trip.origin_link, first) << why;
    EXPECT_EQ(trip.destination_link, last) << why;
  }

  plan.destination_link = roads.link(city::Grid().eastward(3, 0));
  EXPECT_EQ(plan.destination_zone(), roads.network()._zones_container.find(city::Grid().zone(3, 0)));
}

}  // namespace
