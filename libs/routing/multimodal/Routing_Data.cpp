/*
 * Turns the routing parameters and an agent's traits into the weights and limits of one search,
 * chosen by mode and departure. The constructor fills in all that needs no road data;
 * `look_at_roads` then adds closures and travel times by hour, and `lift_limits` can open the
 * limits on time and cost.
 */
#include "routing/multimodal/Routing_Data.h"

#include <algorithm>
#include <cmath>

#include "routing/Graph_Pool.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Simulation_Steps.h"

namespace velmora {
namespace {

using Mode = Vehicle_Type_Keys;

bool parks(Mode mode) { return mode == Mode::PARK_AND_RIDE || mode == Mode::PARK_AND_RAIL; }
// These modes take the rail set of weights and limits for walking and cycling, even on legs that
// touch no rail.
bool is_rail_oriented(Mode mode) { return mode == Mode::RAIL || parks(mode) || mode == Mode::TNC_AND_RIDE; }

}  // namespace

// Members are initialized in the order of their declaration, and `mode` and `start_time` have to
// stay first because later ones read them. Limits on walking and cycling are distances divided by
// speed: 1000 at a speed of 1.25 becomes 800.
Routing_Data::Routing_Data(const Routing_Parameters& p, const Routable_Agent& agent, Mode search_mode, float departure)
    : mode(search_mode),
      start_time(std::max(0.0f, std::trunc(departure))),
      value_of_time(agent.value_of_time),
      cost_per_mile(agent.cost_per_mile),
      transfer_penalty(p.transferPenalty),
      wait_weight(p._waitWeight),
      rail_wait_weight(p._rail_waitWeight),
      walk_weight(is_rail_oriented(mode) ? p._rail_walkWeight : p._walkWeight),
      bike_weight(is_rail_oriented(mode) ? p._rail_bikeWeight : p._bikeWeight),
      ivt_weight(p._ivtWeight),
      rail_ivt_weight(p.rail_ivt_weight_at(time_of_day(the_scenario(), start_time))),
      stand_weight(p._standWeight),
      capacity_alpha(p._capacityAlpha),
      capacity_beta(p._capacityBeta),
      car_weight(p._carWeight),
      tnc_weight(p._tncWeight),
      scan_threshold(std::trunc(p._scanThreshold)),
      cost_threshold(parks(mode) ? p._commuter_rail_costThreshold : p._costThreshold),
      wait_threshold(p.waitThreshold),
      walk_time_threshold((is_rail_oriented(mode) ? p.rail_walkThreshold : p.walkThreshold) / p.walkSpeed),
      bike_time_threshold((is_rail_oriented(mode) ? p.rail_bikeThreshold : p.bikeThreshold) / p.bikeSpeed),
      tnc_wait_count_threshold(p._tncWaitCountThreshold),
      transit_wait_count_threshold(p._transitWaitCountThreshold),
      fmlm_min_drive_time(p._fmlmMinDriveTimeSeconds),
      fmlm_proportion(p._fmlmProportion) {
  // For this mode, the scan and cost limits from the parameters are replaced.
  if (mode != Mode::TNC_AND_RIDE) return;
  scan_threshold = 1000000;
  cost_threshold = no_route;
}

std::optional<float> Routing_Data::crowding_penalty(float load, float places) const {
  const float comfortable = capacity_beta * places;
  if (comfortable < load && load < places) {
    // With 50 places and a beta of 0.8, crowding begins above 40. A load of 45 has an excess of
    // 5/45, and with an alpha of 1 the penalty is about 1.26. It starts near 1, not 0, just above
    // the comfortable load.
    const float excess = (load - comfortable) / load;
    return std::exp(capacity_alpha * excess) / (1 - excess);
  }
  // Full vehicles end up here, and those that are not crowded. Less than one free place means no
  // boarding: 50 of 50 gives nothing.
  return places < load + 1 ? std::nullopt : std::optional(0.0f);
}

void Routing_Data::look_at_roads(const Graph_Pool& graphs, const Routable_Agent& agent, bool history_only) {
  static constexpr Blend_Parameters only_history;
  has_closed_roads = graphs.has_closed_roads;
  // Without a history `blend` stays empty, and `road_time` returns each road's own time.
  if (const auto& history = graphs.time_dependent_graph)
    blend.emplace(
        history->steps(history_only ? only_history : history->blend_parameters(agent), agent.gap, start_time).blend);
}

void Routing_Data::lift_limits() {
  walk_time_threshold = bike_time_threshold = wait_threshold = cost_threshold = no_route;
}

bool is_closed_road(const Link& road) { return road.num_lanes == 0 && road.base_num_lanes > 0; }

}  // namespace velmora
