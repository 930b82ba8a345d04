/*
 * Checks mean, sample deviation and a wrapping integer sum on small inputs.
 */
#include "core/Statistics.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>
#include <vector>

namespace velmora {
namespace {

TEST(Statistics, GiveMeanAndSampleDeviation) {
  struct Case {
    std::vector<float> values;
    float mean;
    float deviation;
  };
  // For 1 to 4 the squares sum to 5, divided by n - 1 = 3; fewer than two values give deviation 0.
  for (const Case& row : {Case{{}, 0, 0}, Case{{7}, 7, 0}, Case{{1, 2, 3, 4}, 2.5, std::sqrt(5.0f / 3)}}) {
    float mean = -1, deviation = -1;
    calculate_mean_standard_deviation(row.values, mean, deviation);
    EXPECT_EQ(mean, row.mean);
    EXPECT_EQ(deviation, row.deviation);
  }
}

TEST(Statistics, SumsWrapAround) { EXPECT_EQ(sum({INT_MAX, 3, -2}), INT_MIN); }

}  // namespace
}  // namespace velmora
