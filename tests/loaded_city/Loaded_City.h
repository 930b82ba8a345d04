#pragma once

#include <cstdint>
#include <vector>

#include "city/City.h"
#include "quendar.h"
#include "quendar/Region.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace city {

// A city written to a temporary folder and started up there, in the way of `load`; one at a time. While it lives that
// folder is the working directory, and the functions of quendar.h answer from it. Throws what start-up throws.
class Loaded_City {
 public:
  explicit Loaded_City(const City& city, const quendar::Start_Settings& settings = {})
      : region_(city.write(folder.path()), settings) {}

  // Runs the day of a city that was started with `Start_Settings::for_a_day`.
  void run() { region_.run(); }

  Scenario& scenario() const { return region_.scenario(); }
  Network& network() const { return region_.network(); }

  const support::Log_Capture log;
  const support::Temporary_Folder folder;

 private:
  support::Working_Directory inside_{folder.path()};
  quendar::Region region_;
};

// The answer of a route function.
struct Route {
  float cost = 0;
  std::vector<std::uint32_t> links;
  std::vector<float> times;
};

// Calls one of the three route functions, with room for any route.
Route ask(decltype(&compute_route) function, int origin, int destination, int departure = 0, int mode = QUENDAR_SOV);

}  // namespace city
