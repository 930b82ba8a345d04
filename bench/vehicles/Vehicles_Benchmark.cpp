// How long it takes to move a vehicle onto its next link, how much memory cars and trips take, and how much longer trip
// records take through the demand object than written plainly.
//   bench_vehicles [TRIPS]
#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <new>
#include <vector>

#include "Measure.h"
#include "io/Tables.h"
#include "loaded_city/Roads.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traveler_simulator/Demand.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Trip_Records.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace {
// Atomic because any thread may allocate. It is initialized at compile time, so allocations made
// while other globals are constructed are counted too.
std::atomic<long> allocations = 0;
}

// Replaces the global operator for the whole program, so that measure_link_entries can show how
// many allocations the moves make.
[[gnu::noinline]] void* operator new(std::size_t bytes) {
  ++allocations;
  if (void* const memory = std::malloc(bytes)) return memory;
  throw std::bad_alloc();
}
// Memory from malloc has to go back through free, so the plain and the sized form are both
// replaced along with new.
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

using bench::heap_bytes;
using bench::processor_seconds_of;
using velmora::Vehicle_Use;
using Cars = std::vector<std::unique_ptr<Vehicle>>;

constexpr city::Grid grid = {.size = 160, .zone_size = 8, .location_spacing = 8};
constexpr int links_a_trip = 40;
constexpr int cars_under_way = 50'000;
constexpr int trips_a_batch = 10'000;
const velmora::Vehicle_Characteristics plain_car;

// A trip eastward along a random row, with the times at which routing expects it.
std::unique_ptr<Movement_Plan> make_plan(const city::Roads& roads) {
  // Leaves room for the whole trip: with 160 nodes and 40 links it starts at 0 to 119, so the last
  // link begins at node 158 at most and ends within the grid.
  const int first = std::rand() % (grid.size - links_a_trip);
  const int row = std::rand() % grid.size;
  std::vector<velmora::Path_Step> steps;
  // The times add up along the trip: 22 s for the first link, 44 s for the second, 880 s for the
  // last.
  for (int i = 0; i < links_a_trip; ++i) steps.push_back({roads.link(grid.eastward(first + i, row)), 22.0f * (i + 1)});
  auto plan = std::make_unique<Movement_Plan>();
  plan->mode(Vehicle_Type_Keys::SOV);
  plan->_set_trajectory(steps);
  plan->trip_type = Trip_Types::EXTERNAL;
  plan->destination_link = steps.back().link;
  return plan;
}

Cars make_cars(const city::Roads& roads) {
  Cars cars;
  cars.reserve(cars_under_way);
  // Read after the reserve, so the array of pointers isn't charged to the cars. The next reading
  // comes before any car has a plan, which separates the cost of a car from that of its trip.
  const double empty = heap_bytes();
  for (int id = 0; id < cars_under_way; ++id)
    cars.push_back(std::make_unique<Vehicle>(id, Vehicle_Use::household, plain_car));
  const double parked = heap_bytes();
  for (const auto& car : cars) car->follow(make_plan(roads));
  std::printf("a parked car: %zu bytes, %.0f on the heap; a trip of %d links under way: %.0f more\n", sizeof(Vehicle),
              (parked - empty) / cars_under_way, links_a_trip, (heap_bytes() - parked) / cars_under_way);
  return cars;
}

// As in traffic, every car makes one move before any makes the next.
void drive(const Cars& cars) {
  for (const auto& car : cars) {
    // Sets the plan back to before its first link, so the same cars can be driven again in every
    // round.
    car->movement_plan()->current_trajectory_index = -1;
    car->_move_to_origin_link();
  }
  // Starts at 1 because the origin link was the first entry; 39 more moves make 40 entries a car.
  for (int link = 1; link < links_a_trip; ++link)
    for (const auto& car : cars) car->_move_to_next_link();
}

void measure_link_entries(const city::Roads& roads, int trips) {
  // The same 22 s that lie between the steps of a plan.
  for (Turn_Movement* turn : roads.network()._turn_movements_container) turn->avg_link_turn_time = 22;
  const Cars cars = make_cars(roads);
  const int rounds = std::max(trips / cars_under_way, 1);
  // Read after the cars and their plans are made, so the difference covers only the drives, with
  // and without switching.
  const long allocations_before = allocations;
  double seconds[2] = {};
  for (int round = 0; round < rounds; ++round) {
    // Both settings take turns within each round, so a slow drift of the machine affects them
    // alike. The flag is also the index into seconds.
    for (const bool switching : {false, true}) {
      roads.scenario().enroute_switching_enabled = switching;
      seconds[switching] += processor_seconds_of([&] { drive(cars); });
    }
  }
  // Entries for each setting, not for both together: a million trips give 20 rounds, and 20 *
  // 50,000 * 40 is 40 million.
  const double entries = static_cast<double>(rounds) * cars_under_way * links_a_trip;
  std::printf("a link entry: %.1f ns, with the switching test %.1f ns, ratio %.2f; %ld allocations, %d switches\n",
              1e9 * seconds[0] / entries, 1e9 * seconds[1] / entries, seconds[1] / seconds[0],
              allocations - allocations_before,
              roads.network().counts.network_cumulative_switched_decisions.thread_safe_sum());
}

void measure_records(const city::Roads& roads, int trips) {
  const auto plan = make_plan(roads);
  const auto plain = velmora::io::create_sqlite_database(roads.folder / "plain.sqlite", "Demand");
  // The row is made once and copied outside the timed part, so the plain side pays only for
  // writing, while the demand side also pays for making each record.
  const auto row = velmora::_populate_trip_record(*plan, -1, 2);
  double through_demand = 0, written_plainly = 0, heap_when_warm = 0;
  for (int done = 0; done < trips; done += trips_a_batch) {
    through_demand += processor_seconds_of([&] {
      for (int i = 0; i < trips_a_batch; ++i) the_demand()._Add_Trip_Record(*plan, false);
      the_demand_records().write();
    });
    std::vector<velmora::io::Trip> rows(trips_a_batch, row);
    written_plainly += processor_seconds_of([&] { velmora::io::persist_vector(plain, rows, "Trips"); });
    // The first two batches may fill buffers that are kept, so growth is counted from here. Copies
    // of the row are alive at both readings and cancel out.
    if (done == trips_a_batch) heap_when_warm = heap_bytes();
    if (done + trips_a_batch >= trips)
      std::printf("heap growth after the second batch: %.1f MB\n", (heap_bytes() - heap_when_warm) / 1e6);
  }
  std::printf("%d trips through the demand object: %.2f s, written plainly %.2f s, ratio %.2f\n", trips, through_demand,
              written_plainly, through_demand / written_plainly);
}

}  // namespace

int main(int argc, char** argv) {
  // At least two batches, since the heap reading to compare with is taken at the end of the
  // second.
  const int trips = std::max(argc > 1 ? std::atoi(argv[1]) : 1'000'000, 2 * trips_a_batch);
  city::City city(grid);
  city.scenario["output_directory"] = R"("results")";
  city.scenario["write_demand_to_database"] = "true";
  const city::Roads roads(city, {.outputs = true});
  measure_link_entries(roads, trips);
  measure_records(roads, trips);
}
