/*
 * Checks the normal, bivariate normal and triangular distributions and the correlated draws
 * against exact values, slower calculations or expected frequencies. The slow normal function is
 * the reference for the fast one and also feeds the numerical integration behind the bivariate
 * checks. Limits and invalid arguments are tested separately, because the integration cannot cover
 * them.
 */
#include "repository/Distributions.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>

#include "support/Log_Capture.h"

namespace Distributions {
namespace {

using Normal = Normal_Distribution;
using Bivariate = Bivariate_Normal_Distribution;

constexpr double infinity = std::numeric_limits<double>::infinity();

TEST(Normal, ApproximationsFollowTheExactFunction) {
  for (double x = -5; x <= 5; x += 0.125) {
    EXPECT_NEAR(Normal::cdf(x), Normal::cdf_slow(x), 1e-7) << x;
    // The input comes from the slow function, so the error measured is that of icdf alone.
    EXPECT_NEAR(Normal::icdf(Normal::cdf_slow(x)), x, 5e-4) << x;
  }
  EXPECT_EQ(Normal::cdf_slow(0), 0.5);
  // With mean 3 and deviation 2, the value 5 lies (5 - 3) / 2 = 1 deviation up; the density is
  // also divided by the deviation.
  EXPECT_EQ(Normal::pdf(5, 3, 2), Normal::pdf(1) / 2);
  EXPECT_EQ(Normal::cdf(5, 3, 2), Normal::cdf(1));
  EXPECT_EQ(Normal::icdf(0.5, 3, 2), 3);
  for (const double p : {0.0, 1.0}) EXPECT_FATAL(Normal::icdf(p), "only valid on 0<p<1 range.");
}

// The probability of X >= h and Y >= k, by the midpoint rule over X.
double integrated(double h, double k, double r) {
  constexpr double step = 0.001;
  double sum = 0;
  // Given X = x, Y is normal with mean r * x and variance 1 - r * r, which gives the factor from
  // cdf_slow. Beyond 8 the density is negligible. An r of 1 or -1 would divide by zero.
  for (double x = h + step / 2; x < 8; x += step)
    sum += Normal::pdf(x) * Normal::cdf_slow((r * x - k) / std::sqrt(1 - r * r)) * step;
  return sum;
}

TEST(Bivariate, AgreesWithIntegration) {
  for (const double h : {-2.0, -0.5, 0.0, 0.7, 1.4, 3.0})
    for (const double k : {-1.5, 0.0, 0.7, 2.0})
      for (const double r : {-0.99, -0.6, 0.0, 0.5, 0.95})
        EXPECT_NEAR(Bivariate::bivnor(h, k, r), integrated(h, k, r), 5e-7) << h << ' ' << k << ' ' << r;
}

TEST(Bivariate, ReachesItsLimits) {
  struct Case {
    const char* why;
    double h, k, r, probability;
  };
  // The chance of X >= 1, about 0.159. If Y is -X and both bounds are -1, X lies between -1 and 1,
  // which leaves 1 - 2 * 0.159, about 0.683.
  const double above_one = Normal::cdf(-1);
  for (const auto& [why, h, k, r, probability] : std::initializer_list<Case>{
           {"X is Y", -1, 1, 1, above_one},
           {"X is -Y, bounds apart", 1, 1, -1, 0},
           {"X is -Y, bounds overlap", -1, -1, -1, 1 - 2 * above_one},
           {"a certain condition", -infinity, 1, 0.5, above_one},
           {"an impossible condition", -infinity, infinity, 0.5, 0},
           {"a far bound", -1e200, 1, 0.5, above_one},
           {"two far bounds", -60, -60, 1e-9, 1},
       })
    EXPECT_NEAR(Bivariate::bivnor(h, k, r), probability, 1e-7) << why;
  // Flipping the signs of both variables keeps their correlation, so X <= 1 and Y <= 2 is as
  // likely as X >= -1 and Y >= -2.
  EXPECT_EQ(Bivariate::cdf(1, 2, 0.3), Bivariate::bivnor(-1, -2, 0.3));
  EXPECT_TRUE(std::isnan(Bivariate::bivnor(NAN, 1, 0.5)));
  EXPECT_FATAL(Bivariate::bivnor(0, 0, 1.01), "1 < |R|.");
}

// The peak is 3 * 6 - 2 - 11 = 5. Up to it the distribution is (x - 2)² / (9 * 3), so 3 gives 1/27
// and 5 gives 1/3; above it, 8 gives 1 - (11 - 8)² / (9 * 6) = 5/6.
TEST(Triangular, InvertsItsDistribution) {
  // From 2 to 11 with a mean of 6, the peak is at 5.
  for (const auto& [uniform, value] : {std::pair{0.0, 2.0}, {1.0 / 27, 3.0}, {1.0 / 3, 5.0}, {5.0 / 6, 8.0}})
    EXPECT_NEAR(triangular_random_variate(uniform, 2, 11, 6), value, 1e-12);
  // A mean of 0 would put the peak at -13, outside the range, and the result is then 0.
  EXPECT_EQ(triangular_random_variate(0.3, 2, 11, 0), 0);
}

TEST(CorrelatedDraws, AreUniformAndCorrelated) {
  RNG_Components::Implementations::RandomEngine engine(1, 2, 3);
  matrix<double> covariance(2, 2);
  covariance(0, 0) = covariance(1, 1) = 1;
  covariance(1, 0) = 0.5;
  constexpr int count = 20000;
  int second_low = 0, both_low = 0;
  std::vector<double> draws;
  for (int i = 0; i < count; ++i) {
    Normal::get_correlated_rand(engine, draws, covariance);
    ASSERT_EQ(draws.size(), 2u);
    second_low += draws[1] < 0.2;
    both_low += draws[0] < 0.5 && draws[1] < 0.5;
  }
  EXPECT_NEAR(second_low, count / 5, count / 100);
  // Normals with correlation 0.5 both fall below their medians with probability 1/4 + asin(0.5) /
  // (2π) = 1/3, about 6667 of 20000. Independent draws would give about 5000, far outside the
  // tolerance of 200.
  EXPECT_NEAR(both_low, count / 3, count / 100);
}

}  // namespace
}  // namespace Distributions
