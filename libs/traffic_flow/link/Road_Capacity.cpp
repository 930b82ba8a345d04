/*
 * Turns a link's lanes, flow rate and jam density into numbers of simulated vehicles. Callers get
 * the scenario's factor from capacity_adjustment and hand it to capacity_of, which multiplies in
 * the incident in effect at that moment, so the result holds for the time of the call. The two jam
 * figures share one density formula and differ in pockets, rounding and minimum.
 */
#include "traffic_flow/link/Road_Capacity.h"

#include <algorithm>
#include <cmath>

#include "core/Clock.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Traffic_Units.h"

namespace velmora {
namespace {

// The share of its capacity that incidents leave the link now.
float incident_scale(const Link& link) {
  if (!link.extras) return 1;
  // The first incident in force decides; others at the same time don't add to it. It counts from
  // its start time up to, but not including, its end.
  const double now = velmora::now();
  for (const Link_Components::Types::TrafficIncident& incident : link.extras->traffic_incidents)
    if (incident.start_time <= now && now < incident.end_time) return incident.capacity_scale;
  return 1;
}

double vehicles_in_jam(const Link& link, float lanes) {
  return lanes * meters_to_miles(link.length) * link.jam_density * the_scenario().traffic_scale_factor;
}

}  // namespace

float capacity_adjustment(const Link& link, float automated_share) {
  using namespace Link_Components::Types;
  const Scenario& scenario = the_scenario();
  // With an alpha of 0.4 and a beta of 2, a share of 0.5 gives 1 + 0.25 * 0.4 = 1.1, before the
  // road type's own factor.
  const float effect = automated_share > 0 ? std::pow(automated_share, scenario.cacc_capacity_adjustment_beta) : 0;
  if (link.link_type == ARTERIAL)
    return (1 + effect * scenario.cacc_capacity_adjustment_alpha_arterial) * scenario.capacity_adjustment_arterial;
  if (link.link_type != FREEWAY && link.link_type != EXPRESSWAY) return 1;
  const float alpha =
      std::max(scenario.cacc_capacity_adjustment_alpha_expressway, scenario.cacc_capacity_adjustment_alpha);
  return (1 + effect * alpha) * scenario.capacity_adjustment_highway;
}

float capacity_of(const Link& link, float adjustment) {
  const Scenario& scenario = the_scenario();
  const float lane_seconds =
      static_cast<float>(scenario.simulation_interval_length_in_second) * static_cast<float>(link.num_lanes);
  return lane_seconds * link.maximum_flow_rate / 3600 * static_cast<float>(adjustment * scenario.traffic_scale_factor) *
         incident_scale(link);
}

float jam_storage(const Link& link, int lanes) {
  // A pocket of 500 ft along 2000 ft is a quarter, so 2 pocket lanes add 0.5 to the lanes.
  const float pocket_share = link.pocket_length / meters_to_feet(link.length);
  const float lanes_and_pockets = pocket_share * static_cast<float>(link.pocket_lanes) + static_cast<float>(lanes);
  return std::max(static_cast<float>(vehicles_in_jam(link, lanes_and_pockets)), 2.0f);
}

int vehicles_on_jammed_lanes(const Link& link) {
  return std::max(static_cast<int>(vehicles_in_jam(link, static_cast<float>(link.num_lanes))), 2 * link.num_lanes);
}

}  // namespace velmora
