// A host that runs a whole day: it starts a region up, gives it its agents, turns it, and says what came of it.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "Day.h"
#include "Interruption.h"
#include "Options.h"
#include "Progress.h"
#include "Summary.h"
#include "core/Allocation.h"
#include "core/Logging.h"
#include "core/Long_Work.h"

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

// Returns the exit code.
int run(const Options& options) {
  const auto start = std::chrono::steady_clock::now();
  enter_folder_of(options.scenario_file);
  velmora::Long_Work::listener = [](const std::string& line) {
    std::printf("%s\n", line.c_str()), std::fflush(stdout);
  };
  Day day(options);
  const Interruption interruption;
  {
    const auto progress = velmora::Make_Owned<Progress>();
    day.run();
  }
  print_summary(day, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());

  if (interruption.signal() == 0) return EXIT_SUCCESS;
  std::fputs("day: The run was stopped before its end. The results hold what had happened by then.\n", stderr);
  return 128 + interruption.signal();  // as shells report it
}

}  // namespace
}  // namespace day

int main(int count, char** arguments) try {
  const std::vector<std::string_view> words(arguments + 1, arguments + count);
  if (words.size() != 1 || words[0] != "--help") return day::run(day::read_options(words));
  std::fputs(day::usage().c_str(), stdout);
} catch (const day::Usage_Error& error) {
  std::fprintf(stderr, "day: %s\n\n%s", error.what(), day::usage().c_str());
  return 2;
} catch (const std::exception& error) {
  std::fprintf(stderr, "day: %s\n", error.what());
  return 1;
}
