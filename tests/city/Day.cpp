#include "city/Day.h"

#include "city/Charging.h"
#include "city/Choice_Models.h"
#include "city/Operations.h"
#include "city/Population.h"
#include "city/Transit.h"
#include "city/Vehicle_Trips.h"

namespace city {
namespace {

constexpr int minute = 60, hour = 3600;

// Heavy rain on the whole city, and an accident that takes a lane of an arterial. Times count from the run's start.
void add_rain_and_accident(City& city, int rain_start, int accident_start) {
  constexpr int whole_network = -1, arterial = 2;
  add_event(city, {.event = "Weather", .start_time = rain_start, .end_time = rain_start + 2 * hour}, {whole_network},
            {{"type", "rain"}, {"precipm", "0.3"}});
  add_event(city, {.event = "Accident", .start_time = accident_start, .end_time = accident_start + 30 * minute},
            {city.grid.east_street(city.grid.size / 2 - 1, arterial)}, {{"lanes_closed", "1"}});
}

City city_with_travellers(int size) {
  City city({.size = size, .zone_size = 4, .uneven = true});
  add_transit(city);
  add_travellers(city);
  return city;
}

}  // namespace

City city_for_persons(const Grid& grid) {
  City city(grid);
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  city.scenario["skim_interval_endpoint_minutes"] = "[0, 1440]";
  city.scenario["skim_seed"] = "1";
  city.scenario["write_demand_to_database"] = "true";
  add_charging(city);
  add_choice_models(city);
  add_car_types(city);
  return city;
}

void add_travellers(City& city) {
  constexpr int persons_a_block = 20;
  city.scenario["output_directory"] = R"("results")";
  city.scenario["write_demand_to_database"] = "true";
  city.scenario["write_planned_activity_table"] = "true";
  city.scenario["simulate_parking"] = city.scenario["use_micromobility"] = city.scenario["use_tnc_system"] = "true";
  city.scenario["seed"] = city.scenario["skim_seed"] = "1";
  // A new city has no skims to read: the period that ends at 0 gives its first day some.
  city.scenario["skim_interval_endpoint_minutes"] = "[0, 360, 540, 900, 1140, 1440]";
  city.scenario["write_skim_tables"] = "true";
  city.scenario["output_link_moe_for_assignment_interval"] = "true";
  city.scenario["output_turn_movement_moe_for_assignment_interval"] = "true";
  // Without it the streets can block each other for good after an accident.
  city.scenario["maximum_link_delay_ratio"] = "200";
  add_charging(city);
  add_choice_models(city);
  add_population(city, persons_a_block * city.grid.size * city.grid.size);
  add_vehicle_trips(city);
}

City city_with_a_day(int size) {
  City city = city_with_travellers(size);
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  add_rain_and_accident(city, 16 * hour, 8 * hour);
  return city;
}

City city_with_a_morning(int size) {
  City city = city_with_travellers(size);
  city.scenario["starting_time_hh_mm"] = R"("07:00")";
  city.scenario["ending_time_hh_mm"] = R"("09:00")";
  city.scenario["skim_interval_endpoint_minutes"] = "[0, 60, 1440]";
  add_rain_and_accident(city, 90 * minute, 45 * minute);
  return city;
}

}  // namespace city
