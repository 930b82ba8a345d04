// Uses copies of the small city in which something is broken at random, each in a process of its own. `load` has to
// refuse with a reason in the log, or to accept and then answer routes; some minutes of its day have to end well or
// with a message. No crash, no hang, no memory without bound.
//
//   test_damage CASES [FIRST_SEED]      with one case, what the library prints is shown
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

#include "Damage.h"
#include "Model_Files.h"
#include "Trials.h"
#include "core/Fatal_Error.h"
#include "support/Log_Capture.h"
#include "support/Temporary_Folder.h"

namespace fs = std::filesystem;

namespace {

constexpr unsigned most_seconds = 120;
constexpr long most_kilobytes = 1 << 20;

// A case takes the one or the other by its seed.
constexpr const char* flow_models[] = {"MESOSCOPIC", "LAGRANGIAN"};

struct Trial {
  const char* name;
  Outcome (*make)();
  unsigned went_well = 0;
  unsigned refused = 0;
};

// How it ended: `went_well`, `refused`, or else the status of the process, negated.
int run_apart(const Trial& trial, const fs::path& folder, bool quiet) {
  std::fflush(nullptr);
  if (fork() == 0) {
    fs::current_path(folder);
    if (quiet && !std::freopen("/dev/null", "w", stdout)) std::_Exit(EXIT_FAILURE);
    alarm(most_seconds);
#ifndef __SANITIZE_ADDRESS__  // which reserves terabytes, and refuses absurd allocations by itself
    const rlimit address_space{8L << 30, 8L << 30};
    setrlimit(RLIMIT_AS, &address_space);
#endif
    const int outcome = trial.make();
    std::fflush(nullptr);
    std::_Exit(outcome);
  }
  int status = 0;
  rusage usage{};
  if (wait3(&status, 0, &usage) < 0) throw std::runtime_error("A case could not be started.");
  const int code = WIFEXITED(status) && usage.ru_maxrss < most_kilobytes ? WEXITSTATUS(status) : 0;
  return code == went_well || code == refused ? code : -status;
}

}  // namespace

int main(int count, char** arguments) {
  const unsigned cases = count > 1 ? std::stoul(arguments[1]) : 300;
  const unsigned first_seed = count > 2 ? std::stoul(arguments[2]) : 1;
  const support::Temporary_Folder folder;
  for (const char* flow_model : flow_models) write_model(folder / flow_model, flow_model);
  // The first stack trace reads the program's debug information; every case inherits that.
  support::error_of([] { THROW_FATAL_ERROR("warming up"); });

  const auto fresh_copy = [&](const char* flow_model) {
    fs::remove_all(folder / "case");
    fs::copy(folder / flow_model, folder / "case");
    return folder / "case";
  };
  Trial trials[] = {{"routes", ask_for_routes}, {"day", run_some_minutes}};
  for (const char* flow_model : flow_models) {
    for (const Trial& trial : trials) {
      if (run_apart(trial, fresh_copy(flow_model), true) == went_well) continue;
      run_apart(trial, fresh_copy(flow_model), false);
      std::printf("The trial '%s' fails even without damage.\n", trial.name);
      return EXIT_FAILURE;
    }
  }

  unsigned faults = 0;
  for (unsigned seed = first_seed; seed < first_seed + cases; ++seed) {
    const std::string what = damage(fresh_copy(flow_models[seed % std::size(flow_models)]), seed);
    if (cases == 1) std::printf("seed %u, %s\n", seed, what.c_str());
    for (Trial& trial : trials) {
      const int outcome = run_apart(trial, folder / "case", cases > 1);
      trial.went_well += outcome == went_well;
      trial.refused += outcome == refused;
      if (outcome == went_well || outcome == refused) continue;
      ++faults;
      std::printf("FAULT in %s, status %#x: seed %u, %s\n", trial.name, -outcome, seed, what.c_str());
    }
  }
  for (const Trial& trial : trials)
    std::printf("%s: %u went well, %u refused\n", trial.name, trial.went_well, trial.refused);
  std::printf("%u cases, %u faults\n", cases, faults);
  return faults ? EXIT_FAILURE : EXIT_SUCCESS;
}
