#pragma once

#include <optional>

#include "core/Model.h"
#include "routing/Edge.h"
#include "routing/Routable_Agent.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Mode_Rules.h"
#include "routing/road/Travel_Time_Blend.h"

namespace velmora {

// The weights and limits of one multimodal search. Times are seconds.
struct Routing_Data {
  // Those of a route by `mode` that leaves at the whole second at or before `departure`, at 0 at the earliest.
  Routing_Data(const Routing_Parameters& parameters, const Routable_Agent& agent, Vehicle_Type_Keys mode,
               float departure);

  // Leaves only the scan limit and the limits on counts.
  void lift_limits();

  float seconds_worth(float dollars) const { return dollars / value_of_time * 3600; }
  float wait_weight_on(Link_Components::Types::Link_Type_Keys type) const {
    return runs_on_rails(type) ? rail_wait_weight : wait_weight;
  }
  float ivt_weight_on(Link_Components::Types::Link_Type_Keys type) const {
    return runs_on_rails(type) ? rail_ivt_weight : ivt_weight;
  }
  // For boarding a vehicle with this load; nothing if it has no place left.
  std::optional<float> crowding_penalty(float load, float places) const;

  Vehicle_Type_Keys mode;
  float start_time;
  float value_of_time;  // dollars an hour
  float cost_per_mile;  // dollars

  float transfer_penalty;
  float wait_weight;
  float rail_wait_weight;
  float walk_weight;
  float bike_weight;
  float ivt_weight;
  float rail_ivt_weight;
  float stand_weight;
  float capacity_alpha;
  float capacity_beta;
  float car_weight;
  float tnc_weight;

  float scan_threshold;
  float cost_threshold;
  float wait_threshold;
  float walk_time_threshold;
  float bike_time_threshold;
  float tnc_wait_count_threshold;
  float transit_wait_count_threshold;
  float fmlm_min_drive_time;
  float fmlm_proportion;

  // The trip by car alone, which bounds the legs of a trip that combines car and transit.
  float od_travel_time_estimate = no_route;
  bool has_closed_roads = false;
  // The times on roads, with "time_dependent_routing".
  std::optional<Travel_Time_Blend> blend;
};

}  // namespace velmora
