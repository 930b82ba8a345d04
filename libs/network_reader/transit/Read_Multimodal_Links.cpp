// Walkways, bikeways and transit links.
#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <utility>

#include "core/Fatal_Error.h"
#include "core/Logging.h"
#include "core/Progress_Counter.h"
#include "database_schema/supply/Transit_Network.h"
#include "io/Inspection.h"
#include "io/Tables.h"
#include "network_reader/Network_DB_Reader.h"
#include "network_reader/Table_Row.h"
#include "scenario_manager/Scenario.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"

namespace Network_Components::Implementations {

using Link_Components::Types::Link_Type_Keys;

namespace {

constexpr double longest_link = 1e9;  // metres; its travel time still fits every type that holds one

// What an id names among the stops, the road nodes and the docks. Exactly one of them may know it.
struct Link_End {
  // Looks the id up in all three tables at once, so that a clash can be told from a gap. Road
  // nodes have int ids. An id that doesn't fit one can't be a road node, and cutting it down could
  // hit a node that has nothing to do with it.
  Link_End(const Network& network, std::int64_t node_id)
      : id(node_id),
        candidates{network._network_io_maps.stop_id_to_node_map.find(id),
                   std::in_range<int>(id) ? network.get_intersection_by_uuid(static_cast<int>(id), true) : nullptr,
                   network._network_io_maps.dock_id_to_node_map.find(id)} {}

  // Counts the tables that know the id. One that is both a stop and a dock gives 3 - 1 = 2, an
  // unknown one gives 3 - 3 = 0.
  int matches() const { return 3 - static_cast<int>(std::ranges::count(candidates, nullptr)); }
  // Call it only if matches() is 1. With no match, the search returns the end of the array, which
  // must not be dereferenced.
  Intersection& node() const { return **std::ranges::find_if(candidates, std::identity()); }

  // Numbers the candidates in the order of the array: 1 is the stop, 2 the road node and 3 the
  // dock.
  void log_candidates(const char* side) const {
    for (int i = 0; i < 3; ++i)
      Log::warnStream() << side << i + 1 << ": " << (candidates[i] ? std::to_string(id) : "null");
  }

