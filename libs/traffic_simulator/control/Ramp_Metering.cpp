/*
 * Finds the ramps that lead from ordinary roads onto fast ones and gives them a meter. Creation
 * walks over the network's links, tests them by the types of their neighbours, and records a new
 * meter both at its ramp and in the network's container. Initialising a meter enables it and loads
 * its event.
 */
#include "traffic_simulator/control/Ramp_Metering.h"

#include <vector>

#include "core/Logging.h"
#include "core/Sub_Iterations.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Traffic_Units.h"
#include "traffic_simulator/Turn_Movement.h"

namespace Ramp_Metering_Components::Implementations {
namespace {

using namespace Link_Components::Types;

// Shared out among the ramp's lanes by the constructor: a ramp with two lanes gets a gain of 35.
constexpr float gain_of_all_lanes = 70;

// No vehicles move yet, so a meter has nothing to measure and asks for no further turn.
void Ramp_Metering_Conditional(Ramp_Metering*, velmora::Event_Response&) {}

// Of several ways into the ramp only the first counts.
bool is_on_ramp(const Link& link) {
  // The checks for emptiness and size come first because `front()` below needs an element. A ramp
  // that splits into several ways out is not metered.
  if (link.link_type != RAMP || link.outbound_turn_movements.size() != 1 || link.inbound_turn_movements.empty())
    return false;
  const Link_Type_Keys from = link.inbound_turn_movements.front()->inbound_link->link_type;
  const Link_Type_Keys to = link.outbound_turn_movements.front()->outbound_link->link_type;
  return (from == ARTERIAL || from == LOCAL) && (to == FREEWAY || to == EXPRESSWAY);
}

}  // namespace

Ramp_Metering::Ramp_Metering_Implementation(int id, Link& ramp, Link& freeway)
    : _ramp_meter_id(id),
      _on_ramp_link(&ramp),
      _downstream_link(&freeway),
      _downstream_link_length_ft(velmora::meters_to_feet(freeway.length)),
      _regulator_gain(gain_of_all_lanes / static_cast<float>(ramp.num_lanes)) {}

void Ramp_Metering::_Initialize(const Scenario& scenario) {
  _enabled = true;
  // Counted from 0, this is the last second of the first simulation interval: 5 for an interval of
  // 6 seconds.
  Load_Event<Ramp_Metering>(Ramp_Metering_Conditional, scenario.simulation_interval_length_in_second - 1,
                            velmora::sub_iteration::ramp_meter);
}

void create_ramp_meters(Network& network) {
  std::vector<Ramp_Metering*>& meters = network._ramp_metering_container;
  for (Link* link : network._links_container) {
    if (!is_on_ramp(*link)) continue;
    Link& freeway = *link->outbound_turn_movements.front()->outbound_link;
    // The id is taken before the meter is appended, so it equals the meter's position in the
    // container.
    link->ramp_meter = network.make<Ramp_Metering>(static_cast<int>(meters.size()), *link, freeway);
    meters.push_back(link->ramp_meter);
    if (meters.size() % 10 == 0) velmora::Log::infoStream() << "number of ramp meters = " << meters.size();
  }
}

}  // namespace Ramp_Metering_Components::Implementations
