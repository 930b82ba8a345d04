/*
 * Prints the closing report of a run, piece by piece and in a fixed order. The figures come from
 * counters that the simulation kept in memory, from the demand database through the helpers of the
 * other summaries, and from the run's own files. The warnings are read back from the log, grouped
 * by their wording and printed last, in the order in which they first turned up.
 */
#include "Summary.h"

#include <algorithm>
#include <cctype>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>
#include <string>
#include <vector>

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
  // Also keeps the percentages below from dividing by zero.
  if (made == 0) return;
  std::printf("\nOf all %ld activities that people planned\n", made);
  const auto print = [&](std::int64_t count, const std::string& fate) {
    if (count > 0) std::printf("%9ld %6.2f%%  %s\n", count, 100.0 * count / made, fate.c_str());
  };
  print(plans.carried_out, "took place");
  print(plans.still_ahead(), "were still ahead when the run ended");
  // The position in `refused` is the status itself, which is how a count finds its reason.
  // Position 0 is left out.
  for (std::size_t status = 1; status < plans.refused.size(); ++status)
    print(plans.refused[status], "were refused: " + std::string(reason_of(static_cast<PLANNING_STATUS>(status))));
}

void print_results() {
  const fs::path& folder = the_scenario().output_directory;
  // A set, because a directory is listed in no particular order.
  std::set<std::string> names;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder))
    names.insert(entry.path().filename().string() + (entry.is_directory() ? "/" : ""));
  std::printf("\nThe results lie in %s:\n ", folder.c_str());
  for (const std::string& name : names) std::printf(" %s", name.c_str());
  std::printf("\n");
}

struct Warning {
  std::string first;
  int count;
};

// Those that differ by their numbers alone, such as the same one about many places, are counted as one.
std::vector<Warning> read_warnings(const fs::path& file) {
  // The vector keeps the order of first appearance, and the map finds a warning's position in it
  // by its words without digits. A log that can't be opened gives no warnings.
  std::vector<Warning> warnings;
  std::map<std::string, std::size_t> by_words;
  std::ifstream log(file);
  for (std::string line; std::getline(log, line);) {
    if (line.find(" WARN] ") == std::string::npos && line.find(" ERROR] ") == std::string::npos) continue;
    // The search can't fail here, as both marks above end in "] ".
    const std::string text = line.substr(line.find("] ") + 2);
    std::string words = text;
    std::erase_if(words, [](unsigned char letter) { return std::isdigit(letter); });
    // "Link 12 is closed" and "Link 7 is closed" are the same without their digits. The first adds
    // an entry at the end of the vector, and the second finds it and raises its count to 2.
    const auto [known, is_new] = by_words.try_emplace(words, warnings.size());
    if (is_new) warnings.push_back({text, 0});
    ++warnings[known->second].count;
  }
  return warnings;
}

// The first ones, which come from the start, tell what is wrong with the inputs.
void print_warnings() {
  constexpr std::size_t printed = 8;
  constexpr int longest = 400;  // letters: some list every link
  const fs::path file = velmora::Log::get_output_folder() / "quendar.log";
  const std::vector<Warning> warnings = read_warnings(file);
  if (!warnings.empty()) std::printf("\nWarnings in %s:\n", file.c_str());
  for (std::size_t i = 0; i < std::min(printed, warnings.size()); ++i) {
    const auto& [first, count] = warnings[i];
    std::printf("  %.*s%s", longest, first.c_str(), first.size() > longest ? "..." : "");
    if (count > 1) std::printf(" (and %d like it)", count - 1);
    std::printf("\n");
  }
  // Counts kinds, not lines: of 11 kinds, 8 are printed and "3 more" are announced.
  if (warnings.size() > printed) std::printf("  and %zu more\n", warnings.size() - printed);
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
