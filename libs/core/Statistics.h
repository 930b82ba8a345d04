#pragma once

#include <deque>
#include <span>

namespace velmora {

// The mean, summed in order in single precision; 0 without values.
void calculate_mean(std::span<const float> values, float& mean);

// The mean and the sample standard deviation, which is 0 for fewer than two values.
void calculate_mean_standard_deviation(std::span<const float> values, float& mean, float& standard_deviation);

// The sum, wrapping around at 32 bits.
int sum(const std::deque<int>& values);

}  // namespace velmora
