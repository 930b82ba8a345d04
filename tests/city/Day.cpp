#include "city/Day.h"

#include "city/Charging.h"
#include "city/Choice_Models.h"
#include "city/Population.h"
#include "city/Transit.h"
#include "city/Vehicle_Trips.h"

namespace city {

City city_with_a_day(int size) {
  constexpr int persons_a_block = 20;
  City city({.size = size, .zone_size = 4, .uneven = true});
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  city.scenario["output_directory"] = R"("results")";
  city.scenario["write_demand_to_database"] = "true";
  city.scenario["write_planned_activity_table"] = "true";
  city.scenario["simulate_parking"] = city.scenario["use_micromobility"] = "true";
  city.scenario["seed"] = city.scenario["skim_seed"] = "1";
  // A new city has no skims to read: the period that ends at 0 gives its first day some.
  city.scenario["skim_interval_endpoint_minutes"] = "[0, 360, 540, 900, 1140, 1440]";
  city.scenario["write_skim_tables"] = "true";
  add_transit(city);
  add_charging(city);
  add_choice_models(city);
  add_population(city, persons_a_block * size * size);
  add_vehicle_trips(city);
  return city;
}

}  // namespace city
