/*
 * Decides how far the expected time of a turn and its link follows the current time, and how far
 * history. `Blend_Parameters::of` takes the settings from the scenario, and the constructor
 * settles once for a trip what no single step changes. `blended` then answers for each step with
 * the current time, the historical one or a weighted mean of both.
 */
#include "routing/road/Travel_Time_Blend.h"

#include <algorithm>
#include <cmath>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "scenario_manager/Scenario.h"

namespace velmora {

using Scenario_Components::Types::GapCalculationStrategy;

Blend_Parameters Blend_Parameters::of(const Scenario& s, bool connected) {
  const float factor = connected ? s.time_dependent_routing_weight_factor_cv : s.time_dependent_routing_weight_factor;
  const float assignment_interval = static_cast<float>(s.simulation_interval_length_in_second) *
                                    static_cast<float>(s.num_simulation_intervals_per_assignment_interval);
  // A factor that is switched off becomes 1, which leaves the gap as it is. Without person gaps or
  // convergence mode, the link's gap replaces the chosen strategy.
  return {
      .shape = connected ? s.time_dependent_routing_weight_shape_cv : s.time_dependent_routing_weight_shape,
      .scale = connected ? s.time_dependent_routing_weight_scale_cv : s.time_dependent_routing_weight_scale,
      .factor = s.time_dependent_routing_weight_factor_affects_calculation ? factor : 1.0f,
      .location = connected ? s.time_dependent_routing_weight_location_cv : s.time_dependent_routing_weight_location,
      .gap_cap = connected ? s.time_dependent_routing_gap_cap_cv : s.time_dependent_routing_gap_cap,
      .link_based_gap = s.time_dependent_routing_link_based_gap,
      .strategy = s.use_person_gaps || s.convergence_mode ? s.time_dependent_routing_gap_calculation_strategy
                                                          : GapCalculationStrategy::use_link_based_only,
      .look_ahead = s.aggregate_routing ? std::max(assignment_interval, 60.0f) : assignment_interval,
  };
}

// For an agent's gap of 0.2 and a link's of 0.6, the maximum gives 0.6, the average 0.4 and the
// minimum 0.2. Without link-based gaps the strategy has no say.
float Blend_Parameters::get_gap(float agent_gap, float link_gap) const {
  if (!link_based_gap) return agent_gap;
  switch (strategy) {
    case GapCalculationStrategy::use_max:
      return std::max(agent_gap, link_gap);
    case GapCalculationStrategy::use_average:
      return (agent_gap + link_gap) / 2;
    case GapCalculationStrategy::use_min:
      return std::min(agent_gap, link_gap);
    case GapCalculationStrategy::use_link_based_only:
      return link_gap;
  }
  Log::error("get_gap: Gap calc strategy not defined");
  THROW_FATAL_ERROR("INVALID_GAP");
}

// With a look-ahead of 300 seconds, a trip that starts in 200 departs now, while one that starts
// in 400 goes by history only. So does any trip if the scale is not above 0, which keeps `blended`
// from dividing by it.
Travel_Time_Blend::Travel_Time_Blend(const H5_Data_Array& history, const Blend_Parameters& parameters, float agent_gap,
                                     float departure, float now)
    : history_(history),
      parameters_(parameters),
      agent_gap_(agent_gap),
      departure_(departure),
      penalties_at_departure_(history.row(history.bin(departure))),
      departs_now_(!(departure - now > parameters.look_ahead)),
      history_only_(!departs_now_ || !(parameters.scale > 0)) {}

float Travel_Time_Blend::blended(std::uint32_t record, float current, float link_time, float historical,
                                 float arrival) const {
  const float historical_at_departure = penalties_at_departure_[record] + link_time;
  // A later departure may lie in an hour that the history lacks, and the way in one that it has.
  const bool counts = historical_at_departure > 0 || (!departs_now_ && std::isnan(historical_at_departure));
  // Written so that a historical time that is not a number also falls back to the current one. A
  // closed turn is tested before `history_only_`, so it stays closed for later trips too.
  if (!(historical > 0 && counts) || is_closed(current)) return current;
  if (history_only_) return historical;

  // The difference relative to the mean: 30 seconds now and 50 in history give 20 / 40 = 0.5,
  // unless the cap is lower.
  const float link_gap = std::min(
      parameters_.gap_cap, std::abs(historical_at_departure - current) / ((current + historical_at_departure) / 2));
  const float stretch = parameters_.factor * parameters_.get_gap(agent_gap_, link_gap);
  // Without a gap there is nothing to divide the distance by.
  if (!(stretch > 0)) return historical;
  const float elapsed = std::abs(std::trunc(std::round(arrival) - departure_));
  // 700 seconds after departure, with a location of 100, a stretch of 0.5 and a scale of 1200, the
  // distance is 600 / 600 = 1 and the weight about 0.37. Then 30 seconds now and 50 in history
  // blend to about 42.6.
  const float distance = std::max(elapsed - std::trunc(parameters_.location), 0.0f) / (stretch * parameters_.scale);
  const float weight = std::exp(-std::pow(distance, parameters_.shape));
  return weight * current + (1 - weight) * historical;
}

}  // namespace velmora
