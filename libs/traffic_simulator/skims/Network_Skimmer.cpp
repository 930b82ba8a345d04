#include "traffic_simulator/skims/Network_Skimmer.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "core/Fatal_Error.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "repository/Random_Engine.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/skims/Skim_File_Reader.h"
#include "traffic_simulator/skims/Skim_Periods.h"

using namespace Network_Skimming_Components::Implementations;

namespace {}  // namespace

void Network_Skimmer::_Initialize() {
  const Scenario& scenario = the_scenario();
  _update_intervals = period_ends_of(scenario);
  _Initialize_Skims();

  const int workers = velmora::World::Instance().num_threads();
  for (int partition = 0; partition < workers; ++partition)
    _updaters.push_back(velmora::Make_Owned<Skim_Table_Updater>(partition));
  if (workers > 0)
    _locations = Skim_Locations(network_._zones_by_index, scenario.skim_nodes_per_zone, scenario.skim_seed);

  const std::uint32_t first_update = velmora::Time_To_Timestep(velmora::Seconds(_update_increment()));
  Load_Event(&Skim_Table_Update_Conditional, velmora::Revision::raw(first_update, velmora::sub_iteration::skim_update));
}

// A run doesn't recompute its skims yet: the tables keep the values with which it started.
void Network_Skimmer::Skim_Table_Update_Conditional(Network_Skimmer*, velmora::Event_Response&) {}

void Network_Skimmer::_Initialize_Skims() {
  if (_read_skims)
    read_tables();
  else if (_update_intervals.empty())
    THROW_FATAL_ERROR("\"use_skim_intervals_from_previous\" needs \"read_skim_tables\": there are no skim periods.");
  else
    create_tables(_update_intervals.size());
}

void Network_Skimmer::read_tables() {
  const Scenario& scenario = the_scenario();
  Skim_File_Reader files(scenario.input_highway_skim_file,
                         _read_transit_skims ? scenario.input_transit_skim_file : std::filesystem::path(),
                         network_._zones_by_index, scenario.skim_minimum_sov_speed);
  _update_intervals = files.period_ends();
  create_tables(std::max<std::size_t>(_update_intervals.size(), 1));
  for (std::size_t i = 0; i < _skim_tables.size(); ++i)
    _skim_tables[i]->fill(std::make_shared<Skim_Rows>(files.read(static_cast<int>(std::round(period_end(i) / 60.0f)))));
}

// The last period lasts until midnight, so that every time of day has a table.
void Network_Skimmer::create_tables(std::size_t count) {
  for (std::size_t i = 0; i < count; ++i) {
    const float end = i + 1 < count ? period_end(i) : std::max(period_end(i), seconds_per_day);
    _skim_tables.push_back(velmora::Make_Owned<Skim_Table>(network_._zones_by_index, period_start(i), end));
  }
}

float Network_Skimmer::period_end(std::size_t index) const {
  return index < _update_intervals.size() ? std::round(_update_intervals[index]) * 60.0f
                                          : velmora::End_Time_t().value();
}

std::vector<Skim_Tree> Network_Skimmer::_Allocate_Skim_Trees() const {
  const Scenario& scenario = the_scenario();
  const double start = period_start(_update_index);
  const double length = period_end(_update_index) - start;
  const double step = static_cast<double>(scenario.simulation_interval_length_in_second) *
                      scenario.num_simulation_intervals_per_assignment_interval;
  const auto departure = [&](double share) {
    return static_cast<float>(std::floor((start + length * share) / step) * step);
  };

  std::vector<Skim_Tree> trees;
  for (Activity_Location* origin : _locations._skim_origins) {
    RNG_Components::Implementations::RandomEngine engine(origin->_uuid, scenario.skim_seed,
                                                         static_cast<std::uint64_t>(start));
    trees.push_back({Vehicle_Type_Keys::SOV, origin, departure(engine.get_rand() * 0.95 + 0.05)});
  }
  if (scenario.generate_transit_skims)
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes)
      for (Activity_Location* origin : _locations._transit_origins) trees.push_back({mode, origin, departure(0.5)});
  return trees;
}
