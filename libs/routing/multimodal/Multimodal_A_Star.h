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
  enum class Outcome { found, too_costly, too_many_scans };

  Routing_Data data_for(const Routable_Agent& agent, const Multimodal_Query& query) const;
  void resolve_destinations(const Multimodal_Query& query);
  void resolve_origins(const Multimodal_Query& query, Routing_Data& data);
  float time_by_car(const Routing_Data& data);
  void label_origins();
  Outcome search_with(Estimate::Kind kind, Routing_Data& data);
  void search_with_less_walking(Estimate::Kind kind, Routing_Data& data);
  void charge_less_for(float Path_Measures::*time, float surcharge, float cost_limit);
  // Keeps the path so far in `other_path_`.
  void search_with_car_at_stop(const Multimodal_Query& query, Routing_Data& data);
  void search_for_ride(const Multimodal_Query& query, Routing_Data& data);
  void search_with_more_driving(const Multimodal_Query& query, Routing_Data& data);
  bool rides() const { return path_.found() && path_.elements.back().out.wait_count > 0; }
  Outcome search_within_limits(const Routing_Data& data);
  void build_path(const Routing_Data& data, Edge last);

  const Graph_Pool& graphs_;
  const Multimodal_Graph& graph_;
  Multimodal_Labels labels_;
  Estimate estimate_;
  std::vector<Edge> origins_;
  std::vector<Multimodal_Label> origin_labels_;
  std::vector<Destination> destinations_;
  Multimodal_Path path_;
  Multimodal_Path other_path_;
  bool has_met_transit_ = false;  // in the latest search that was too costly
};

}  // namespace velmora
