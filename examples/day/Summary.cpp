#include "Summary.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>

#include "Day.h"
#include "Ride_Hailing.h"
#include "Travel_Summary.h"
#include "core/Clock.h"
#include "core/Logging.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"

namespace day {
namespace {

namespace fs = std::filesystem;

void print_results() {
  const fs::path& folder = the_scenario().output_directory;
  std::set<std::string> names;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    names.insert(entry.path().filename().string() + (entry.is_directory() ? "/" : ""));
  std::printf("\nThe results lie in %s:\n ", folder.c_str());
  for (const std::string& name : names) std::printf(" %s", name.c_str());
  std::printf("\n");
}

void print_warnings() {
  const fs::path file = velmora::Log::get_output_folder() / "quendar.log";
  std::ifstream log(file);
  int warnings = 0;
  for (std::string line; std::getline(log, line);) warnings += line.find("WARN]") != std::string::npos;
  if (warnings > 0) std::printf("Warnings in %s: %d\n", file.c_str(), warnings);
}

}  // namespace

void print_summary(const Day& day, double wall_seconds) {
  const int workers = velmora::World::Instance().num_threads();
  std::printf("\n%.1f hours took %.1f s on %d worker%s.\n", velmora::End_Time_t().value() / 3600, wall_seconds, workers,
              workers == 1 ? "" : "s");
  print_day_of_a_household();
  print_trips_by_mode();
  print_how_trips_ended();
  day.vehicle_trips().print_summary();
  print_hailed_rides();
  print_results();
  print_warnings();
}

}  // namespace day
