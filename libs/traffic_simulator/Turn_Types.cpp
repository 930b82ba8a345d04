/*
 * Works out which movements at a junction conflict, from tables written for one approach and one
 * hand of driving. The builder turns those eastbound tables through four quarters and, for
 * left-hand driving, mirrors the result, filling a map from a movement to the movements it has to
 * mind. Lookups then read that map and change nothing. Bearings are sorted into the same four
 * directions that the keys use.
 */
#include "traffic_simulator/Turn_Types.h"

#include <algorithm>
#include <span>

namespace Turn_Movement_Components::Types {
namespace {

using Conflicts = std::span<const Movement_Key>;

// What the eastbound movements of a right-hand junction have to mind. The other approaches are the same picture turned.
constexpr Movement_Key through_conflicts[] = {{THROUGH_TURN, SOUTHBOUND}, {LEFT_TURN, SOUTHBOUND},
                                              {LEFT_TURN, WESTBOUND},     {RIGHT_TURN, NORTHBOUND},
                                              {THROUGH_TURN, NORTHBOUND}, {LEFT_TURN, NORTHBOUND}};
constexpr Movement_Key left_conflicts[] = {{THROUGH_TURN, SOUTHBOUND}, {LEFT_TURN, SOUTHBOUND},
                                           {THROUGH_TURN, WESTBOUND},  {RIGHT_TURN, WESTBOUND},
                                           {THROUGH_TURN, NORTHBOUND}, {LEFT_TURN, NORTHBOUND}};
constexpr Movement_Key right_on_red_conflicts[] = {{THROUGH_TURN, SOUTHBOUND}, {LEFT_TURN, WESTBOUND}};

// The order matters, since a quarter turn is one step along this array; the numbers of the enum
// don't run clockwise.
constexpr Turn_Movement_Direction_Keys clockwise[] = {NORTHBOUND, EASTBOUND, SOUTHBOUND, WESTBOUND};

// Keeps the turn and moves the direction clockwise, wrapping at the end: westbound is at position
// 3, so one quarter gives (3 + 1) % 4 = 0, northbound.
Movement_Key rotated(Movement_Key movement, int quarters) {
  const auto position = std::ranges::find(clockwise, movement.second) - std::begin(clockwise);
  return {movement.first, clockwise[(position + quarters) % 4]};
}

// A left-hand junction is the mirror image of a right-hand one: left and right change places, and so do east and west.
Movement_Key mirrored(Movement_Key movement) {
  // The binding refers to the by-value parameter, so the caller's key stays as it was. An
  // eastbound left turn becomes a westbound right turn; northbound and southbound keep their
  // direction.
  auto& [turn, direction] = movement;
  if (turn != THROUGH_TURN) turn = turn == LEFT_TURN ? RIGHT_TURN : LEFT_TURN;
  if (direction == EASTBOUND || direction == WESTBOUND) direction = direction == EASTBOUND ? WESTBOUND : EASTBOUND;
  return movement;
}

}  // namespace

Turn_Movement_Direction_Keys direction_of_bearing(int bearing) {
  // Expects 0 to 360 degrees. On the borders 45 is east, 135 south and 225 west, while 315 is
  // still west.
  if (bearing < 45 || bearing > 315) return NORTHBOUND;
  if (bearing < 135) return EASTBOUND;
  return bearing < 225 ? SOUTHBOUND : WESTBOUND;
}

bool Junction_Rules::conflicts(Movement_Key movement, Movement_Key other) const {
  const auto row = Conflicting_matrix.find(movement);
  // A movement without a row, such as a U-turn, conflicts with nothing; the lookup doesn't add a
  // row for it.
  return row != Conflicting_matrix.end() && std::ranges::find(row->second, other) != row->second.end();
}

Junction_Rules configure_conflicting_matrix(bool left_hand_driving, bool turn_on_red) {
  Junction_Rules rules;
  rules.Turn_On_Red = turn_on_red;
  if (left_hand_driving) std::swap(rules.driving_side_turn, rules.non_driving_side_turn);

  // Without turning on red, the turn to the driving side minds the same movements as going
  // straight on.
  const std::pair<Turn_Movement_Type_Keys, Conflicts> eastbound_rows[] = {
      {THROUGH_TURN, through_conflicts},
      {LEFT_TURN, left_conflicts},
      {RIGHT_TURN, turn_on_red ? Conflicts(right_on_red_conflicts) : Conflicts(through_conflicts)}};
  for (int quarters = 0; quarters < 4; ++quarters) {
    const auto placed = [&](Movement_Key movement) {
      movement = rotated(movement, quarters);
      return left_hand_driving ? mirrored(movement) : movement;
    };
    for (const auto& [turn, conflicts] : eastbound_rows) {
      // Four quarters of three turns give twelve different keys, so no row is filled twice.
      auto& row = rules.Conflicting_matrix[placed({turn, EASTBOUND})];
      for (const Movement_Key& other : conflicts) row.push_back(placed(other));
    }
  }
  return rules;
}

}  // namespace Turn_Movement_Components::Types
