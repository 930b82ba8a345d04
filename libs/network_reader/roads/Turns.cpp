// The tables Connection and Pocket.

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <set>
#include <string_view>
#include <unordered_map>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Faults.h"
#include "core/Huge_Pages.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Lanes.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "network_reader/roads/Link_Builder.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace Network_Components::Implementations {
namespace {

using namespace Turn_Movement_Components::Types;

// The table is searched from top to bottom for an exact, case-sensitive match. Splits and merges
// become plain left or right turns, so "L_MERGE" and "LEFT" give the same type. Text that matches
// no entry, the empty one included, stops the read with the row named.
Turn_Movement_Type_Keys turn_type(const Table_Row& row, std::string_view text) {
  static constexpr std::pair<std::string_view, Turn_Movement_Type_Keys> types[] = {
      {"THRU", THROUGH_TURN}, {"LEFT", LEFT_TURN},    {"RIGHT", RIGHT_TURN},   {"UTURN", U_TURN},
      {"L_SPLIT", LEFT_TURN}, {"L_MERGE", LEFT_TURN}, {"R_SPLIT", RIGHT_TURN}, {"R_MERGE", RIGHT_TURN}};
  for (const auto& [name, type] : types)
    if (name == text) return type;
  THROW_FATAL_ERROR(row.at("type") << "Unknown connect_type: " << text);
}

// Creates the movement, fills it in and appends it to the network's container. Links don't know of
// it yet: that takes attach_turns_to_links, which has to run after the last call of this function.
void add_turn_movement(Network& network, Link& from, Link& to, Turn_Movement_Type_Keys type, int id) {
  Turn_Movement& movement = *network.make<Turn_Movement>();
  movement.dbid = id;
  // The size before the push_back below, so the id equals the movement's position in the
  // container. Nothing may be appended between these two steps.
  movement.internal_id = static_cast<int>(network._turn_movements_container.size());
  movement.inbound_link = &from;
  movement.outbound_link = &to;
  movement.movement_type = type;
  movement.movement_rule = ALLOWED;
  movement.movement_direction = direction_of_bearing(from.bearing);
  // Going straight on may use the full width of the inbound link, while a turn gets one lane. From
  // a link of 3 lanes, a THROUGH_TURN gets 3 and a LEFT_TURN gets 1.
  movement.set_lanes(type == THROUGH_TURN ? from.num_lanes : 1);
  network._turn_movements_container.push_back(&movement);
}

// Lets vehicles turn into, out of and between restricted lanes wherever they may between the links beside them.
void add_restricted_lanes_connections(Network& network) {
  // Keyed by the general purpose link, with the restricted one beside it as the value. If two
  // links name the same general purpose link, the one later in the container wins.
  std::unordered_map<const Link*, Link*> restricted_lanes_of;
  for (Link* link : network._links_container)
    if (link->general_purpose_link) restricted_lanes_of[link->general_purpose_link] = link;
  if (restricted_lanes_of.empty()) return;
  const auto beside = [&](const Link* link) {
    const auto found = restricted_lanes_of.find(link);
    return found == restricted_lanes_of.end() ? nullptr : found->second;
  };

  // Every copy touches restricted lanes, so only turns that do so can be in its way.
  std::set<std::pair<int, int>> taken;
  for (const Turn_Movement* movement : network._turn_movements_container)
    if (movement->inbound_link->general_purpose_link || movement->outbound_link->general_purpose_link)
      taken.emplace(movement->inbound_link->uuid, movement->outbound_link->uuid);

  // Copies are appended to the same container during the loop. The count taken beforehand keeps
  // them from being copied in turn, and access by index survives the reallocation that an append
  // may cause, which iterators would not.
  const std::size_t originals = network._turn_movements_container.size();
  for (std::size_t i = 0; i < originals; ++i) {
    const Turn_Movement& original = *network._turn_movements_container[i];
    // A null link means that there are no restricted lanes on that side, so there is nothing to
    // copy. A pair of links that is already taken stops the read, under the id of the turn being
    // copied.
    const auto copy = [&](Link* from, Link* to) {
      if (!from || !to) return;
      if (!taken.emplace(from->uuid, to->uuid).second)
        THROW_FATAL_ERROR(Table_Row("Connection", original.dbid).at("link")
                          << "ERROR, turn movement already exists!: " << from->uuid << '\t' << to->uuid);
      // A copy has no row of its own. Its dbid is the uuid of the link it leads to, whereas turns
      // read from the table keep their "conn".
      add_turn_movement(network, *from, *to, original.movement_type, to->uuid);
    };
    Link* const from = beside(original.inbound_link);
    Link* const to = beside(original.outbound_link);
    // For a turn from A to B with restricted lanes A' and B' beside them, the three calls add A'
    // to B, A to B' and A' to B'. If only A has restricted lanes, just the first call adds a turn.
    copy(from, original.outbound_link);
    copy(original.inbound_link, to);
    copy(from, to);
  }
}

// Signals refuse them without naming the cause, and elsewhere they double the room for a turn.
void warn_of_repeated_turns(const Network& network) {
  Faults repeated;
  for (const Turn_Movement* turn : network._turn_movements_container) {
    const auto turns = turn->inbound_link->outbound_turn_movements;
    // Finds the first turn of the inbound link that leads to the same outbound link. A turn that
    // isn't that first one is a repeat. The result can be dereferenced only because the turn
    // itself is in the list, so attach_turns_to_links must have run before.
    if (*std::ranges::find(turns, turn->outbound_link, &Turn_Movement::outbound_link) != turn)
      repeated.note(turn->dbid);
  }
  repeated.warn("rows of the Connection table name the same two links as an earlier one", "row", "delete them.");
}

// Returns a reference, so that the caller can add to the counter it picks. Turn and merge pockets
// on the same side share one counter.
int& pocket_side(Link& link, const Table_Row& row, std::string_view type) {
  if (type == "RIGHT_TURN" || type == "RIGHT_MERGE") return link.right_pocket_lanes;
  if (type == "LEFT_TURN" || type == "LEFT_MERGE") return link.left_pocket_lanes;
  THROW_FATAL_ERROR(row.at("type") << "Unknown pocket type: " << type);
}

}  // namespace

