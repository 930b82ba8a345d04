#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "routing/multimodal/Multimodal_Graph.h"

namespace velmora {

// Which lines take people along a part of another one: patterns of the same agency and type that call at its stops,
// perhaps at others between them. Hops are numbered as in the graph.
class Parallel_Lines {
 public:
  // One that leads from a hop's stop to the next.
  struct Other {
    std::uint32_t first;  // its hop from the one
    std::uint32_t last;   // and to the other
    std::uint32_t hops;   // how many in a row it can stand for, from this one on
  };

  explicit Parallel_Lines(const Multimodal_Graph& graph);

  std::span<const Other> beside(std::uint32_t hop) const { return others_[hop]; }
  // Whether some of them go another way after so many hops.
  bool part_after(std::uint32_t hop, std::uint32_t hops) const;

 private:
  std::vector<std::vector<Other>> others_;  // by hop
};

}  // namespace velmora
