/*
 * Tests what transit trips cost in fares and in skims. The fare tests price boardings one after
 * another through a ledger. The skim tests build a search for one mode and departure, run it from
 * a single link and read the trip to another, with costs worked out by hand or taken from the
 * router's own path. The helpers reach the graphs through the global network, so they need a city
 * that is loaded at the time.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <string>
#include <vector>

#include "Transit_City.h"
#include "loaded_city/History.h"
#include "loaded_city/Roads.h"
#include "routing/Graph_Pool.h"
#include "routing/Routable_Network.h"
#include "routing/Routing_Parameters.h"
#include "routing/multimodal/Fare_Ledger.h"
#include "routing/skims/Transit_Skim_Search.h"

namespace city {
namespace {

using namespace velmora;

// A first boarding costs 2.50, the next within the window 0.50 and the one after that nothing. Run
// 6 leaves 90 minutes after run 0 and still counts as a transfer. The window isn't extended by
// transfers: run 7 is 45 minutes after run 4 but 105 after run 0, so it pays in full.
TEST(Fare_Ledger, ChargesTransfersWithinTheWindowOfTheFirstBoarding) {
  // Marks a train among the bus runs; it is no index of a trip.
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
      // `price` only works out a boarding on top of the entry before it, and `add` records it and
      // returns the new entry. Each step has to start from that one, or every boarding would pay
      // like a first.
      const auto boarding = ledger.price(latest, trip_of(line, run == train ? 1 : run), link_of(transit_link(line, 0)));
      latest = ledger.add(boarding);
      paid.push_back(boarding.fare);
    }
    EXPECT_EQ(paid, fares) << why;
  }
}

const Graph_Pool& graphs() { return MasterType_IntegratedModel::network->_routable_networks[0]->_graph_pool(); }

// From the start of one link to the end of another; the cost is -1 if there is no trip.
Skimmed_Trip skim(const Routing_Data& data, const Link& from, const Link& to) {
  // The parts are built from the outside in: the graph is cut to the mode and the walking limit,
  // the timetable fits the same data, and the search uses both. They must all come from the same
  // loaded network.
  const Multimodal_Graph& network = *graphs().multimodal_graph;
  const Transit_Skim_Graph graph(network, data.mode, {}, data.walk_time_threshold);
  const Skim_Timetable timetable(network, data);
  const auto vertex_of = [&](const Link& link) { return graph.vertex_of(network.links().edge_of(&link)); };
  Skim_Memory memory;
  Transit_Skim_Search search(network, graph, timetable, data, memory, /*exhaustive=*/true);
  search.run({{vertex_of(from)}});
  // A trip may only be asked for where the search has arrived.
  return search.is_reached(vertex_of(to)) ? search.trip_to(vertex_of(to)) : Skimmed_Trip{.cost = -1};
}

// From the walkway that leads west into a row's first node, 151 s from its stops. A dollar is worth 100 s.
Skimmed_Trip skim(Mode mode, int row, int departure, const Link& to) {
  // A dollar is worth 3600 / 36 = 100 s.
  const Routing_Data data(the_routing_parameters(), {.value_of_time = 36}, mode, static_cast<float>(departure));
  return skim(data, link_of(walkway(Grid().east_street(0, row)), 1), to);
}

// Skims know no exact departure, so the wait is half the headway. For the bus that is 900 / 2 =
// 450 s at a weight of 3; with 3 * 151 on foot, 140 s of riding and a fare worth 250 s the trip
// costs 2,193. Before the first trip the wait is half the time left: whoever is at the stop 100 s
// early waits 50.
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
  // Parking is allowed on the road, so the missing trip in the last case isn't due to a lack of
  // it.
  road._has_parking = true;
  // This is the five o'clock trip, on which the second case relies.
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
  // The quarter of an hour puts this line midway between the trips of the other.
  const Service later = {.headway = half_an_hour, .first_departure = 5 * 3600 + half_an_hour / 2};
  const std::vector<Point> stops = {{0, 2}, {1, 2}, {2, 2}};
  City city = city_with_transit({}, {.bus = {}, .rail = {}, .lines = {{stops, at_eight}, {stops, later}}});
  // Trip 8 of a line that starts at five and leaves each half hour is the one at nine. It goes
  // from the schedule as well as from the trips, so that no row refers to a missing trip.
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
  // The walk to the stop takes 151 s, so a departure at eight + 1600 is there just before 8:30.
  // That trip has 1,800 s before it and, without the one at nine, 3,600 s after it: the mean is
  // 2,700 and the wait 1,350. The last trip has only the headway before it.
  for (const auto& [why, departure, line, wait] : std::initializer_list<Case>{
           {"half the time until the first trip", 5 * 3600 - 251, 1, 50},
           {"half the headway, although the other line comes first", eight + 700, 2, 900},
           {"half the mean headway around the trip", eight + 1600, 1, 1350},
           {"half the headway before the last trip", 23 * 3600 + 1600, 1, 900},
       })
    EXPECT_NEAR(skim(Mode::BUS, 2, departure, link_of(transit_link(pattern(line, 0), 1))).transit_wait(), wait, 0.01)
        << why;
}

