/*
 * Puts one car on a route of five streets and checks when it leaves that route for another, and
 * which cause is recorded. Each scene has its own network and plan, which a test disturbs through
 * turn times, the clock or flags. Entering the origin link already runs a check, so whether a
 * disturbance comes before or after that move decides which call is being tested.
 */
#include <limits>

#include "Drives.h"
#include "loaded_city/History.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traveler_simulator/vehicle/Route_Switching.h"

namespace city {
namespace {

using namespace Vehicle_Components::Implementations;
using Cause = Scenario_Components::Types::Cause_For_Enroute_Switching;

// A car that is about to enter the first of five streets along the southern edge, at 06:00, in free traffic.
struct Scene {
  explicit Scene(const City& city = City()) : roads(city) {
    for (Turn_Movement* turn : roads.network()._turn_movements_container) turn->avg_link_turn_time = 22;
    roads.scenario().start_time_in_seconds = 6 * 3600;
    car.realtime_informed = false;
    car.follow(*plan);
  }

  // Makes the turn out of a street of the route take so long.
  void jam(int unit, float seconds) {
    // The turn and the routing penalty get the same time, so that the present way and the search
    // for another agree on the jam. Units count from 0: jam(2, 200) slows the turn from the third
    // street into the fourth.
    Turn_Movement& turn = *plan->trajectory_container[unit].next_turn;
    turn.avg_link_turn_time = seconds;
    roads.set_turn_penalty(turn.inbound_link->uuid, turn.outbound_link->uuid, seconds);
  }
  // Moves the clock of the whole network, not the car: be_late(400) makes it 06:06:40 while the
  // car stays where it is.
  void be_late(float seconds) { roads.network()._start_of_current_simulation_interval_relative = seconds; }
  Link& link(int unit) const { return *plan->trajectory_container[unit].link; }

