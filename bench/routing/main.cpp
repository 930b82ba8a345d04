// Random pairs of links in a region of 500,000: `compute_route` against the Boost Graph Library's A*.
// Usage: bench_routing [pairs]. It fails if a cost differs, or if a warm call allocates.
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <new>
#include <random>
#include <vector>

#include "Boost_Router.h"
#include "Measure.h"
#include "loaded_city/Roads.h"
#include "routing/Graph_Pool.h"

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

// The work behind the answers of `compute_route`, which doesn't report it.
std::size_t count_expanded_links(Routable_Network& routable, const std::vector<Pair>& pairs) {
  const velmora::Routable_Agent agent = {.value_of_time = routable.parameters().VOT_sov, .cost_per_mile = 0.18f};
  std::size_t expanded = 0;
  for (const Pair& pair : pairs)
    expanded += routable._compute_static_network_path(agent, {{&pair.origin, 1}, {&pair.destination, 1}}).expanded_links;
  return expanded;
}

void report(const char* name, double seconds, std::size_t routes, std::size_t expanded) {
  std::printf("%-14s %7.2f ms a route, %7zu links expanded, %5.1f ns an expanded link\n", name, seconds / routes * 1e3,
              expanded / routes, seconds / expanded * 1e9);
}

}  // namespace

int main(int argc, char** argv) {
  const int count = std::max(1, argc > 1 ? std::atoi(argv[1]) : 300);
  const city::Roads roads(city::City{city::Grid::region()});
  const Network& network = roads.network();
  std::printf("%zu links, %zu turns; graphs built in %.3f s\n", network._links_container.size(),
              network._turn_movements_container.size(),
              bench::best_seconds_of(3, [&] { Graph_Pool(network, roads.scenario()); }));

  const std::vector<Pair> pairs = random_pairs(network._links_container, count);
  const std::size_t expanded = count_expanded_links(roads.routable(), pairs);
  Boost_Router boost(network);

  // The two take turns, so that a busy machine slows both alike.
  double our_seconds = 0, boost_seconds = 0;
  std::size_t our_allocations = 0, other_costs = 0;
  for (const Pair& pair : pairs) {
    std::span<const std::uint32_t> route;
    double boost_cost = 0;
    const std::size_t before = allocations;
    our_seconds += bench::seconds_of([&] { route = ask(pair); });
    our_allocations += allocations - before;
    boost_seconds += bench::seconds_of([&] { boost_cost = boost.route(*pair.origin, *pair.destination); });
    // The searches add in single precision and in another order, so routes within rounding of each other may swap.
    other_costs += std::abs(boost.cost_of(route) - boost_cost) > 1e-5 * boost_cost;
  }

  report("compute_route", our_seconds, pairs.size(), expanded);
  report("Boost A*", boost_seconds, pairs.size(), boost.expanded_links());
  std::printf("%.2f times as fast (target: 2); %zu of %zu costs differ; %zu allocations\n", boost_seconds / our_seconds,
              other_costs, pairs.size(), our_allocations);
  return other_costs == 0 && our_allocations == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}