// Where neither waits nor money count, skims and routes know the same trips: round closed roads and, with history,
// through an earlier day's jam.
TEST(Transit_Skim_Search, FindsTheTripsOfRoutes) {
  constexpr float departure = 3600;
  // With such a value of time a dollar is worth next to no seconds, so fares vanish from the
  // costs.
  constexpr Routable_Agent agent = {.value_of_time = 1e30f};
  const Grid grid = {.size = 30, .uneven = true};
  Transit_Plan plan;
  // Departures are at one in the morning, so the lines have to run from midnight.
  plan.bus.service.first_departure = plan.rail.service.first_departure = 0;
  City city = city_with_transit(grid, plan);
  city.routing_model = {{"waitWeight", "0"}, {"rail_waitWeight", "0"}, {"transferPenalty", "60"}};
  const support::Temporary_Folder folder;
  std::vector<float> costs, costs_in_jam;
  // The order matters: the history is added to `city` for good, so the pass without it comes
  // first.
  for (const bool jammed : {false, true}) {
    if (jammed) {
      // The history takes its shape from a city that is loaded for this statement alone and is
      // gone before the next one is loaded. Each turn then gets a delay of 60 s.
      History history(Loaded_City(city).network());
      for (std::vector<float>& row : history.turns.rows) std::ranges::fill(row, 60);
      history.add_to(city, folder.path());
    }
    const Roads loaded(city);
    const Ride_Hailing fleet(loaded);
    const int street = grid.north_street(3, 2), closed = grid.north_street(3, 3);
    // The road is closed twice over, by its lanes and by the turn that leads into it. The origins
    // lie on the street before it, so the way straight on is barred.
    link_of(closed).num_lanes = 0;
    loaded.set_turn_penalty(2 * street, 2 * closed, no_route);

    for (const Mode mode : {Mode::BUS, Mode::RAIL, Mode::PARK_AND_RIDE, Mode::TNC_AND_RIDE}) {
      const bool on_foot = mode == Mode::BUS || mode == Mode::RAIL;
      for (const int x : {2, 11, 20}) {
        Link& from = link_of(on_foot ? walkway(street) : street);
        Link& to = link_of(walkway(grid.east_street(x, 26)));
        // A skim runs from the start of one link to the end of the other, so both count with their
        // whole length here.
        const Candidate origin = {&from, from.length}, destination = {&to, to.length};
        const Multimodal_Path& path = loaded.routable()._compute_multimodal_network_path(
            agent, {{&origin, 1}, {&destination, 1}, mode, departure});
        // Without a path there would be no last element to read below.
        ASSERT_TRUE(path.found());
        const Path_Measures& route = path.elements.back().out;

        Routing_Data data(the_routing_parameters(), agent, mode, departure);
        // Car times must come from the same roads and history as the router's, or the modes with a
        // car would differ.
        data.look_at_roads(graphs(), agent, /*history_only=*/false);
        const Skimmed_Trip trip = skim(data, from, to);
        EXPECT_NEAR(trip.cost, route.cost, 0.01) << static_cast<int>(mode) << " to " << x;
        EXPECT_NEAR(trip.car_time, route.car_time, 0.01) << static_cast<int>(mode) << " to " << x;
        (jammed ? costs_in_jam : costs).push_back(trip.cost);
      }
    }
  }
  // If the jam changed no cost, the second pass would show nothing about history.
  EXPECT_NE(costs, costs_in_jam);
}

}  // namespace
}  // namespace city
