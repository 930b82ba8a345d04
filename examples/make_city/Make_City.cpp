// Writes a generated city, through the library's own record classes, for the example host to load.
#include <cstdlib>
#include <exception>
#include <iostream>

#include "city/Transit.h"
#include "core/Logging.h"

int main(int count, char** arguments) try {
  const int size = count == 3 ? std::atoi(arguments[2]) : 16;
  if (count < 2 || count > 3 || size < 6 || size > 400) {
    std::cerr << "Usage: make_city FOLDER [NODES_A_SIDE, from 6 to 400]\n";
    return 2;
  }
  velmora::Log::setup_test_logger();

  city::City city({.size = size, .zone_size = 4, .uneven = true});
  city::add_transit(city);
  const auto scenario = city.write(arguments[1]);
  std::cout << "Wrote " << scenario.string() << ": a city of " << size << " x " << size
            << " corners, 200 m apart, with buses, subways and bicycle docks.\nIts locations count row by row, from 1 "
            << "in the south-west to " << size * size << " in the north-east.\n";
} catch (const std::exception& error) {
  std::cerr << "make_city: " << error.what() << '\n';
  return 1;
}
