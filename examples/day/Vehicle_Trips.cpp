/*
 * Turns the rows of "Trip" that name no person into vehicles that set off during the run. The
 * constructor of Vehicle_Trips checks the rows, sorts them by departure and deals them out to
 * several starters. Each starter is an agent that wakes at its next departure, routes the trips
 * that are due, puts their vehicles on the road and names the time of its next event. The starters
 * share the sorted list, which must not change once they exist, while vehicles and counters belong
 * to one starter each.
 */
#include "Vehicle_Trips.h"

#include <algorithm>
#include <cstdio>
#include <limits>
#include <tuple>
#include <utility>

#include "core/Clock.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "core/World.h"
#include "database_schema/demand/Trips.h"
#include "io/Statement.h"
#include "io/Tables.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"
#include "traveler_simulator/Movement_Plan.h"
#include "traveler_simulator/Routing_Request.h"
#include "traveler_simulator/vehicle/Vehicle.h"

namespace day {
namespace {

using namespace Vehicle_Components::Types;
using namespace velmora;

// Beyond the ids of all vehicles that have a row of their own.
constexpr std::int32_t first_vehicle_id = 1'500'000'000;

// Many tools write 0 or -1 for "none", which may also be the id of somebody in the population.
constexpr const char* without_a_person =
    "WHERE ifnull(Trip.person + 0, 0) < 1"
    " AND ifnull(Trip.person, '') NOT IN (SELECT person FROM Person WHERE person + 0 < 1)";

struct Road_Mode {
  Vehicle_Type_Keys mode;
  EPA_Vehicle_Class_Keys vehicle_class;
};

// Serves twice: road_mode() accepts these modes alone, and each starter makes its `kinds_` from
// them. So a trip that has passed the check finds its mode in `kinds_`.
constexpr Road_Mode road_modes[] = {{Vehicle_Type_Keys::SOV, EPA_Vehicle_Class_Keys::CAR_MID_SIZE},
                                    {Vehicle_Type_Keys::HOV, EPA_Vehicle_Class_Keys::CAR_MID_SIZE},
                                    {Vehicle_Type_Keys::TAXI, EPA_Vehicle_Class_Keys::CAR_MID_SIZE},
                                    {Vehicle_Type_Keys::SCHOOLBUS, EPA_Vehicle_Class_Keys::TRANSIT_BUS_40},
                                    {Vehicle_Type_Keys::BPLATE, EPA_Vehicle_Class_Keys::VAN_FULL_SIZE},
                                    {Vehicle_Type_Keys::LD_TRUCK, EPA_Vehicle_Class_Keys::TRUCK_FULL_SIZE},
                                    {Vehicle_Type_Keys::TRUCK, EPA_Vehicle_Class_Keys::TRUCK6},
                                    {Vehicle_Type_Keys::MD_TRUCK, EPA_Vehicle_Class_Keys::TRUCK6},
                                    {Vehicle_Type_Keys::HD_TRUCK, EPA_Vehicle_Class_Keys::TRUCK8}};

// Compares plain numbers, so that a number from the table becomes a mode only after it has been
// found among the known ones.
Vehicle_Type_Keys road_mode(const Table_Row& row, std::int64_t number) {
  for (const Road_Mode& road : road_modes)
    if (static_cast<std::int64_t>(road.mode) == number) return road.mode;
  THROW_FATAL_ERROR(row.at("mode") << "a trip without a person needs the mode of a road vehicle, not " << number
                                   << '.');
}

std::int32_t location_on_road(const Table_Row& row, const char* column, std::int64_t id) {
  const Activity_Location& location =
      row.find(the_network()._network_io_maps.location_id_to_ptr_map, column, id, "Location");
  // Both directions are asked for, whichever end of the trip this is.
  if (location._origin_links().empty() || location._destination_links().empty())
    THROW_FATAL_ERROR(row.at(column) << "no road leads to location " << id << '.');
  // The internal id is the position in the network's list of locations, where plan_of() looks it
  // up again.
  return location._internal_id;
}

Vehicle_Trip checked(const io::Trip_Row& record) {
  const Table_Row row{"Trip", record.trip_id};
  if (!std::in_range<std::int32_t>(record.trip_id)) THROW_FATAL_ERROR(row.at("trip_id") << "it has to fit 32 bits.");
  const float start = row.number("start", record.start, 0, std::numeric_limits<std::int32_t>::max());
  // From clock time to time in the run: with a scenario that starts at 21,600, a start of 28,800
  // becomes 7,200. A row from before the start gets a negative departure, which the constructor of
  // Vehicle_Trips sorts out.
  return {.departure = start - the_scenario().start_time_in_seconds,
          .id = static_cast<std::int32_t>(record.trip_id),
          .origin = location_on_road(row, "origin", record.origin),
          .destination = location_on_road(row, "destination", record.destination),
          .mode = road_mode(row, record.mode)};
}

std::unique_ptr<Movement_Plan> plan_of(const Vehicle_Trip& trip) {
  const auto& locations = the_network()._activity_locations_container;
  auto plan = std::make_unique<Movement_Plan>();
  plan->uuid = plan->traveler_id = trip.id;
  plan->trip_type = Trip_Types::EXTERNAL;
  plan->mode(trip.mode);
  plan->planning_time = plan->departed_time = trip.departure;
  plan->_Update_Locations(locations[trip.origin], locations[trip.destination]);
  return plan;
}

}  // namespace

Trip_Starter::Trip_Starter(const std::vector<Vehicle_Trip>& trips, std::size_t first, std::size_t stride)
    : trips_(trips), next_(first), stride_(stride) {
  const Scenario& scenario = the_scenario();
  for (const Road_Mode& road : road_modes)
    kinds_[road.mode] = {.operating_cost_per_mile = scenario.fuel_price / scenario.fuel_efficiency,
                         .epa_class = road.vehicle_class};
  // Comes last, since next_departure() needs the members above to be set.
  Load_Event(&Departure_Conditional, next_departure());
}

// Here Vehicle is a complete type, which the unique_ptrs need in order to delete the vehicles.
Trip_Starter::~Trip_Starter() = default;

// Several trips may be due in one time step, so the loop starts them all. It ends because each
// start moves `next_` on, and the next event then lies after the current one.
void Trip_Starter::Departure_Conditional(Trip_Starter* starter, Event_Response& response) {
  starter->release_arrived_vehicles();
  while (starter->next_departure() <= World::Instance().revision()) starter->start_next_trip();
  response.next_revision = starter->next_departure();
}

Revision Trip_Starter::next_departure() const {
  // No trip is left, so the starter isn't due again. This also ends the loop in
  // Departure_Conditional().
  if (next_ >= trips_.size()) return __revision_omega;
  return Revision::raw(Time_To_Timestep(Seconds(trips_[next_].departure)), sub_iteration::vehicle_departure);
}

void Trip_Starter::start_next_trip() {
  // The first of 8 starters takes the positions 0, 8, 16 and so on. Moving on before the trip is
  // tried means that one without a route isn't tried again.
  const std::size_t position = std::exchange(next_, next_ + stride_);
  const Vehicle_Trip& trip = trips_[position];
  const Vehicle_Use use = is_freight_vehicle(trip.mode) ? Vehicle_Use::freight : Vehicle_Use::other;
  // Positions in the shared list differ between starters, and so do the ids. They fit 32 bits for
  // up to some 647 million trips.
  auto vehicle =
      std::make_unique<Vehicle>(first_vehicle_id + static_cast<std::int32_t>(position), use, kinds_.at(trip.mode));
  vehicle->follow(plan_of(trip));

  // The vehicle owns the plan by now, so it is fetched back from there.
  Movement_Plan& plan = *vehicle->movement_plan();
  if (!Routing_Request::find_route(plan, trip.departure)) {
    Log::warnStream() << Table_Row{"Trip", trip.id}.at("destination") << "no route leads there.";
    ++trips_without_route_;
    // Leaving here destroys the vehicle together with its plan, before any link has heard of it.
    return;
  }
  plan.origin_link->traffic->_accept_vehicle_from_origin(*vehicle);
  // Moves the pointer alone. The vehicle stays at the address at which the link has accepted it.
  vehicles_.push_back(std::move(vehicle));
}

// Only looks for them when the number of vehicles has doubled, so that each vehicle is looked at a few times at most.
void Trip_Starter::release_arrived_vehicles() {
  // If 300 were kept last time, the next search waits until there are 600.
  if (vehicles_.size() < 2 * vehicles_kept_) return;
  std::erase_if(vehicles_, [](const auto& vehicle) { return vehicle->status == Vehicle_Status::unloaded; });
  vehicles_kept_ = vehicles_.size();
}

Vehicle_Trips::Vehicle_Trips() {
  const io::Database demand = io::open_sqlite_database_single(the_scenario().input_demand_database_name);
  // The rows are only read, so the transaction is left to roll back when the constructor ends. The
  // count below uses its connection.
  odb::transaction never_committed(demand->begin());
  const auto add = [&](const io::Trip_Row& record) {
    const Vehicle_Trip trip = checked(record);
    // The start of the run belongs to it, its end doesn't.
    if (trip.departure >= 0 && trip.departure < End_Time_t().value())
      trips_.push_back(trip);
    else
      ++trips_outside_run_;
  };
  io::for_each_row<io::Trip_Row>(demand, "Trip", add, without_a_person);
  io::Statement all(never_committed.connection(), "SELECT COUNT(*) FROM Trip");
  all.step();
  // What the filter left out: of 1,000 rows with 300 taken and 20 outside the run, 680 name a
  // person.
  trips_of_persons_ = all.integer(0) - static_cast<std::int64_t>(trips_.size()) - trips_outside_run_;
  // A starter looks no further than its next trip, so an earlier one behind it would leave late.
  // The id settles ties, so that the order doesn't hang on that of the rows.
  std::ranges::sort(trips_, {}, [](const Vehicle_Trip& trip) { return std::tuple(trip.departure, trip.id); });

  constexpr std::size_t starters_a_worker = 4;
  // With 8 workers there are 32 starters, but for 10 trips only 10, so that none is without a
  // trip.
  const std::size_t count = std::min(trips_.size(), starters_a_worker * World::Instance().num_threads());
  Trip_Starter::component_manager->objects_per_block = 1;  // the engine shares work out by blocks
  // The starters keep a reference to `trips_`, so the list has to be complete by now, and this
  // object has to stay where it is.
  for (std::size_t first = 0; first < count; ++first)
    starters_.push_back(Make_Owned<Trip_Starter>(trips_, first, count));
}

void Vehicle_Trips::print_summary() const {
  int without_route = 0;
  // Each starter counts for itself, so the workers share no counter during the run. The sum is
  // taken here.
  for (const auto& starter : starters_) without_route += starter->trips_without_route();
  if (without_route > 0) std::printf("Rows of \"Trip\" without a route: %d\n", without_route);
  if (trips_outside_run_ > 0) std::printf("Rows of \"Trip\" that start outside the run: %d\n", trips_outside_run_);
  if (trips_of_persons_ > 0)
    std::printf("Rows of \"Trip\" that name a person, who travels by \"Planned_Activity\" alone: %lld\n",
                static_cast<long long>(trips_of_persons_));
}

}  // namespace day
