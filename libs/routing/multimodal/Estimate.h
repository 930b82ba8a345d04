#pragma once

#include <optional>
#include <span>
#include <vector>

#include "core/Model.h"
#include "routing/multimodal/Remaining_Costs.h"

namespace velmora {

// What a multimodal search expects the rest of a trip to cost.
class Estimate {
 public:
  enum class Kind {
    none,
    lower_bound,
    tables,  // the costs from the zones that trees have filled in; the lower bound wherever there are none
  };

  explicit Estimate(const Graph_Pool& graphs);

  // Starts anew. `data` and `destinations` have to last as long as the search.
  void aim(Kind kind, const Routing_Data& data, std::span<const Edge> origins,
           std::span<const Destination> destinations);

  // For a traveller who has paid `cost` at the end of the edge; `unreached` if no trip from there keeps the cost limit.
  float after(Edge edge, float cost);

  // What the tables alone say; `unreached` or more if they say nothing.
  float _estimated_cost_between(Edge edge);

 private:
  const Graph_Pool& graphs_;
  Kind kind_ = Kind::none;
  float cost_limit_ = 0;
  std::vector<Edge> destination_edges_;
  std::vector<std::optional<float>> zone_costs_;  // what the tables have said in this search, by zone
  Remaining_Costs lower_bound_;
};

}  // namespace velmora
