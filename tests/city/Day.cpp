#include "city/Day.h"

#include "city/Charging.h"
#include "city/Transit.h"

namespace city {

City city_with_a_day(int size) {
  City city({.size = size, .zone_size = 4, .uneven = true});
  city.scenario["ending_time_hh_mm"] = R"("24:00")";
  city.scenario["output_directory"] = R"("results")";
  city.scenario["write_demand_to_database"] = "true";
  city.scenario["seed"] = city.scenario["skim_seed"] = "1";
  add_transit(city);
  add_charging(city);
  return city;
}

}  // namespace city