// Needs the links with their nodes in the network. Rows become turns first, then come the copies
// for restricted lanes, then the turns are attached to their links, and the search for repeats
// comes last because it reads those attached lists.
void Network_DB_Reader::_read_turn_movement_data(Database& db) {
  Network& network = *_network_reference;
  // Few roads have more than four turns, and room that stays unused costs no memory.
  reserve_huge(network._turn_movements_container, 4 * network._links_container.size());
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Connect_Row>(db, "Connect", [&](const io::Connect_Row& record) {
    const Table_Row row{"Connection", static_cast<std::int64_t>(record.conn)};
    // Movements store their id as an int. The check comes before the cast further down, which
    // would otherwise silently turn a large id into another one.
    if (!std::in_range<int>(row.id)) THROW_FATAL_ERROR(row.at("conn") << "the id doesn't fit 32 bits.");
    Link& from = row.link(network, "link", record.link, record.dir);
    Link& to = row.link(network, "to_link", record.to_link, record.to_dir);
    // A turn happens at one node, so the first link has to end where the second one starts. A
    // wrong "dir" usually shows up here, since it swaps the ends of a link.
    if (from.downstream_intersection != to.upstream_intersection)
      THROW_FATAL_ERROR(row.at("to_link") << "Connection " << row.id << " has inconsistent turns: link " << from.dbid
                                          << " leads to node " << from.downstream_intersection->dbid << ", but link "
                                          << to.dbid << " leaves node " << to.upstream_intersection->dbid
                                          << ". \"dir\" and \"to_dir\" are 0 from node_a to node_b, and 1 back.");
    // Turns from or to anything but a road are dropped without a message. This comes after the
    // check of the node, so such rows must still be consistent, but before turn_type, so their
    // type may be anything.
    if (!from.is_road() || !to.is_road()) return;
    progress.increment();
    add_turn_movement(network, from, to, turn_type(row, record.type), static_cast<int>(row.id));
  });
  // Runs once the table is complete, since it goes by the originals, and before
  // attach_turns_to_links, so that the copies are attached along with them.
  add_restricted_lanes_connections(network);

  Log::info("Configuring Connections");
  network.attach_turns_to_links();
  warn_of_repeated_turns(network);
}

// A link may have several rows. Their lanes add up, in total and by side, while the length is that
// of the row read last.
void Network_DB_Reader::_read_pocket_data(Database& db) {
  constexpr double feet_per_meter = 3.28084;
  constexpr float default_feet = 203.412f;  // 62 m
  LogarithmicCountingLogger progress(10000);
  io::for_each_row<io::Pocket>(db, "Pocket", [&](const io::Pocket& record) {
    progress.increment();
    const Table_Row row{"Pocket", static_cast<std::int64_t>(record.pocket)};
    Link& link = row.link(*_network_reference, "link", record.link, record.dir);
    const int lanes = record.lanes == 0 ? 1 : record.lanes;
    // The upper bound shrinks with the lanes that earlier rows gave the link. Once 2 are taken, a
    // further row may add at most most_lanes - 2, so the total stays within most_lanes.
    row.number("lanes", lanes, 0, Link_Builder::most_lanes - link.pocket_lanes);
    link.pocket_lanes += lanes;
    pocket_side(link, row, record.type) += lanes;
    row.number("length", record.length, 0, Link_Builder::longest_link);
    // Lengths are stored in feet here: 100 m becomes about 328.08. The test for zero comes after
    // the conversion to float, and a length of 0 gets the default.
    const auto feet = static_cast<float>(record.length * feet_per_meter);
    link.pocket_length = feet == 0 ? default_feet : feet;
  });
}

}  // namespace Network_Components::Implementations
