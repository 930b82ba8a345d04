// Simulated time: iterations of a fixed length, and sub-iterations that order the work within one.
#pragma once

#include <compare>
#include <cstdint>
#include <string>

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

}  // namespace velmora
