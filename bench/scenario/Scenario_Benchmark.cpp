// How long it takes to read a scenario, which includes finding its databases and reading the settings in one of them.
#include <cstdio>
#include <string>

#include "Measure.h"
#include "city/City.h"
#include "scenario_manager/Options_File.h"
#include "scenario_manager/Scenario.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

int main() {
  const support::Log_Capture quiet;
  const support::Temporary_Folder folder;
  const std::string file = city::City().write(folder.path()).string();

  const double milliseconds =
      1000 * bench::best_seconds_of(200, [&] { Scenario().read_scenario_data(file, true, false); });
  std::printf("reading a scenario: %.2f ms (target: below 5)\n", milliseconds);
}
