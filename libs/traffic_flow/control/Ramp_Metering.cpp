/*
 * Finds the on-ramps of a network and limits their flow by how full the freeway link behind them
 * is. `create_ramp_meters` attaches the meters, and `_Initialize` starts an event that then
 * repeats in each simulation interval. Each event inside the meter's hours adds a sample to
 * `_occupancy_sum`; when an updating interval ends, the mean of the samples is turned into a new
 * rate.
 */
#include "traffic_flow/control/Ramp_Metering.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/Day_Length.h"
#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "scenario_manager/Scenario.h"
#include "traffic_flow/Link_Traffic.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using namespace Link_Components::Types;

constexpr float gain_of_all_lanes = 70;

// Of several ways into the ramp only the first counts.
bool is_on_ramp(const Link& link) {
  // The `front()` calls below need both lists to hold at least one movement.
  if (link.link_type != RAMP || link.outbound_turn_movements.size() != 1 || link.inbound_turn_movements.empty())
    return false;
  const Link_Type_Keys from = link.inbound_turn_movements.front()->inbound_link->link_type;
  const Link_Type_Keys to = link.outbound_turn_movements.front()->outbound_link->link_type;
  return is_street(from) && (to == FREEWAY || to == EXPRESSWAY);
}

}  // namespace

void create_ramp_meters(Network& network) {
  std::vector<Ramp_Metering*>& meters = network._ramp_metering_container;
  for (Link* link : network._links_container) {
    if (!is_on_ramp(*link)) continue;
    Link& freeway = *link->outbound_turn_movements.front()->outbound_link;
    // The size is read before the meter is appended, so the id equals its position in the
    // container.
    link->ramp_meter = network.make<Ramp_Metering>(static_cast<int>(meters.size()), *link, freeway);
    meters.push_back(link->ramp_meter);
    if (meters.size() % 10 == 0) Log::infoStream() << "number of ramp meters = " << meters.size();
  }
}

}  // namespace velmora

namespace Ramp_Metering_Components::Implementations {

Ramp_Metering::Ramp_Metering_Implementation(int id, Link& ramp, Link& freeway)
    : _ramp_meter_id(id),
      _on_ramp_link(&ramp),
      _downstream_link(&freeway),
      _downstream_link_length_ft(meters_to_feet(freeway.length)),
      _regulator_gain(gain_of_all_lanes / static_cast<float>(ramp.num_lanes)) {}

void Ramp_Metering::_Initialize() {
  _enabled = true;
  Load_Event(Ramp_Metering_Conditional, Traffic_Interval::revision_of(0, sub_iteration::ramp_meter));
}

void Ramp_Metering::Ramp_Metering_Conditional(Ramp_Metering* meter, Event_Response& response) {
  const Traffic_Interval interval = Traffic_Interval::current();
  meter->_ramp_metering_update(interval);
  // The event also repeats while the meter is off or outside its hours, so it notices by itself
  // when they begin.
  response.next_revision = Traffic_Interval::revision_of(interval.index + 1, sub_iteration::ramp_meter);
}

void Ramp_Metering::_ramp_metering_update(Traffic_Interval interval) {
  const int length = the_scenario().simulation_interval_length_in_second;
  const int time_of_day = interval.clock() % seconds_per_day;
  Link_Traffic& ramp = *_on_ramp_link->traffic;
  // The whole interval must lie within the hours. With an end at 36000 and intervals of 6 s, the
  // last metered one starts at 35994; otherwise the ramp gets its full flow.
  if (!_enabled || time_of_day < _starting_time || _ending_time < time_of_day + length)
    return ramp.set_maximum_flow_rate(ramp.full_flow_rate());

  _occupancy_sum += static_cast<float>(_downstream_link->traffic->counts().vehicles_in_link) * _average_vehicle_length;
  // The remainder is 0 only where the interval's end is a multiple of the updating interval: with
  // 6 s and 60 s, index 19 ends at 120.
  if (interval.index * length <= _updating_interval || (interval.index + 1) * length % _updating_interval != 0) return;

  const float samples = static_cast<float>(_updating_interval) / static_cast<float>(length);
  const auto lanes = static_cast<float>(std::max(_downstream_link->num_lanes, 1));
  // `exchange` also empties the sum for the next round. A sum of 10560 feet over 10 samples, 2
  // lanes and 2640 feet gives 0.2.
  const float occupancy =
      std::min(std::exchange(_occupancy_sum, 0) / samples / lanes / _downstream_link_length_ft, 1.0f);
  // At an occupancy of 0.3, a target of 0.2 and a gain of 70, the rate is 7 below the link's
  // maximum.
  const float rate = (_target_occupancy - occupancy) * _regulator_gain + _on_ramp_link->maximum_flow_rate;
  // The minimum is applied last, so it wins over the upper bound.
  ramp.set_maximum_flow_rate(std::max(std::min(rate, ramp.full_flow_rate()), _minimum_ramp_flow_rate));
}

}  // namespace Ramp_Metering_Components::Implementations