  // The order of these members matters: plan is built from roads, and car takes type, so each
  // follows what it uses.
  const Roads roads;
  Vehicle_Characteristics type;
  Vehicle car{1, Vehicle_Use::other, type};
  const std::unique_ptr<Movement_Plan> plan = plan_along(roads, southern_streets(5));
};

TEST(Route_Switching, TakesAnotherWayForACause) {
  struct Case {
    const char* why;
    std::function<void(Scene&)> change;
    Cause cause;
  };
  const auto informed = [](Scene& s) { s.car.realtime_informed = true; };
  const auto late = [](Scene& s) { s.be_late(400), s.jam(2, 200); };
  const auto lock = [](Scene& s) { s.link(1).close_to_gridlock = s.link(2).close_to_gridlock = true; };
  for (const Case& c : std::initializer_list<Case>{
           {"free traffic", informed, Cause::NO_SWITCHING},
           {"a jam on the next links", [](Scene& s) { s.jam(1, 400); }, Cause::EXCESSIVE_DELAY},
           {"a closed turn", [](Scene& s) { s.jam(1, std::numeric_limits<float>::max()); }, Cause::EXCESSIVE_DELAY},
           {"a jam on the next links, informed", [&](Scene& s) { informed(s), s.jam(1, 400); },
            Cause::EXCESSIVE_LOOK_AHEAD_DELAY},
           {"a shorter one, informed", [&](Scene& s) { informed(s), s.jam(1, 250); }, Cause::REALTIME_INFORMED},
           {"a jam further on isn't seen", [](Scene& s) { s.jam(2, 900); }, Cause::NO_SWITCHING},
           {"except by the informed", [&](Scene& s) { informed(s), s.jam(2, 900); }, Cause::EXCESSIVE_LOOK_AHEAD_DELAY},
           {"or through a road-side unit",
            [](Scene& s) {
              // The car itself stays uninformed, so it can learn of the distant jam only through
              // the unit on the street it enters.
              s.type.connected = s.link(0).has_road_side_unit = s.roads.scenario().rsu_enabled_switching = true;
              s.jam(2, 900);
            },
            Cause::RSU_INFORMED},
           {"far behind the plan", late, Cause::EXCESSIVE_DELAY},
           {"not in convergence mode", [&](Scene& s) { late(s), s.roads.scenario().convergence_mode = true; },
            Cause::NO_SWITCHING},
           {"nor after a walk to the car that took as long",
            [&](Scene& s) { late(s), s.plan->access_egress_ovtt = 390; }, Cause::NO_SWITCHING},
           {"nor if no way is faster", [](Scene& s) { s.be_late(400); }, Cause::NO_SWITCHING},
           {"nor onto a road whose toll is worth more than the jam",
            [](Scene& s) { s.jam(1, 400), s.roads.link(grid.northward(2, 0))->toll_auto = 20; }, Cause::NO_SWITCHING},
           {"out of a gridlock even a slower way", lock, Cause::GRIDLOCK},
           {"switched off", [&](Scene& s) { lock(s), s.roads.scenario().enroute_switching_enabled = false; },
            Cause::NO_SWITCHING},
       }) {
    Scene scene;
    // Has to come before the move, which runs the check without any further call.
    c.change(scene);
    scene.car._move_to_origin_link();
    const Movement_Plan& plan = *scene.plan;
    const bool switched = c.cause != Cause::NO_SWITCHING;
    EXPECT_EQ(plan.trajectory_container.back().switch_cause, c.cause) << c.why;
    EXPECT_EQ(codes_of(plan) != southern_streets(5), switched) << c.why;
    EXPECT_EQ(plan.trajectory_container.back().link->uuid, grid.eastward(4, 0)) << c.why;
    // The flag compares as 0 or 1, so a car that switched twice would fail too.
    EXPECT_EQ(scene.roads.network().counts.network_cumulative_switched_decisions.thread_safe_sum(), switched) << c.why;
  }
}

TEST(Route_Switching, WeighsBothWaysByAnEarlierRunWhenRoutingIsTimeDependent) {
  const support::Temporary_Folder inputs;
  City city;
  {
    // Lends its network for the turn numbers of the history, and is gone before the second scene
    // is built from the same city.
    const Scene earlier;
    History history(earlier.roads.network());
    for (auto& hour : history.turns.rows) hour[earlier.plan->trajectory_container[2].next_turn->internal_id] = 500;
    history.add_to(city, inputs.path());
    city.scenario["time_dependent_routing_weight_scale"] = "0";  // only the history counts
  }
  Scene scene(city);
  scene.car._move_to_origin_link();
  const float in_the_jam = _update_eta(scene.car);
  // Free traffic takes four turns of 22, which is 88. The bound asks for clearly more without
  // fixing how much of the 500 counts.
  EXPECT_GT(in_the_jam, 88 + 100);
  _enroute_switching(scene.car, Cause::EXCESSIVE_DELAY);
  EXPECT_NE(codes_of(*scene.plan), southern_streets(5));
  EXPECT_LT(scene.plan->estimated_travel_time, in_the_jam);
  EXPECT_FLOAT_EQ(scene.plan->estimated_travel_time, _update_eta(scene.car));
}

TEST(Route_Switching, TheInformedGoByWhatConnectedVehiclesReport) {
  City city;
  city.scenario["enroute_switching_use_cv_info"] = "true";
  for (const bool connected : {false, true}) {
    Scene scene(city);
    scene.type.connected = connected;
    // Refers to the link itself, since after a switch scene.link(1) would look up the new route.
    // Each turn out of it is then reported as 900, so no way through it stays cheap.
    const Link& reported = scene.link(1);
    for (std::uint32_t turn = 0; turn < reported.outbound_turn_movements.size(); ++turn)
      scene.roads.network()._realtime_routable_networks.front()->_update_edge_turn_cost(reported, 22, turn, 900, {});
    scene.car._move_to_origin_link();
    _enroute_switching(scene.car, Cause::EXCESSIVE_DELAY);
    EXPECT_EQ(scene.plan->_next_link() != &reported, connected) << "though the way round is longer than its own seems";
  }
}

TEST(Route_Switching, TheTestOfTheTripsDelayRestsForOneAssignmentInterval) {
  for (const auto& [seconds_ago, switches] : {std::pair{30, 0}, {61, 1}}) {
    Scene scene;
    scene.car._move_to_origin_link();
    // Late and jammed only after the move, so that the call below alone decides. The last switch
    // is counted back from 06:00: at 30 seconds (21570) the test still rests, at 61 (21539) it no
    // longer does.
    scene.be_late(400);
    scene.jam(2, 200);
    std::int32_t last_switch_time = 6 * 3600 - seconds_ago;
    _check_enroute_switching(scene.car, last_switch_time);
    EXPECT_EQ(scene.plan->number_of_switches, switches) << seconds_ago;
  }
}

TEST(Route_Switching, KeepsTheEstimatesCurrentAndNeedsADestination) {
  Scene scene;
  scene.car._move_to_origin_link();
  scene.be_late(60);
  EXPECT_EQ(_update_eta(scene.car), 88);
  // The clock stands at 60 and 88 remain, so the trip takes 148 from 06:00. The return value above
  // is only what remains.
  EXPECT_EQ(scene.plan->estimated_arrival_time, 6 * 3600 + 148);
  EXPECT_EQ(scene.plan->estimated_travel_time, 148);

  // The plan has no destination location either, so clearing the link leaves nothing to route to.
  scene.plan->destination_link = nullptr;
  EXPECT_FATAL(_enroute_switching(scene.car, Cause::GRIDLOCK),
               "Movement plan with no destination location and no destination link");
}

}  // namespace
}  // namespace city
