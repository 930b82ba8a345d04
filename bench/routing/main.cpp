// How long road routes take between random links of a region of 500,000 links: on empty roads, by the current costs of
// a running world, and by those of an earlier day.
//   bench_routing [PAIRS]
// Two other searches answer the same questions: the A* of the Boost Graph Library, and the library's own without its
// landmarks. The benchmark fails if a cost differs from Boost's, if a route differs from the one without landmarks, or
// if a call allocates memory although the search is ready.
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
#include "Rush_Hours.h"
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

struct Time_Of_Day {
  const char* text;
  int seconds;
};
constexpr Time_Of_Day times_of_day[] = {{"3:18", 11880}, {"8:18", 29880}, {"17:18", 62280}};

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
std::span<const std::uint32_t> ask(const Pair& pair, int departure) {
  static std::uint32_t links[10000];
  static float times[std::size(links)];
  std::uint32_t count = std::size(links);
  float cost = 0;
  compute_route(pair.origin->uuid, pair.destination->uuid, departure, QUENDAR_SOV, true, &cost, &count, links, times);
  return {links, count};
}

// Trips from the same origins, each five random turns long.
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

struct Work {
  void report(const char* name, std::size_t routes, const Work& ours) const {
    std::printf("  %-14s %9.4f ms a route, %7zu links expanded, %6.2f times the time\n", name, seconds / routes * 1e3,
                expanded / routes, seconds / ours.seconds);
  }

  double seconds = 0;
  std::size_t expanded = 0;
};

// After so many routes the library has made landmarks for the costs of the moment, as it does in a running world.
constexpr std::size_t busy_hour = 1000;

// Compares the three searches at one time of day. Boost can't follow delays that change on the way: where the library
// routes by an earlier day, it takes those of the departure throughout, and its costs aren't compared.
struct Comparison {
  const city::Roads& roads;
  int departure = 0;
  Boost_Router::Delay delay = [](const Turn_Movement&) { return 0.0f; };
  std::size_t routes_before = 0;

  // Times one search after the other over all pairs: if they took turns, each would find in the cache what the last one
  // has read. Returns whether all went well.
  bool run(const std::string& title, const std::vector<Pair>& pairs) const {
    const velmora::Routable_Agent agent = velmora::host_agent(velmora::the_routing_parameters().VOT_sov);
    const auto query = [](const Pair& pair) { return velmora::Road_Query{{&pair.origin, 1}, {&pair.destination, 1}}; };
    Graph_Pool& graphs = roads.routable()._graph_pool();
    city::Straight_Line_Search plain_search(graphs);
    Boost_Router boost_router(roads.network(), delay);
    for (std::size_t i = 0; i < routes_before; ++i) ask(pairs[i % pairs.size()], departure);
    Work ours, plain, boost;
    std::size_t other_routes = 0, other_costs = 0;
    for (const Pair& pair : pairs) {
      const velmora::Road_Path& path =
          roads.routable().compute_road_path(agent, query(pair), static_cast<float>(departure));
      const velmora::Road_Path& expected = plain_search.search(agent, query(pair), static_cast<float>(departure));
      ours.expanded += path.expanded_links;
      plain.expanded += expected.expanded_links;
      other_routes += city::codes_of(path) != city::codes_of(expected);
      const double cost = boost_router.route(*pair.origin, *pair.destination);
      // Both add up in single precision, but in another order: of two routes that cost nearly the same, they may choose
      // different ones.
      if (!graphs.time_dependent_graph)
        other_costs += std::abs(boost_router.cost_of(ask(pair, departure)) - cost) > 1e-5 * cost;
    }
    boost.expanded = boost_router.expanded_links();

    const auto seconds_for_all = [&](auto search) {
      return bench::processor_seconds_of([&] { std::ranges::for_each(pairs, search); });
    };
    const std::size_t before = allocations;
    ours.seconds = seconds_for_all([&](const Pair& pair) { ask(pair, departure); });
    const std::size_t our_allocations = allocations - before;
    plain.seconds = seconds_for_all(
        [&](const Pair& pair) { plain_search.search(agent, query(pair), static_cast<float>(departure)); });
    boost.seconds = seconds_for_all([&](const Pair& pair) { boost_router.route(*pair.origin, *pair.destination); });

    std::printf("%s: %zu routes and %zu costs of %zu differ; %zu allocations\n", title.c_str(), other_routes,
                other_costs, pairs.size(), our_allocations);
    ours.report("compute_route", pairs.size(), ours);
    plain.report("no landmarks", pairs.size(), ours);
    boost.report("Boost A*", pairs.size(), ours);
    std::fflush(stdout);
    return other_routes + other_costs + our_allocations == 0;
  }
};