  // Must stay declared before the candidates. Members are initialized in the order of their
  // declaration, and the lookups read this one.
  std::int64_t id;
  std::array<Intersection*, 3> candidates;
};

// Expects at least one end whose matches() isn't 1. An ambiguous end is reported before a missing
// one, and A before B. If A matches nothing and B matches two tables, the message is about the
// conflict at B.
[[noreturn]] void fail_to_join(const Table_Row& row, const Link_End& a, const Link_End& b) {
  const bool conflict = a.matches() > 1 || b.matches() > 1;
  const bool at_a = conflict ? a.matches() > 1 : a.matches() == 0;
  const std::string letter = at_a ? "A" : "B";
  const std::string message =
      conflict ? "Walk link's node " + letter +
                     " maps to multiple node tables (transit, drive, micromobility). Naming conflict!"
               : "Walk link to node " + letter + " maps to nothing";
  Log::warn(message);
  Log::warnStream() << "Link ID: " << row.id;
  Log::warnStream() << "Node A: " << a.id;
  Log::warnStream() << "Node B: " << b.id;
  a.log_candidates("upstream");
  b.log_candidates("downstream");
  THROW_FATAL_ERROR(row.at(at_a ? "from_node" : "to_node") << message << " (id " << (at_a ? a.id : b.id) << ')');
}

const char* id_column(Link_Type_Keys type) {
  if (type == Link_Type_Keys::WALK) return "walk_link";
  return type == Link_Type_Keys::BIKEWAY ? "bike_link" : "transit_link";
}

// Makes a link of one direction and enters it in the network. The link takes its zone from the
// node where it starts, so the two directions of a walkway may lie in different zones.
Link& add_link(Network& network, const Table_Row& row, int direction, Link_Type_Keys type, double length,
               Intersection& from, Intersection& to) {
  Link& link = *network.make<Link>();
  link.dbid = static_cast<int>(row.id);
  link.direction = direction;
  link.link_type = type;
  link.length = row.number("length", length, 0, longest_link);
  link.upstream_intersection = &from;
  link.downstream_intersection = &to;
  link.zone = from.zone;
  // Errors from entering the link are tied to the row and to the column that holds its id, whose
  // name differs between the three tables.
  row.blaming(id_column(type), [&] { network._add_link(&link); });
  return link;
}

// The two directions of a row of Transit_Walk or Transit_Bike. `bearing_back` is turned about for the second.
template <class Record>
std::array<Link*, 2> add_two_way_link(Network& network, const Table_Row& row, const Record& record, Link_Type_Keys type,
                                      int bearing_back) {
  const Link_End a(network, record.from_node);
  const Link_End b(network, record.to_node);
  // Both ends are settled before a link is made, which gives the calls of node() below the single
  // match they rely on.
  if (a.matches() != 1 || b.matches() != 1) fail_to_join(row, a, b);
  Link& there = add_link(network, row, 0, type, record.length, a.node(), b.node());
  Link& back = add_link(network, row, 1, type, record.length, b.node(), a.node());
  there.bearing = record.bearing_b % 360;
  // A bearing of 90 gives 270, and one of 270 gives 450 % 360 = 90. The sum is made in 64 bits
  // because adding 180 to a very large int would overflow.
  back.bearing = static_cast<int>((std::int64_t{bearing_back} + 180) % 360);
  return {&there, &back};
}

}  // namespace

// Walkways and bikeways count twice, as each row becomes a link in both directions. With 10
// walkways, 5 bikeways and 7 transit links this gives 2 * 15 + 7 = 37.
std::size_t Network_DB_Reader::_count_mm_links(Database& db) const {
  if (!the_scenario().multimodal_routing) return 0;
  return 2 * (io::count_table(db, "Transit_Walk") + io::count_table(db, "Transit_Bike")) +
         io::count_table(db, "Transit_Links");
}

// Needs the road nodes, stops, docks and patterns, since it looks all of them up.
void Network_DB_Reader::_read_mm_link_data(Database& db) {
  Network& network = *_network_reference;
  const Types::Network_IO_Maps& maps = network._network_io_maps;

  LogarithmicCountingLogger walkways(100000);
  io::for_each_row<io::Transit_Walk>(db, "Transit_Walk", [&](const auto& record) {
    walkways.increment();
    // Walkways derive both directions from bearing_b, while bikeways below pass bearing_a for the
    // way back.
    add_two_way_link(network, {"Transit_Walk", record.walk_link}, record, Link_Type_Keys::WALK, record.bearing_b);
  });

  LogarithmicCountingLogger bikeways(100000);
  io::for_each_row<io::Transit_Bike>(db, "Transit_Bike", [&](const auto& record) {
    bikeways.increment();
    const Table_Row row{"Transit_Bike", record.bike_link};
    for (Link* link : add_two_way_link(network, row, record, Link_Type_Keys::BIKEWAY, record.bearing_a)) {
      // Each direction takes the docks of the node it leads to, so the two links of a row can
      // differ. Negative counts become 0.
      link->regular_docks = std::max(0, link->downstream_intersection->regular_docks);
      link->charging_docks = std::max(0, link->downstream_intersection->charging_docks);
    }
  });

  LogarithmicCountingLogger transit_links(10000);
  io::for_each_row<io::Transit_Links>(db, "Transit_Links", [&](const auto& record) {
    transit_links.increment();
    const Table_Row row{"Transit_Links", record.transit_link};
    // The ends of transit links are looked up among the stops alone, so the id of a road node or a
    // dock doesn't do here.
    Intersection& from = row.find(maps.stop_id_to_node_map, "from_node", record.from_node, "Transit_Stops");
    Intersection& to = row.find(maps.stop_id_to_node_map, "to_node", record.to_node, "Transit_Stops");
    const Link_Type_Keys type = row.converted("type", record.type, Link_Components::Types::linkTypeFromGtfsId);
    Link& link = add_link(network, row, 0, type, record.length, from, to);
    // A link with a pattern is what the timetable code takes for a transit link. Walkways and
    // bikeways get none here.
    link.pattern = &row.find(maps.transit_pattern_id_to_ptr_map, "pattern_id", record.pattern_id, "Transit_Patterns");
    link._has_parking = from.has_parking;
  });
}

}  // namespace Network_Components::Implementations
