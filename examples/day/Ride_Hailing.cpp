/*
 * Puts a fleet of ride-hailing cars into the scenario before the run and reports afterwards how
 * their requests fared. The cars are stored in the demand database first, because the operator
 * needs the ids that they get there. The operator then receives its depots, and last the cars,
 * whose place, battery, driver and service hour follow from their position in the list. After the
 * run a single query gives the printed line.
 */
#include "Ride_Hailing.h"

#include <cstddef>
#include <cstdio>
#include <memory>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "database_schema/demand/Vehicles.h"
#include "io/Statement.h"
#include "io/Tables.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "tnc_operator/TNC_Operator.h"
#include "tnc_operator/strategies/Plain_Strategies.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traffic_simulator/places/charging/Charging_Network.h"
#include "traffic_simulator/places/charging/EV_Charging_Station.h"

namespace day {
namespace {

using namespace Vehicle_Components::Types;
using namespace velmora;

// Handed out by address to each car, so it has to outlive them, as a constant at namespace scope
// does.
constexpr Vehicle_Characteristics sedan = {.operating_cost_per_mile = 0.2f};
constexpr Battery battery = {.capacity = 40'000, .energy = 22'000};
constexpr Driver_Settings day_shift = {
    .start_hour = 6, .hours = 12, .revenue_target = 100, ._reposition_model = Reposition_Model::revenue_and_surge};
constexpr unsigned tours_between_cleanings = 20;
constexpr unsigned first_service_hour = 9;  // from here on between the peaks, so that few queue at the depots
// Counted from the first hour: cars 0 to 5 get the hours 9 to 14, and car 6 starts at 9 again.
constexpr unsigned hours_with_service = 6;

// A ride that the end of the run cuts short isn't served. One was shared if it began before an earlier one in the same
// car had ended, or ended after the next had begun.
constexpr const char* hailed_rides = R"(
    SELECT (SELECT count(*) FROM TNC_Request), count(*), sum(is_shared), avg(wait) / 60, avg(fare)
    FROM (SELECT pickup_time - reserve_time AS wait, fare,
                 pickup_time < max(dropoff_time) OVER (car ROWS BETWEEN UNBOUNDED PRECEDING AND 1 PRECEDING) OR
                     dropoff_time > lead(pickup_time) OVER car AS is_shared
          FROM TNC_Request
          WHERE dropoff_time > 0 AND
                (tnc_operator, TNC_request_id) NOT IN
                    (SELECT tnc_operator, request FROM TNC_Trip WHERE final_status = -2 AND has_artificial_trip = 3)
          WINDOW car AS (PARTITION BY assigned_vehicle ORDER BY pickup_time)))";

// Every station with service bays is one.
void add_depots(TNC_Operator& cabs) {
  const Charging_Network& stations = *the_network()._charging;
  auto service = std::make_unique<Regular_Service>();
  for (std::size_t i = 0; i < stations.size(); ++i) {
    if (!stations.at(i).has_service_bays()) continue;
    cabs.add_service_station(stations.at(i));
    // Set only where there is a depot. Without one the strategy is still handed over, with its own
    // defaults.
    service->tours_between_cleanings = tours_between_cleanings;
    service->_fixed_service_hour = true;
  }
  cabs._strategies.service = std::move(service);
}

}  // namespace

void add_ride_hailing_cars(int count) {
  const Scenario& scenario = the_scenario();
  if (!scenario.use_tnc_system || count == 0) return;
  std::vector<Activity_Location*> stands = the_network()._activity_locations_container;
  std::erase_if(stands, [](const Activity_Location* location) { return location->_origin_links().empty(); });
  if (stands.empty()) throw std::runtime_error("No location lies on a road, where a ride-hailing car could stand.");

  std::vector<std::shared_ptr<io::Vehicle>> rows(count);
  for (auto& row : rows) row = std::make_shared<io::Vehicle>();
  // The list is copied but the rows are shared, so the ids show up in `rows` too.
  auto to_store = rows;
  io::persist_vector(the_run_files().demand_db, to_store, "Vehicle");  // which gives them their ids

  TNC_Operator& cabs = TNC_Operator::add("Cabs");
  cabs._log_tnc_and_ride = true;
  cabs._strategies.parking->_enabled = scenario.simulate_parking;
  add_depots(cabs);
  // Multiplying before dividing spreads the cars: 4 cars on 10 stands get the positions 0, 2, 5
  // and 7. Electric cars have even positions and drivers odd ones, so no car has both.
  for (std::size_t i = 0; i < rows.size(); ++i)
    cabs.add_vehicle({.id = static_cast<std::int32_t>(rows[i]->vehicle_id),
                      .characteristics = &sedan,
                      .record = rows[i],
                      .location = stands[i * stands.size() / rows.size()],
                      .battery = scenario.EV_charging && i % 4 == 0 ? std::optional(battery) : std::nullopt,
                      .driver = i % 2 == 1 ? std::optional(day_shift) : std::nullopt,
                      .service_hour = static_cast<float>(first_service_hour + i % hours_with_service)});
}

void print_hailed_rides() {
  const odb::connection_ptr connection = io::connection_of(*the_run_files().demand_db);
  // If one car has a ride from 100 to 300 and another from 200 to 400, both count as shared, since
  // 200 comes before 300. Requests that weren't served are filtered out before the window compares
  // neighbours.
  io::Statement row(*connection, hailed_rides);
  // The query gives a row even for empty tables, so the number of requests tells whether there is
  // anything to print.
  if (!row.step() || row.integer(0) == 0) return;
  std::printf("\nRides hailed: %ld, served: %ld, shared: %ld; on average %.1f minutes' wait and $%.2f\n",
              row.integer(0), row.integer(1), row.integer(2), row.number(3), row.number(4));
}

}  // namespace day
