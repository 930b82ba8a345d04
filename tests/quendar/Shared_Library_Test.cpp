// The library as a host meets it: a file that is opened at run time.
#include <dlfcn.h>
#include <gmock/gmock.h>

#include <cfloat>

#include "loaded_city/Loaded_City.h"

using namespace city;
using testing::HasSubstr;

namespace {

// Runs in a process of its own, which ends with the region still loaded.
void act_as_host(const std::filesystem::path& folder, const std::filesystem::path& scenario) {
  std::filesystem::current_path(folder);
  void* const library = dlopen(LIBRARY_FILE, RTLD_NOW);
  ASSERT_NE(library, nullptr) << dlerror();
  const auto load = reinterpret_cast<decltype(&::load)>(dlsym(library, "load"));
  const auto route = reinterpret_cast<decltype(&compute_route)>(dlsym(library, "compute_route"));
  const auto by_mode = reinterpret_cast<decltype(&compute_route)>(dlsym(library, "compute_multimodal_route"));
  ASSERT_TRUE(load && route && by_mode && dlsym(library, "compute_location_route"));

  EXPECT_EQ(ask(route, 2, 6).cost, FLT_MAX);
  EXPECT_EQ(ask(by_mode, 1, 2).cost, -1);
  EXPECT_FALSE(load(0, nullptr, nullptr));
  EXPECT_FALSE(load(0, nullptr, "absent.json"));
  EXPECT_TRUE(load(0, nullptr, scenario.c_str()));
  EXPECT_FALSE(load(0, nullptr, scenario.c_str()));
  EXPECT_THAT(ask(route, 2, 6).links, testing::ElementsAre(2, 6));
  EXPECT_THROW(ask(by_mode, 1, 999), std::runtime_error);
}

TEST(Shared_Library, LoadsOnceFromAnyWorkingDirectoryAndMayBeTriedAgainAfterAFailure) {
  const support::Temporary_Folder model, elsewhere;
  const auto scenario = City().write(model.path());
  EXPECT_EXIT((act_as_host(elsewhere.path(), scenario), std::exit(HasFailure())), testing::ExitedWithCode(0), "");
  const std::string log = support::read_file(elsewhere / "log/quendar.log");
  EXPECT_THAT(log, HasSubstr("absent.json"));
  EXPECT_THAT(log, HasSubstr("error loading the network"));
  EXPECT_THAT(log, HasSubstr("load was called again"));
}

}  // namespace
