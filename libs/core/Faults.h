#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace velmora {

// Rows, or what they describe, that share a fault. A single warning counts them and names the first by its id.
class Faults {
 public:
  void note(std::int64_t id) {
    if (count_++ == 0) first_ = id;
  }
  std::size_t count() const { return count_; }

  // Warns if there are any: `3 zones have no position, zone 7 for one: ADVICE`, or `3 of 25 zones ...` with `all`.
  void warn(std::string_view fault, std::string_view kind, std::string_view advice, std::size_t all = 0) const;

 private:
  std::size_t count_ = 0;
  std::int64_t first_ = 0;
};

}  // namespace velmora
