#include "traffic_simulator/Intersection.h"

#include <algorithm>
#include <ostream>

#include "core/Sub_Iterations.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"
#include "traffic_simulator/traffic/Intersection_Traffic.h"
#include "traffic_simulator/traffic/Turn_Traffic.h"

namespace Intersection_Components::Implementations {
namespace {

// No vehicles move yet, so an intersection has no work and asks for no further turn.
void Newells_Conditional(Intersection*, velmora::Event_Response&) {}

}  // namespace

bool Intersection::carries_traffic() const {
  return std::ranges::any_of(road_inbound_links, &Link::is_road) &&
         std::ranges::any_of(road_outbound_links, &Link::is_road);
}

bool Intersection::_Validate_Control(std::ostream& errors) const {
  if (!intersection_control) return true;
  bool valid = true;
  for (const Link* link : road_inbound_links) {
    for (const Turn_Movement* movement : link->outbound_turn_movements) {
      const auto serves = [&](const Control_Plan* plan) { return plan->covers(*movement); };
      if (std::ranges::all_of(intersection_control->control_plans, serves)) continue;
      errors << "Movement " << movement->dbid << " at signalized intersection " << internal_id
             << " was not found in phasing control plan.\n"
             << link->dbid << '\t' << movement->outbound_link->dbid << '\n';
      valid = false;
    }
  }
  return valid;
}

void Intersection::_Initialize(const Scenario& scenario) {
  if (!carries_traffic()) return;
  if (intersection_control) intersection_control->_Initialize(scenario);
  Load_Event<Intersection>(Newells_Conditional, velmora::first_interval_iteration(scenario),
                           velmora::sub_iteration::movement_capacities);
}

void Intersection::_initialize_features(Network& network) {
  traffic = network.make<Intersection_Traffic>(*this, network);
  for (Turn_Movement* movement : traffic->turn_movements)
    movement->traffic =
        network.make<Turn_Movement_Components::Implementations::Turn_Traffic>(*movement, the_scenario());
  traffic->relate_movements(network);
}

}  // namespace Intersection_Components::Implementations
