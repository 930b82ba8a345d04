#include "repository/Random_Engine.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "core/World.h"

namespace RNG_Components::Implementations {

const std::uniform_real_distribution<double> global_uniform(0.0, 1.0);
thread_local std::normal_distribution<double> global_normal(0.0, 1.0);

RandomEngine::RandomEngine() : generator_(std::time(nullptr)) {}

RandomEngine::RandomEngine(std::uint64_t first, std::uint64_t second, std::uint64_t third) {
  seed(first, second, third);
}

void RandomEngine::seed(std::uint64_t first, std::uint64_t second, std::uint64_t third) {
  seeds_ = {first, second, third};
  std::seed_seq sequence(seeds_.begin(), seeds_.end());
  generator_.seed(sequence);
}

// Spelled out because the standard leaves a distribution's arithmetic to the implementation, and runs must repeat.
double RandomEngine::get_rand() {
  constexpr double range = max() - min() + 1;
  constexpr double below_one = 0.9999999999999999;
  const double low = generator_() - min();
  const double high = generator_() - min();
  const double uniform = std::min((high * range + low) / (range * range), below_one);
  return global_uniform.a() + (global_uniform.b() - global_uniform.a()) * uniform;
}

}  // namespace RNG_Components::Implementations

namespace GLOBALS {
namespace {

// Seeds engine i with `seed_of(i + 1)`.
template <class Seed_Of>
void seed_engines(Seed_Of seed_of) {
  for (std::size_t i = 0; i < global_re.size(); ++i) {
    const std::uint64_t seed = seed_of(static_cast<float>(i) + 1.0f);
    global_re[i].seed(seed, seed, 0);
  }
  // A value kept from the old sequences would shift the new ones.
  RNG_Components::Implementations::global_normal.reset();
}

}  // namespace

std::vector<Thread_Engine> global_re;

RNG_Components::Implementations::RandomEngine& thread_random_engine() { return global_re.at(velmora::__thread_id); }

void create_random_engines(unsigned worker_threads) {
  global_re.resize(std::size_t{worker_threads} + 1);
  seed_engines([](float number) { return static_cast<std::int64_t>(std::sin(number) * 0x1p31f); });
}

void reseed_random_engines(std::int64_t scenario_seed) {
  const auto seed = static_cast<float>(static_cast<std::uint64_t>(scenario_seed));
  seed_engines([seed](float number) {
    // A small negative seed rounds to 2^64, which has no unsigned value.
    return static_cast<std::uint64_t>(std::fmod(std::abs(std::sin(number * seed) * 0x1p31f) + seed, 0x1p64f));
  });
}

}  // namespace GLOBALS
