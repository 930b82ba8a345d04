// The time that a step takes when traffic changes over the day: near the departure what the roads report now counts,
// further on what an earlier run saw at that hour.
#pragma once

#include <cstdint>

#include "core/Model.h"
#include "routing/Edge.h"
#include "routing/road/Historical_Times.h"
#include "scenario_manager/Scenario_Types.h"

namespace velmora {

// How the weight of current times fades along a trip: exp(-(max(elapsed - location, 0) / (factor gap scale))^shape).
// With the defaults, which trees use, only history counts.
struct Blend_Parameters {
  // Those that the scenario gives ordinary or connected vehicles.
  static Blend_Parameters of(const Scenario& scenario, bool connected);

  // The gap that stretches the weight, from the traveller's own and that between a turn's current and historical time.
  float get_gap(float agent_gap, float link_gap) const;

  float shape = 0;
  float scale = 0;  // seconds
  float factor = 0;
  float location = 0;  // seconds
  float gap_cap = 0;
  bool link_based_gap = true;
  Scenario_Components::Types::GapCalculationStrategy strategy =
      Scenario_Components::Types::GapCalculationStrategy::use_link_based_only;
  float look_ahead = 0;  // seconds; current times say nothing about a departure that is further ahead
};

// The blend for one trip. Times are seconds.
class Travel_Time_Blend {
 public:
  // `history` and `parameters` have to outlive it. `now` is the world's clock.
  Travel_Time_Blend(const H5_Data_Array& history, const Blend_Parameters& parameters, float agent_gap, float departure,
                    float now);

  // A time at which turns are reached, with what history has for it.
  struct Arrival {
    float time;
    const float* penalties;  // by record
  };
  Arrival arrival(float time) const { return {time, history_.row(history_.bin(time))}; }

  // The time for a turn and the link after it. `record` is the turn's in the history; where that holds no positive
  // time, now or at the departure, the current values count. They also do where the road is closed now: history knows
  // the delays of another day, not its closures.
  float time_dep_cost_between(std::uint32_t record, float turn_penalty, float link_time, const Arrival& arrival) const {
    const float historical = arrival.penalties[record] + link_time;
    if (is_history_only() && link_time > 0 && !is_closed(turn_penalty)) return historical;
    return blended(record, turn_penalty + link_time, link_time, historical, arrival.time);
  }

  float departure() const { return departure_; }
  const H5_Data_Array& history() const { return history_; }
  // Whether it is known beforehand that no current time will count, unless a road is closed.
  bool is_history_only() const { return history_only_ && history_.is_whole; }

 private:
  // Who departs much later may find the road open again.
  bool is_closed(float turn_penalty) const { return departs_now_ && turn_penalty >= unreached; }
  float blended(std::uint32_t record, float current, float link_time, float historical, float arrival) const;

  const H5_Data_Array& history_;
  const Blend_Parameters& parameters_;
  float agent_gap_;
  float departure_;
  const float* penalties_at_departure_;
  bool departs_now_;
  bool history_only_;
};

}  // namespace velmora
