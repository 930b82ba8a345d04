#pragma once

#include "core/Component.h"
#include "core/Model.h"
#include "traffic_simulator/Turn_Types.h"

namespace velmora {
struct Turn_Traffic;
}

namespace Turn_Movement_Components::Implementations {

// The way from one road link into the next. A region has millions, so what only a running world needs is kept apart, in
// `traffic`.
template <>
class Movement_Implementation<MasterType_IntegratedModel> final : public Component<Turn_Movement, Data_Object> {
 public:
  // Also in the sum of the link into which it leads.
  void set_lanes(int lanes);

  int dbid = -1;         // "conn" of its row; for a copy onto restricted lanes the outbound link's code
  int internal_id = -1;  // position in the network's `_turn_movements_container`
  int num_turn_lanes = 0;
  Types::Turn_Movement_Type_Keys movement_type = Types::LEFT_TURN;
  Types::Turn_Movement_Rule_Keys movement_rule = Types::PROHIBITED;
  Types::Turn_Movement_Direction_Keys movement_direction = Types::NORTHBOUND;
  float avg_link_turn_time = 0;  // seconds for the inbound link and this turn, as the traffic last measured them
  Link* inbound_link = nullptr;
  Link* outbound_link = nullptr;
  Turn_Traffic* traffic = nullptr;  // null unless the world has workers
};

}  // namespace Turn_Movement_Components::Implementations
