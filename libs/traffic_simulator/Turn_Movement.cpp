/*
 * Keeps a movement's lane count and its outbound link's sum of turn lanes in step.
 */
#include "traffic_simulator/Turn_Movement.h"

#include "traffic_simulator/Link.h"

namespace Turn_Movement_Components::Implementations {

void Movement_Implementation<MasterType_IntegratedModel>::set_lanes(int lanes) {
  // Needs the old count, so it runs before the overwrite: going from 1 to 3 lanes adds 2.
  outbound_link->num_inbound_turn_lanes += lanes - num_turn_lanes;
  num_turn_lanes = lanes;
}

}  // namespace Turn_Movement_Components::Implementations
