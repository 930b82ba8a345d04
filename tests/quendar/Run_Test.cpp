/*
 * Runs a simulated hour of a small city and checks when it ends, what it closes when it is stopped
 * or fails, and which processes and threads may take part. The fixture loads the city, the tests
 * place agents at chosen iterations, and loaded.run() then plays them out. Agents have to exist
 * before the run starts, and a region can be run once. The last test compares routes asked for
 * during the run with those from before and after it.
 */
#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <functional>
#include <future>
#include <mutex>
#include <thread>
#include <vector>

#include "city/Transit.h"
#include "core/Between_Steps.h"
#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/vehicle/Vehicle.h"

using namespace city;
using velmora::World;

namespace {

// An agent of a host, which acts once.
struct Visitor final : velmora::Component<Visitor, velmora::Execution_Object> {
  Visitor(int iteration, std::function<void()> action, velmora::sub_iteration::Step step = 0)
      : action(std::move(action)) {
    // The event fixes the iteration, and the step within it, at which the action runs. The
    // callback captures nothing and finds the action through self.
    Load_Event<Visitor>([](Visitor* self, velmora::Event_Response&) { self->action(); }, iteration, step);
  }
  std::function<void()> action;
};

class Whole_Run : public testing::Test {
 protected:
  static City morning() {
    // The component type is registered once per process, although morning() runs for each test. It
    // happens here because morning() is evaluated before the city is loaded.
    [[maybe_unused]] static const bool registered = velmora::Register_Components<Visitor::Manager>();
    City city;
    add_transit(city);
    city.scenario["starting_time_hh_mm"] = R"("06:00")";
    city.scenario["ending_time_hh_mm"] = R"("07:00")";
    // Half a second per iteration turns the hour from 06:00 to 07:00 into 7200 iterations,
    // numbered 0 to 7199.
    city.scenario["miliseconds_per_iteration"] = "500";
    return city;
  }
  // The step length is shared by the whole process, so the 500 set above must not leak into later
  // tests.
  ~Whole_Run() override { velmora::set_miliseconds_per_iteration(1000); }

