#pragma once

#include <cstddef>
#include <span>
#include <vector>

#include "core/Model.h"
#include "core/Prefetch.h"
#include "routing/Edge.h"

namespace velmora {

// Which link may follow which, as flat arrays that all threads share. Costs and labels stand apart, in arrays indexed
// by the same edges and turns.
//
// Edges are numbered along a space-filling curve through their upstream ends, so that what a search touches together
// lies together in memory. Those that leave one node follow each other, in the order in which their links were given.
// The numbers mean nothing else.
class Link_Graph {
 public:
  // Feet.
  struct Position {
    float x;
    float y;
  };

  // An edge for each of these links of one network, and no turns yet.
  explicit Link_Graph(std::span<Link* const> links);

  auto edges() const { return indexes(Edge{0}, static_cast<Edge>(links_.size())); }

  // Gives the edges their turns. `successors(link, add)` is called edge after edge, and calls `add(next)` for each
  // link of this graph that may follow; turns are numbered in the order of these calls.
  template <class Successors>
  void connect(std::size_t expected_turns, Successors successors) {
    heads_.clear();
    heads_.reserve(expected_turns);
    for (const Edge edge : edges()) {
      successors(*links_[edge], [this](const Link& next) { add_turn(next); });
      end_turns(edge);
    }
  }

  std::size_t edge_count() const { return links_.size(); }
  std::size_t turn_count() const { return heads_.size(); }

  // The edge of a link, or `no_edge` for null and for a link that is not in this graph.
  Edge edge_of(const Link* link) const;
  Link* link(Edge edge) const { return links_[edge]; }
  // Of the link's downstream end.
  Position position(Edge edge) const { return records_[edge].position; }

  // The turns that leave an edge, and the edge that a turn leads to.
  auto turns(Edge edge) const { return indexes(first_turn(edge), first_turn(after(edge))); }
  Turn first_turn(Edge edge) const { return records_[edge].first_turn; }
  Edge head(Turn turn) const { return heads_[turn]; }

  // The successors of an edge share their upstream end, so their numbers follow each other from this one on.
  Edge lowest_head(Edge edge) const { return records_[edge].lowest_head; }
  // Starts to load the turns of an edge and the positions of its successors.
  [[gnu::always_inline]] void prefetch_successors(Edge edge) const {
    prefetch(heads_.data() + number(records_[edge].first_turn));
    prefetch_four(records_, lowest_head(edge));
  }

 private:
  struct Record {
    Position position;
    Turn first_turn;
    Edge lowest_head;
  };

  static Edge after(Edge edge) { return Edge{number(edge) + 1}; }
  void add_turn(const Link& next);
  void end_turns(Edge edge);

  By_Edge<Link*> links_;
  std::vector<Edge> edge_by_link_;  // by the link's internal id
  By_Edge<Record> records_;         // one more than there are edges: the last one ends the turns
  By_Turn<Edge> heads_;
};

}  // namespace velmora
