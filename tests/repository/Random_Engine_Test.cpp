/*
 * Pins the numbers that the random engines give for known seeds, and the seeds that the global
 * engines derive for the threads. The normal distribution is global too and keeps a value between
 * draws, so tests of it reset it or reseed first.
 */
#include "repository/Random_Engine.h"

#include <gmock/gmock.h>

namespace RNG_Components::Implementations {
namespace {

using GLOBALS::global_re;
using testing::ElementsAre;

// The numbers were worked out apart from this code. Stored runs can only be repeated while they hold.
TEST(RandomEngine, GivesAFixedSequence) {
  RandomEngine engine(5, 7, 0);
  EXPECT_EQ(engine.get_rand(), 0.44690896636209404);
  EXPECT_EQ(engine.get_rand(), 0.65164781037998);
  global_normal.reset();
  EXPECT_DOUBLE_EQ(global_normal(engine), -0.6690009943177074);
  // Normal numbers are made in pairs, and the second is held back for the next call. That call
  // must therefore take nothing from the engine, which the copy made here shows.
  RandomEngine before_second = engine;
  EXPECT_DOUBLE_EQ(global_normal(engine), 0.7408551552979378);
  EXPECT_EQ(engine(), before_second());
}

TEST(RandomEngine, KeepsWholeSeedsButUsesTheirLowWords) {
  RandomEngine engine((1ul << 32) + 5, 7, 0);
  EXPECT_THAT(engine.seeds(), ElementsAre((1ul << 32) + 5, 7, 0));
  EXPECT_EQ(engine.get_rand(), RandomEngine(5, 7, 0).get_rand());
}

TEST(GlobalEngines, HaveASeedForEachThread) {
  GLOBALS::create_random_engines(3);
  // The engines are numbered from 0 up to and including the argument.
  ASSERT_EQ(global_re.size(), 4u);
  EXPECT_THAT(global_re[0].seeds(), ElementsAre(1807045120, 1807045120, 0));
  EXPECT_EQ(global_re[3].seeds()[0], static_cast<std::uint64_t>(-1625220992));
  GLOBALS::reseed_random_engines(1234);
  EXPECT_THAT(global_re[1].seeds(), ElementsAre(2064461952, 2064461952, 0));
}

TEST(GlobalEngines, RepeatTheirNormalDrawsAfterReseeding) {
  GLOBALS::create_random_engines(0);
  for (const std::int64_t seed : {1234, -1}) {
    GLOBALS::reseed_random_engines(seed);
    const double first = global_normal(global_re[0]);
    // The first draw left the other half of its pair behind. Reseeding has to drop it, or the next
    // draw would return that half.
    GLOBALS::reseed_random_engines(seed);
    EXPECT_EQ(global_normal(global_re[0]), first);
  }
}

}  // namespace
}  // namespace RNG_Components::Implementations
