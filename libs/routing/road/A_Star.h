#pragma once

#include <cstddef>
#include <vector>

#include "routing/Search_State.h"
#include "routing/road/Road_Path.h"
#include "routing/road/Road_Rules.h"

namespace velmora {

// The point-to-point road search of one thread. It ends at the first destination that leaves the open set.
class A_Star {
 public:
  explicit A_Star(std::size_t edge_count);

  // The cheapest path by `Static_Steps` or `Time_Dependent_Steps`, valid until the next search.
  template <class Steps>
  const Road_Path& search(const Steps& steps, const Routable_Agent& agent, const Road_Query& query);

  // The labels, for other searches over the roads to use between two of these.
  Search_State& state() { return state_; }

 private:
  void aim_at(const Link_Graph& links, std::span<Link* const> destinations);
  void build_path(const Road_Graph& graph, const Road_Prices& prices, Edge last);

  Search_State state_;
  std::vector<Edge> destinations_;
  std::vector<Link_Graph::Position> destination_positions_;
  Road_Path path_;
};

}  // namespace velmora
