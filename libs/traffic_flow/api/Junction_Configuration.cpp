// A junction's layout in the records and numbers of the traffic API.
#include <algorithm>
#include <vector>

#include "traffic_flow/api/Calls.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"
#include "traffic_simulator/control/Intersection_Control.h"

namespace velmora {
namespace {

using namespace Turn_Movement_Components::Types;

// In the order of the API's numbers.
constexpr Turn_Movement_Type_Keys turn_types[] = {THROUGH_TURN, LEFT_TURN, RIGHT_TURN, U_TURN};
constexpr Turn_Movement_Direction_Keys directions[] = {EASTBOUND, NORTHBOUND, WESTBOUND, SOUTHBOUND};

// In the order of the priorities, from PROTECTED on.
constexpr std::vector<API_Connection> API_Phase::*lists[] = {
    &API_Phase::protected_connections, &API_Phase::permitted_connections, &API_Phase::stop_permit_connections};

template <class Keys, class Key>
int number_of(const Keys& keys, Key key) {
  return static_cast<int>(std::ranges::find(keys, key) - std::begin(keys));
}

API_Connection connection_of(const Turn_Movement& movement, int index) {
  return {.from_link = movement.inbound_link->uuid,
          .to_link = movement.outbound_link->uuid,
          .connection_id = movement.dbid,
          .row_types = {},
          .turn_type = number_of(turn_types, movement.movement_type),
          .direction = number_of(directions, movement.movement_direction),
          .num_lanes = movement.num_turn_lanes,
          .connection_index = index};
}

// A plan that a host has changed may name a turn that the junction lacks.
API_Connection find_connection(const std::vector<API_Connection>& connections, const Turn_Movement& movement) {
  const auto found = std::ranges::find(connections, movement.dbid, &API_Connection::connection_id);
  if (found != connections.end()) return *found;
  return {-1, -1, -1, {}, number_of(turn_types, U_TURN), number_of(directions, EASTBOUND), -1, -1};
}

API_Phase describe(const Phase& phase, int index, const std::vector<API_Connection>& connections) {
  API_Phase record = {};
  record.phase_index = index;
  record.phase_number = index + 1;
  record.minimum_green = phase.minimum_green_time;
  record.clearance = phase.phase_yellow_time + phase.phase_red_time;
  record.yellow = phase.phase_yellow_time;
  for (const Phase_Movement* served : phase.phase_movements) {
    const auto list = lists[served->movement_priority_type - Intersection_Control_Components::Types::PROTECTED];
    (record.*list).push_back(find_connection(connections, *served->movement));
  }
  return record;
}

}  // namespace

void _get_intersection_configuration(const Intersection& node, API_Intersection_Configuration& configuration) {
  configuration = {};
  auto& [junction_id, phases, connections, junction_flag] = configuration;
  junction_id = node.internal_id;
  for (const Link* link : node.road_outbound_links)
    for (const Turn_Movement* movement : link->inbound_turn_movements)
      connections.push_back(connection_of(*movement, static_cast<int>(connections.size())));
  if (!node.intersection_control) return;
  for (const Phase* phase : node.intersection_control->current_control_plan->phases)
    phases.push_back(describe(*phase, static_cast<int>(phases.size()), connections));
}

}  // namespace velmora
