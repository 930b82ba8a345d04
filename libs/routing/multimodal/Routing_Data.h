#pragma once

#include <optional>

#include "core/Model.h"
#include "routing/Edge.h"
#include "routing/Routable_Agent.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Mode_Rules.h"
#include "routing/multimodal/Multimodal_Graph.h"
#include "routing/road/Travel_Time_Blend.h"

namespace velmora {

// The weights and limits of one multimodal search. Times are seconds.
struct Routing_Data {
  // Those of a route by `mode` that leaves at the whole second at or before `departure`, at 0 at the earliest.
  Routing_Data(const Routing_Parameters& parameters, const Routable_Agent& agent, Vehicle_Type_Keys mode,
               float departure);

  // Has the search know which roads are closed and, with "time_dependent_routing", how long each takes at its hour: by
  // history alone, or also by what the roads report now, as far as the agent believes it.
  void look_at_roads(const Graph_Pool& graphs, const Routable_Agent& agent, bool history_only);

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
  // The seconds on a road that one turns into so many after the start; without a turn, and without history, the road's
  // own time.
  float road_time(const Multimodal_Graph& graph, Turn turn, float own_time, float elapsed) const {
    if (!blend || turn == no_turn) return own_time;
    return blend->time_dep_cost_between(graph.turn_record(turn), 0, own_time, blend->arrival(start_time + elapsed));
  }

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
  bool has_closed_roads = false;  // else nobody needs to ask
  std::optional<Travel_Time_Blend> blend;
};

// Whether a road takes in nobody now. One that has no lanes in its table is open.
bool is_closed_road(const Link& road);

}  // namespace velmora
