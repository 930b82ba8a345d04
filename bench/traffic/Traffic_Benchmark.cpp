// An hour of traffic in a region, with cars that drive their routes again and again.
//   bench_traffic [NODES_A_SIDE [RUN...]]
// By default it has 500,000 links and 300,000 cars. A RUN is "memory" or a name from the table `runs`; by default all.
#include <malloc.h>

#include <cstdio>
#include <ctime>
#include <deque>
#include <fstream>
#include <set>
#include <string>
#include <thread>
#include <vector>

#include "core/Process_Measurements.h"
#include "loaded_city/Cars.h"
#include "loaded_city/Loaded_City.h"
#include "repository/Keyed_Random.h"
#include "routing/Routable_Network.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace {

using Routes = std::vector<std::vector<int>>;

constexpr int warm_up = 600;  // seconds in which the cars start
constexpr int hour = 3600;

struct Run {
  const char* name;
  int workers;
  bool has_cars;
  const char* keys;  // of the scenario, beyond those of all runs
};

// The keys of a run end with a comma, because scenario_with puts them directly before the first
// key of the shared scenario.
constexpr Run runs[] = {
    {"full", 8, true, ""},
    {"idle", 8, false, ""},
    {"single", 1, true, ""},
    {"lagrangian", 8, true, R"("traffic_model": "LAGRANGIAN",)"},
    {"outputs", 8, true,
     R"("output_link_moe_for_assignment_interval": true, "output_turn_movement_moe_for_assignment_interval": true,)"}};

// Starts its trip anew whenever that ends.
class Shuttle final : public city::Car {
 public:
  using Car::Car;

  // An index of -1 puts the plan before its first link, so the same plan can be driven from the
  // start any number of times.
  void start() {
    plan.current_trajectory_index = -1;
    follow(plan);
    plan.origin_link->traffic->_accept_vehicle_from_origin(*this);
  }

 private:
  // Only a trip that isn't artificial starts again here, which keeps the number of cars on the
  // road up for the whole hour.
  void unloaded() override {
    if (artificial_trip == velmora::Artificial_Trip::no) start();
  }
};

// The clocks and the counts of a run at one moment.
struct Reading {
  static Reading take() {
    Reading now = {std::chrono::steady_clock::now(), std::clock(), 0,
                   the_network().counts.network_cumulative_arrived_vehicles.thread_safe_sum(),
                   the_network().counts.network_in_network_vehicles.thread_safe_sum()};
    // A car enters a link either from the link upstream or from an origin on it, so both counts
    // are added. They keep running, and measure takes the difference of two readings.
    for (const Link* link : the_network()._links_container)
      now.links_entered +=
          link->traffic->counts().upstream_arrived_vehicles + link->traffic->counts().origin_departed_vehicles;
    return now;
  }

  std::chrono::steady_clock::time_point wall;
  // Processor time of the whole process, summed over its threads, so with several workers it can
  // grow faster than the wall clock.
  std::clock_t processor;
  long links_entered;
  int arrivals;
  int on_the_road;
};

Link* link_of(int code) { return the_network().get_link_ptr(Network_Components::Types::Link_ID_Dir::from_code(code)); }

// From any street to one up to 25 blocks away in each direction.
std::vector<int> find_route(Routable_Network& router, const city::Grid& grid, std::size_t car) {
  constexpr int reach = 25;
  // The draws depend on the number of the car and not on the thread that handles it, so the same
  // trips come up with any number of routers.
  velmora::Keyed_Random random(1, car);
  const auto anywhere = [&] { return static_cast<int>(random() % grid.size); };
  // Places beyond an edge are mirrored back into the grid. With a size of 100 the period is 198:
  // from 95 with the largest offset, 95 + 25 = 120 becomes 198 - 120 = 78, and from 10 with the
  // smallest, -15 becomes 15. The size has to be at least 2, or the modulus would be zero.
  const auto near = [&](int from) {
    const int to = std::abs(from - reach + static_cast<int>(random() % (2 * reach + 1))) % (2 * grid.size - 2);
    return std::min(to, 2 * grid.size - 2 - to);
  };
  const int x = anywhere(), y = anywhere(), to_x = near(x), to_y = near(y);
  // The two directions of a street have the codes 2 * street and 2 * street + 1. The origin takes
  // either of them, the destination the even one.
  Link* const origin = link_of(2 * grid.street_of_location(x, y) + static_cast<int>(random() % 2));
  Link* const destination = link_of(2 * grid.street_of_location(to_x, to_y));
  std::vector<int> codes;
  for (const auto& step : router.compute_road_path({.value_of_time = 18}, {{&origin, 1}, {&destination, 1}}, 0).steps)
    codes.push_back(step.link->uuid);
  return codes;
}

