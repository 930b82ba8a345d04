#pragma once

#include <span>
#include <vector>

#include "routing/Search_State.h"
#include "routing/road/Road_Path.h"
#include "routing/road/Road_Rules.h"

namespace velmora {

class Road_Bound;
class Road_Bounds;

// The point-to-point road search of one thread.
//
// Callers compare whole routes, so it is settled which of several equally cheap ones they get: the one that a plain A*
// finds, which queues edges by their cost plus the straight line to the destinations, and equal ones as they come. This
// search is led by landmarks instead, and looks at a small part of those edges. Where two ways cost the same, it works
// out which of them the plain search would have met first.
class A_Star {
 public:
  // Both have to outlive it.
  A_Star(const Link_Graph& links, Road_Bounds& bounds);

  // The cheapest path by `Static_Steps` or `Time_Dependent_Steps`, valid until the next search. Of several
  // destinations it leads to the one with the least sum of cost and mean straight line to all of them.
  template <class Steps>
  const Road_Path& search(const Steps& steps, const Routable_Agent& agent, const Road_Query& query);

  // The labels, for other searches over the roads to use between two of these.
  Search_State& state() { return state_; }

 private:
  void aim_at(std::span<Link* const> destinations);
  // Fills the path if there is one; false if the trip is too costly for the bound to be trusted.
  template <class Steps>
  bool search_with(const Road_Bound& bound, const Steps& steps, const Road_Prices& prices, const Road_Query& query);
  void label_origins(const Road_Bound& bound, const Road_Graph& graph, const Road_Prices& prices,
                     const Road_Query& query);
  void build_path(const Road_Graph& graph, const Road_Prices& prices, Edge last);

  // The plain search's view of edges that have been settled.
  float straight_line(Edge edge) const;
  float plain_estimate(Edge edge) const { return settled_costs_[edge] + straight_line(edge); }
  bool comes_first(Edge edge, Edge rival) const;
  bool is_listed_first(Edge edge, Edge sibling) const;

  const Link_Graph& links_;
  Road_Bounds& bounds_;
  Search_State state_;
  By_Edge<float> settled_costs_;
  std::vector<Edge> origins_;
  std::vector<Edge> destinations_;
  std::vector<Link_Graph::Position> destination_positions_;
  Road_Path path_;
};

}  // namespace velmora
