/*
 * Checks how turns, pocket lanes and movement conflicts come out once a city has been read. The
 * turn and pocket tests each change a few rows of the city, read it through Read_City and look at
 * the resulting links and turns. The conflict tests need no city: they flatten the conflict matrix
 * into strings such as "ER" -> "ST WL" and compare those with tables written by hand.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>
#include <string>

#include "Read_City.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Turn_Movement.h"

namespace network_test {
namespace {

using namespace Turn_Movement_Components::Types;
using namespace testing;

TEST(Turns, AreListedByTheirLinksInTheOrderOfTheTable) {
  const Read_City read;
  std::vector<std::tuple<int, Turn_Movement_Type_Keys, int>> turns;
  for (const Turn_Movement* turn : read.link(grid.eastward(1, 2)).outbound_turn_movements) {
    turns.emplace_back(turn->outbound_link->uuid, turn->movement_type, turn->num_turn_lanes);
    EXPECT_THAT(std::tuple(turn->movement_rule, turn->movement_direction), FieldsAre(ALLOWED, EASTBOUND));
    // The internal id is the turn's index in the network's container, and the dbid is one higher
    // because it counts from 1.
    EXPECT_EQ(read.network()._turn_movements_container[turn->internal_id], turn);
    EXPECT_EQ(turn->dbid, turn->internal_id + 1);
    EXPECT_EQ(std::ranges::count(turn->outbound_link->inbound_turn_movements, turn), 1);
  }
  EXPECT_THAT(
      turns, ElementsAre(FieldsAre(grid.eastward(2, 2), THROUGH_TURN, 2), FieldsAre(grid.northward(2, 2), LEFT_TURN, 1),
                         FieldsAre(grid.southward(2, 2), RIGHT_TURN, 1)));
  // This sums over the turns into the link, so it exceeds the 2 lanes of the through turn seen
  // above.
  EXPECT_EQ(read.link(grid.eastward(2, 2)).num_inbound_turn_lanes, 4);
}

TEST(Turns, AreCopiedOntoRestrictedLanes) {
  const Read_City read([](City& city) {
    city.rows<io::Restricted_Lanes>() = {{spur_id, 1, "", 3, 30, 6000}, {1, 0, "", 1, 30, 2000}};
    city.rows<io::Connect>().push_back({.link = spur_id, .dir = 1, .to_link = 1, .type = "THRU"});
  });
  // A link's code is twice its id plus its direction, so the spur's direction 1 is 1801 and street
  // 1's direction 0 is 2. Restricted lanes add 20000000 to the code, which keeps the direction
  // bit: 20001801 and 20000002.
  constexpr int from = 2 * spur_id + 1, to = 2, restricted = 2 * 10000000;
  std::vector<std::tuple<int, int, int, int>> copies;
  // The copies come after the turns of the table, so the last three leave out the original turn
  // from 1801 to 2.
  for (const Turn_Movement* turn : std::span(read.network()._turn_movements_container).last(3))
    copies.emplace_back(turn->inbound_link->uuid, turn->outbound_link->uuid, turn->dbid, turn->num_turn_lanes);
  // The lane count follows the inbound side: 3 from the spur's restricted lanes, 1 from its
  // ordinary lane.
  EXPECT_THAT(copies,
              ElementsAre(FieldsAre(restricted + from, to, to, 3), FieldsAre(from, restricted + to, restricted + to, 1),
                          FieldsAre(restricted + from, restricted + to, restricted + to, 3)));
}

TEST(Turns, HaveTheTypeAndLanesOfTheirRowAlsoWhereARoadLeadsNowhereElse) {
  for (const auto& [type, key, lanes] :
       {std::tuple{"LEFT", LEFT_TURN, 1}, {"R_MERGE", RIGHT_TURN, 1}, {"THRU", THROUGH_TURN, 2}}) {
    const Read_City read([&](City& city) {
      // Halving the code drops the direction and gives the street's id. With 2 lanes on the
      // approach, a through turn can be told from a left or right turn, which gets only 1.
      city.street(grid.westward(1, 0) / 2).lanes_ba = 2;  // to a corner of the city
      city.sql.push_back("UPDATE Connection SET type = '" + std::string(type) + "'");
    });
    const Turn_Movement& bend = read.turn(grid.westward(1, 0), grid.northward(0, 0));
    EXPECT_THAT(std::tuple(bend.movement_type, bend.num_turn_lanes), FieldsAre(key, lanes));
    // The bend is the only turn into its outbound link, so the link's total equals the bend's own
    // lanes.
    EXPECT_EQ(bend.outbound_link->num_inbound_turn_lanes, lanes);
  }
}

TEST(Pockets, AddUpTheirLanesAndKeepTheLastLengthInFeet) {
  const Read_City read([](City& city) {
    city.rows<io::Pocket>() = {{.link = spur_id, .type = "LEFT_TURN", .lanes = 2, .length = 10},
                               {.link = spur_id, .type = "RIGHT_MERGE", .lanes = 0, .length = 100},
                               {.link = spur_id, .dir = 1, .type = "LEFT_MERGE", .lanes = 1, .length = 0}};
  });
  const Link& link = read.spur();
  // A row with 0 lanes still counts as one: 2 on the left and 1 on the right make 3.
  EXPECT_THAT(std::tuple(link.pocket_lanes, link.left_pocket_lanes, link.right_pocket_lanes), FieldsAre(3, 2, 1));
  EXPECT_FLOAT_EQ(link.pocket_length, 328.084f);
  // A length of 0 is replaced by a default of 62 m, which is 203.412 feet.
  EXPECT_FLOAT_EQ(read.spur(1).pocket_length, 203.412f);
}

// Bearings of 45, 135 and 225 already belong to the next direction clockwise, but 315 still
// belongs to west. In whole degrees, west therefore spans 225 to 315 and north 316 to 44.
TEST(Turn_Directions, ChangeAtTheDiagonals) {
  for (const auto& [bearing, direction] : {std::pair{44, NORTHBOUND},
                                           {45, EASTBOUND},
                                           {134, EASTBOUND},
                                           {135, SOUTHBOUND},
                                           {224, SOUTHBOUND},
                                           {225, WESTBOUND},
                                           {315, WESTBOUND},
                                           {316, NORTHBOUND}})
    EXPECT_EQ(direction_of_bearing(bearing), direction) << bearing;
}

// "EL" is the eastbound left turn.
std::string name_of(Movement_Key key) { return {"NWES"[key.second], "LTRU"[key.first]}; }

// What each movement conflicts with, in alphabetical order.
std::map<std::string, std::string> conflict_table(bool left_hand, bool turn_on_red) {
  std::map<std::string, std::string> table;
  for (const auto& [movement, others] : configure_conflicting_matrix(left_hand, turn_on_red).Conflicting_matrix) {
    // The set sorts the names, so the result doesn't depend on the order in which the matrix lists
    // its conflicts.
    std::set<std::string> names;
    for (const Movement_Key& other : others) names.insert(name_of(other));
    std::string& row = table[name_of(movement)];
    for (const std::string& name : names) row += (row.empty() ? "" : " ") + name;
  }
  return table;
}

TEST(Conflicts, AtARightHandJunction) {
  std::map<std::string, std::string> expected = {
      {"ET", "NL NR NT SL ST WL"}, {"EL", "NL NT SL ST WR WT"}, {"ER", "ST WL"},
      {"WT", "EL NL NT SL SR ST"}, {"WL", "ER ET NL NT SL ST"}, {"WR", "EL NT"},
      {"NT", "EL ET SL WL WR WT"}, {"NL", "EL ET SR ST WL WT"}, {"NR", "ET SL"},
      {"ST", "EL ER ET NL WL WT"}, {"SL", "EL ET NR NT WL WT"}, {"SR", "NL WT"}};
  EXPECT_EQ(conflict_table(false, true), expected);

  // The right turn takes over the through row of its own approach, so "ER" grows from "ST WL" to
  // "NL NR NT SL ST WL".
  for (const std::string direction : {"N", "E", "S", "W"}) expected[direction + "R"] = expected[direction + "T"];
  EXPECT_EQ(conflict_table(false, false), expected)
      << "without turning on red, a right turn waits like through traffic";
}

// Mirroring swaps north with south and left with right. The right-hand row "ER": "ST WL" thus
// becomes "EL": "NT WR", and "SR": "NL WT" becomes "NL": "SR WT".
TEST(Conflicts, AtALeftHandJunctionAreMirrored) {
  // Eastbound traffic keeps to the north side, where the southbound left turn merges with it.
  EXPECT_THAT(conflict_table(true, true),
              IsSupersetOf({Pair("ET", "NR NT SL SR ST WR"), Pair("EL", "NT WR"), Pair("NL", "SR WT")}));
  EXPECT_EQ(configure_conflicting_matrix(true, true).driving_side_turn, LEFT_TURN);
}

TEST(Conflicts, AreMutual) {
  for (const bool left_hand : {false, true}) {
    // Turning on red has to be allowed here. Without it the relation is one-sided: "ER" then lists
    // "NR", but "NR" takes the row of "NT", which has no "ER".
    const Junction_Rules rules = configure_conflicting_matrix(left_hand, true);
    EXPECT_EQ(rules.Conflicting_matrix.size(), 12u);
    for (const auto& [movement, others] : rules.Conflicting_matrix)
      for (const Movement_Key& other : others)
        EXPECT_TRUE(rules.conflicts(other, movement)) << name_of(movement) << ' ' << name_of(other) << ' ' << left_hand;
  }
}

}  // namespace
}  // namespace network_test
