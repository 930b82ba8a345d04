#pragma once

#include <cstdint>

namespace velmora {

// A sequence of random numbers that depends on its keys alone, such as the scenario's seed, who draws and when. So a
// run gives the same draws whichever worker makes them. It is one word, and cheap enough to be made for one draw.
// The standard distributions and std::shuffle accept it.
class Keyed_Random {
 public:
  using result_type = std::uint64_t;

  template <class... Keys>
  constexpr explicit Keyed_Random(std::uint64_t seed, Keys... keys) : state_(mix(seed + step)) {
    ((state_ = mix(state_ + step + static_cast<std::uint64_t>(keys))), ...);
  }

  // A uniform number in [0, 1), in double and in single precision.
  constexpr double get_rand() { return static_cast<double>((*this)() >> 11) * 0x1p-53; }
  constexpr float get_float() { return static_cast<float>((*this)() >> 40) * 0x1p-24f; }

  constexpr result_type operator()() { return mix(state_ += step); }
  static constexpr result_type min() { return 0; }
  static constexpr result_type max() { return UINT64_MAX; }

 private:
  // The SplitMix64 generator.
  static constexpr std::uint64_t step = 0x9E3779B97F4A7C15;
  static constexpr std::uint64_t mix(std::uint64_t word) {
    word = (word ^ word >> 30) * 0xBF58476D1CE4E5B9;
    word = (word ^ word >> 27) * 0x94D049BB133111EB;
    return word ^ word >> 31;
  }

  std::uint64_t state_;
};

// The first number of such a sequence, uniform in [0, 1).
template <class... Keys>
constexpr double keyed_random(std::uint64_t seed, Keys... keys) {
  return Keyed_Random(seed, keys...).get_rand();
}

}  // namespace velmora
