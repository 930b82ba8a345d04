#include "Summary.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <string_view>

#include "Day.h"
#include "Ride_Hailing.h"
#include "Travel_Summary.h"
#include "activity_simulator/activities/Activity_Types.h"
#include "core/Clock.h"
#include "core/Logging.h"
#include "core/World.h"
#include "scenario_manager/Scenario.h"
#include "traveler_simulator/Demand.h"

namespace day {
namespace {

namespace fs = std::filesystem;

// So that a planner sees at once if something is missing, whatever it is.
void print_plans() {
  const velmora::Plan_Counts& plans = the_demand().plan_counts();
  const std::int64_t made = plans.made;
  if (made == 0) return;
  std::printf("\nOf all %ld activities that people planned\n", made);
  const auto print = [&](std::int64_t count, const std::string& fate) {
    if (count > 0) std::printf("%9ld %6.2f%%  %s\n", count, 100.0 * count / made, fate.c_str());
  };
  print(plans.carried_out, "took place");
  print(plans.still_ahead(), "were still ahead when the run ended");
  for (std::size_t status = 1; status < plans.refused.size(); ++status)
    print(plans.refused[status], "were refused: " + std::string(reason_of(static_cast<PLANNING_STATUS>(status))));
}

void print_results() {
  const fs::path& folder = the_scenario().output_directory;
  std::set<std::string> names;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    names.insert(entry.path().filename().string() + (entry.is_directory() ? "/" : ""));
  std::printf("\nThe results lie in %s:\n ", folder.c_str());
  for (const std::string& name : names) std::printf(" %s", name.c_str());
  std::printf("\n");
}

// The first ones, which come from the start, tell what is wrong with the inputs.
void print_warnings() {
  constexpr int printed = 5;
  const fs::path file = velmora::Log::get_output_folder() / "quendar.log";
  std::ifstream log(file);
  int warnings = 0;
  for (std::string line; std::getline(log, line);) {
    if (line.find(" WARN] ") == std::string::npos && line.find(" ERROR] ") == std::string::npos) continue;
    if (warnings == 0) std::printf("\nWarnings in %s:\n", file.c_str());
    if (warnings++ < printed) std::printf("  %s\n", line.substr(line.find("] ") + 2).c_str());
  }
  if (warnings > printed) std::printf("  and %d more\n", warnings - printed);
}

}  // namespace

void print_summary(const Day& day, double wall_seconds) {
  const int workers = velmora::World::Instance().num_threads();
  std::printf("\n%.1f hours took %.1f s on %d worker%s.\n", velmora::End_Time_t().value() / 3600, wall_seconds, workers,
              workers == 1 ? "" : "s");
  print_day_of_a_household();
  print_plans();
  print_trips_by_mode();
  print_how_trips_ended();
  day.vehicle_trips().print_summary();
  print_hailed_rides();
  print_results();
  print_warnings();
}

}  // namespace day
