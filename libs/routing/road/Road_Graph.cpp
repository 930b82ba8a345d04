/*
 * Builds the graph of road links and holds the costs that searches read along it.
 * `connect_road_links` adds each link's turns in the order of its outbound movements, and
 * `turn_of` relies on that order. A `Road_Graph` copies its costs from the links once; from then
 * on `update` is what changes them.
 */
#include "routing/road/Road_Graph.h"

#include <algorithm>
#include <iterator>

#include "core/Fatal_Error.h"
#include "core/Huge_Pages.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

// The order of the tests decides: a link with both a stop sign and a signal counts as 1.
float stopping_factor(const Link& link) {
  if (link.has_stop_sign) return 1.0f;
  if (link.downstream_signalized) return 0.5f;
  return link.link_type >= Link_Components::Types::ARTERIAL ? 0.1f : 0.0f;
}

}  // namespace

Link_Graph connect_road_links(const Network& network) {
  std::vector<Link*> roads;
  roads.reserve(network._links_container.size());
  std::ranges::copy_if(network._links_container, std::back_inserter(roads), &Link::is_road);

  Link_Graph graph(roads);
  graph.connect(network._turn_movements_container.size(), [](const Link& link, auto add) {
    for (const Turn_Movement* movement : link.outbound_turn_movements) {
      // The graph was given road links only, so any other link has no edge to turn into.
      if (!movement->outbound_link->is_road())
        THROW_FATAL_ERROR("outbound_turn_movements should never contain a non-drive link!");
      add(*movement->outbound_link);
    }
  });
  return graph;
}

// The third movement of a link is its third turn. The movement is found by its address, so a copy
// of it would not do.
Turn turn_of(const Link_Graph& roads, const Turn_Movement& movement) {
  const auto& beside = movement.inbound_link->outbound_turn_movements;
  return roads.turns(roads.edge_of(movement.inbound_link))[std::ranges::find(beside, &movement) - beside.begin()];
}

Road_Graph::Road_Graph(const Link_Graph& links) : links_(&links), turn_penalties_(links.turn_count()) {
  reserve_huge(edges_, links.edge_count());
  for (const Edge edge : links.edges()) {
    const Link& link = *links.link(edge);
    // Added in the order of `links.edges()`, so that an edge finds its own entry.
    edges_.push_back({.travel_time = link.travel_time,
                      .length = link.length,
                      .stopping_factor = stopping_factor(link),
                      .tolls = tolls_of(link),
                      .use_code = link.use_code});
  }
}

void Road_Graph::update(Edge edge, float travel_time, const Tolls& tolls, std::uint32_t turn_index,
                        float turn_penalty) {
  edges_[edge].travel_time = travel_time;
  edges_[edge].tolls = tolls;
  const auto turns = links_->turns(edge);
  // With an index past the last turn, only the link's costs change.
  if (turn_index < turns.size()) turn_penalties_[turns[turn_index]] = turn_penalty;
}

}  // namespace velmora
