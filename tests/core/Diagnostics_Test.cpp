/*
 * Checks what the engine reports about itself: the description of its blocks, the memory tables,
 * the measurements of the process and the progress log. The file tests write into a temporary
 * folder and compare whole files, so a change of format shows up here.
 */
#include <chrono>
#include <string>
#include <vector>

#include "Agents.h"
#include "core/Memory_Diagnostics.h"
#include "core/Process_Measurements.h"
#include "core/Progress_Counter.h"
#include "support/Temporary_Folder.h"

namespace engine_test {
namespace {

using Diagnostics = Engine_Test;

TEST_F(Diagnostics, DescribeTheBlocksOnceInEachChosenIteration) {
  const support::Temporary_Folder folder;
  Simulation_Configuration diagnosed = settings(1, 21);
  diagnosed.diagnostics_interval = 10;
  world().Initialize_Simulation(diagnosed);
  std::vector<Owned<Agent>> agents;
  // Even agents act in iteration 10 and odd ones in 15, each in a subiteration of its own.
  // Iteration 10 thus has nine steps but must be described once.
  for (int i = 0; i < 17; ++i) agents.push_back(schedule({10 + i % 2 * 5, i}, [] { return __revision_omega; }));
  world().Start_Turning(folder.path());

  // Ten objects of 128 bytes are asked for per block and rounding makes it 15, so the 17 agents
  // fill one block and put 2 into the next.
  const std::string blocks = ") component_types: 1\n\"" + type_name<Agent>() + "\"," +
                             std::to_string(Agent::component_id) + ",2,128\n-1,15,15,0\n1,2,15,1664\n\n";
  EXPECT_EQ(support::read_file(folder / "core.diagnostics"),
            "iteration: Step(0" + blocks + "iteration: Step(10" + blocks);
}

TEST_F(Diagnostics, WriteTheMemoryTables) {
  const support::Temporary_Folder folder;
  WriteMemoryFileHeaders(folder.path());
  EXPECT_EQ(support::read_file(folder / "block_allocations.csv"), "Typename,iteration,blk_size,num_cells,cell_size\n");

  _type_counter.resize({1, 2}, 1024);
  // The two counts of type 0 are added up: 1024 + 2560 = 3584 bytes, which is 3.5 KBytes.
  _type_counter(0, 1) = 2560;
  _block_history = {{3, 1, 4096, 63, 64}, {999, 2, 256, 2, 64}};
  WriteMemoryFootprint(7);
  WriteBlockAllocationHistory();
  // These tables are global, so they are emptied for the tests that follow.
  _type_counter = {};
  _block_history = {};

  EXPECT_EQ(support::read_file(folder / "object_allocations.csv"),
            "Typeid,Typename,Iteration,KBytes\n0,\"" + __component_names->at(0) + "\",7,3.5\n");
  EXPECT_EQ(support::read_file(folder / "block_allocations.csv"),
            '"' + __component_names->at(3) + "\",1,4096,63,64\n\"\",2,256,2,64\n");
}

TEST_F(Diagnostics, MeasureTheProcess) {
  const std::chrono::duration<double> since_epoch = std::chrono::system_clock::now().time_since_epoch();
  EXPECT_NEAR(get_current_cpu_time_in_seconds(), since_epoch.count(), 60);
  EXPECT_GT(getCurrentRSS(), 1u << 20);
  EXPECT_GT(getPeakRSS(), getCurrentRSS() / 2);
}

TEST_F(Diagnostics, ProgressIsLoggedAtGrowingIntervals) {
  LogarithmicCountingLogger counter(1, -1);
  for (int row = 0; row < 250; ++row) EXPECT_EQ(counter.increment(), row);
  std::string expected;
  // The interval grows tenfold at 10 and at 100, so 250 rows end with the line for 200.
  for (const int count : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 20, 30, 40, 50, 60, 70, 80, 90, 100, 200})
    expected += "INFO \t" + std::to_string(count) + "\n";
  EXPECT_EQ(log.text(), expected);
}

}  // namespace
}  // namespace engine_test
