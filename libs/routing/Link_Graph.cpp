/*
 * Numbers links as edges along a Z-order curve and records which edge may follow which. The
 * constructor sorts the links, then fills the table from link id to edge and the end positions.
 * Turns come afterwards, edge by edge in ascending order, because the end of one edge's run in the
 * flat array of heads is the start of the next.
 */
#include "routing/Link_Graph.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>

#include "core/Fatal_Error.h"
#include "core/Grouped.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Traffic_Units.h"

namespace velmora {
namespace {

// Puts a zero bit before each of the low 16 bits.
std::uint32_t spread_bits(std::uint32_t bits) {
  // Each step splits the groups of bits and moves the halves apart: 3 ends as 5, and 0xFFFF as
  // 0x55555555.
  bits = (bits | bits << 8) & 0x00FF00FF;
  bits = (bits | bits << 4) & 0x0F0F0F0F;
  bits = (bits | bits << 2) & 0x33333333;
  return (bits | bits << 1) & 0x55555555;
}

// The links in the Z-order of their upstream ends, on a grid of 65,536 by 65,536 cells over all of them. Those that
// leave one node keep their order.
By_Edge<Link*> along_curve(std::span<Link* const> links) {
  constexpr std::uint32_t unseen = std::numeric_limits<std::uint32_t>::max();
  std::vector<std::uint32_t> places;  // of the nodes, by their id
  std::vector<const Intersection*> starts;
  double west = std::numeric_limits<double>::infinity(), south = west, east = -west, north = -west;
  for (const Link* link : links) {
    const Intersection& start = *link->upstream_intersection;
    const auto id = static_cast<std::size_t>(start.internal_id);
    if (id >= places.size()) places.resize(id + 1, unseen);
    if (places[id] != unseen) continue;
    // For now a place is the order in which the node was first met; after the sort it becomes the
    // rank on the curve.
    places[id] = static_cast<std::uint32_t>(starts.size());
    starts.push_back(&start);
    west = std::min<double>(west, start.x);
    east = std::max<double>(east, start.x);
    south = std::min<double>(south, start.y);
    north = std::max<double>(north, start.y);
  }
  // One scale for both axes keeps the cells square. The floor of 1.0 avoids a division by zero
  // when all nodes lie on one point.
  const double cells_per_metre = 65535 / std::max({east - west, north - south, 1.0});
  const auto cell = [&](double metres) { return spread_bits(static_cast<std::uint32_t>(metres * cells_per_metre)); };

  std::vector<std::uint64_t> keys(starts.size());
  // The upper half interleaves the cell's coordinates: x = 1 and y = 2 give 1 | 4 << 1 = 9. The
  // lower half leads back to the node, and settles ties by first appearance.
  for (std::size_t i = 0; i < starts.size(); ++i)
    keys[i] = std::uint64_t{cell(starts[i]->x - west) | cell(starts[i]->y - south) << 1} << 32 | i;
  std::ranges::sort(keys);
  for (std::uint32_t place = 0; place < keys.size(); ++place)
    places[starts[keys[place] & 0xFFFFFFFF]->internal_id] = place;

  const auto ordered = Grouped<Link*>::sorted_from(
      starts.size(), links, [&](const Link* link) { return places[link->upstream_intersection->internal_id]; },
      std::identity());
  return {ordered.values().begin(), ordered.values().end()};
}

}  // namespace

Link_Graph::Link_Graph(std::span<Link* const> links) : links_(along_curve(links)), records_(links.size() + 1) {
  edge_by_link_.resize(links.size(), no_edge);
  for (const Edge edge : edges()) {
    const Link& link = *links_[edge];
    const auto id = static_cast<std::size_t>(link.internal_id);
    if (id >= edge_by_link_.size()) edge_by_link_.resize(id + 1, no_edge);
    // Two links with one internal id would share an entry, and the first could no longer be found.
    if (edge_by_link_[id] != no_edge) THROW_FATAL_ERROR("Duplicate Edge Added: " << link.uuid);
    edge_by_link_[id] = edge;
    const Intersection& end = *link.downstream_intersection;
    records_[edge].position = {meters_to_feet(end.x), meters_to_feet(end.y)};
  }
}

Edge Link_Graph::edge_of(const Link* link) const {
  if (!link) return no_edge;
  const auto id = static_cast<std::size_t>(link->internal_id);
  return id < edge_by_link_.size() ? edge_by_link_[id] : no_edge;
}

void Link_Graph::add_turn(const Link& next) {
  const Edge head = edge_of(&next);
  if (head == no_edge) THROW_FATAL_ERROR("Failed to create a link from graph:\n\tusing link: " << next.uuid);
  heads_.push_back(head);
}

// Also sets where the next edge's turns start: two turns, then none, give starts of 0, 2 and 2. An
// edge without turns names itself as lowest head, so that prefetching still has a valid index.
void Link_Graph::end_turns(Edge edge) {
  const auto heads = std::span(heads_).subspan(number(records_[edge].first_turn));
  records_[edge].lowest_head = heads.empty() ? edge : std::ranges::min(heads);
  records_[after(edge)].first_turn = static_cast<Turn>(heads_.size());
}

}  // namespace velmora
