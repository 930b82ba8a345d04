/*
 * Builds a region from a scenario file, lets it run its day once and takes it down again. The
 * constructor holds the step gate while the scenario, the network and the demand are made in that
 * order, and each is published in `MasterType_IntegratedModel` for the steps that follow. The
 * parts that move are started only if the world can run. A failed constructor and the destructor
 * share `release`, which destroys the objects in the reverse order.
 */
#include "quendar/Region.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "core/Lack_Of_Memory.h"
#include "core/Logging.h"
#include "core/engine/Step_Gate.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Network_Warnings.h"
#include "network_reader/Snapshots.h"
#include "network_reader/control/Operation.h"
#include "quendar/Run.h"
#include "repository/Random_Engine.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "routing/skims/Skim_Update_Cycle.h"
#include "scenario_manager/File_Lookup.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "traffic_flow/Traffic_Start.h"
#include "traffic_flow/api/Calls.h"
#include "traffic_flow/control/Ramp_Metering.h"
#include "traffic_flow/link/Link_Conditions.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/control/Intersection_Control.h"
#include "traffic_simulator/events/Network_Event_Manager.h"
#include "traffic_simulator/events/Simple_TMC.h"
#include "traffic_simulator/places/charging/Charging_Start.h"
#include "traffic_simulator/skims/Skimmer_Start.h"
#include "transit_agencies_operations/Transit_Vehicle_Trip_Event.h"
#include "traveler_simulator/Demand.h"

