#include "routing/Search_State.h"

namespace velmora {

// Room that no search gets to use is never touched, and costs only addresses.
Search_State::Search_State(std::size_t edge_count) : labels_(edge_count), open_(edge_count) {
  touched_.reserve(edge_count);
}

void Search_State::reset() {
  for (const Edge edge : touched_) labels_[edge] = {};
  touched_.clear();
  open_.clear();
}

}  // namespace velmora
