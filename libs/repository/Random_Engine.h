#pragma once

#include <array>
#include <cstdint>
#include <random>
#include <vector>

namespace RNG_Components::Implementations {

// A long sequence of random numbers: the minimal-standard generator, reproducible from three seed values. For a few
// draws that depend on who makes them and when, see `Keyed_Random`.
// The standard distributions and std::shuffle accept it. An engine belongs to one thread at a time.
class RandomEngine {
 public:
  using result_type = std::minstd_rand::result_type;

  // Starts from the calendar time.
  RandomEngine();
  RandomEngine(std::uint64_t first, std::uint64_t second, std::uint64_t third);

  // Restarts the sequence; only the low 32 bits of each value count.
  void seed(std::uint64_t first, std::uint64_t second, std::uint64_t third);

  // The values of the last `seed`, zeros before the first.
  const std::array<std::uint64_t, 3>& seeds() const { return seeds_; }

  // A uniform number in [0, 1), made of two steps of the generator.
  double get_rand();

  // One step of the generator.
  result_type operator()() { return generator_(); }
  static constexpr result_type min() { return std::minstd_rand::min(); }
  static constexpr result_type max() { return std::minstd_rand::max(); }

 private:
  std::minstd_rand generator_;
  std::array<std::uint64_t, 3> seeds_{};
};

// The bounds of `get_rand`.
extern const std::uniform_real_distribution<double> global_uniform;

// Standard normal draws: `global_normal(engine)`. It makes two at a time and keeps one for the next call, so that each
// thread needs its own.
extern thread_local std::normal_distribution<double> global_normal;

}  // namespace RNG_Components::Implementations

namespace GLOBALS {

// An engine on a cache line of its own, so that threads don't slow each other down.
struct alignas(64) Thread_Engine : RNG_Components::Implementations::RandomEngine {};

// One engine for each thread, indexed by `velmora::__thread_id`. Empty until `create_random_engines`.
extern std::vector<Thread_Engine> global_re;

// The calling thread's element of `global_re`.
RNG_Components::Implementations::RandomEngine& thread_random_engine();

// Replaces `global_re` by an engine for each worker and one more, each with a fixed seed of its own.
void create_random_engines(unsigned worker_threads);

// Gives every engine of `global_re` a sequence of its own that depends only on the scenario's seed.
void reseed_random_engines(std::int64_t scenario_seed);

}  // namespace GLOBALS
