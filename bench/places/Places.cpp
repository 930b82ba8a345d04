// How much longer a region takes to start with many locations and parking, how long a search for the nearest parking
// takes, and how long it takes to read skims.
#include <algorithm>
#include <array>
#include <cstdio>
#include <numeric>
#include <optional>
#include <string>
#include <vector>

#include "Measure.h"
#include "loaded_city/Loaded_City.h"
#include "omx-cpp/OMXMatrix.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/skims/Skimmer_Start.h"

namespace {

namespace io = velmora::io;

// Street parking at every location, which also serves the four locations before it.
void add_street_parking(city::City& city) {
  // The loop adds rows to other tables only, so this reference stays valid while it runs.
  const std::vector<io::Location>& locations = city.rows<io::Location>();
  for (std::size_t i = 0; i < locations.size(); ++i) {
    // Numbers go on from the rows already there: after 10 rows the next is 11. The parking and its
    // only rule share the number.
    const int id = static_cast<int>(city.rows<io::Parking>().size()) + 1;
    city.rows<io::Parking>().push_back(
        {.zone = locations[i].zone, .space = 10, .parking = id, .link = locations[i].link, .type = "street"});
    city.rows<io::Parking_Rule>().push_back({.parking_rule = id, .parking = id, .max_duration = 86400});
    city.rows<io::Parking_Pricing>().push_back({.parking = id, .parking_rule = id, .entry_end = 86400, .price = 1});
    // Location 7 shares its parking with 6, 5, 4 and 3; location 1 only with 0. The test `back <=
    // i` keeps the unsigned `i - back` from wrapping below zero at the first locations.
    for (std::size_t back = 0; back < 5 && back <= i; ++back)
      city.rows<io::Location_Parking>().push_back({.location = locations[i - back].location, .parking = id});
  }
}

void write_highway_skims(const std::string& path, int zones) {
  const std::vector<std::string> tables = {"auto_1440_time", "auto_1440_distance", "auto_1440_cost"};
  OMXMatrix file;
  file.createFile(3, zones, zones, tables, path, "taz", 1);
  // Declares one interval with the value 1440, which the names of the tables carry too, so the two
  // must change together.
  file.writeAttributeInt("interval_count", std::array{1}, OMXMatrix::ROOT);
  file.writeAttributeFloat("update_intervals", std::array{1440.0f}, OMXMatrix::ROOT);
  std::vector<float> values(zones);
  // Every row holds the same values, 1 up to the number of zones; only the time to read them
  // matters here.
  std::iota(values.begin(), values.end(), 1.0f);
  for (const std::string& table : tables)
    for (int row = 1; row <= zones; ++row) file.writeRow(table, row, values);
  file.closeFile();
}

void start(const char* what, const city::City& city, const support::Temporary_Folder& folder,
           std::optional<quendar::Region>& region) {
  // Destroys the last region before its folder is written anew. Otherwise `emplace` would do so
  // within the measured time.
  region.reset();
  const std::filesystem::path scenario = city.write(folder.path());
  const double seconds = bench::seconds_of([&] { region.emplace(scenario); });
  std::printf("%s: %zu locations, %zu facilities, start-up %.2f s\n", what,
              region->network()._activity_locations_container.size(), region->network()._parking_container.size(),
              seconds);
}

}  // namespace

int main() {
  const support::Log_Capture quiet;
  const support::Temporary_Folder folder;
  const support::Working_Directory inside(folder.path());
  std::optional<quendar::Region> region;

  city::Grid grid = city::Grid::region();
  // One step between locations per zone for the first start, and a step of 1 for the second; the
  // rest of the grid is the same.
  grid.location_spacing = grid.zone_size;
  start("few places", city::City(grid), folder, region);
  grid.location_spacing = 1;
  city::City city(grid);
  add_street_parking(city);
  start("many places", city, folder, region);

  const Network& network = region->network();
  // Each search fills fresh vectors, so their allocation is part of the time.
  const auto find_parking = [&](const Activity_Location* location) {
    std::vector<Parking*> found;
    std::vector<float> distances;
    network.find_nearest_parking(location, Parking_Components::Types::PARKING_TYPE::STREET, found, distances, 5, false);
  };
  const auto& locations = network._activity_locations_container;
  // Timed alone, so that anything prepared only once doesn't weigh on the mean below.
  std::printf("first search for parking: %.3f s\n", bench::seconds_of([&] { find_parking(locations.front()); }));
  // Covers every location, the first one again included. If 100,000 searches take 0.5 s, that is 5
  // us each.
  const double all = bench::seconds_of([&] { std::ranges::for_each(locations, find_parking); });
  std::printf("later ones: %.1f us each\n", all * 1e6 / static_cast<double>(locations.size()));

  // The count comes from the loaded network, so that the matrix has a row and a column for each of
  // its zones.
  const int zones = static_cast<int>(network._zones_by_index.size());
  write_highway_skims("highway.omx", zones);
  // `InitializeSkimmer` is called without arguments, so these settings must be in place before it
  // runs. The file name is relative to the working directory set above.
  region->scenario().read_skim_tables = true;
  region->scenario().input_highway_skim_file = "highway.omx";
  std::printf("one period of road skims for %d zones: %.2f s\n", zones, bench::seconds_of(InitializeSkimmer));
}
