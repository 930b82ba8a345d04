// Writes a generated city, through the library's own record classes, for the example hosts to load.
#include <cstdlib>
#include <exception>
#include <iostream>
#include <string_view>

#include "city/Day.h"
#include "city/Transit.h"
#include "core/Logging.h"

namespace {

city::City city_for_routes(int size) {
  city::City city({.size = size, .zone_size = 4, .uneven = true});
  city::add_transit(city);
  return city;
}

}  // namespace

int main(int count, char** arguments) try {
  const std::string_view kind = count > 1 ? arguments[1] : "";
  const int size = count == 4 ? std::atoi(arguments[3]) : 16;
  if (count < 3 || count > 4 || (kind != "routes" && kind != "day") || size < 6 || size > 400) {
    std::cerr << "Usage: make_city routes|day FOLDER [NODES_A_SIDE, from 6 to 400]\n";
    return 2;
  }
  velmora::Log::setup_test_logger();

  const auto scenario = (kind == "day" ? city::city_with_a_day(size) : city_for_routes(size)).write(arguments[2]);
  std::cout << "Wrote " << scenario.string() << ": a city of " << size << " x " << size
            << " corners, 200 m apart, with buses, subways and bicycle docks.\nIts locations count row by row, from 1 "
            << "in the south-west to " << size * size << " in the north-east.\n";
} catch (const std::exception& error) {
  std::cerr << "make_city: " << error.what() << '\n';
  return 1;
}
