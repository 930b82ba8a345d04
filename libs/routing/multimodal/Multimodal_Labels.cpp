#include "routing/multimodal/Multimodal_Labels.h"

namespace velmora {

Multimodal_Labels::Scope::Scope(Multimodal_Labels& labels) : scope_(labels.state_) {
  labels.labels_.clear();
  labels.fares_.clear();
  labels.walked_nodes_.clear();
}

// Room that no search gets to use is never touched, and costs only addresses.
Multimodal_Labels::Multimodal_Labels(const Multimodal_Graph& graph)
    : state_(graph.links().edge_count()), slots_(graph.links().edge_count()), walked_nodes_(graph.node_count()) {
  labels_.reserve(slots_.size());
}

Multimodal_Label& Multimodal_Labels::place(Edge edge, const Multimodal_Label& label) {
  if (is_reached(edge)) return labels_[slots_[edge]] = label;
  slots_[edge] = static_cast<std::uint32_t>(labels_.size());
  return labels_.emplace_back(label);
}

void Multimodal_Labels::queue(Edge edge, float estimate) {
  const Multimodal_Label& label = (*this)[edge];
  state_.reach(edge, {.cost = label.path.cost, .parent = label.parent}, label.path.cost + estimate);
}

// Without an estimate, edges are expanded by ascending cost, and those of equal cost in the order in which they were
// labelled: by the order of their parents, then by rank.
bool Multimodal_Labels::comes_first(Edge parent, std::uint32_t rank, const Multimodal_Label& rival) const {
  for (const Multimodal_Label* other = &rival;;) {
    if (parent == other->parent) return rank < other->rank;
    if (parent == no_edge || other->parent == no_edge) return parent == no_edge;
    const Multimodal_Label& own = (*this)[parent];
    other = &(*this)[other->parent];
    if (own.path.cost != other->path.cost) return own.path.cost < other->path.cost;
    parent = own.parent;
    rank = own.rank;
  }
}

}  // namespace velmora
