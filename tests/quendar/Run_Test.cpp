#include <gmock/gmock.h>

#include <functional>

#include "core/Clock.h"
#include "core/Fatal_Error.h"
#include "loaded_city/Loaded_City.h"
#include "scenario_manager/Scenario.h"
#include "scenario_manager/outputs/Run_Files.h"

using namespace city;
using velmora::World;

namespace {

// An agent of a host, which acts once.
struct Visitor final : velmora::Component<Visitor, velmora::Execution_Object> {
  Visitor(int iteration, std::function<void()> action) : action(std::move(action)) {
    Load_Event<Visitor>([](Visitor* self, velmora::Event_Response&) { self->action(); }, iteration, 0);
  }
  std::function<void()> action;
};

class Whole_Run : public testing::Test {
 protected:
  static City morning() {
    [[maybe_unused]] static const bool registered = velmora::Register_Components<Visitor::Manager>();
    City city;
    city.scenario["starting_time_hh_mm"] = R"("06:00")";
    city.scenario["ending_time_hh_mm"] = R"("07:00")";
    city.scenario["miliseconds_per_iteration"] = "500";
    return city;
  }
  ~Whole_Run() override { velmora::set_miliseconds_per_iteration(1000); }

  Loaded_City loaded{morning(), quendar::Start_Settings::for_a_day(2)};
};

TEST_F(Whole_Run, LastsFromTheScenariosStartToItsEndAndComesOnce) {
  int visits = 0;
  const auto last = velmora::Make_Owned<Visitor>(7199, [&] { ++visits; });
  const auto too_late = velmora::Make_Owned<Visitor>(7200, [&] { ++visits; });
  loaded.run();
  EXPECT_EQ(visits, 1);
  EXPECT_FALSE(the_run_files().output_summary_file.is_open());
  EXPECT_FATAL(loaded.run(), "already");
}

TEST_F(Whole_Run, ClosesItsOutputsWhenItIsStopped) {
  const auto stopper = velmora::Make_Owned<Visitor>(100, [] { World::Instance().Stop_Mid_Simulation(); });
  const auto later = velmora::Make_Owned<Visitor>(101, [] { ADD_FAILURE() << "the world went on"; });
  loaded.run();
  EXPECT_FALSE(the_run_files().output_summary_file.is_open());
}

TEST_F(Whole_Run, ClosesItsOutputsAndThrowsWhatAnAgentThrew) {
  const auto failing = velmora::Make_Owned<Visitor>(100, [] { THROW_FATAL_ERROR("no fuel"); });
  EXPECT_FATAL(loaded.run(), "no fuel");
  EXPECT_FALSE(the_run_files().output_summary_file.is_open());
}

}  // namespace
