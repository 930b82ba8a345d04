/*
 * Writes skim tables to files, one matrix for each mode, period and metric. `_Setup_Write_LOS` has
 * to come first, since it creates every matrix of the run, and `_Write_LOS` then opens the files
 * again to fill those of one period. Both take their metrics from the same two lists and their
 * names from `Matrix`, so that what is written has a matrix waiting for it. `write_metrics` sets
 * the order within a period, on which a reader relies to recognise one that is incomplete.
 */
#include "traffic_simulator/skims/Skim_File_Writer.h"

#include <array>
#include <chrono>
#include <filesystem>
#include <limits>
#include <string>
#include <vector>

#include "omx-cpp/OMXMatrix.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Skim_Periods.h"
#include "traffic_simulator/skims/Skim_Table.h"

std::int64_t Network_Skimming_Components::los_total = 0;

namespace velmora {
namespace {

float to_minutes(float seconds) { return seconds / 60.0f; }
float unchanged(float value) { return value; }

// One kind of matrix: the last part of its name, the member it is taken from, and the conversion
// from the table's unit to the file's. `Skim_File_Reader` spells out the same names and undoes the
// conversions, so a change here needs one there.
template <class Values>
struct Metric {
  const char* name;
  float Values::*field;
  float (*to_file_unit)(float);
};

constexpr Metric<Auto_LOS> road_metrics[] = {{"time", &Auto_LOS::_auto_ttime, to_minutes},
                                             {"distance", &Auto_LOS::_auto_distance, miles_to_meters},
                                             {"cost", &Auto_LOS::_auto_cost, unchanged}};

constexpr Metric<Transit_LOS> transit_metrics[] = {{"time", &Transit_LOS::ivttime, to_minutes},
                                                   {"walk_access_time", &Transit_LOS::walk_acc_egr_time, to_minutes},
                                                   {"auto_access_time", &Transit_LOS::auto_acc_egr_time, to_minutes},
                                                   {"wait_time", &Transit_LOS::wait_time, to_minutes},
                                                   {"transfers", &Transit_LOS::transfers, unchanged},
                                                   {"fare", &Transit_LOS::fare, unchanged}};

constexpr const char* road_mode = "auto";

struct Matrix {
  std::string period() const { return std::to_string(whole_minutes(period_end)); }
  std::string name() const { return mode + '_' + period() + '_' + metric; }

