/*
 * Calls a route function with buffers of 4096 entries and cuts them to the length of the answer.
 */
#include "loaded_city/Loaded_City.h"

namespace city {

Route ask(decltype(&compute_route) function, int origin, int destination, int departure, int mode) {
  std::uint32_t count = 4096;
  Route route{0, std::vector<std::uint32_t>(count), std::vector<float>(count)};
  function(origin, destination, departure, mode, true, &route.cost, &count, route.links.data(), route.times.data());
  // `count` went in as the room and is now taken as the length.
  route.links.resize(count);
  route.times.resize(count);
  return route;
}

}  // namespace city
