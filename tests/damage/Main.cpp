// Loads copies of the small city in which something is broken at random, each in a process of its own. `load` has to
// refuse with a reason in the log, or to accept and then answer routes: no crash, no hang, no memory without bound.
//
//   test_damage CASES [FIRST_SEED]      with one case, what the library prints is shown
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>

#include "Damage.h"
#include "Model_Files.h"
#include "core/Fatal_Error.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"

namespace fs = std::filesystem;

namespace {

// The exit codes of a case; any other end is a fault.
constexpr int loaded = 40;
constexpr int refused = 41;

constexpr unsigned most_seconds = 120;
constexpr long most_kilobytes = 1 << 20;

void check(const city::Route& route) {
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
    if (!network.get_location_by_uuid(from, true) || !network.get_location_by_uuid(to, true)) continue;
    for (int mode = 0; mode <= 32; ++mode) check(city::ask(compute_multimodal_route, from, to, eight_o_clock, mode));
  }
}

int try_model() {
  const support::Log_Capture log;
  if (load(0, nullptr, "scenario.json")) {
    ask_routes();
    return loaded;
  }
  const bool has_reason = log.count("ERROR ") > 1 && !log.contains("Message: \n") && !log.contains("bad_alloc");
  return has_reason ? refused : EXIT_FAILURE;
}

// How the case ended: `loaded`, `refused`, or else the status of the process, negated.
int run_apart(const fs::path& folder, bool quiet) {
  std::fflush(nullptr);
  if (fork() == 0) {
    fs::current_path(folder);
    if (quiet && !std::freopen("/dev/null", "w", stdout)) std::_Exit(EXIT_FAILURE);
    alarm(most_seconds);
#ifndef __SANITIZE_ADDRESS__  // which reserves terabytes, and refuses absurd allocations by itself
    const rlimit address_space{8L << 30, 8L << 30};
    setrlimit(RLIMIT_AS, &address_space);
#endif
    const int outcome = try_model();
    std::fflush(nullptr);
    std::_Exit(outcome);
  }
  int status = 0;
  rusage usage{};
  if (wait3(&status, 0, &usage) < 0) throw std::runtime_error("A case could not be started.");
  const int code = WIFEXITED(status) && usage.ru_maxrss < most_kilobytes ? WEXITSTATUS(status) : 0;
  return code == loaded || code == refused ? code : -status;
}

}  // namespace

int main(int count, char** arguments) {
  const unsigned cases = count > 1 ? std::stoul(arguments[1]) : 300;
  const unsigned first_seed = count > 2 ? std::stoul(arguments[2]) : 1;
  const support::Temporary_Folder folder;
  write_model(folder / "sound");
  // The first stack trace reads the program's debug information; every case inherits that.
  support::error_of([] { THROW_FATAL_ERROR("warming up"); });

  const auto fresh_copy = [&] {
    fs::remove_all(folder / "case");
    fs::copy(folder / "sound", folder / "case");
    return folder / "case";
  };
  if (run_apart(fresh_copy(), true) != loaded) {
    run_apart(fresh_copy(), false);
    std::puts("The city doesn't load and answer even without damage.");
    return EXIT_FAILURE;
  }

  unsigned accepted = 0;
  unsigned faults = 0;
  for (unsigned seed = first_seed; seed < first_seed + cases; ++seed) {
    const std::string what = damage(fresh_copy(), seed);
    const int outcome = run_apart(folder / "case", cases > 1);
    const bool fault = outcome != loaded && outcome != refused;
    accepted += outcome == loaded;
    faults += fault;
    if (fault) std::printf("FAULT, status %#x: ", -outcome);
    if (fault || cases == 1) std::printf("seed %u, %s\n", seed, what.c_str());
  }
  std::printf("%u cases: %u loaded, %u refused, %u faults\n", cases, accepted, cases - accepted - faults, faults);
  return faults ? EXIT_FAILURE : EXIT_SUCCESS;
}