  std::string mode;
  // In minutes, unlike the limits of a table, which are seconds.
  float period_end;
  const char* metric;
};

void create_file(const std::filesystem::path& path, const std::vector<std::string>& matrices,
                 std::span<Zone* const> zones, std::span<const float> period_ends) {
  const Scenario& scenario = the_scenario();
  std::vector<int> ids;
  // In the order of the rows and columns, which is what the reader compares with its own network.
  for (const Zone* zone : zones) ids.push_back(zone->_uuid);
  const auto size = static_cast<int>(zones.size());

  OMXMatrix file;
  // The NaN is the fill value. A reader takes a period whose distances are all NaN for one that
  // was never written.
  file.createFile(static_cast<int>(matrices.size()), size, size, matrices, path, "taz", scenario.deflate_level,
                  std::numeric_limits<float>::quiet_NaN());
  file.pushMetadata(scenario.skim_averaging_factor);
  file.writeAttributeInt(_count_attribute, std::array{static_cast<int>(period_ends.size())}, OMXMatrix::ROOT);
  file.writeAttributeFloat(_intervals_attribute, period_ends, OMXMatrix::ROOT);
  file.writeMapping("taz", ids);
  file.closeFile();
}

// Fills a matrix with `value_of(origin, destination)`.
template <class Value_Of>
void write_matrix(OMXMatrix& file, const Matrix& matrix, Value_Of value_of) {
  const std::string name = matrix.name();
  file.writeAttributeString("mode", matrix.mode, name);
  file.writeAttributeString("timeperiod", matrix.period(), name);
  file.writeAttributeString("metric", matrix.metric, name);
  // Rows are handed over counted from 1, while tables count zones from 0, hence the `row - 1`.
  file.writeTable(name, the_scenario().deflate_level, [&](int row, std::span<float> values) {
    for (int destination = 0; float& value : values) value = value_of(row - 1, destination++);
  });
}

// Has `write` write one metric after the other, each in so many matrices, and only if there is room for all of them.
// The `deciding` one comes last: without it a reader takes no pair of zones for connected. So if the disk is full, the
// whole period stays unavailable, and not half of it.
template <std::size_t count, class Values, class Write>
void write_metrics(OMXMatrix& file, const Metric<Values> (&metrics)[count], float Values::*deciding, int matrices,
                   Write write) {
  // Two passes over the same list: for roads, the first writes time and cost and the second only
  // the distance. For transit, the ride time is left to the second.
  for (const bool decides : {false, true})
    for (const Metric<Values>& metric : metrics) {
      if ((metric.field == deciding) != decides) continue;
      // Asks anew before each metric, and for all its matrices at once: for transit that is one
      // per mode.
      file.requireRoom(matrices);
      write(metric);
    }
}

void write_roads(const Skim_Table& table, float period_end) {
  OMXMatrix file;
  file.openFile(the_scenario().output_highway_skim_file);
  write_metrics(file, road_metrics, &Auto_LOS::_auto_distance, 1, [&](const auto& metric) {
    write_matrix(file, {road_mode, period_end, metric.name}, [&](int origin, int destination) {
      // A pair without a road has an infinite distance, which stays infinite in metres and so
      // reads back as no road. A distance of 10 miles is written as 16093.44.
      return metric.to_file_unit(table.by_car(origin, destination).*metric.field);
    });
  });
  file.closeFile();
}

void write_transit(const Skim_Table& table, float period_end) {
  OMXMatrix file;
  file.openFile(the_scenario().output_transit_skim_file);
  write_metrics(file, transit_metrics, &Transit_LOS::ivttime, skimmed_transit_modes.size(), [&](const auto& metric) {
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes)
      write_matrix(file, {Get_Vehicle_Mode_String(mode), period_end, metric.name}, [&](int origin, int destination) {
        // A pair without a record still needs a value in each matrix. It gets `unavailable` for
        // every metric, which as a time is divided by 60 like the others and is still about 5.7e36
        // minutes.
        const Transit_LOS* const record = table.by_transit(origin, destination, mode);
        return metric.to_file_unit(record ? record->*metric.field : unavailable);
      });
  });
  file.closeFile();
}

}  // namespace

void _Setup_Write_LOS(std::span<Zone* const> zones, std::span<const float> period_ends) {
  std::vector<std::string> roads, transit;
  // Each period adds 3 road matrices and, with 6 modes of 6 metrics, 36 for transit: two periods
  // make 6 and 72. The transit names are used only if that file is wanted.
  for (const float end : period_ends) {
    for (const auto& metric : road_metrics) roads.push_back(Matrix{road_mode, end, metric.name}.name());
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes)
      for (const auto& metric : transit_metrics)
        transit.push_back(Matrix{Get_Vehicle_Mode_String(mode), end, metric.name}.name());
  }
  const Scenario& scenario = the_scenario();
  create_file(scenario.output_highway_skim_file, roads, zones, period_ends);
  if (scenario.generate_transit_skims) create_file(scenario.output_transit_skim_file, transit, zones, period_ends);
}

void _Write_LOS(const Skim_Table& table, float period_end) {
  // A steady clock, so that a change of the system's time can't distort the sum. Creating the
  // files isn't counted.
  const auto start = std::chrono::steady_clock::now();
  write_roads(table, period_end);
  if (the_scenario().generate_transit_skims) write_transit(table, period_end);
  Network_Skimming_Components::los_total += std::chrono::nanoseconds(std::chrono::steady_clock::now() - start).count();
}

}  // namespace velmora
