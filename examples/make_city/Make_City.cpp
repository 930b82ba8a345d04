// Writes a generated city, through the library's own record classes, for the example hosts to load.
#include <cstdlib>
#include <exception>
#include <iostream>
#include <string_view>
#include <vector>

#include "city/Day.h"
#include "city/Transit.h"
#include "core/Logging.h"

namespace {

constexpr const char* usage = R"(Usage: make_city routes|day FOLDER [NODES_A_SIDE, from 6 to 400] [OPTION...]
  --short        a day from 7:00 to 9:00
  --lagrangian   with that flow model in place of the mesoscopic one
)";

city::City city_for_routes(int size) {
  city::City city({.size = size, .zone_size = 4, .uneven = true});
  city::add_transit(city);
  return city;
}

}  // namespace

// The exit status is 2 for a wrong call, 1 for an exception and 0 otherwise.
int main(int count, char** arguments) try {
  std::vector<std::string_view> words(arguments + 1, arguments + count);
  // Options are taken out before the words are counted, so they may stand anywhere: `day --short
  // out 20` leaves `day`, `out` and `20`.
  const bool is_short = std::erase(words, "--short") > 0;
  const bool is_lagrangian = std::erase(words, "--lagrangian") > 0;
  // `atoi` gives 0 for a word that is no number, and the range check below rejects that. The words
  // come from `arguments`, so each ends in the null that `atoi` needs.
  const int size = words.size() == 3 ? std::atoi(words[2].data()) : 16;
  if (words.size() < 2 || words.size() > 3 || (words[0] != "routes" && words[0] != "day") || size < 6 || size > 400) {
    std::cerr << usage;
    return 2;
  }
  velmora::Log::setup_test_logger();

  // `routes` is tested first, so `--short` selects another city only with `day`.
  city::City city = words[0] == "routes" ? city_for_routes(size)
                    : is_short           ? city::city_with_a_morning(size)
                                         : city::city_with_a_day(size);
  // The raw string keeps the quotation marks as part of the value, unlike the bare `false` and `2`
  // below.
  if (is_lagrangian) city.scenario["traffic_model"] = R"("LAGRANGIAN")";
  // Whoever starts from this city gets the best routes by transit, from the nearest stop. Short days test the defaults.
  if (words[0] == "day" && !is_short) city.routing_model["multimodal_dijkstra"] = "false";
  if (!is_short) city.routing_model.insert({{"waitWeight", "2"}, {"rail_waitWeight", "1.5"}});
  const auto scenario = city.write(words[1]);
  // With 16 corners a side, location 17 begins the second row and 256 is the last.
  std::cout << "Wrote " << scenario.string() << ": a city of " << size << " x " << size
            << " corners, 200 m apart, with buses, subways and bicycle docks.\nIts locations count row by row, from 1 "
            << "in the south-west to " << size * size << " in the north-east.\n";
} catch (const std::exception& error) {
  std::cerr << "make_city: " << error.what() << '\n';
  return 1;
}