namespace quendar {
namespace {

using Model = MasterType_IntegratedModel;
using namespace velmora;

// Like every input, the routing-model file is looked for in the working directory, then in the input directory.
void InitializeMultiModalRoutingParameters(const Scenario& scenario) {
  // An empty name is passed on as it is, so nothing is searched for when the scenario names no
  // file.
  const std::filesystem::path& name = scenario.multimodal_routing_model_file;
  Routable_Network::static_initialize(name.empty() ? name : find_input_file(scenario, name));
}

void read_network(Network& network) {
  Log::notice("reading network data...");
  const auto reader = Make_Owned<Network_DB_Reader>();
  reader->_real_time_load_estimation = the_routing_parameters()._real_time_load_estimation;
  reader->_read_network_data(network);
  warn_of_missing_parts(network);
  warn_of_transit_without_effect(network);
  warn_of_other_units(network);
}

// Any other value of the flag leaves the intersections without a control.
void read_intersection_controls(Network& network) {
  const int flag = the_scenario().node_control_flag;
  if (flag == 0) add_default_controls(network);
  if (flag != 1) return;
  Log::notice("reading intersection control data...");
  Operation()._read_intersection_control_data(network);
}

void place_ramp_meters(Network& network) {
  Log::notice("reading ramp metering data...");
  create_ramp_meters(network);
}

// The manager is made and read first, because the center is given a pointer to it. Without
// `use_tmc` the events are still read, but there is no center.
void read_network_events(Network& network) {
  network._network_event_manager = network.make<Network_Event_Manager>();
  network._network_event_manager->_Read_DB(network);
  if (!the_scenario().use_tmc) return;

  Simple_TMC* const center = network._traffic_management_center = network.make<Simple_TMC>();
  center->_network_event_manager = network._network_event_manager;
  center->_Read_Database(network);
  center->_Initialize();
}

// The meters were placed earlier, whether or not the world can run; this second step is reached
// only through `start_moving_parts`.
void initialize_ramp_meters(Network& network) {
  Log::notice("initializing ramp metering agents...");
  for (Ramp_Metering* meter : network._ramp_metering_container) meter->_Initialize();
}

// Runs for a host that only asks for routes as well, since the routable networks are built here.
void initialize_simulation(Network& network) {
  Log::notice("calling simulation initialize () ");
  const auto& parameters = the_routing_parameters();
  network._simulation_initialize({.walk = parameters.walkSpeed, .bike = parameters.bikeSpeed});
  _construct_routable_networks(network);
  if (the_scenario().read_network_snapshots) _read_snapshots(network);
}

void start_moving_parts(Network& network) {
  Log::notice("initializing link agents...");
  Log::notice("initializing intersection agents...");
  start_traffic(network);
  initialize_ramp_meters(network);
  prepare_for_electric_vehicles();
  start_transit_service(network);
}

}  // namespace

// Only the number of threads differs from the default `world`. Its 360 iterations stay until
// `limit_world_to_scenario` replaces them.
Start_Settings Start_Settings::for_a_day(int workers) {
  Start_Settings settings = {.outputs = true, .to_the_scenarios_end = true};
  settings.world.num_threads = workers;
  return settings;
}

// Other threads may ask for routes at any time. Whoever does so while a region starts or ends waits for that.
Region::Region(const std::filesystem::path& scenario_file, const Start_Settings& settings) {
  // `load` holds the gate already when it makes a region, so the gate has to let the same thread
  // in twice.
  const Gate_Guard guard;
  // Stands outside the `try`, so that a refused second region does not release the globals of the
  // first.
  if (Model::scenario) THROW_FATAL_ERROR("A region is loaded already, and there can only be one.");
  try {
    report_if_memory_runs_out([&] { start_up(scenario_file, settings); });
  } catch (...) {
    // C++ runs no destructor for an object whose constructor throws, so without this the global
    // pointers would outlive what they point to.
    release();
    throw;
  }
}

Region::~Region() {
  const Gate_Guard guard;
  release();
}

void Region::run() {
  // The flag is set before the run starts, so a run that fails counts as the only one.
  if (std::exchange(has_run_, true)) THROW_FATAL_ERROR("The region has run its day already.");
  if (!World::Instance().has_workers())
    THROW_FATAL_ERROR("Only a region with workers can run, and only in the process that has started it.");
  // No gate is taken here: `run_and_close` takes it for each closing step, so route requests are
  // not shut out for the whole day.
  report_if_memory_runs_out(run_and_close);
}

void Region::start_up(const std::filesystem::path& scenario_file, const Start_Settings& settings) {
  World::Instance().Initialize_Simulation(settings.world);
  // The engines need the number of threads, which the world knows from here on. The scenario's
  // seed is not read yet, so they are reseeded below.
  GLOBALS::create_random_engines(World::Instance().num_threads());
  read_scenario(scenario_file, settings.outputs);
  if (settings.to_the_scenarios_end) limit_world_to_scenario();
  create_network();
  GLOBALS::reseed_random_engines(scenario_->seed);
  InitializeMultiModalRoutingParameters(*scenario_);
  read_network(*network_);
  read_intersection_controls(*network_);
  if (scenario_->ramp_metering_flag) place_ramp_meters(*network_);
  if (scenario_->use_network_events) {
    read_network_events(*network_);
    subscribe_links_to_events();
  }
  create_demand();
  InitializeSkimmer();
  start_skim_updates(*network_);
  initialize_simulation(*network_);
  if (world_can_run()) start_moving_parts(*network_);
}

void Region::read_scenario(const std::filesystem::path& scenario_file, bool outputs) {
  Log::notice("allocating data structures...");
  // A null `scenario_file` given to `load` arrives here as an empty path.
  if (scenario_file.empty()) THROW_FATAL_ERROR("No scenario file was named.");
  scenario_ = std::make_unique<Scenario>();
  Options_File options = scenario_->read_scenario_data(scenario_file, /*disable_outputs=*/!outputs,
                                                       /*scenario_in_subdirectory=*/false);
  run_files_ = std::make_unique<Run_Files>(*scenario_);
  if (outputs) run_files_->setup_outputs(scenario_file, options);
  Model::scenario = scenario_.get();
  Model::run_files = run_files_.get();
}

// Parking, events and skims schedule by the limit, so it is set before the network is read.
void Region::limit_world_to_scenario() {
  const Seconds length(scenario_->end_time_in_seconds - scenario_->start_time_in_seconds);
  const std::uint32_t iterations = Time_To_Timestep(length);
  // The cast below needs this check: 3,000,000,000 would turn into -1,294,967,296, and `std::max`
  // would make that a run of a single iteration. A count of 0 is raised to 1.
  if (iterations > INT_MAX)
    THROW_FATAL_ERROR("miliseconds_per_iteration gives the run more iterations than it can count.");
  World::Instance().Update_Num_Iterations(std::max(static_cast<int>(iterations), 1));
}

void Region::create_network() {
  network_ = Make_Owned<Network>();
  Model::network = network_.get();
}

void Region::create_demand() {
  demand_ = Make_Owned<Demand>();
  // Published before `_Initialize`, so the global is already set while the demand initialises
  // itself.
  Model::demand = demand_.get();
  demand_->_Initialize(*scenario_);
  Model::demand_records = &demand_->records();
}

// Also cleans up after a start-up that broke off halfway, as resetting an empty pointer does
// nothing. Each global is cleared only after its object is gone, so destructors can still reach
// the object through it, and the demand's can still reach the network and the scenario.
void Region::release() {
  // Cancelling all events at once spares each of a million agents its own way out of the schedule.
  if (!World::Instance().is_running()) World::Instance().Terminate_Simulation();
  drop_callbacks();
  demand_.reset();
  Model::demand = nullptr;
  Model::demand_records = nullptr;
  network_.reset();
  Model::network = nullptr;
  run_files_.reset();
  Model::run_files = nullptr;
  scenario_.reset();
  Model::scenario = nullptr;
}

}  // namespace quendar
