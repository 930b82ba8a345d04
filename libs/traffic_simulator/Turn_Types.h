// The keys of turn movements, and which movements of a junction conflict.
#pragma once

#include <cstdint>
#include <map>
#include <utility>
#include <vector>

namespace Turn_Movement_Components::Types {

// The turns between roads, then the connections by the modes of the inbound and the outbound link.
enum Turn_Movement_Type_Keys : std::uint8_t {
  LEFT_TURN = 0,
  THROUGH_TURN = 1,
  RIGHT_TURN = 2,
  U_TURN = 3,
  DRIVE_TO_TRANSIT = 4,
  DRIVE_TO_WALK = 5,
  DRIVE_TO_BIKE = 6,
  TRANSIT_TO_DRIVE = 7,
  TRANSIT_TO_TRANSIT = 8,
  TRANSIT_TO_WALK = 9,
  TRANSIT_TO_BIKE = 10,
  WALK_TO_DRIVE = 11,
  WALK_TO_TRANSIT = 12,
  WALK_TO_WALK = 13,
  WALK_TO_BIKE = 14,
  BIKE_TO_DRIVE = 15,
  BIKE_TO_TRANSIT = 16,
  BIKE_TO_WALK = 17,
  BIKE_TO_BIKE = 18,
};

// For hosts.
constexpr bool is_road_movement(Turn_Movement_Type_Keys type) { return type <= U_TURN; }

// Where the inbound link points at its downstream end.
enum Turn_Movement_Direction_Keys : std::uint8_t { NORTHBOUND = 0, WESTBOUND = 1, EASTBOUND = 2, SOUTHBOUND = 3 };

// The compass direction of a bearing in degrees.
Turn_Movement_Direction_Keys direction_of_bearing(int bearing);

enum Turn_Movement_Rule_Keys : std::uint8_t { PROHIBITED = 0, ALLOWED = 1 };

using Movement_Key = std::pair<Turn_Movement_Type_Keys, Turn_Movement_Direction_Keys>;

// The rules of the road at every junction of a region.
struct Junction_Rules {
  // Whether `movement` has to mind `other`. U-turns conflict with nothing.
  bool conflicts(Movement_Key movement, Movement_Key other) const;
  // The type whose lanes a movement uses: a U-turn is made from those for turning across the oncoming traffic.
  Turn_Movement_Type_Keys side_of(Turn_Movement_Type_Keys type) const {
    return type == U_TURN ? non_driving_side_turn : type;
  }
  bool crosses_traffic(Turn_Movement_Type_Keys type) const { return side_of(type) == non_driving_side_turn; }

  Turn_Movement_Type_Keys driving_side_turn = RIGHT_TURN;
  Turn_Movement_Type_Keys non_driving_side_turn = LEFT_TURN;
  bool Turn_On_Red = true;  // for a host to read
  std::map<Movement_Key, std::vector<Movement_Key>> Conflicting_matrix;
};

// The rules for one hand of driving.
Junction_Rules configure_conflicting_matrix(bool left_hand_driving, bool turn_on_red);

}  // namespace Turn_Movement_Components::Types
