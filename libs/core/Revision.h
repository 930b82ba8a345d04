// Simulated time: iterations of a fixed length, and sub-iterations that order the work within one.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

#include "core/Units.h"

namespace velmora {

// A point of the schedule. It is ordered, copied and exchanged as one 64-bit word with the iteration in the high half.
struct alignas(8) Revision {
  constexpr Revision() = default;
  // Throws a std::runtime_error if either number is negative.
  Revision(int iteration, int sub_iteration);

  // Any two numbers, unchecked: those of the world's clock, or a sub-iteration that no int holds.
  static constexpr Revision raw(std::uint32_t iteration, std::uint32_t sub_iteration) {
    Revision revision;
    revision.iteration = iteration;
    revision.sub_iteration = sub_iteration;
    return revision;
  }

  constexpr std::uint64_t word() const { return std::uint64_t{iteration} << 32 | sub_iteration; }
  friend constexpr bool operator==(Revision a, Revision b) { return a.word() == b.word(); }
  friend constexpr auto operator<=>(Revision a, Revision b) { return a.word() <=> b.word(); }

  std::uint32_t sub_iteration = 0;
  std::uint32_t iteration = 0;
};

// Never: nothing is due at it.
inline constexpr Revision __revision_omega = Revision::raw(0xFFFFFFFF, 0);
// The answer with which a callback has its object destroyed and released.
inline constexpr Revision __revision_free = Revision::raw(0xFFFFFFFF, 0xFFFFFFFF);

// "Rev(iteration,sub-iteration)".
std::string to_string(const Revision& revision);

// A count of iterations. It reads as its number wherever one is wanted.
class Time_Step {
 public:
  constexpr Time_Step() = default;
  constexpr explicit Time_Step(std::uint32_t count) : count_(count) {}
  constexpr operator std::uint32_t() const { return count_; }

 private:
  std::uint32_t count_ = 0;
};

// The length of an iteration. Start-up sets it; a running world only reads it.
inline int miliseconds_per_iteration = 1000;

// Sets that length. Less than 1 ms is a fatal error.
void set_miliseconds_per_iteration(int milliseconds);

// The time `later` after the start of an iteration, rounded once.
inline Seconds Timestep_To_Time(std::uint32_t iteration, Seconds later = Seconds(0)) {
  return Seconds(static_cast<float>(static_cast<double>(iteration) * miliseconds_per_iteration / 1000 + later.value()));
}

// The whole iterations in `time`: 0 if it is negative, that of "never" if it is too long or not finite. The start of an
// iteration gives that iteration, as long as single precision can tell it from its neighbours.
std::uint32_t Time_To_Timestep(Seconds time);

// The revision in whose iteration `time` falls. The sub-iteration is taken unchecked.
Revision Rev(Milliseconds time, int sub_iteration);

}  // namespace velmora
