// A day of ride-hailing in the shared city:
//
//   bench_fleet [NODES_A_SIDE [WORKERS]]
//
// By default the city has 50,000 links, 5,000 cars and 100,000 requests. bench/fleet/operator-share runs it under a
// profiler, for the share of the processor time that the operator's code takes.
#include <algorithm>
#include <cstdio>
#include <string>

#include "Measure.h"
#include "city/Charging.h"
#include "loaded_city/Cars.h"
#include "loaded_city/Loaded_City.h"
#include "repository/Keyed_Random.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "tnc_operator/TNC_Operator_Chooser.h"
#include "tnc_operator/TNC_Request.h"
#include "tnc_operator/vehicle/TNC_Vehicle.h"
#include "traffic_simulator/Network.h"

namespace {

using namespace TNC_Operator_Components::Types;
using namespace Vehicle_Components::Types;
using namespace velmora;
using bench::heap_bytes;

constexpr int hour = 3600;
constexpr int day = 24 * hour;
constexpr int longest_ride = 30;  // blocks along either axis
constexpr float seconds_a_block = 15;

// One rider orders all rides, and keeps nothing of them.
class Anybody final : public Passenger {
 public:
  std::int64_t passenger_id() const override { return 1; }
  std::shared_ptr<io::Person> passenger_record() const override { return nullptr; }
  Passenger_Profile profile() const override { return {}; }
  // The same draw each time, so the rider adds no randomness of its own to a run.
  double draw() override { return 0; }
  void boarded(Place_On_Board) override {}
  void refused() override {}
  float alighted(const Drop_Off&) override { return 0; }
};

// Coordinates outside the grid move to its edge: with 112 nodes a side, x = 110 and 30 blocks east
// give 111, so rides near the border become shorter.
Place place_at(const city::Grid& grid, int x, int y) {
  return Place::at(*the_network().get_location_by_uuid(
      grid.location(std::clamp(x, 0, grid.size - 1), std::clamp(y, 0, grid.size - 1))));
}

// Every fourth is electric, and every second has a driver who moves to where more is to be earned.
void add_cars(TNC_Operator& cabs, int count) {
  // Static, because every car description carries its address, which has to outlast this call.
  static constexpr Vehicle_Characteristics sedan;
  const auto& locations = the_network()._activity_locations_container;
  for (int id = 1; id <= count; ++id) {
    // Spreads the cars evenly over the list: 10 cars among 1,000 locations get 0, 100 and so on up
    // to 900. As id - 1 is below count, the index stays within the list.
    Car_Description car = {
        .id = id, .characteristics = &sedan, .location = locations[(id - 1) * locations.size() / count]};
    // Electric cars start two thirds full. A multiple of 4 is also even, so each of them has a
    // repositioning driver as well.
    if (id % 4 == 0) car.battery = {.capacity = 60'000, .energy = 40'000};
    if (id % 2 == 0)
      car.driver = {._reposition_model = Reposition_Model::revenue_and_surge, ._reposition_interval = 2 * hour};
    cabs.add_vehicle(car);
  }
}

// The number of the ride is the key of its random numbers, so a ride has the same ends whenever it
// is ordered. The draws are separate statements because the order in which arguments are evaluated
// isn't fixed.
void order_ride(TNC_Operator& cabs, const city::Grid& grid, int number) {
  // Static, since the request receives a pointer to the rider and lives on after this function
  // returns.
  static Anybody rider;
  Keyed_Random random(number);
  const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
  const int x = below(grid.size);
  const int y = below(grid.size);
  // Ranges from -30 to 29 blocks.
  const int east = below(2 * longest_ride) - longest_ride;
  const int north = below(2 * longest_ride) - longest_ride;
  auto request = Make_Owned<TNC_Request>(place_at(grid, x, y), place_at(grid, x + east, y + north), &rider);
  // For 10 blocks east and 20 south this is 30 blocks, or 450 seconds.
  request->_estimated_od_travel_time = seconds_a_block * static_cast<float>(std::abs(east) + std::abs(north));
  // Needs the request, so it comes before the move, which leaves `request` empty.
  MasterType_IntegratedModel::tnc_operators->_Choose_Operator(*request, person);
  cabs._assign_TNC(std::move(request));
}

}  // namespace

