#pragma once

#include "core/Model.h"
#include "routing/Routable_Agent.h"
#include "routing/Search_State.h"
#include "routing/road/Road_Path.h"

namespace city {

// The road search without landmarks: A* by the straight line, which ends at the first destination that it settles.
// Wherever that line doesn't overestimate, its route is the one that the library has to give.
class Straight_Line_Search {
 public:
  explicit Straight_Line_Search(Graph_Pool& graphs);

  // Over the graph that `compute_road_path` uses. The answer, without its money and travel time, is valid until the
  // next search.
  const velmora::Road_Path& search(const velmora::Routable_Agent& agent, const velmora::Road_Query& query,
                                   float departure = 0);

 private:
  template <class Steps>
  void search_by(const Steps& steps, const velmora::Routable_Agent& agent, const velmora::Road_Query& query);

  Graph_Pool& graphs_;
  velmora::Search_State state_;
  velmora::Road_Path path_;
};

}  // namespace city
