/*
 * Puts the model in the working directory to use and turns the way it ends into an `Outcome`.
 * `ask_for_routes` judges a refusal by the log and lets exceptions out, so an answer that makes no
 * sense ends the process abnormally. `run_some_minutes` catches exceptions and judges them by
 * type.
 */
#include "Trials.h"

#include <cmath>
#include <cstdio>
#include <stdexcept>

#include <odb/exception.hxx>

#include "Model_Files.h"
#include "day/Day.h"
#include "day/Summary.h"
#include "loaded_city/Cars.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"

namespace {

void check(const city::Route& route) {
  // A negative cost passes only if the route has no links. The comparison below is false for NaN,
  // so it rejects such times too.
  bool sound = !std::isnan(route.cost) && (route.links.empty() || route.cost >= 0);
  for (const float time : route.times) sound = sound && time >= 0;
  if (!sound) throw std::runtime_error("A route has a time that is negative or no number.");
}

void ask_routes() {
  constexpr city::Grid grid;
  constexpr int eight_o_clock = 8 * 3600;
  check(city::ask(compute_route, grid.eastward(0, 2), grid.northward(5, 4), eight_o_clock));
  for (const auto& [from, to] :
       {std::pair{grid.location(0, 2), grid.location(2, 5)}, {grid.location(4, 0), grid.location(0, 4)}}) {
    check(city::ask(compute_location_route, from, to, eight_o_clock));
    const Network& network = *MasterType_IntegratedModel::network;
    // The damage may have removed a location. The request above is still made with it, but the
    // multimodal ones are skipped.
    if (!network.get_location_by_uuid(from, true) || !network.get_location_by_uuid(to, true)) continue;
    for (int mode = 0; mode <= 32; ++mode) check(city::ask(compute_multimodal_route, from, to, eight_o_clock, mode));
  }
}

Outcome refusal(const std::exception& error, Outcome outcome) {
  std::printf("%s\n", error.what());
  return outcome;
}

}  // namespace

Outcome ask_for_routes() {
  const support::Log_Capture log;
  if (load(0, nullptr, "scenario.json")) {
    ask_routes();
    return went_well;
  }
  // One line with "ERROR " is not enough: a second has to be there, and neither an empty message
  // nor a failed allocation counts as a reason.
  const bool has_reason = log.count("ERROR ") > 1 && !log.contains("Message: \n") && !log.contains("bad_alloc");
  return has_reason ? refused : refused_without_reason;
}

// What the standard library throws of its own accord, such as "map::at", tells a planner nothing.
Outcome run_some_minutes() try {
  const support::Log_Capture log;
  day::Day day({.scenario_file = std::filesystem::absolute("day.json"), .workers = 1, .freight_vehicles = 3});
  city::Cars host;
  // That is 1260 seconds, a minute beyond the 1200 of an unbroken day, which thus ends by itself.
  host.at(day_seconds + 60, [] { velmora::World::Instance().Stop_Mid_Simulation(); });  // if the damage made it longer
  day.run();
  day::print_summary(day, 0);
  return went_well;
} catch (const std::runtime_error& error) {
  return refusal(error, refused);
} catch (const odb::exception& error) {
  return refusal(error, refused);
} catch (const std::exception& error) {
  // Handlers are tried in order, so this one gets what is neither a runtime error nor from ODB,
  // such as `std::out_of_range` or `std::bad_alloc`.
  return refusal(error, refused_without_reason);
}
