#include "traffic_simulator/Intersection.h"

#include <algorithm>

#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Simulation_Steps.h"
#include "traffic_simulator/Turn_Movement.h"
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

void Intersection::_Initialize(const Scenario& scenario) {
  if (carries_traffic())
    Load_Event<Intersection>(Newells_Conditional, velmora::first_interval_iteration(scenario),
                             velmora::first_sub_iteration::intersection);
}

void Intersection::_initialize_features(Network& network) {
  traffic = network.make<Intersection_Traffic>(*this, network);
  for (Turn_Movement* movement : traffic->turn_movements)
    movement->traffic =
        network.make<Turn_Movement_Components::Implementations::Turn_Traffic>(*movement, *network._scenario_reference);
  traffic->relate_movements(network);
}

}  // namespace Intersection_Components::Implementations
