#include "routing/Search_State.h"

#include <algorithm>

#include "core/Huge_Pages.h"

namespace velmora {

// Room that no search gets to use is never touched, and costs only addresses.
Search_State::Search_State(std::size_t edge_count)
    : touched_(std::make_unique_for_overwrite<Edge[]>(edge_count + 1)), open_(edge_count) {
  reserve_huge(labels_, edge_count);
  labels_.resize(edge_count);
}

void Search_State::reset() {
  constexpr std::size_t many = 16;  // above one label in so many it is faster to write them all in a row
  if (touched_count_ > labels_.size() / many)
    std::ranges::fill(labels_, Label{});
  else
    for (const Edge edge : touched()) labels_[edge] = {};
  touched_count_ = 0;
  open_.clear();
}

}  // namespace velmora
