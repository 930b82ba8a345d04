// The library as a host meets it: a file that is opened at run time.
#include <dlfcn.h>
#include <gmock/gmock.h>

#include <atomic>
#include <cfloat>
#include <thread>

#include "loaded_city/Loaded_City.h"

using namespace city;
using testing::HasSubstr;
using velmora::World;

namespace {

// Runs in a process of its own, which ends with the region still loaded.
void act_as_host(const std::filesystem::path& folder, const std::filesystem::path& scenario) {
  // The working directory differs from the model's folder, so the model must be found through the
  // scenario's path. The log is written below this directory, where the parent reads it.
  std::filesystem::current_path(folder);
  void* const library = dlopen(LIBRARY_FILE, RTLD_NOW);
  ASSERT_NE(library, nullptr) << dlerror();
  // The types come from the header, the addresses from the opened file. The :: is needed because
  // the new variable is already in scope in its own initialiser and would hide the function.
  const auto load = reinterpret_cast<decltype(&::load)>(dlsym(library, "load"));
  const auto route = reinterpret_cast<decltype(&compute_route)>(dlsym(library, "compute_route"));
  const auto by_mode = reinterpret_cast<decltype(&compute_route)>(dlsym(library, "compute_multimodal_route"));
  ASSERT_TRUE(load && route && by_mode && dlsym(library, "compute_location_route"));
  // C++ functions are looked up by their mangled names, so a change to a namespace or parameter
  // type breaks these lookups.
  EXPECT_TRUE(dlsym(library,
                    "_ZN14API_Components15Implementations23TrafficAPIFunctionsImpl14register_callsERN7velmora"
                    "19TrafficAPIFunctionsE"));

  // Before anything is loaded, queries must already answer, with the same costs as for a missing
  // route: FLT_MAX and -1.
  EXPECT_EQ(ask(route, 2, 6).cost, FLT_MAX);
  EXPECT_EQ(ask(by_mode, 1, 2).cost, -1);
  // The two failed attempts must not use up the single load that is allowed; after the success a
  // further call is refused.
  EXPECT_FALSE(load(0, nullptr, nullptr));
  EXPECT_FALSE(load(0, nullptr, "absent.json"));
  EXPECT_TRUE(load(0, nullptr, scenario.c_str()));
  EXPECT_FALSE(load(0, nullptr, scenario.c_str()));
  EXPECT_THAT(ask(route, 2, 6).links, testing::ElementsAre(2, 6));
  EXPECT_THROW(ask(by_mode, 1, 999), std::runtime_error);

  const auto world = reinterpret_cast<decltype(&World::Instance)>(dlsym(library, "_ZN7velmora5World8InstanceEv"));
  // A member function is called here as a plain function with the object as its first argument,
  // which relies on the platform's calling convention.
  const auto initialise = reinterpret_cast<void (*)(World*, const velmora::Simulation_Configuration&)>(
      dlsym(library, "_ZN7velmora5World21Initialize_SimulationERKNS_24Simulation_ConfigurationE"));
  const auto turn = reinterpret_cast<void (*)(World*, std::filesystem::path)>(
      dlsym(library, "_ZN7velmora5World13Start_TurningENSt10filesystem7__cxx114pathE"));
  ASSERT_TRUE(world && initialise && turn);
  initialise(&world(), quendar::Start_Settings::for_a_day(4).world);
  turn(&world(), folder);
  EXPECT_EQ(world().revision(), velmora::__revision_omega) << "a world that is initialised anew is empty";
  // Setting up and turning the world after the load must not cost the host its routes.
  EXPECT_THAT(ask(route, 2, 6).links, testing::ElementsAre(2, 6));
  EXPECT_FALSE(ask(by_mode, 1, 36).links.empty());
}

TEST(Shared_Library, LoadsOnceFromAnyWorkingDirectoryAndMayBeTriedAgainAfterAFailure) {
  const support::Temporary_Folder model, elsewhere;
  const auto scenario = City().write(model.path());
  // EXPECT_EXIT runs this in a child process, whose failed expectations count here only through
  // the exit code. An ASSERT that returns early also ends in that std::exit.
  EXPECT_EXIT((act_as_host(elsewhere.path(), scenario), std::exit(HasFailure())), testing::ExitedWithCode(0), "");
  const std::string log = support::read_file(elsewhere / "log/quendar.log");
  EXPECT_THAT(log, HasSubstr("absent.json"));
  EXPECT_THAT(log, HasSubstr("error loading the network"));
  EXPECT_THAT(log, HasSubstr("load was called again"));
}

// Ends the process while three of its four threads still ask.
void load_and_ask_from_threads(const std::filesystem::path& folder, const std::filesystem::path& scenario) {
  std::filesystem::current_path(folder);
  void* const library = dlopen(LIBRARY_FILE, RTLD_NOW);
  ASSERT_NE(library, nullptr) << dlerror();
  const auto load = reinterpret_cast<decltype(&::load)>(dlsym(library, "load"));
  const auto route = reinterpret_cast<decltype(&compute_route)>(dlsym(library, "compute_location_route"));
  std::atomic<int> loaded = 0, tried = 0, without_route = 0, answered = 0;
  for (int i = 0; i < 3; ++i) {
    // The threads loop without end, hence detach. They refer to locals of this function, which
    // stay valid because std::exit does not return or unwind this frame.
    std::thread([&, route] {
      loaded += load(0, nullptr, scenario.c_str());
      ++tried;
      // The first answer counts separately: even a thread whose load returned false must find a
      // route, so load may not return before the region is ready.
      for (without_route += ask(route, 1, 36).links.empty();; ++answered) ask(route, 1, 36);
    }).detach();
  }
  while (tried < 3 || answered < 1000) std::this_thread::yield();
  // Exactly one of the three loads may succeed. Exit handlers and static destructors now run while
  // the threads go on asking.
  std::exit(loaded == 1 && without_route == 0 ? 0 : 1);
}

TEST(Shared_Library, LoadsOnceFromSeveralThreadsAndEndsWhileTheyAsk) {
  const support::Temporary_Folder model, elsewhere;
  const auto scenario = City().write(model.path());
  // The outcome depends on timing, so the race is repeated, each time in a fresh process.
  for (int i = 0; i < 3; ++i)
    EXPECT_EXIT(load_and_ask_from_threads(elsewhere.path(), scenario), testing::ExitedWithCode(0), "");
}

}  // namespace
