#include "city/Day.h"

#include "city/Charging.h"
#include "city/Choice_Models.h"
#include "city/Operations.h"
#include "city/Population.h"
#include "city/Transit.h"
#include "city/Vehicle_Trips.h"

namespace city {
namespace {

// Heavy rain on the whole city in the afternoon, and an accident that takes a lane of an arterial in the morning peak.
void add_rain_and_accident(City& city) {
  constexpr int hour = 3600, whole_network = -1, arterial = 2;
  add_event(city, {.event = "Weather", .start_time = 16 * hour, .end_time = 18 * hour}, {whole_network},
            {{"type", "rain"}, {"precipm", "0.3"}});
  add_event(city, {.event = "Accident", .start_time = 8 * hour, .end_time = 8 * hour + hour / 2},
            {city.grid.east_street(city.grid.size / 2 - 1, arterial)}, {{"lanes_closed", "1"}});
}

}  // namespace

City city_with_a_day(int size) {
  constexpr int persons_a_block = 20;
  City city({.size = size, .zone_size = 4, .uneven = true});
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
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
  add_rain_and_accident(city);
  add_transit(city);
  add_charging(city);
  add_choice_models(city);
  add_population(city, persons_a_block * size * size);
  add_vehicle_trips(city);
  return city;
}

}  // namespace city
