/*
 * Checks the life of the world: its settings, its worker threads, the limit of iterations,
 * stopping, failures and starting again. A test initialises the world, schedules agents and calls
 * run, which returns at the limit, when no event is left, after a stop, or with an error if a
 * callback threw. Initialize_Simulation starts afresh, while Terminate and Initialize exchange
 * just the workers. Several tests look at the log, because it tells where a run has ended.
 */
#include <atomic>
#include <chrono>
#include <latch>
#include <mutex>
#include <set>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "Agents.h"
#include "core/Clock.h"
#include "core/Long_Work.h"
#include "core/Side_By_Side.h"
#include "support/No_More_Threads.h"

namespace engine_test {
namespace {

using Running_World = Engine_Test;
using testing::ElementsAre;

TEST_F(Running_World, NamesTheFirstUnusableSettingAndChangesNothing) {
  initialise(1, 77);
  const struct {
    const char* name;
    Simulation_Configuration settings;
  } cases[] = {
      {"num_threads", {-1, 0, 0, 20, 100, 1000, 10, 5, 0}},
      {"pre_allocation_amount", {0, -1, 360, 20, 100, 1000, 10, 5, 0}},
      {"num_iterations", {0, 0, 0, 20, 100, 1000, 10, 5, 0}},
      {"execution_blocks_per_thread", {0, 0, 360, 0, 100, 1000, 10, 5, 0}},
      {"execution_objects_per_block", {0, 0, 360, 20, 0, 1000, 10, 5, 0}},
      {"max_execution_objects_per_block", {0, 0, 360, 20, 100, 0, 10, 5, 0}},
      {"max_free_blocks", {0, 0, 360, 20, 100, 1000, 0, 5, 0}},
      {"num_free_blocks_buffer", {0, 0, 360, 20, 100, 1000, 10, 0, 0}},
  };
  for (const auto& bad : cases)
    EXPECT_FATAL(world().Initialize_Simulation(bad.settings), ": " + std::string(bad.name) + " not configured");
  run();
  // The world still has its one worker and its limit of 77. Without an event the next revision is
  // __revision_omega, which is printed as 4294967295.
  EXPECT_TRUE(log.contains("Stop_Turning finished at iteration Rev(4294967295,0)/77"));
}

TEST_F(Running_World, GivesEveryThreadItsIndex) {
  initialise(3);
  // The workers count from 0, so the thread that initialises the world gets the index after
  // theirs. A thread that the world does not know reads 0.
  EXPECT_EQ(__thread_id, 3);
  std::thread([] { EXPECT_EQ(__thread_id, 0); }).join();

  // Three blocks whose callbacks wait for each other need three workers.
  Agent::component_manager->objects_per_block = 1;
  std::latch all_in(3);
  std::mutex mutex;
  std::set<int> indexes;
  std::vector<Owned<Agent>> agents;
  for (int i = 0; i < 3; ++i)
    agents.push_back(schedule({0, 0}, [&] {
      all_in.arrive_and_wait();
      std::lock_guard lock(mutex);
      indexes.insert(__thread_id);
      return __revision_omega;
    }));
  run();
  EXPECT_THAT(indexes, ElementsAre(0, 1, 2));
}

TEST_F(Running_World, RunsUpToTheLimit) {
  initialise(2, 360);
  world().Update_Num_Iterations(500);
  int calls = 0;
  // Acts in the iterations 0 to 499. The event for 500 stays at the limit and is not run.
  const auto agent = schedule({0, 0}, [&] { return ++calls, in_iterations(1); });
  run();
  EXPECT_EQ(calls, 500);
  EXPECT_TRUE(log.contains("NOTICE Stop_Turning finished at iteration Rev(500,0)/500"));
}

TEST_F(Running_World, StopsAfterTheStepInWhichItIsAsked) {
  const struct {
    const char* why;
    Revision at;
    Revision next;
    int limit;
  } cases[] = {
      {"in the middle", {50, 0}, {50, 1}, 49},
      {"in the first iteration", {0, 0}, {0, 1}, 0},
      {"with an earlier revision to come", {50, 0}, {3, 0}, 49},
      {"long before the next event", {50, 0}, {5000, 0}, 49},
  };
  for (const auto& stop : cases) {
    initialise(2);
    int calls = 0;
    const auto agent = schedule(stop.at, [&] {
      ++calls;
      world().Stop_Mid_Simulation();
      return stop.next;
    });
    run();
    EXPECT_EQ(calls, 1) << stop.why;
    // A stop lowers the limit to the iteration before the current one, so 50 gives 49, but not
    // below 0.
    EXPECT_EQ(world().num_iterations(), stop.limit) << stop.why;
    EXPECT_EQ(velmora::now(), stop.at.iteration) << stop.why;
  }
  // Three of the four cases stop at (50,0).
  EXPECT_EQ(log.count("Stop Mid Simulation called at iteration Rev(50,0)"), 3u);
  EXPECT_FALSE(log.contains("The clock goes back")) << "no further step is made";
}

TEST_F(Running_World, SaysHowFarALongStepIsAndLetsItsHostStopIt) {
  for (const int workers : {1, 3}) {
    initialise(workers);
    Agent::component_manager->task = "Counting sheep";
    std::atomic<bool> is_told = false;
    // Without a pause between the lines, the step reports its progress as soon as it can.
    Long_Work::between_lines = std::chrono::milliseconds(0);
    Long_Work::listener = [&](const std::string& line) {
      if (line.starts_with("Counting sheep: ") && line.ends_with(" % done")) is_told = true;
    };
    // The agent waits for the stop, the stop waits for a line about progress, and so the run ends
    // only if the line is written during the step.
    world().while_turning = [&] {
      if (is_told && !world().is_stopping()) world().Stop_Mid_Simulation();
    };
    const auto agent = schedule({5, 1}, [] {
      while (!world().is_stopping()) std::this_thread::yield();
      return in_iterations(1);
    });
    run();
    EXPECT_EQ(world().reached_iteration(), 5U);
  }
  // These hooks are global and refer to a local variable, so they have to be replaced before
  // another test turns the world.
  Long_Work::between_lines = std::chrono::seconds(10);
  Long_Work::listener = nullptr;
  world().while_turning = [] {};
}

TEST_F(Running_World, SaysWhenTheSystemHasNoThreadsForItsWorkers) {
  const support::No_More_Threads limit;
  EXPECT_FATAL(initialise(2), "started only 0 of 2 worker threads");
  std::atomic<std::size_t> done = 0;
  world().Initialize_Simulation(settings(0, 1));
  // With no worker to help, the ranges must still cover the 10 items exactly once in sum.
  run_side_by_side(10, 3, [&](std::size_t first, std::size_t end) { done += end - first; });
  EXPECT_EQ(done, 10U);
}

TEST_F(Running_World, RefusesWhatItsStateForbids) {
  initialise(0);
  EXPECT_FATAL(run(), "no workers");
  EXPECT_FATAL(world().Stop_Mid_Simulation(), "Can't stop, simulation is not running");

  initialise(1, 10);
  // These calls are refused on a worker thread in the middle of a step, and the run goes on
  // undisturbed to its limit.
  const auto agent = schedule({1, 0}, [] {
    EXPECT_FATAL(run(), "Simulation Has Already Started!");
    EXPECT_FATAL(world().Update_Num_Iterations(5), "Don't try to change the number of iterations");
    EXPECT_FATAL(initialise(1), "while the simulation is running");
    EXPECT_FATAL(world().Terminate_Simulation(), "while the simulation is running");
    return Revision(10, 0);
  });
  run();
  EXPECT_TRUE(log.contains("finished at iteration Rev(10,0)/10"));
  // A finished run has given up its workers, so the world must be initialised before it can turn
  // again.
  EXPECT_FATAL(run(), "no workers");
}

TEST_F(Running_World, EndsWithAWorkersFailure) {
  const Script failures[] = {
      []() -> Revision { throw std::logic_error("out of fuel"); },
      []() -> Revision { throw 7; },
      [] { return world().Throw_Exception(), in_iterations(1); },
  };
  for (const Script& failure : failures) {
    initialise(4);
    const auto agent = schedule({5, 1}, failure);
    EXPECT_FATAL(run(), "There was an exception on a worker thread - aborting simulation");
    // The revision stays at the step that failed.
    EXPECT_EQ(now(), Revision(5, 1));
    EXPECT_FALSE(world().is_running());
  }
  EXPECT_TRUE(log.contains("failed at Rev(5,1): out of fuel"));
}

TEST_F(Running_World, KeepsItsEventsWhenOnlyTheWorkersAreReplaced) {
  initialise(2, 10);
  int calls = 0;
  const auto agent = schedule({0, 0}, [&] { return ++calls, in_iterations(1); });
  run();
  world().Terminate();
  // The agent's event for iteration 10 has survived, so the second run adds the calls 10 to 24 to
  // the first ten.
  world().Initialize(settings(4, 25));
  run();
  EXPECT_EQ(calls, 25);
}

}  // namespace
}  // namespace engine_test
