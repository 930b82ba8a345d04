#pragma once

#include <vector>

#include "core/Model.h"
#include "routing/Routable_Agent.h"
#include "routing/multimodal/Estimate.h"
#include "routing/multimodal/Multimodal_Labels.h"
#include "routing/multimodal/Multimodal_Path.h"

namespace velmora {

// The search for the cheapest path over roads, walkways, bikeways and timetables. It serves one thread, changes
// nothing that others see, and allocates nothing once warm.
class Multimodal_A_Star {
 public:
  // The pool needs a multimodal graph.
  explicit Multimodal_A_Star(const Graph_Pool& graphs);

  // The answer is valid until the next search.
  const Multimodal_Path& search(const Routable_Agent& agent, const Multimodal_Query& query);

  Multimodal_Labels& labels() { return labels_; }

 private:
  Routing_Data data_for(const Routable_Agent& agent, const Multimodal_Query& query) const;
  void resolve_destinations(const Multimodal_Query& query);
  void resolve_origins(const Multimodal_Query& query, Routing_Data& data);
  float time_by_car(const Routing_Data& data);
  void label_origins();
  void search_with(Estimate::Kind kind, Routing_Data data);
  // Fills the path if there is one; false if a higher cost limit may help.
  bool search_within_limits(const Routing_Data& data);
  void build_path(const Routing_Data& data, Edge last);

  const Graph_Pool& graphs_;
  const Multimodal_Graph& graph_;
  Multimodal_Labels labels_;
  Estimate estimate_;
  std::vector<Edge> origins_;
  std::vector<Multimodal_Label> origin_labels_;
  std::vector<Destination> destinations_;
  Multimodal_Path path_;
};

}  // namespace velmora
