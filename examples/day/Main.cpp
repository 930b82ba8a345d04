// A host that runs a whole day: it starts a region up, gives it its agents, turns it, and says what came of it.
#include <chrono>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <string_view>
#include <vector>

#include "Escooters.h"
#include "Freight.h"
#include "Households.h"
#include "Options.h"
#include "Progress.h"
#include "Ride_Hailing.h"
#include "Summary.h"
#include "Vehicle_Trips.h"
#include "core/Logging.h"
#include "quendar/Region.h"

namespace day {
namespace {

// Files are looked for in the working directory first, and the log starts there.
void enter_folder_of(const std::filesystem::path& scenario_file) {
  if (!is_regular_file(scenario_file)) throw std::runtime_error("There is no file " + scenario_file.string() + '.');
  std::filesystem::current_path(scenario_file.parent_path());
  if (!velmora::Log::initialize_logger("quendar.log4cpp", "quendar.log", /*append=*/false))
    throw std::runtime_error("The log can't be written in " + scenario_file.parent_path().string() + '.');
  velmora::Log::silence_console();
}

void run(const Options& options) {
  const auto start = std::chrono::steady_clock::now();
  enter_folder_of(options.scenario_file);
  velmora::Register_Components<velmora::Execution_Component_Manager<Progress>,
                               velmora::Execution_Component_Manager<Trip_Starter>>();

  quendar::Region region(options.scenario_file, quendar::Start_Settings::for_a_day(options.workers));
  add_households();
  add_freight_vehicles(options.freight_vehicles);
  add_escooters(options.escooters);
  add_ride_hailing_cars(options.ride_hailing_cars);
  const Vehicle_Trips vehicle_trips;

  const auto progress = velmora::Make_Owned<Progress>();
  region.run();
  vehicle_trips.print_summary();
  print_summary(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count(), options.workers);
}

}  // namespace
}  // namespace day

int main(int count, char** arguments) try {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  if (words.size() == 1 && words[0] == "--help")
    std::fputs(day::usage().c_str(), stdout);
  else
    day::run(day::read_options(words));
} catch (const day::Usage_Error& error) {
  std::fprintf(stderr, "day: %s\n\n%s", error.what(), day::usage().c_str());
  return 2;
} catch (const std::exception& error) {
  std::fprintf(stderr, "day: %s\n", error.what());
  return 1;
}
