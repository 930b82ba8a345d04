// How long multimodal routes take in the morning peak of a region, between random places. It fails if an answer differs
// from that of an exhaustive search, which has neither an estimate to lead it nor a scan limit.
//   bench_transit [REQUESTS_BY_BUS [REQUESTS_BY_EACH_OTHER_MODE]]
#include <algorithm>
#include <cstdio>
#include <random>
#include <string>
#include <vector>

#include "Measure.h"
#include "city/Transit.h"
#include "loaded_city/Planned_Trip.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace {

using Mode = Vehicle_Type_Keys;

// BUS is absent because main measures it separately, with its own number of requests.
constexpr Mode other_modes[] = {Mode::RAIL,
                                Mode::WALK,
                                Mode::BIKE,
                                Mode::PARK_AND_RIDE,
                                Mode::KISS_AND_RIDE,
                                Mode::PARK_AND_RAIL,
                                Mode::KISS_AND_RAIL,
                                Mode::TNC_AND_RIDE,
                                Mode::MICROM,
                                Mode::MICROM_NODOCK,
                                Mode::MICROM_AND_TRANSIT,
                                Mode::MICROM_NODOCK_AND_TRANSIT};

// Takes a copy, so sorting leaves the caller's order alone. The index is rounded down: of 200
// times, a share of 0.9 gives 0.9 * 199 = 179.1 and so element 179. There must be at least one
// time.
double milliseconds_at(double share, std::vector<double> seconds) {
  std::ranges::sort(seconds);
  return 1000 * seconds[static_cast<std::size_t>(share * static_cast<double>(seconds.size() - 1))];
}

// Returns whether all answers were equal.
bool measure(const Network& network, Mode mode, int requests) {
  // Zero requests skip a mode without failing it, and keep empty lists away from milliseconds_at.
  if (requests < 1) return true;
  // The fixed seed gives every mode the same sequence of places and departures, so the 200
  // requests of another mode are also the first 200 by bus.
  std::mt19937 random(1);
  const auto& locations = network._activity_locations_container;
  std::vector<double> times;
  std::vector<double> exhaustive_times;
  int answered = 0;
  int equal = 0;
  for (int request = 0; request < requests; ++request) {
    const int from = locations[random() % locations.size()]->_uuid;
    const int to = locations[random() % locations.size()]->_uuid;
    // From 06:30 (23400 s) up to the last second before 09:30 (34200 s).
    const int departure = 23400 + static_cast<int>(random() % 10800);
    city::Route route;
    city::Route expected;
    times.push_back(bench::seconds_of(
        [&] { route = city::ask(compute_multimodal_route, from, to, departure, static_cast<int>(mode)); }));
    exhaustive_times.push_back(
        bench::seconds_of([&] { expected = city::ask_exhaustively(from, to, departure, mode); }));
    // A route without links isn't counted as answered, but it can still be equal if the exhaustive
    // search finds none either. So the count of equal answers may exceed that of answered ones.
    answered += !route.links.empty();
    // Costs are compared without a tolerance, and another route of the same cost also counts as a
    // difference.
    equal += route.cost == expected.cost && route.links == expected.links;
  }
  std::printf("%-26s %8d %8d %8d %8.1f %8.1f %18.1f\n", Get_Vehicle_Mode_String(mode).c_str(), requests, answered,
              equal, milliseconds_at(0.5, times), milliseconds_at(0.9, times), milliseconds_at(0.5, exhaustive_times));
  return equal == requests;
}

}  // namespace

int main(int count, char** arguments) {
  city::City city(city::Transit_Plan::region_grid());
  add_transit(city, city::Transit_Plan::region());
  const city::Loaded_City region(city);
  const Network& network = region.network();
  const velmora::Link_Graph& roads = network._routable_networks.front()->_graph_pool().road_links;
  // The graph is a temporary, so its time includes destroying it.
  const double building = bench::best_seconds_of(
      3, [&] { velmora::Multimodal_Graph(network, roads, velmora::the_routing_parameters(), 0); });
  std::printf("multimodal graph of %zu links: %.2f s\n", network._links_container.size(), building);

  std::printf("%-26s requests answered    equal  50%% (ms) 90%% (ms)  exhaustive 50%% (ms)\n", "mode");
  bool all_equal = measure(network, Mode::BUS, count > 1 ? std::stoi(arguments[1]) : 1000);
  // Unlike a short-circuiting &&, this still measures and prints the remaining modes after one has
  // failed.
  for (const Mode mode : other_modes) all_equal &= measure(network, mode, count > 2 ? std::stoi(arguments[2]) : 200);
  // The exit code lets a script notice a wrong answer without reading the table.
  return all_equal ? 0 : 1;
}
