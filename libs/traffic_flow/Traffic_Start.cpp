#include "traffic_flow/Traffic_Start.h"

#include <algorithm>
#include <cstddef>
#include <span>
#include <vector>

#include "core/Faults.h"
#include "core/Huge_Pages.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "traffic_flow/Intersection_Traffic.h"
#include "traffic_flow/Parking_Queue.h"
#include "traffic_flow/Traffic_District.h"
#include "traffic_flow/control/Node_Control.h"
#include "traffic_flow/outputs/End_Iteration.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

// The traffic state of a network. Neighbours lie together: a node's links, and a link's turns, follow each other. The
// arrays never grow beyond the room that they start with.
struct Traffic_Arrays {
  std::vector<Intersection_Traffic> nodes;
  std::vector<Link_Traffic> links;
  std::vector<Turn_Traffic> turns;
};

// The ends of all roads, along the curve by which routing numbers its edges.
std::vector<Intersection*> nodes_along_curve(const Network& network, const Link_Graph& roads) {
  std::vector<Intersection*> nodes;
  std::vector<bool> listed(network._intersections_container.size() + network._intersections_without_roads.size());
  const auto list = [&](Intersection* node) {
    if (!listed[node->internal_id]) nodes.push_back(node);
    listed[node->internal_id] = true;
  };
  for (const Edge edge : roads.edges()) list(roads.link(edge)->upstream_intersection);
  for (const Edge edge : roads.edges()) list(roads.link(edge)->downstream_intersection);
  return nodes;
}

// Enough districts to keep many workers busy, each small enough to stay in a core's cache during a step.
std::size_t links_per_district(std::size_t links) { return std::clamp<std::size_t>(links / 128, 16, 512); }

void add_link(Link& link, Intersection_Traffic& node, Traffic_District& district, Traffic_Arrays& arrays,
              Network& network) {
  link.traffic = &arrays.links.emplace_back(link, node, district, network);
  const std::size_t first = arrays.turns.size();
  for (Turn_Movement* movement : link.outbound_turn_movements)
    movement->traffic = &arrays.turns.emplace_back(*movement, *link.traffic);
  link.traffic->turns = std::span(arrays.turns).subspan(first);
}

void add_node(Intersection& node, Traffic_District& district, Traffic_Arrays& arrays, Network& network) {
  node.traffic = &arrays.nodes.emplace_back(node);
  const std::size_t first = arrays.links.size();
  for (Link* link : node.inbound_links)
    if (link->is_road()) add_link(*link, *node.traffic, district, arrays, network);
  node.traffic->inbound_links = std::span(arrays.links).subspan(first);
}

// Whether an exit of one lane counts as straight on, like the road past it. Such turns share all lanes of the highway.
bool has_shared_exit(const Link_Traffic& road) {
  using namespace Link_Components::Types;
  if (!is_highway(road.link->link_type) || road.link->num_lanes < 2) return false;
  int exits = 0, ways_past = 0;
  for (const Turn_Traffic& turn : road.turns) {
    if (turn.movement_type != Turn_Movement_Components::Types::THROUGH_TURN) continue;
    const Link& next = *turn.movement->outbound_link;
    ++(is_ramp(next.link_type) && next.num_lanes == 1 ? exits : ways_past);
  }
  return exits > 0 && ways_past > 0;
}

void warn_of_shared_exits(std::span<const Link_Traffic> roads) {
  Faults exits;
  for (const Link_Traffic& road : roads)
    if (has_shared_exit(road)) exits.note(road.link->dbid);
  exits.warn("exits from highways are THRU in the Connection table, as is the way past them", "that after link",
             "when one is full, it stops all lanes. Make them R_SPLIT or L_SPLIT.");
}

}  // namespace

void start_traffic(Network& network) {
  const Link_Graph& roads = network._routable_networks.front()->_graph_pool().road_links;
  const std::vector<Intersection*> nodes = nodes_along_curve(network, roads);
  Traffic_Arrays& arrays = *network.make<Traffic_Arrays>();
  reserve_huge(arrays.nodes, nodes.size());
  reserve_huge(arrays.links, roads.edge_count());
  reserve_huge(arrays.turns, roads.turn_count());

  execution_manager<Traffic_District>()->objects_per_block = 1;  // the engine shares work out by blocks
  Parking_Queue& parking_queue = *network.make<Parking_Queue>();
  const std::size_t district_size = links_per_district(roads.edge_count());
  for (auto node = nodes.begin(); node != nodes.end();) {
    Traffic_District& district = *network.make<Traffic_District>();
    const std::size_t first = arrays.links.size();
    while (node != nodes.end() && arrays.links.size() - first < district_size)
      add_node(**node++, district, arrays, network);
    district.start(std::span(arrays.links).subspan(first), parking_queue);
  }
  for (Intersection_Traffic& node : arrays.nodes) node.relate_movements(network);
  start_controls(network);
  start_measures(network);
  warn_of_shared_exits(arrays.links);
}

}  // namespace velmora
