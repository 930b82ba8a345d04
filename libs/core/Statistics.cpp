/*
 * Means, deviations and sums over plain sequences, with defined results for empty input.
 */
#include "core/Statistics.h"

#include <cmath>
#include <numeric>

namespace velmora {

void calculate_mean(std::span<const float> values, float& mean) {
  mean = values.empty() ? 0.0f : std::accumulate(values.begin(), values.end(), 0.0f) / values.size();
}

void calculate_mean_standard_deviation(std::span<const float> values, float& mean, float& standard_deviation) {
  calculate_mean(values, mean);
  float squares = 0;
  for (const float value : values) squares += (value - mean) * (value - mean);
  // The size test comes first because one value would give 0/0, and with none the unsigned size
  // minus 1 would wrap around.
  standard_deviation = values.size() < 2 ? 0.0f : std::sqrt(squares / (values.size() - 1));
}

// The start value 0u makes the addition unsigned, where overflow wraps; in int it would be
// undefined.
int sum(const std::deque<int>& values) { return static_cast<int>(std::accumulate(values.begin(), values.end(), 0u)); }

}  // namespace velmora
