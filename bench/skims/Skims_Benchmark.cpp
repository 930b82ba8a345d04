// The memory that a skim table takes, the time of a town's day with hourly skims, and that of one update in a region
// with transit, on several workers and on one.
//   bench_skims [NODES_A_SIDE [WORKERS]]     134 nodes, the default, give 250,000 links and 500 zones
#include <chrono>
#include <cstdio>
#include <ctime>
#include <iterator>
#include <string>
#include <vector>

#include "Measure.h"
#include "city/Transit.h"
#include "core/Sub_Iterations.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Zone.h"
#include "traffic_simulator/skims/Skim_File_Writer.h"
#include "traffic_simulator/skims/Skim_Row.h"

namespace {

using namespace Network_Skimming_Components::Implementations;
using quendar::Start_Settings;
namespace step = velmora::sub_iteration;

// The memory of a skim table in which every mode connects all zones.
double bytes_per_pair(int zones, bool with_transit) {
  Zone origin;
  origin._internal_id = 0;
  std::vector<Skim_Row::Transit_Trip> trips;
  for (int zone = 0; zone < zones && with_transit; ++zone) trips.push_back({zone, {}});
  const double before = bench::heap_bytes();
  Skim_Rows rows(zones);
  for (Skim_Row& row : rows) {
    row.set_roads(origin, std::vector<Auto_LOS>(zones));
    for (const Vehicle_Type_Keys mode : skimmed_transit_modes) row.set_transit(mode, trips);
  }
  return (bench::heap_bytes() - before) / zones / zones;
}

struct Moment {
  std::chrono::steady_clock::time_point wall = std::chrono::steady_clock::now();
  std::clock_t processor = std::clock();
};

double wall_seconds(Moment from, Moment to) { return std::chrono::duration<double>(to.wall - from.wall).count(); }
double processor_seconds(Moment from, Moment to) {
  return static_cast<double>(to.processor - from.processor) / CLOCKS_PER_SEC;
}

// Notes when the road trees of an update start, when they have grown, the same of the transit trees, which are judged
// by the roads, and when the update is over.
std::vector<Moment> moments;
void note_moment(Zone*, velmora::Event_Response& response) {
  constexpr step::Step next[] = {step::skim_rows, step::skim_update_end, step::skim_rows, step::skim_update_end + 1};
  if (moments.size() < std::size(next)) response.next_revision = velmora::Revision::raw(0, next[moments.size()]);
  moments.emplace_back();
}

// Returns the seconds that the update took.
double measure_update(const city::City& region, int workers) {
  Start_Settings settings = Start_Settings::for_a_day(workers);
  settings.to_the_scenarios_end = false;
  settings.world.num_iterations = 1;
  city::Loaded_City loaded(region, settings);
  moments.clear();
  loaded.network().make<Zone>()->Load_Event(&note_moment, velmora::Revision::raw(0, step::skim_update));
  Network_Skimming_Components::los_total = 0;
  loaded.run();

  const double update = wall_seconds(moments.front(), moments.back());
  std::printf(
      "%zu zones, %zu links, %d workers: an update %.2f s (processor %.2f s), of which road trees %.2f s, transit "
      "trees "
      "%.2f s, files %.2f s\n",
      loaded.network()._zones_by_index.size(), loaded.network()._links_container.size(), workers, update,
      processor_seconds(moments.front(), moments.back()), wall_seconds(moments[0], moments[1]),
      wall_seconds(moments[2], moments[3]), static_cast<double>(Network_Skimming_Components::los_total) / 1e9);
  std::fflush(stdout);
  return update;
}

city::City writing_skims(city::Grid grid, const city::Transit_Plan& plan) {
  city::City city(grid);
  add_transit(city, plan);
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  city.scenario["write_skim_tables"] = "true";
  return city;
}

void measure_day(int workers) {
  city::City town = writing_skims({}, {});
  town.scenario["skim_interval_length_minutes"] = "60";
  city::Loaded_City loaded(town, Start_Settings::for_a_day(workers));
  std::printf("a day of the shared city with hourly skims: %.0f times faster than the clock\n",
              86400 / bench::seconds_of([&] { loaded.run(); }));
}

}  // namespace

int main(int count, char** arguments) {
  const int size = count > 1 ? std::stoi(arguments[1]) : 134;
  const int workers = count > 2 ? std::stoi(arguments[2]) : 8;
  std::printf("bytes for a pair of zones and a period: %.1f by road, %.1f with all transit modes\n",
              bytes_per_pair(500, false), bytes_per_pair(500, true));
  measure_day(workers);

  city::City region = writing_skims({.size = size, .zone_size = 6, .location_spacing = 2, .uneven = true},
                                    city::Transit_Plan::region());
  region.scenario["skim_interval_endpoint_minutes"] = "[0]";
  const double together = measure_update(region, workers);
  std::printf("an update %.1f times as fast as on one worker\n", measure_update(region, 1) / together);
}
