#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

#include "core/Revision.h"

namespace velmora {

// A key that knows its place in the heap, so that it can be taken out without a search.
struct ibh_node {
  static constexpr std::uint32_t outside = 0xFFFFFFFF;

  Revision next_revision = __revision_omega;  // not to be changed inside the heap
  std::uint32_t position = outside;           // in level order
};

// A min-heap of nodes that lie elsewhere. Nodes with equal revisions never change places while sifting.
class Intrusive_Binary_Heap {
 public:
  // It allocates nothing more while it holds at most `capacity` nodes.
  explicit Intrusive_Binary_Heap(std::size_t capacity) { nodes_.reserve(capacity); }

  // A node with the earliest revision; null if the heap is empty.
  ibh_node* top() const { return nodes_.empty() ? nullptr : nodes_.front(); }

  void insert(ibh_node& node) {
    node.position = static_cast<std::uint32_t>(nodes_.size());
    nodes_.push_back(&node);
    sift_up(node);
  }

  void erase(ibh_node& node) {
    ibh_node& last = *nodes_.back();
    swap_nodes(node, last);
    nodes_.pop_back();
    node.position = ibh_node::outside;
    if (&last == &node) return;
    sift_up(last);
    sift_down(last);
  }

 private:
  void swap_nodes(ibh_node& a, ibh_node& b) {
    std::swap(nodes_[a.position], nodes_[b.position]);
    std::swap(a.position, b.position);
  }

  void sift_up(ibh_node& node) {
    while (node.position > 0) {
      ibh_node& parent = *nodes_[(node.position - 1) / 2];
      if (parent.next_revision <= node.next_revision) return;
      swap_nodes(node, parent);
    }
  }

  void sift_down(ibh_node& node) {
    for (;;) {
      ibh_node* least = &node;
      const std::size_t left = 2 * std::size_t{node.position} + 1;
      for (const std::size_t child : {left, left + 1})
        if (child < nodes_.size() && nodes_[child]->next_revision < least->next_revision) least = nodes_[child];
      if (least == &node) return;
      swap_nodes(node, *least);
    }
  }

  std::vector<ibh_node*> nodes_;
};

}  // namespace velmora