int main(int count, char** arguments) {
  const city::Grid grid = {.size = count > 1 ? std::stoi(arguments[1]) : 112, .zone_size = 8, .uneven = true};
  // The fleet grows with the area: 112 nodes a side give 5,000 cars, 56 give 1,250.
  const int cars = 5000 * grid.size * grid.size / (112 * 112);
  const int requests = 20 * cars;
  city::City plan(grid);
  plan.scenario["ending_time_hh_mm"] = R"("24:00")";
  plan.scenario["write_demand_to_database"] = plan.scenario["use_tnc_system"] = "true";
  plan.scenario["skim_interval_endpoint_minutes"] = "[0]";
  city::add_charging(plan);
  city::Loaded_City loaded(plan, quendar::Start_Settings::for_a_day(count > 2 ? std::stoi(arguments[2]) : 4));

  TNC_Operator& cabs = TNC_Operator::add("Cabs");
  // Taken after the city and the operator exist, so the differences below leave out what those two
  // had allocated by then.
  const double without_cars = heap_bytes();
  add_cars(cabs, cars);
  const double idle_car = (heap_bytes() - without_cars) / cars;

  // Each order schedules the next: a list of all would count as memory that the fleet takes.
  city::Cars script;
  int ordered = 0;
  // A std::function rather than auto, because the lambda names itself to schedule its successor.
  // It captures locals of main by reference, which live until the run is over.
  std::function<void()> order = [&] {
    order_ride(cabs, grid, ordered++);
    // `ordered` already counts the ride just made, so it is the index of the next one. With
    // 100,000 requests, number 50,000 is due at second 43,200. The product reaches some 8.6
    // billion, hence the 64-bit integer.
    if (ordered < requests) script.at(static_cast<int>(std::int64_t{ordered} * day / requests), order);
  };
  script.at(0, order);
  // Two samples while rides keep coming in: a ratio near 1 means that memory doesn't pile up with
  // the number of rides served.
  double held[2] = {};
  script.at(4 * hour, [&] { held[0] = heap_bytes() - without_cars; });
  script.at(20 * hour, [&] { held[1] = heap_bytes() - without_cars; });

  const double seconds = bench::processor_seconds_of([&] { loaded.run(); });

  const auto ask = [&](const char* sql) { return support::run_sql(the_run_files().demand_db, sql); };
  // Counts the request ids that have a single row. Of 10 orders with one missing and one written
  // twice, 8 remain, and the difference printed below is 2.
  const int with_one_row =
      std::stoi(ask("SELECT count(*) FROM (SELECT 1 FROM TNC_Request GROUP BY TNC_request_id HAVING count(*) = 1)"));
  std::printf("%zu links, %d cars, %d requests: %.1f s of processor time\n", loaded.network()._links_container.size(),
              cars, ordered, seconds);
  // A comparison yields 1 or 0 in SQLite, so these sums count the rows for which it holds.
  std::printf("served: %s; legs: %s, with several on board: %s\n",
              ask("SELECT sum(dropoff_time > 0) FROM TNC_Request").c_str(),
              ask("SELECT count(*) FROM TNC_Trip").c_str(), ask("SELECT sum(passengers > 1) FROM TNC_Trip").c_str());
  std::printf("requests without exactly one row: %d\n", ordered - with_one_row);
  std::printf("cars with stops left: %td\n",
              std::ranges::count_if(cabs.vehicles(), [](const auto& car) { return !car->stops().empty(); }));
  std::printf("bytes an idle car: %.0f\n", idle_car);
  std::printf("memory taken since before the fleet, by anything: %.1f MB at hour 4, %.1f MB at hour 20, ratio %.2f\n",
              held[0] / 1e6, held[1] / 1e6, held[1] / held[0]);
}