  Loaded_City loaded{morning(), quendar::Start_Settings::for_a_day(2)};
};

TEST_F(Whole_Run, LastsFromTheScenariosStartToItsEndAndComesOnce) {
  int visits = 0;
  // Iteration 7199 is the last one inside the hour and 7200 the first outside it, so exactly one
  // of the two visits may count.
  const auto last = velmora::Make_Owned<Visitor>(7199, [&] { ++visits; });
  const auto too_late = velmora::Make_Owned<Visitor>(7200, [&] { ++visits; });
  loaded.run();
  EXPECT_EQ(visits, 1);
  EXPECT_FALSE(the_run_files().output_summary_file.is_open());
  EXPECT_FATAL(loaded.run(), "already");
}

TEST_F(Whole_Run, ClosesItsOutputsWhenItIsStopped) {
  const auto stopper = velmora::Make_Owned<Visitor>(100, [] { World::Instance().Stop_Mid_Simulation(); });
  // The stop is asked for during iteration 100 and must take effect before 101 begins.
  const auto later = velmora::Make_Owned<Visitor>(101, [] { ADD_FAILURE() << "the world went on"; });
  loaded.run();
  EXPECT_FALSE(the_run_files().output_summary_file.is_open());
}

TEST_F(Whole_Run, ClosesItsOutputsAndThrowsWhatAnAgentThrew) {
  const auto failing = velmora::Make_Owned<Visitor>(100, [] { THROW_FATAL_ERROR("no fuel"); });
  EXPECT_FATAL(loaded.run(), "no fuel");
  EXPECT_FALSE(the_run_files().output_summary_file.is_open());
}

TEST_F(Whole_Run, BelongsToTheProcessThatHasStartedIt) {
  // fork copies only the calling thread into the child, so the child has to refuse the run, while
  // the parent can still do it afterwards.
  const pid_t child = fork();
  if (child == 0) {
    EXPECT_FATAL(loaded.run(), "only in the process that has started it");
    World::Instance().Terminate();
    // _exit skips the exit handlers and static destructors inherited from the parent. The child's
    // failed expectations reach the parent only through this status, which is 0 if there were
    // none.
    _exit(HasFailure());
  }
  int status = -1;
  waitpid(child, &status, 0);
  EXPECT_EQ(status, 0);
  loaded.run();
}

// A car that is on its way when the run is stopped. Then another thread would like to look at it.
struct Stopped_Car final : Vehicle {
  Stopped_Car() : Vehicle(1, velmora::Vehicle_Use::other, kind) {}
  void unloaded() override {
    // The future is a member because one from std::async waits in its destructor. As a local it
    // would hold up unloaded() for a thread that itself waits for the closing to end.
    onlooker = std::async(std::launch::async, [] { const velmora::Between_Steps guard; });
    EXPECT_EQ(onlooker.wait_for(std::chrono::milliseconds(50)), std::future_status::timeout);
  }
  static constexpr velmora::Vehicle_Characteristics kind = {};
  std::future<void> onlooker;
};

TEST_F(Whole_Run, LetsNobodyLookAtWhatItIsClosing) {
  constexpr Grid grid;
  Stopped_Car car;
  Movement_Plan plan;
  plan._Update_Locations(loaded.network().get_location_by_uuid(grid.location(0, 0)),
                         loaded.network().get_location_by_uuid(grid.location(4, 3)));
  const auto start = velmora::Make_Owned<Visitor>(100, [&] {
    // The plan needs its route before the car follows it and enters the origin link. The stop
    // comes 20 iterations, or 10 simulated seconds, later.
    ASSERT_TRUE(Routing_Request::find_route(plan, velmora::now()));
    car.follow(plan);
    plan.origin_link->traffic->_accept_vehicle_from_origin(car);
  });
  const auto stopper = velmora::Make_Owned<Visitor>(120, [] { World::Instance().Stop_Mid_Simulation(); });
  loaded.run();
  // Shows that unloaded() was called at all; otherwise the expectation inside it would be skipped
  // unnoticed.
  EXPECT_TRUE(car.onlooker.valid());
}

// The costs of routes by road, by transit and on foot, asked for in the three ways that there are.
using Answers = std::array<float, 3>;

Answers ask_for_routes(const Network& network) {
  constexpr Grid grid;
  const int from = grid.location(0, 0), to = grid.location(4, 3);
  Movement_Plan plan;
  plan._Update_Locations(network.get_location_by_uuid(from), network.get_location_by_uuid(to));
  plan.mode(Vehicle_Type_Keys::WALK);
  EXPECT_TRUE(Routing_Request::find_route(plan, 0));
  return {ask(compute_location_route, from, to).cost, ask(compute_multimodal_route, from, to, 0, QUENDAR_BUS).cost,
          plan.routed_travel_time};
}

TEST_F(Whole_Run, AnyThreadMayAskForRoutesBeforeMeanwhileAndAfterwards) {
  std::mutex lock;
  std::vector<Answers> all;
  const auto ask_often = [&] {
    for (int i = 0; i < 20; ++i) {
      const Answers answers = ask_for_routes(loaded.network());
      const std::lock_guard guard(lock);
      all.push_back(answers);
    }
  };
  // Both threads are joined when the lambda returns, so the agent's action lasts until all their
  // questions are answered.
  const auto ask_on_two_threads = [&] { const std::jthread one(ask_often), two(ask_often); };

  const Answers before = ask_for_routes(loaded.network());
  std::vector<velmora::Owned<Visitor>> agents;
  // Integer division puts the first 50 agents at iteration 100 and the other 50 at 101, so that
  // many of them ask within the same iteration.
  for (int i = 0; i < 100; ++i) agents.push_back(velmora::Make_Owned<Visitor>(100 + i / 50, ask_often));
  for (int i = 0; i < 10; ++i)
    agents.push_back(velmora::Make_Owned<Visitor>(200, ask_on_two_threads, velmora::sub_iteration::host));
  {
    // Joined at the end of this block, so nobody adds to the answers when they are read below
    // without the lock.
    const std::jthread beside_the_world(ask_often);
    loaded.run();
  }
  const Answers afterwards = ask_for_routes(loaded.network());

  // 100 agents, 10 agents with two threads each and one outside thread make 121 askers, with 20
  // answers each: 2420.
  ASSERT_EQ(all.size(), (100 + 2 * 10 + 1) * 20U);
  // The run may change the costs, but an answer must equal the earlier or the later value;
  // anything else would come from a half-finished update.
  for (const Answers& answers : all)
    for (std::size_t way = 0; way < answers.size(); ++way)
      ASSERT_THAT(answers[way], testing::AnyOf(before[way], afterwards[way])) << way;
}

}  // namespace
