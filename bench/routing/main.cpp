// Random pairs of links in a region of 500,000: `compute_route` against the Boost Graph Library's A*, and against the
// library's own search without landmarks.   bench_routing [pairs]
// It fails if a cost differs from the one, or a route from the other, or if a warm call allocates.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <random>
#include <string>
#include <vector>

#include "Boost_Router.h"
#include "Measure.h"
#include "loaded_city/Roads.h"
#include "loaded_city/Straight_Line_Search.h"
#include "routing/Graph_Pool.h"
#include "traffic_simulator/Turn_Movement.h"

namespace {
thread_local std::size_t allocations = 0;
}

void* operator new(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

struct Pair {
  Link* origin;
  Link* destination;
};

std::vector<Pair> random_pairs(const std::vector<Link*>& links, int count) {
  std::mt19937 random(1);
  std::vector<Pair> pairs(count);
  for (Pair& pair : pairs) pair = {links[random() % links.size()], links[random() % links.size()]};
  return pairs;
}

// Asks as a host does; returns the route's link codes, which are valid until the next call.
std::span<const std::uint32_t> ask(const Pair& pair) {
  static std::uint32_t links[10000];
  static float times[std::size(links)];
  std::uint32_t count = std::size(links);
  float cost = 0;
  compute_route(pair.origin->uuid, pair.destination->uuid, 0, QUENDAR_SOV, true, &cost, &count, links, times);
  return {links, count};
}

// A few random turns on from each origin.
std::vector<Pair> short_trips(std::vector<Pair> pairs) {
  std::mt19937 random(2);
  for (Pair& pair : pairs) {
    pair.destination = pair.origin;
    for (int step = 0; step < 5; ++step)
      if (const auto turns = pair.destination->outbound_turn_movements; !turns.empty())
        pair.destination = turns[random() % turns.size()]->outbound_link;
  }
  return pairs;
}

std::vector<Pair> trips_to(Link* destination, std::vector<Pair> pairs) {
  for (Pair& pair : pairs) pair.destination = destination;
  return pairs;
}

// Link times from 0 to 60 % above those that the bounds were made for.
void congest(const city::Roads& roads) {
  std::mt19937 random(3);
  for (Link* link : roads.network()._links_container) {
    link->travel_time *= std::uniform_real_distribution(1.0f, 1.6f)(random);
    roads.routable()._update_edge_turn_cost(*link, link->travel_time, 0, 0, {});
  }
}

struct Work {
  void report(const char* name, std::size_t routes, const Work& ours) const {
    std::printf("  %-14s %9.4f ms a route, %7zu links expanded, %6.2f times the time\n", name, seconds / routes * 1e3,
                expanded / routes, seconds / ours.seconds);
  }

  double seconds = 0;
  std::size_t expanded = 0;
};

// Each search answers all pairs before the next begins, so that none finds its links in the cache. Returns whether all
// went well.
bool compare(const char* title, const city::Roads& roads, const std::vector<Pair>& pairs) {
  const velmora::Routable_Agent agent = velmora::host_agent(Routable_Network::parameters().VOT_sov);
  const auto query = [](const Pair& pair) { return velmora::Road_Query{{&pair.origin, 1}, {&pair.destination, 1}}; };
  city::Straight_Line_Search plain_search(roads.routable()._graph_pool());
  Boost_Router boost_router(roads.network());
  Work ours, plain, boost;
  std::size_t other_routes = 0, other_costs = 0;
  for (const Pair& pair : pairs) {
    const velmora::Road_Path& path = roads.routable().compute_road_path(agent, query(pair), 0);
    const velmora::Road_Path& expected = plain_search.search(agent, query(pair));
    ours.expanded += path.expanded_links;
    plain.expanded += expected.expanded_links;
    other_routes += city::codes_of(path) != city::codes_of(expected);
    // These two add in single precision and in another order, so routes within rounding of each other may swap.
    const double cost = boost_router.route(*pair.origin, *pair.destination);
    other_costs += std::abs(boost_router.cost_of(ask(pair)) - cost) > 1e-5 * cost;
  }
  boost.expanded = boost_router.expanded_links();

  const auto seconds_for_all = [&](auto search) {
    return bench::processor_seconds_of([&] { std::ranges::for_each(pairs, search); });
  };
  const std::size_t before = allocations;
  ours.seconds = seconds_for_all(ask);
  const std::size_t our_allocations = allocations - before;
  plain.seconds = seconds_for_all([&](const Pair& pair) { plain_search.search(agent, query(pair)); });
  boost.seconds = seconds_for_all([&](const Pair& pair) { boost_router.route(*pair.origin, *pair.destination); });

  std::printf("%s: %zu routes and %zu costs of %zu differ; %zu allocations\n", title, other_routes, other_costs,
              pairs.size(), our_allocations);
  ours.report("compute_route", pairs.size(), ours);
  plain.report("no landmarks", pairs.size(), ours);
  boost.report("Boost A*", pairs.size(), ours);
  return other_routes + other_costs + our_allocations == 0;
}

bool measure_region(bool uneven, int count) {
  city::Grid grid = city::Grid::region();
  grid.uneven = uneven;
  city::City city(grid);
  const int cut_off = grid.eastward(100, 100);
  city.sql.push_back("DELETE FROM Connection WHERE 2 * to_link + to_dir = " + std::to_string(cut_off));
  const city::Roads roads(city);
  const std::vector<Link*>& links = roads.network()._links_container;
  const std::vector<Pair> pairs = random_pairs(links, count);
  std::printf("%zu links; the first route, with its landmarks, takes %.2f s\n", links.size(),
              bench::seconds_of([&] { ask(pairs.front()); }));
  if (!uneven) return compare("even grid, full of ties", roads, pairs);

  bool sound = compare("free flow (target: Boost takes 8 times the time)", roads, pairs);
  sound &= compare("a few links", roads, short_trips(random_pairs(links, 300 * count)));
  sound &= compare("no route", roads, trips_to(roads.link(cut_off), random_pairs(links, 5)));
  congest(roads);
  return compare("0 to 60 % slower (target: 3 times)", roads, pairs) && sound;
}

}  // namespace

int main(int argc, char** argv) {
  const int count = std::max(1, argc > 1 ? std::atoi(argv[1]) : 300);
  const bool sound = measure_region(/*uneven=*/true, count);
  return measure_region(/*uneven=*/false, count) && sound ? EXIT_SUCCESS : EXIT_FAILURE;
}