Routes find_routes(const city::Grid& grid) {
  // Three cars for every five links: 500,000 links give 300,000 cars.
  Routes routes(the_network()._links_container.size() * 3 / 5);
  const auto& routers = the_network()._routable_networks;
  std::vector<std::jthread> threads;
  // One thread for each router, so no two threads share one. With 8 routers the first thread takes
  // cars 0, 8, 16 and so on, and each thread writes only to its own elements of routes.
  for (std::size_t first = 0; first < routers.size(); ++first)
    threads.emplace_back([&, first] {
      for (std::size_t car = first; car < routes.size(); car += routers.size())
        routes[car] = find_route(*routers[first], grid, car);
    });
  // Destroying the threads joins them, so all routes are complete before they are returned.
  threads.clear();
  return routes;
}

// The scenario of the folder with further keys.
std::filesystem::path scenario_with(const std::string& keys) {
  // Skipping the opening brace lets further keys go in front: {"a": 1} with the keys "b": 2,
  // becomes {"b": 2,"a": 1}. The temporary output stream closes at the end of its statement, so
  // the file is complete when its name is returned.
  std::ifstream all_runs("scenario.json");
  all_runs.ignore(1);
  std::ofstream("run.json") << '{' << keys << all_runs.rdbuf();
  return "run.json";
}

double resident_megabytes(const quendar::Start_Settings& settings) {
  // The first trim gives back what earlier work has freed, the second what loading needed only for
  // a while. The region is still alive when the memory is read.
  malloc_trim(0);
  const quendar::Region region(scenario_with(""), settings);
  malloc_trim(0);
  return static_cast<double>(getCurrentRSS()) / 1e6;
}

void measure(const Run& run, const city::Grid& grid, Routes& routes) {
  quendar::Region region(scenario_with(run.keys), quendar::Start_Settings::for_a_day(run.workers));
  // The search needs the network of a loaded region, so it waits until here. Later runs reuse the
  // routes, which saves time and gives them the same trips.
  if (run.has_cars && routes.empty()) routes = find_routes(grid);
  const city::Car::Characteristics kind;
  // The clock's actions keep references to the shuttles. A deque leaves its elements in place as
  // it grows at the end, where a vector would move them.
  std::deque<Shuttle> shuttles;
  city::Cars clock;
  for (int id = 0; run.has_cars && id < std::ssize(routes); ++id) {
    // Spreads the departures evenly: cars 0, 600 and 1200 start in second 0, so 300,000 cars make
    // 500 a second.
    const int departure = id % warm_up;
    Shuttle& shuttle = shuttles.emplace_back(id, routes[id], departure, Vehicle_Type_Keys::SOV, kind);
    clock.at(departure, [&shuttle] { shuttle.start(); });
  }
  // Both are filled while the region runs, at seconds 600 and 4200, so loading, routing and the
  // warm-up stay out of the results.
  Reading first{}, last{};
  clock.at(warm_up, [&] { first = Reading::take(); });
  clock.at(warm_up + hour, [&] { last = Reading::take(); });
  region.run();

  const double core_seconds = static_cast<double>(last.processor - first.processor) / CLOCKS_PER_SEC;
  const long entered = last.links_entered - first.links_entered;
  std::printf("%-10s %7d %8.2f %8.2f %12d %9d %13ld %14.3f\n", run.name, run.workers,
              std::chrono::duration<double>(last.wall - first.wall).count(), core_seconds, last.on_the_road,
              last.arrivals - first.arrivals, entered,
              entered > 0 ? core_seconds * 1e6 / static_cast<double>(entered) : 0);
  std::fflush(stdout);
}

}  // namespace

int main(int count, char** arguments) {
  city::Grid grid = city::Grid::region();
  if (count > 1) grid.size = std::stoi(arguments[1]);
  // The first argument is the size, so names count from the second on. Without arguments both ends
  // of the range are the same and the set is empty, which asks for everything.
  const std::set<std::string> asked(arguments + std::min(count, 2), arguments + count);

  const support::Log_Capture quiet;
  const support::Temporary_Folder folder;
  const support::Working_Directory inside(folder.path());
  {
    // The block frees the description of the city before any memory is measured.
    city::City city(grid);
    // 01:11 is second 4260, a minute after the last reading at 600 + 3600 = 4200.
    city.scenario["ending_time_hh_mm"] = R"("01:11")";
    city.scenario["enroute_switching_enabled"] = "false";
    city.write(folder.path());
  }
  if (asked.empty() || asked.contains("memory")) {
    const double loaded = resident_megabytes({});
    std::printf("%.0f MB after `load`, %.0f MB more when ready for a day on 8 workers\n", loaded,
                resident_megabytes(quendar::Start_Settings::for_a_day(8)) - loaded);
  }
  std::printf("run        workers   wall s   core s  on the road  arrivals  links entered  core us a link\n");
  Routes routes;
  for (const Run& run : runs)
    if (asked.empty() || asked.contains(run.name)) measure(run, grid, routes);
}
