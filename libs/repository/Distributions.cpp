/*
 * Evaluates the normal distribution, its density and its inverse, draws correlated uniform
 * numbers, and gives probabilities for two correlated normal variables and values of a triangular
 * distribution. The inverse picks one of two rational approximations, depending on how far out the
 * probability lies. The bivariate probability is checked in bivnor, split into special cases and
 * two shares in upper_quadrant, and built from Owen's T function, which itself leans on cdf. No
 * state is kept between calls.
 */
#include "repository/Distributions.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>

#include "core/Fatal_Error.h"

namespace Distributions {
namespace {

constexpr double two_pi = 6.283185307179587;

// The polynomial with these coefficients, the highest power first.
double polynomial(double x, std::initializer_list<double> coefficients) {
  double value = 0;
  // Horner's scheme: the coefficients 2, 3, 4 at x = 10 give 2, then 23, then 234.
  for (const double coefficient : coefficients) value = value * x + coefficient;
  return value;
}

// Acklam's approximation of the inverse distribution function, with his constants rounded to single precision.
constexpr double lower_tail_end = 0.024250000715255737;
constexpr double upper_tail_start = 0.9757499694824219;

// For small p only; the upper tail uses it by symmetry. With p = 0.01, q is about 3.035 and the
// result about -2.326.
double inverse_in_lower_tail(double p) {
  const double q = std::sqrt(-2 * std::log(p));
  return polynomial(q, {-0.007784894201904535, -0.322396457195282, -2.4007580280303955, -2.549731969833374,
                        4.374663829803467, 2.9381630420684814}) /
         polynomial(q, {0.007784695830196142, 0.3224671185016632, 2.445133924484253, 3.7544078826904297, 1});
}

double inverse_in_centre(double p) {
  const double q = p - 0.5;
  const double numerator = polynomial(q * q, {-39.69683074951172, 220.9460906982422, -275.9284973144531,
                                              138.35775756835938, -30.664798736572266, 2.5066280364990234});
  // The factor q gives the result its sign and makes it exactly 0 at p = 0.5.
  return numerator * q /
         polynomial(q * q, {-54.476097106933594, 161.58583068847656, -155.698974609375, 66.80130767822266,
                            -13.280680656433105, 1});
}

// Beyond this bound a normal tail holds less than 1e-16.
constexpr double far_out = 8.5;

// Owen's T function for |a| < 1, by its series.
double owens_t_series(double h, double a) {
  // Out there the series would run through huge numbers of terms to arrive at zero.
  if (std::abs(h) > far_out || a == 0) return 0;
  const double half_square = h * h / 2;
  // The sum is multiplied by a at the end, so the tolerance is divided by it. The test for a == 0
  // above keeps this division possible.
  const double tolerance = std::abs(3.1415926535897937e-15 / a);
  const double decay = std::exp(-half_square);
  double weight = half_square * decay;
  double rest = 1 - decay;
  double power = 1;
  double series = 0;
  for (double n = 1;; ++n) {
    const double term = power * rest / (2 * n - 1);
    series += term;
    if (std::abs(term) <= tolerance) return (std::atan(a) - a * series) / two_pi;
    // `rest` is what remains of 1 after the first n terms of a Poisson distribution with mean
    // `half_square`; `weight` is the next of these terms.
    rest -= weight;
    weight = weight * half_square / (n + 1);
    power = -power * (a * a);
  }
}

// Owen's T function; `below_h` is the probability of a value below h.
double owens_t(double h, double a, double below_h) {
  // A closed form, as the series needs |a| < 1. With h = 0 and a = 1 it gives 0.5 * 0.5 / 2 =
  // 0.125.
  if (std::abs(a) == 1) return a * below_h * (1 - below_h) / 2;
  if (std::abs(a) < 1) return owens_t_series(h, a);
  // For |a| > 1 the roles are swapped, so that the series gets 1 / a and converges.
  const double below_ha = Normal_Distribution::cdf(h * a);
  return (below_h + below_ha) / 2 - below_h * below_ha - (a < 0 ? 0.5 : 0) - owens_t_series(h * a, 1 / a);
}

// Donnelly's algorithm (ACM 462), before the result is kept within [0, 1].
double upper_quadrant(double h, double k, double r) {
  const double above_h = Normal_Distribution::cdf(-h);
  const double above_k = Normal_Distribution::cdf(-k);
  // Where one condition is certain or impossible, the correlation doesn't matter.
  if (r == 0 || std::isinf(h) || std::isinf(k)) return above_h * above_k;
  // Here Y = -X, so X must lie between h and -k, which is possible only if h + k < 0. With r = 1
  // both are equal and the higher bound decides.
  if (r == -1) return h + k < 0 ? above_h + above_k - 1 : 0;
  if (r == 1) return h < k ? above_k : above_h;
  if (h == 0 && k == 0) return 0.25 + std::asin(r) / two_pi;

  // Written as a product because 1 - r * r would lose digits near -1 and 1.
  const double spread = std::sqrt((1 + r) * (1 - r));
  const auto share = [&](double own, double other, double above) {
    return own == 0 ? 0 : above / 2 - owens_t(-own, (other / own - r) / spread, above);
  };
  const bool opposite_signs = (h < 0 && k > 0) || (h > 0 && k < 0);
  return share(h, k, above_h) + share(k, h, above_k) - (opposite_signs ? 0.5 : 0);
}

}  // namespace

double Normal_Distribution::pdf(double x) { return std::exp(-0.5 * x * x) * 0.3989422804014327; }

// Abramowitz and Stegun, formula 26.2.17.
double Normal_Distribution::cdf(double x) {
  // The formula holds for x >= 0, so it works out the tail beyond |x| and the last line mirrors
  // it.
  const double t = 1 / (1 + 0.2316419 * std::abs(x));
  const double tail = pdf(x) * t * polynomial(t, {1.330274429, -1.821255978, 1.781477937, -0.356563782, 0.31938153});
  return x > 0 ? 1 - tail : tail;
}

// erfc keeps the digits of a tiny lower tail, which 1 - erf would lose.
double Normal_Distribution::cdf_slow(double x) { return 0.5 * std::erfc(-x * 0.7071067811865476); }

double Normal_Distribution::icdf(double p) {
  if (p <= 0 || p >= 1) THROW_FATAL_ERROR("ERROR: inverse cumulative normal function only valid on 0<p<1 range.");
  if (p < lower_tail_end) return inverse_in_lower_tail(p);
  if (p <= upper_tail_start) return inverse_in_centre(p);
  return -inverse_in_lower_tail(1 - p);
}

void Normal_Distribution::get_correlated_rand(RNG_Components::Implementations::RandomEngine& engine,
                                              std::vector<double>& draws, const matrix<double>& covariance) {
  draws.clear();
  matrix<double> factor;
  // Multiplying independent normal draws by the Cholesky factor gives them this covariance. The
  // cdf then makes them uniform, which needs a diagonal of ones, since it is the standard one.
  covariance.cholesky(factor);
  matrix<double> independent(covariance.rows(), 1);
  for (std::size_t i = 0; i < independent.rows(); ++i)
    independent(i, 0) = RNG_Components::Implementations::global_normal(engine);
  const matrix<double> correlated = factor * independent;
  for (std::size_t i = 0; i < correlated.rows(); ++i) draws.push_back(cdf(correlated(i, 0)));
}

double Bivariate_Normal_Distribution::bivnor(double h, double k, double correlation) {
  // Negated so that a correlation that is NaN is refused too.
  if (!(std::abs(correlation) <= 1)) THROW_FATAL_ERROR("BIVNOR - Fatal error!\n  1 < |R|. R is " << correlation << ".");
  if (std::isnan(h) || std::isnan(k)) return h + k;
  // Rounding and the approximate cdf can push the result slightly out of the range of a
  // probability.
  return std::clamp(upper_quadrant(h, k, correlation), 0.0, 1.0);
}

double triangular_random_variate(double uniform, double low, double high, double mean) {
  if (mean == 0) return 0;
  // The mean is a third of low + mode + high. With 0, 10 and a mean of 4 the mode is 2, and 0.2 of
  // the probability lies below it: a uniform 0.1 gives about 1.41, and 0.5 about 3.68.
  const double mode = 3 * mean - low - high;
  if ((mode - low) / (high - low) > uniform) return low + std::sqrt((high - low) * uniform * (mode - low));
  return high - std::sqrt((1 - uniform) * (high - low) * (high - mode));
}

}  // namespace Distributions
