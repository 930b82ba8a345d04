#pragma once

#include <filesystem>
#include <memory>

#include "core/Allocation.h"
#include "core/Model.h"
#include "core/World.h"

namespace quendar {

// How the library is started.
struct Start_Settings {
  // Those of a full run: with workers and outputs, to the end of the scenario.
  static Start_Settings for_a_day(int workers);

  // By default that of a host which only asks for routes: no workers, so the world never turns.
  velmora::Simulation_Configuration world = {.num_threads = 0,
                                             .pre_allocation_amount = 0,
                                             .num_iterations = 360,
                                             .execution_blocks_per_thread = 20,
                                             .execution_objects_per_block = 100,
                                             .max_execution_objects_per_block = 1000,
                                             .max_free_blocks = 10,
                                             .num_free_blocks_buffer = 5,
                                             .diagnostics_interval = 0};
  // Whether to set up the output folder and its files, as a full run does.
  bool outputs = false;
  // Whether the scenario's length replaces the iteration limit of `world`.
  bool to_the_scenarios_end = false;
};

// A scenario that has been started up, with all that was read for it. While it lives, the global objects of
// `MasterType_IntegratedModel` are its own and the route functions answer from it. There is at most one at a time.
class Region {
 public:
  // Runs the start-up sequence. Whatever goes wrong is thrown, and leaves nothing behind.
  explicit Region(const std::filesystem::path& scenario_file, const Start_Settings& settings = {});
  ~Region();
  Region(const Region&) = delete;
  Region& operator=(const Region&) = delete;

  // Turns the world to its end with the agents that the host has added, then writes what is still in memory and closes
  // every output. It does so too after `Stop_Mid_Simulation` and after a failure, which it then throws. Once a region.
  void run();

  // The keys, which nobody else can change: a test sets them here, before they are used.
  Scenario& scenario() const { return *scenario_; }
  Network& network() const { return *network_; }

 private:
  void start_up(const std::filesystem::path& scenario_file, const Start_Settings& settings);
  void read_scenario(const std::filesystem::path& scenario_file, bool outputs);
  void limit_world_to_scenario();
  void create_network();
  void create_demand();
  void release();

  std::unique_ptr<Scenario> scenario_;
  std::unique_ptr<Run_Files> run_files_;
  velmora::Owned<Network> network_;
  velmora::Owned<Demand> demand_;
  bool has_run_ = false;
};

}  // namespace quendar
