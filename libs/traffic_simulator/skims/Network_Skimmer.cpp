/*
 * Sets up a skim table for each period and retires the tables as the run passes them.
 * `_Initialize` starts with the scenario's periods; when skims are read, those of the highway file
 * take their place before the tables are made and filled. Retiring takes two steps:
 * `_Free_Skim_Table` only moves the index of the earliest table in use, and
 * `delete_released_tables` frees the memory in a later iteration, when no thread reads it any
 * more.
 */
#include "traffic_simulator/skims/Network_Skimmer.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <memory>
#include <utility>

#include "core/Clock.h"
#include "core/Day_Length.h"
#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/skims/Skim_File_Reader.h"
#include "traffic_simulator/skims/Skim_Periods.h"

using namespace Network_Skimming_Components::Implementations;
using namespace velmora;

void Network_Skimmer::_Initialize() {
  _update_intervals = period_ends_of(the_scenario());
  if (_read_skims)
    read_tables();
  else if (_update_intervals.empty())
    THROW_FATAL_ERROR("\"use_skim_intervals_from_previous\" needs \"read_skim_tables\": there are no skim periods.");
  else
    create_tables();
}

// A file that names no periods has one, which ends with the run.
void Network_Skimmer::read_tables() {
  const Scenario& scenario = the_scenario();
  Skim_File_Reader files(scenario.input_highway_skim_file,
                         _read_transit_skims ? scenario.input_transit_skim_file : std::filesystem::path(),
                         network_._zones_by_index, scenario.skim_minimum_sov_speed);
  _update_intervals = files.period_ends();
  // The run's end is in seconds and the periods' ends are in minutes: a run of 86400 s gives one
  // period that ends at 1440.
  if (_update_intervals.empty()) _update_intervals = {std::round(End_Time_t().value() / 60.0f)};
  create_tables();
  for (std::size_t i = 0; i < _skim_tables.size(); ++i) {
    const int end = whole_minutes(_update_intervals[i]);
    // A table without rows keeps its place, so that the indexes of tables and periods still agree.
    if (Skim_Rows rows = files.read(end); !rows.empty())
      _skim_tables[i]->fill(std::make_shared<Skim_Rows>(std::move(rows)));
    else
      Log::warnStream() << scenario.input_highway_skim_file << " holds nothing for the period that ends at minute "
                        << end << ": people find no way by car or transit then. Read the skims of a day that came so "
                        << "far, or that had a period which ended at minute 0.";
  }
}

// The last period lasts for the rest of the day, so that every time has a table.
void Network_Skimmer::create_tables() {
  for (std::size_t i = 0; i < _update_intervals.size(); ++i) {
    const float end =
        i + 1 < _update_intervals.size() ? period_end(i) : std::max<float>(period_end(i), seconds_per_day);
    _skim_tables.push_back(Make_Owned<Skim_Table>(network_._zones_by_index, period_start(i), end));
  }
}

// Goes through whole minutes, as the matrix names do, so that a table's limits agree with the name
// it was read by.
float Network_Skimmer::period_end(std::size_t index) const {
  return static_cast<float>(whole_minutes(_update_intervals[index])) * 60.0f;
}

void Network_Skimmer::_Free_Skim_Table() {
  const std::size_t earliest = first_table_;
  if (earliest + 1 == _skim_tables.size()) return;
  const Seconds end(period_end(earliest));
  // Passes once the period's end is no later than the next iteration: if the end falls on timestep
  // 100, iteration 99 is the first that may release the table.
  if (Time_To_Timestep(end) > World::Instance().iteration() + 1)
    THROW_FATAL_ERROR("That skim is good " << end.value() << " s for at least one more iteration ("
                                           << Future_Time(Seconds(1)).value() << " s), why are we freeing it?");
  first_table_ = earliest + 1;
}

void Network_Skimmer::delete_released_tables() {
  for (std::size_t i = 0; i < first_table_; ++i) _skim_tables[i].reset();
}
