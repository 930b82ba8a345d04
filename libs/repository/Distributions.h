#pragma once

#include <vector>

#include "core/Matrix.h"
#include "repository/Random_Engine.h"

namespace Distributions {

// The standard normal distribution, and the general one where a mean and a standard deviation are given. The library
// only uses `cdf` and `get_correlated_rand`; the rest is for hosts.
class Normal_Distribution {
 public:
  Normal_Distribution() = delete;

  // The density.
  static double pdf(double x);
  static double pdf(double x, double mean, double deviation) { return pdf((x - mean) / deviation) / deviation; }

  // The distribution function by a polynomial, good to 1e-7.
  static double cdf(double x);
  static double cdf(double x, double mean, double deviation) { return cdf((x - mean) / deviation); }

  // The distribution function to full precision.
  static double cdf_slow(double x);

  // An approximate inverse of the distribution function; fatal unless 0 < p < 1.
  static double icdf(double p);
  static double icdf(double p, double mean, double deviation) { return icdf(p) * deviation + mean; }

  // Replaces `draws` by one uniform number for each row of `covariance`, correlated through a Gaussian copula.
  static void get_correlated_rand(RNG_Components::Implementations::RandomEngine& engine, std::vector<double>& draws,
                                  const matrix<double>& covariance);
};

// Two standard normal variables X and Y, for hosts. Bounds may be infinite; a correlation outside [-1, 1] is fatal.
class Bivariate_Normal_Distribution {
 public:
  Bivariate_Normal_Distribution() = delete;

  // The probability of X >= h and Y >= k.
  static double bivnor(double h, double k, double correlation);

  // The probability of X <= x and Y <= y.
  static double cdf(double x, double y, double correlation) { return bivnor(-x, -y, correlation); }
};

// The value at which the triangular distribution with these bounds and this mean reaches the probability `uniform`.
// A mean of 0 gives 0; any other must lie in the middle third between the bounds. For hosts.
double triangular_random_variate(double uniform, double low, double high, double mean);

}  // namespace Distributions