void ask_first_route(const city::Roads& roads, const std::vector<Pair>& pairs) {
  std::printf("%zu links; the first route, with its landmarks, takes %.2f s\n", roads.network()._links_container.size(),
              bench::seconds_of([&] { ask(pairs.front(), 0); }));
}

bool measure_ties(int count) {
  city::Grid grid = city::Grid::region();
  grid.uneven = false;
  const city::Roads roads(city::City{grid});
  const std::vector<Pair> pairs = random_pairs(roads.network()._links_container, count);
  ask_first_route(roads, pairs);
  return Comparison{roads}.run("even grid, full of ties", pairs);
}

// Measures on empty roads, and then by the current costs of a running world at three times of its day. Writes the costs
// of the whole day to `history`, and has `city` route by them.
bool measure_costs_of_the_moment(city::City& city, const std::filesystem::path& history, int count) {
  const int cut_off = city.grid.eastward(100, 100);
  const city::Roads roads(city);
  const std::vector<Link*>& links = roads.network()._links_container;
  const std::vector<Pair> pairs = random_pairs(links, count);
  ask_first_route(roads, pairs);
  bool sound = Comparison{roads}.run("free flow", pairs);
  sound &= Comparison{roads}.run("a few links", short_trips(random_pairs(links, 300 * count)));
  sound &= Comparison{roads}.run("no route", trips_to(roads.link(cut_off), random_pairs(links, 5)));

  const Rush_Hours traffic(roads.network());
  for (const auto& [text, seconds] : times_of_day) {
    const auto clock = static_cast<float>(seconds);
    traffic.publish(clock);
    const auto delay = [&](const Turn_Movement& turn) { return traffic.delay(turn, clock); };
    sound &= Comparison{roads, 0, delay, busy_hour}.run(std::string("current costs at ") + text, pairs);
  }
  traffic.write(city, history);
  return sound;
}

bool measure_history(const city::City& city, int count) {
  const city::Roads roads(city);
  const std::vector<Pair> pairs = random_pairs(roads.network()._links_container, count);
  ask_first_route(roads, pairs);
  const Rush_Hours traffic(roads.network());
  bool sound = true;
  for (const auto& [text, seconds] : times_of_day) {
    const auto delay = [&](const Turn_Movement& turn) { return traffic.delay(turn, static_cast<float>(seconds)); };
    sound &= Comparison{roads, seconds, delay, busy_hour}.run(std::string("history at ") + text, pairs);
  }
  return sound;
}

}  // namespace

int main(int argc, char** argv) {
  const int count = std::max(1, argc > 1 ? std::atoi(argv[1]) : 100);
  const support::Temporary_Folder history;
  city::City region(city::Grid::region());
  region.sql.push_back("DELETE FROM Connection WHERE 2 * to_link + to_dir = " +
                       std::to_string(region.grid.eastward(100, 100)));
  bool sound = measure_costs_of_the_moment(region, history.path(), count);
  sound &= measure_history(region, count);
  return measure_ties(count) && sound ? EXIT_SUCCESS : EXIT_FAILURE;
}
