/*
 * Builds the city that the ride-hailing tests share and drives it from a script. Cars are put in
 * place and orders are scheduled before run(), which plays the day and checks rules that hold for
 * any test. What happened is then read from the demand database, where legs_of() turns a car's
 * trips into a short string.
 */
#include "Cab_City.h"

#include <utility>

#include "city/Charging.h"
#include "database_schema/demand/Vehicles.h"
#include "io/Tables.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"
#include "support/Test_Database.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace city {

City cab_city() {
  City city(grid);
  city.scenario["starting_time_hh_mm"] = R"("06:00")";
  city.scenario["ending_time_hh_mm"] = R"("07:00")";
  city.scenario["write_demand_to_database"] = city.scenario["use_tnc_system"] = "true";
  city.scenario["seed"] = city.scenario["skim_seed"] = "1";
  city.scenario["skim_interval_endpoint_minutes"] = "[0]";
  add_plug_types(city);
  add_station(city, {1, grid.location(8, 0), Station::for_fleets, {0, 0, 2}, 1});
  return city;
}

City cab_city_with_an_island(Point place) {
  City city = cab_city();
  city.scenario.erase("skim_interval_endpoint_minutes");
  const int street = grid.street_of_location(place.x, place.y);
  // Turns out of the street are kept, so a car standing there could leave, but none can drive in.
  std::erase_if(city.rows<io::Connect>(),
                [=](const io::Connect& turn) { return static_cast<int>(turn.to_link) == street; });
  return city;
}

float Rider::alighted(const velmora::Drop_Off& drop_off) {
  constexpr float walk = 120;
  // Indexed by the value of drop_off.end, so the order has to follow that enumeration.
  static constexpr const char* ends[] = {"alighted", "jammed", "stranded", "cut short"};
  story += ends[static_cast<int>(drop_off.end)];
  for (const Trajectory_Unit& unit : *drop_off.path) links.push_back(unit.link->uuid);
  // The walk is a flat 120 unless the rider is set down where the walk would end.
  return drop_off.walk_from == drop_off.walk_to ? 0 : walk;
}

// The members are built in the order of their declaration. The city has to be loaded first, since
// the operator and the chooser are taken from what loading sets up.
Cab_City::Cab_City(const City& city, int workers, Idle_Structure idle)
    : loaded(city, quendar::Start_Settings::for_a_day(workers)),
      cabs(TNC_Operator::add("Cabs", Types::person, idle)),
      chooser(*MasterType_IntegratedModel::tnc_operators) {}

TNC_Vehicle& Cab_City::add_car(Point stand, Car_Description description) {
  // Static, because the description keeps a pointer to it.
  static constexpr velmora::Vehicle_Characteristics sedan;
  description.record = std::make_shared<io::Vehicle>();
  std::vector rows = {description.record};
  // Storing the record gives it the vehicle_id that becomes the car's id below, so this has to
  // come first.
  io::persist_vector(the_run_files().demand_db, rows, "Vehicle");
  description.id = static_cast<std::int32_t>(description.record->vehicle_id);
  description.characteristics = &sedan;
  description.location = &location(stand);
  return cabs.add_vehicle(description);
}

Rider& Cab_City::order(int second, Point from, Point to, std::function<void(TNC_Request&)> change) {
  // The size is read before the rider is added, so the first gets -1, the second 0 and the third
  // 1. Riders live in a deque because the script and the caller keep references, which growth at
  // the end leaves valid.
  Rider& rider = riders_.emplace_back(std::ssize(riders_) - 1);
  script.at(second, [=, this, &rider] {
    auto request = velmora::Make_Owned<TNC_Request>(place(from), place(to), &rider);
    // The choice comes before `change`, so a test can override any part of it. The request then
    // goes to this operator, whichever one was chosen.
    chooser._Choose_Operator(*request, Types::person);
    if (change) change(*request);
    cabs._assign_TNC(std::move(request));
  });
  return rider;
}

Activity_Location& Cab_City::location(Point node) const {
  return *loaded.network().get_location_by_uuid(grid.location(node.x, node.y));
}

void Cab_City::run() {
  loaded.run();
  const std::string orders = std::to_string(riders_.size());
  // Equal counts mean that no order was lost or stored twice, and that no two share an id.
  EXPECT_EQ(ask("SELECT count(*), count(DISTINCT TNC_request_id) FROM TNC_Request"), orders + '|' + orders);
  // Looks for trips that begin before the car's previous one ended, or that end before they begin.
  // A car's first trip has no predecessor, and the comparison with NULL leaves it out.
  EXPECT_EQ(ask(R"(SELECT * FROM (SELECT start, "end", lag("end") OVER (PARTITION BY vehicle ORDER BY TNC_trip_id_int)
                                  AS since FROM TNC_Trip) WHERE start < since OR "end" < start)"),
            "");
  for (const auto& car : cabs.vehicles()) EXPECT_TRUE(car->stops().empty());
}

std::string Cab_City::ask(const std::string& sql) const { return support::run_sql(the_run_files().demand_db, sql); }

std::string Cab_City::legs_of(int car) const {
  // The final statuses are negative and select a letter by position: -1 gives p, -2 gives d, -4
  // gives e. The inner ordering puts the letters in the order of the trips.
  return ask(R"(SELECT group_concat(legs, ' ') FROM (
                  SELECT group_concat(substr('pdrescg', -final_status, 1), '') AS legs
                  FROM (SELECT * FROM TNC_Trip ORDER BY TNC_trip_id_int) WHERE vehicle = )" +
             std::to_string(car) + " GROUP BY tour ORDER BY tour)");
}

}  // namespace city
