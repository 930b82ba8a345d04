/*
 * Checks the order of revisions and the conversion between seconds and iterations. The conversions
 * depend on the global length of an iteration, which tests change with
 * set_miliseconds_per_iteration and TearDown sets back to 1000.
 */
#include <cmath>
#include <cstdint>
#include <limits>

#include "Agents.h"
#include "core/Clock.h"

namespace engine_test {
namespace {

// The iteration number of __revision_omega, which the conversions give for a time that is never
// reached.
constexpr std::uint32_t never = 0xFFFFFFFF;
constexpr float infinity = std::numeric_limits<float>::infinity();

class Time : public Engine_Test {
  void TearDown() override { set_miliseconds_per_iteration(1000); }
};

TEST_F(Time, RevisionsAreOrderedByIterationFirst) {
  EXPECT_LT(Revision(0, 0), Revision(0, 1));
  EXPECT_LT(Revision::raw(0, never), Revision(1, 0));
  EXPECT_LT(Revision::raw(never - 1, never), __revision_omega);
  EXPECT_LT(__revision_omega, __revision_free);
  EXPECT_EQ(to_string(Revision(12, 3)), "Rev(12,3)");
  EXPECT_EQ(to_string(__revision_omega), "Rev(4294967295,0)");
}

TEST_F(Time, RevisionsRejectNegativeNumbers) {
  EXPECT_FATAL(Revision(-1, -1), "bad iteration -1");
  EXPECT_FATAL(Revision(3, -2), "bad subiteration -2");
  // Unlike the constructor, Rev takes a subiteration of -1 and turns it into the highest one.
  EXPECT_EQ(Rev(Milliseconds(2500), -1), Revision::raw(2, never));
}

TEST_F(Time, SecondsBecomeWholeIterations) {
  const struct {
    const char* why;
    int length;
    float seconds;
    std::uint32_t iterations;
  } cases[] = {
      {"truncated", 1000, 59.9f, 59},
      {"longer iterations", 6000, 59.9f, 9},
      {"negative", 1000, -5, 0},
      {"not a number", 1000, NAN, never},
      {"infinite", 1000, infinity, never},
      {"infinitely early is never too", 1000, -infinity, never},
      {"too many", 1, 5'000'000.0f, never},
      {"overflows in milliseconds", 1000, 3e38f, never},
  };
  // With iterations of 6000 ms, 59.9 s are 9.98 iterations and become 9. With 1 ms, 5,000,000 s
  // would be 5 * 10^9 iterations, more than 32 bits hold.
  for (const auto& [why, length, seconds, iterations] : cases) {
    set_miliseconds_per_iteration(length);
    EXPECT_EQ(Time_To_Timestep(Seconds(seconds)), iterations) << why;
  }
}

TEST_F(Time, EveryIterationOfTwoDaysIsFoundAgainByItsTime) {
  // Fractions such as 0.3 have no exact binary form, so a conversion that simply truncates could
  // land one iteration too early.
  for (const int length : {100, 300, 700, 1000, 6000}) {
    set_miliseconds_per_iteration(length);
    for (std::uint32_t iteration = 0; iteration <= 48 * 3'600'000u / length; ++iteration)
      ASSERT_EQ(Time_To_Timestep(Timestep_To_Time(iteration)), iteration) << length << " ms";
  }
}

TEST_F(Time, AnIterationLastsAtLeastAMillisecond) {
  EXPECT_FATAL(set_miliseconds_per_iteration(0), "miliseconds_per_iteration");
  EXPECT_EQ(miliseconds_per_iteration, 1000);
}

TEST_F(Time, TheClockFollowsTheWorld) {
  set_miliseconds_per_iteration(500);
  initialise(1, 360);
  bool asked = false;
  // At 500 ms each, iteration 100 is second 50 and the limit of 360 is second 180. One minute is
  // 120 iterations, hence step 220.
  const auto agent = schedule({100, 2}, [&] {
    EXPECT_EQ(velmora::now(), 50);
    EXPECT_EQ(End_Time_t().value(), 180);
    EXPECT_EQ(Future_Time(Seconds(30)).value(), 80);
    EXPECT_EQ(Future_Step(Minutes(1)), 220u);
    for (const float span : {NAN, infinity, 1e30f}) EXPECT_EQ(Future_Step(Seconds(span)), never) << span;
    asked = true;
    return __revision_omega;
  });
  run();
  // The expectations above sit in a callback and would pass unnoticed if it never ran.
  EXPECT_TRUE(asked);
}

}  // namespace
}  // namespace engine_test
