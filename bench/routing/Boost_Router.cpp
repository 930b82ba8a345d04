/*
 * Finds the cheapest way between two links with Boost's A*, on a graph whose vertices are links
 * and whose arcs are turns. The constructor works out all weights and positions once, so a change
 * of travel times or delays needs a new router. Each search writes its labels into arrays that
 * last as long as the router, and afterwards resets just the vertices it touched. One router can
 * therefore run only one search at a time. The network is held by reference and must outlive it.
 */
#include "Boost_Router.h"

#include <algorithm>
#include <boost/graph/astar_search.hpp>
#include <boost/graph/compressed_sparse_row_graph.hpp>
#include <cmath>
#include <limits>
#include <ranges>
#include <utility>
#include <vector>

#include "routing/Routing_Parameters.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/Turn_Movement.h"

namespace {

using Vertex = std::uint32_t;
struct Arc {
  float weight;
};
using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property, Arc, boost::no_property, Vertex,
                                                 std::uint32_t>;

// Marks a vertex without a label, and is also the cost of an empty route, which is how `route`
// reports that there is no way.
constexpr float infinite = std::numeric_limits<float>::max();

// In seconds: the travel time, and the cost of driving at $0.18 a mile.
float weight_of(const Link& link) {
  // 125 / 201168 turns metres into miles, and dividing by the value of an hour turns dollars into
  // hours. At 18 dollars an hour, a mile costs 0.18 / 18 * 3600 = 36 s on top of the travel time.
  return 0.18f * link.length * 125 / 201168 / velmora::the_routing_parameters().VOT_sov * 3600 + link.travel_time;
}

Graph graph_of(const Network& network, const Boost_Router::Delay& delay) {
  std::vector<std::pair<Vertex, Vertex>> ends;
  std::vector<Arc> arcs;
  for (const Link* link : network._links_container) {
    for (const Turn_Movement* turn : link->outbound_turn_movements) {
      ends.emplace_back(link->internal_id, turn->outbound_link->internal_id);
      // An arc carries the turn and the whole link it leads into, so the origin's own weight is in
      // no arc on the way; `route` adds it at the start.
      arcs.push_back({weight_of(*turn->outbound_link) + delay(*turn)});
    }
  }
  // `edges_are_sorted` demands ascending sources, so the links must stand in the container by
  // their `internal_id`, counted from 0.
  return {boost::edges_are_sorted, ends.begin(), ends.end(), arcs.begin(),
          static_cast<Vertex>(network._links_container.size())};
}

struct Arrived {};

struct Visitor : boost::default_astar_visitor {
  void discover_vertex(Vertex vertex, const Graph&) const { touched.push_back(vertex); }
  void examine_vertex(Vertex vertex, const Graph&) const {
    // Stops when the goal leaves the queue, not when it is first seen, as a cheaper way to it may
    // still turn up until then.
    if (vertex == goal) throw Arrived{};
    ++expanded;
  }

  Vertex goal;
  // References, because Boost copies the visitor and the results must survive the copies.
  std::vector<Vertex>& touched;
  std::size_t& expanded;
};

}  // namespace

struct Boost_Router::Search {
  double cost_of(const auto& links) const {
    double cost = infinite;
    const Link* last = nullptr;
    for (const Link* link : links) {
      // Links of 10, 20 and 30 s with turns of 1 and 2 s make 10, 31, then 63. A turn must join
      // each link to the next, as the result of the lookup is dereferenced.
      cost = last ? cost + delay(*Network::find_turn_movement(*last, *link)) : 0;
      cost += weight_of(*link);
      last = link;
    }
    return cost;
  }

  // `graph` and `size` are initialised from the members above them, so this order matters.
  const Network& network;
  Delay delay;
  Graph graph = graph_of(network, delay);
  std::size_t size = network._links_container.size();
  std::vector<std::pair<float, float>> positions = {};  // of the ends of the links, in feet
  std::vector<float> costs = std::vector(size, infinite);
  std::vector<float> estimates = std::vector(size, infinite);
  std::vector<Vertex> parents = std::vector<Vertex>(size);
  std::vector<boost::default_color_type> colours = std::vector(size, boost::white_color);
  std::vector<Vertex> touched = {};
  std::vector<const Link*> path = {};
  std::size_t expanded = 0;
};

Boost_Router::Boost_Router(const Network& network, Delay delay) : search_(new Search{network, std::move(delay)}) {
  for (const Link* link : network._links_container) {
    const Intersection& end = *link->downstream_intersection;
    search_->positions.emplace_back(end.x * 1250 / 381, end.y * 1250 / 381);
  }
}

Boost_Router::~Boost_Router() = default;

double Boost_Router::route(const Link& origin, const Link& destination) {
  Search& s = *search_;
  const Vertex start = origin.internal_id, goal = destination.internal_id;
  // Straight-line seconds at 89 feet a second: 890 feet make 10 s. It must never exceed the true
  // remaining cost, or the route found may not be the cheapest.
  const auto heuristic = [&s, to = s.positions[goal]](Vertex vertex) {
    const float dx = s.positions[vertex].first - to.first, dy = s.positions[vertex].second - to.second;
    return std::sqrt(dx * dx + dy * dy) / 89;  // feet a second
  };
  // The `no_init` search leaves the labels of the start to its caller.
  s.costs[start] = weight_of(origin);
  s.estimates[start] = s.costs[start] + heuristic(start);

  std::vector<const Link*>& path = s.path;
  path.clear();
  try {
    boost::astar_search_no_init(s.graph, start, heuristic, Visitor{{}, goal, s.touched, s.expanded}, s.parents.data(),
                                s.estimates.data(), s.costs.data(), get(&Arc::weight, s.graph), s.colours.data(),
                                get(boost::vertex_index, s.graph), std::less<float>(), std::plus<float>(), infinite,
                                0.0f);
  } catch (const Arrived&) {
    // Parents lead back from the goal, hence the reversal. If origin and destination are the same
    // link, the loop is skipped and the route is that one link.
    for (Vertex vertex = goal; vertex != start; vertex = s.parents[vertex])
      path.push_back(s.network._links_container[vertex]);
    path.push_back(&origin);
    std::ranges::reverse(path);
  }
  for (const Vertex vertex : s.touched) {
    s.costs[vertex] = s.estimates[vertex] = infinite;
    s.colours[vertex] = boost::white_color;
  }
  s.touched.clear();
  return s.cost_of(path);
}

double Boost_Router::cost_of(std::span<const std::uint32_t> link_codes) const {
  return search_->cost_of(link_codes | std::views::transform([this](std::uint32_t code) {
                            return search_->network.get_link_ptr(
                                Network_Components::Types::Link_ID_Dir::from_code(code));
                          }));
}

// A running total over all calls of `route`; nothing resets it.
std::size_t Boost_Router::expanded_links() const { return search_->expanded; }
