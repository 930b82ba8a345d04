#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "Transit_City.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Fare_Ledger.h"
#include "routing/skims/Transit_Skim_Search.h"

namespace city {
namespace {

using namespace velmora;

TEST(Fare_Ledger, ChargesTransfersWithinTheWindowOfTheFirstBoarding) {
  constexpr int train = -1;
  struct Case {
    const char* why;
    std::vector<int> runs;  // of a bus that leaves every 15 minutes
    std::vector<float> fares;
  };
  const Loaded_City loaded(city_with_transit());
  for (const auto& [why, runs, fares] : std::initializer_list<Case>{
           {"after the last transfer a new run of fares begins", {0, 1, 2, 3, 4}, {2.5, 0.5, 0, 2.5, 0.5}},
           {"at the end of the window", {0, 6}, {2.5, 0.5}},
           {"a late transfer opens a new window", {0, 4, 7, 13}, {2.5, 0.5, 2.5, 0.5}},
           {"each agency counts its own boardings", {0, train, 1}, {2.5, 0, 0.5}},
       }) {
    Fare_Ledger ledger;
    Fare_Ledger::Entry latest = Fare_Ledger::no_entry;
    std::vector<float> paid;
    for (const int run : runs) {
      const int line = pattern(run == train ? 3 : 1, 0);
      const auto boarding = ledger.price(latest, trip_of(line, run == train ? 1 : run), link_of(transit_link(line, 0)));
      latest = ledger.add(boarding);
      paid.push_back(boarding.fare);
    }
    EXPECT_EQ(paid, fares) << why;
  }
}

// From the start of the walkway that leads west into a row's first node, 151 s from its stops. A dollar is worth 100 s.
Skimmed_Trip skim(Mode mode, int row, int departure, const Link& to) {
  const Multimodal_Graph& network =
      *MasterType_IntegratedModel::network->_routable_networks[0]->_graph_pool().multimodal_graph;
  const Routing_Data data(the_routing_parameters(), {.value_of_time = 36}, mode, static_cast<float>(departure));
  const Transit_Skim_Graph graph(network, mode, {}, data.walk_time_threshold);
  const Skim_Timetable timetable(network, data);
  const auto vertex_of = [&](const Link& link) { return graph.vertex_of(network.links().edge_of(&link)); };
  Skim_Memory memory;
  Transit_Skim_Search search(network, graph, timetable, data, memory, /*exhaustive=*/true);
  search.run({{vertex_of(link_of(walkway(Grid().east_street(0, row)), 1))}});
  return search.is_reached(vertex_of(to)) ? search.trip_to(vertex_of(to)) : Skimmed_Trip{.cost = -1};
}

TEST(Transit_Skim_Search, PricesFaresAndWaitsHalfAHeadway) {
  struct Case {
    const char* why;
    Mode mode;
    int row;
    int departure;
    const Link& to;
    float cost;
    float money;
  };
  const Loaded_City loaded(city_with_transit());
  const Grid grid;
  const Link& last_bus_link = link_of(transit_link(pattern(1, 0), 4));
  const Link& station_exit = link_of(stop_walkway(rail_agency, grid.node(4, 4)), 1);
  Link& road = link_of(grid.east_street(4, 4));
  road._has_parking = true;
  trip_of(pattern(1, 0), 0)._in_service = false;
  for (const auto& [why, mode, row, departure, to, cost, money] : std::initializer_list<Case>{
           {"half a headway", Mode::BUS, 2, eight - 200, last_bus_link, 3 * 151 + 3 * 450 + 140 + 250, 2.5},
           {"half the wait for the first trip, although it is out of service", Mode::BUS, 2, 5 * 3600 - 251,
            last_bus_link, 3 * 151 + 3 * 50 + 140 + 250, 2.5},
           {"a zone fare is due on alighting", Mode::RAIL, 4, eight - 200, station_exit, 2 * 158 + 2 * 225 + 42 + 350,
            3.5},
           {"no car after a ride of a minute", Mode::RAIL_AND_UNPARK, 4, eight - 200, road, -1, 0},
       }) {
    const Skimmed_Trip trip = skim(mode, row, departure, to);
    EXPECT_NEAR(trip.cost, cost, 0.01) << why;
    EXPECT_EQ(trip.money, money) << why;
  }
}

// Two lines leave every half hour, 15 minutes apart, and share their stops. The first has no trip at nine.
TEST(Transit_Skim_Search, PeopleExpectToWaitForOneLine) {
  constexpr int half_an_hour = 1800;
  const Service at_eight = {.headway = half_an_hour};
  const Service later = {.headway = half_an_hour, .first_departure = 5 * 3600 + half_an_hour / 2};
  const std::vector<Point> stops = {{0, 2}, {1, 2}, {2, 2}};
  City city = city_with_transit({}, {.bus = {}, .rail = {}, .lines = {{stops, at_eight}, {stops, later}}});
  for (const char* table : {"Transit_Trips_Schedule", "Transit_Trips"})
    city.sql.push_back("DELETE FROM " + std::string(table) +
                       " WHERE trip_id = " + std::to_string(trip(pattern(1, 0), 8)));
  const Loaded_City loaded(city);
  struct Case {
    const char* why;
    int departure;
    int line;
    float wait;
  };
  for (const auto& [why, departure, line, wait] : std::initializer_list<Case>{
           {"half the time until the first trip", 5 * 3600 - 251, 1, 50},
           {"half the headway, although the other line comes first", eight + 700, 2, 900},
           {"half the mean headway around the trip", eight + 1600, 1, 1350},
           {"half the headway before the last trip", 23 * 3600 + 1600, 1, 900},
       })
    EXPECT_NEAR(skim(Mode::BUS, 2, departure, link_of(transit_link(pattern(line, 0), 1))).transit_wait(), wait, 0.01)
        << why;
}

}  // namespace
}  // namespace city
