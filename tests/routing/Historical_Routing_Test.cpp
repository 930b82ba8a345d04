/*
 * Checks that routes take their travel times from a recorded history, hour by hour, and fall back
 * on the current times where it has none. Most tests take a History shaped after a loaded network,
 * change its rows, add it to a City in a temporary folder and load that City as Roads. They then
 * compare routes, trees and arrival times with sums done by hand, or with a plain search. The
 * history has to fit the network link by link and turn by turn, so it is built from the same city
 * it is added to.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <random>
#include <string>

#include "city/Transit.h"
#include "loaded_city/History.h"
#include "loaded_city/Roads.h"
#include "loaded_city/Straight_Line_Search.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using city::City;
using city::codes_of;
using city::History;
using city::Roads;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// Three streets in a row, straight on to the east. The turn from the first into the second is the
// one that jams, and the way round it has five links instead of three.
constexpr city::Grid grid;
constexpr int first = grid.eastward(0, 0), second = grid.eastward(1, 0), third = grid.eastward(2, 0);

// The turn from the first street into the second took 5 s in one hour, 500 s in the other.
History history_with_a_jam() {
  // A first load of the same city is needed to learn the turn's internal number, which is its
  // column in each row of the history.
  const Roads roads(City{});
  History history(roads.network());
  const int jammed = Network::find_turn_movement(*roads.link(first), *roads.link(second))->internal_id;
  history.turns.rows[0][jammed] = 5;
  history.turns.rows[1][jammed] = 500;
  return history;
}

// The caller owns the folder and must keep it until Roads has loaded the city, as the history lies
// under its path.
City city_with(const History& history, const support::Temporary_Folder& folder) {
  City city;
  history.add_to(city, folder.path());
  return city;
}

TEST(Historical_Routing, AvoidsATurnAtTheHourWhenItWasJammed) {
  const support::Temporary_Folder folder;
  const Roads roads(city_with(history_with_a_jam(), folder));
  struct Case {
    const char* why;
    int departure;
    std::size_t links;
    float travel_time;
  };
  // Two streets at 22 s make 44 s, and the recorded turn adds 5. Leaving at 3577 s, the car
  // reaches the turn at 3599 s, still in the first hour; leaving at 3578 s, it gets there at 3600
  // s, where the turn costs 500, so the detour of 77 s wins. The history has two hours, so 7200 s
  // is past its end, while a departure a day later wraps round to the same hour.
  for (const auto& [why, departure, links, travel_time] : std::initializer_list<Case>{
           {"a trip that starts now goes by the current times", 0, 3, 44},
           {"a later one by history", 1000, 3, 49},
           {"the turn is reached just before the jam", 3577, 3, 49},
           {"and just in it", 3578, 5, 77},
           {"hours without history go by the current times", 7200, 3, 44},
           {"the next day is like this one", 86400 + 3578, 5, 77},
       }) {
    const city::Route route = city::ask(compute_route, first, third, departure);
    EXPECT_EQ(route.links.size(), links) << why;
    EXPECT_NEAR(route.cost, travel_time, 0.1) << why;
  }

  const std::vector<Link*> straight_on = roads.links({first, second, third});
  EXPECT_EQ(roads.routable()._update_time_dependent_network_eta(1000, straight_on, 1), 49);
  // The links are given here, so there is no detour to take: 22 + 500 + 22 = 544.
  EXPECT_EQ(roads.routable()._update_time_dependent_network_eta(4000, straight_on, 1), 544);
}

TEST(Historical_Routing, OpensTheLanesForAutomatedVehiclesToAll) {
  City city;
  city.rows<io::Restricted_Lanes>() = {{second / 2, second % 2, "", 1, 30, 2000}};
  const support::Temporary_Folder folder;
  // Taken from a network that has the restricted lane already, since the history must list the
  // same links as the city that loads it.
  History(Roads(city).network()).add_to(city, folder.path());
  const Roads roads(city);
  const std::vector<Link*> ends = roads.links({first, third});
  const Road_Query query = {{&ends[0], 1}, {&ends[1], 1}};
  EXPECT_THAT(codes_of(roads.routable().compute_road_path({}, query, 1000)),
              ElementsAre(first, second + 2 * 10'000'000, third));
  EXPECT_THAT(codes_of(roads.routable()._compute_static_network_path({}, query)), ElementsAre(first, second, third));
}

TEST(Historical_Routing, GoesByTheClockAndPassesOverValuesThatAreNotFinite) {
  struct Case {
    float penalty;
    float travel_time;
  };
  constexpr float infinity = std::numeric_limits<float>::infinity();
  for (const auto [penalty, travel_time] : {Case{9, 53}, {infinity, 44}, {-infinity, 44}, {std::nanf(""), 44}}) {
    History history = history_with_a_jam();
    // The run starts at one o'clock, so a departure at 1000 s falls into the second row, the one
    // with the jam. A penalty of 9 gives 44 + 9 = 53; one that is not finite counts as none.
    std::ranges::replace(history.turns.rows[1], 500, penalty);
    const support::Temporary_Folder folder;
    City city = city_with(history, folder);
    city.scenario["starting_time_hh_mm"] = R"("01:00")";
    const Roads roads(city);
    EXPECT_NEAR(city::ask(compute_route, first, third, 1000).cost, travel_time, 0.1) << penalty;
  }
}

// Whole seconds make ties. Some turns were faster than their links are now; without such, and with every hour, searches
// earn a table over the history.
TEST(Historical_Routing, AnswersLikeTheSearchWithoutLandmarks) {
  struct Case {
    float least_penalty;
    std::size_t hours;
  };
  for (const auto [least_penalty, hours] : {Case{-2, 24}, {0, 24}, {0, 1}}) {
    City city({.size = 20});
    History history(Roads(city).network());
    history.turns.rows.resize(hours, history.turns.rows.front());
    // The number of rows that the file claims is kept apart from the rows themselves, so it has to
    // follow when they are resized.
    history.turns.claimed_rows = hours;
    std::mt19937 random(1);
    for (std::vector<float>& row : history.turns.rows)
      for (float& penalty : row) penalty = least_penalty + 2 * static_cast<float>(random() % 4);
    const support::Temporary_Folder folder;
    history.add_to(city, folder.path());
    const Roads roads(city);
    city::Straight_Line_Search plain(roads.routable()._graph_pool());
    const std::vector<Link*>& links = roads.network()._links_container;
    for (int request = 0; request < 1000; ++request) {
      // The destination is a span of two neighbouring links. Drawing from one less than the size
      // keeps the second of them inside the container.
      const Road_Query query = {{&links[random() % links.size()], 1}, {&links[random() % (links.size() - 1)], 2}};
      const Routable_Agent agent = {.cost_per_mile = request % 2 ? 0.0f : 0.3f, .connected = request % 5 == 0};
      // From 3450 s, trips longer than 150 s run over the full hour, where the penalties change.
      // Every third request starts at 0 instead and goes by the current times.
      const float departure = request % 3 ? 3450 : 0;
      ASSERT_EQ(codes_of(roads.routable().compute_road_path(agent, query, departure)),
                codes_of(plain.search(agent, query, departure)))
          << request;
    }
  }
}

TEST(Historical_Routing, HoldsOnTheRoadsOfAMultimodalTripToo) {
  const support::Temporary_Folder folder;
  City city = city_with(history_with_a_jam(), folder);
  add_transit(city);
  const Roads roads(city);
  const Candidate from = {roads.link(first), 1};
  const Candidate to = {roads.link(third), 1};
  const auto travel_time = [&](float departure) {
    const Multimodal_Query query = {{&from, 1}, {&to, 1}, Vehicle_Type_Keys::SOV, departure};
    return roads.routable()._compute_multimodal_network_path({}, query).travel_time;
  };
  // The same border as on roads alone: one second later, the turn is reached at 3600 s and the
  // detour is taken.
  EXPECT_EQ(travel_time(3577), 49);
  EXPECT_EQ(travel_time(3578), 77);
}

TEST(Historical_Routing, ATreeGoesByHistoryAlone) {
  const support::Temporary_Folder folder;
  const Roads roads(city_with(history_with_a_jam(), folder));
  const Road_Tree tree = roads.routable()._compute_static_network_tree({.origins = roads.links({first})});
  const auto entry = std::ranges::find(tree.entries, roads.link(second), &Road_Tree::Entry::link);
  ASSERT_NE(entry, tree.entries.end());
  // The tree has no departure time. It counts the 5 s that history gives the turn, which the
  // current times would leave out.
  EXPECT_NEAR(entry->time, 22 + 5 + 22, 0.1);
}

TEST(Historical_Routing, LiveUpdatesLeaveTheStaticGraphAlone) {
  const support::Temporary_Folder folder;
  const Roads roads(city_with(history_with_a_jam(), folder));
  // Slows the second street to 300 s in the live graph, enough to make the detour faster there,
  // while the static path must stay as it was.
  roads.routable()._update_edge_turn_cost(*roads.link(second), 300, 0, 0, {});
  const std::vector<Link*> from = roads.links({first}), to = roads.links({third});
  EXPECT_THAT(codes_of(roads.routable().compute_road_path({}, {from, to}, 0)), Not(Contains(second)));
  EXPECT_THAT(codes_of(roads.routable()._compute_static_network_path({}, {from, to})),
              ElementsAre(first, second, third));
}

TEST(Historical_Routing, KnowsNoWayThroughARoadThatIsClosedNow) {
  for (const std::size_t hours : {2, 24}) {
    History history = history_with_a_jam();
    history.turns.rows.resize(hours, history.turns.rows.front());
    history.turns.claimed_rows = hours;
    const support::Temporary_Folder folder;
    const Roads roads(city_with(history, folder));
    for (const Turn_Movement* turn : roads.link(second)->inbound_turn_movements) {
      const Link& from = *turn->inbound_link;
      // An edge's turn is named by its position among the outbound turns of the link it leaves, so
      // that position is looked up for each inbound turn.
      const auto index = std::ranges::find(from.outbound_turn_movements, turn) - from.outbound_turn_movements.begin();
      // Passing the link's own travel time leaves that unchanged; the largest float as the turn's
      // cost is what closes it.
      roads.routable()._update_edge_turn_cost(from, from.travel_time, static_cast<std::uint32_t>(index),
                                              std::numeric_limits<float>::max(), {});
    }
    const Road_Tree tree = roads.routable()._compute_static_network_tree({.origins = roads.links({first})});
    EXPECT_THAT(tree.entries, Not(Contains(testing::Field(&Road_Tree::Entry::link, roads.link(second))))) << hours;
    EXPECT_THAT(city::ask(compute_route, first, third, 0).links, Not(Contains(second))) << hours;
    EXPECT_THAT(city::ask(compute_route, first, third, 1000).links, Contains(second)) << "it may be open by then";
  }
}

TEST(Historical_Routing, ChecksTheFile) {
  struct Case {
    const char* why;
    void (*change)(History&);
    const char* message;
  };
  const History whole = history_with_a_jam();
  // Each change spoils one thing in a fresh copy of a history that loads. The case with fewer
  // turns is the exception: it must load, which the helper reports as "(nothing was thrown)".
  for (const auto& [why, change, message] : std::initializer_list<Case>{
           {"a link too many", [](History& h) { h.links.ids.push_back(999); },
            "There is a Link UID mismatch between MOE data 121 and existing network (120)"},
           {"another link", [](History& h) { h.links.ids[2] = 999; },
            "There is a Link UID mismatch between MOE data and existing network"},
           {"another turn", [](History& h) { h.turns.ids[2] = 999; },
            "There is a Turn UID mismatch between MOE data and existing network"},
           {"a turn too many", [](History& h) { h.turns.ids.push_back(999); }, "There is a Turn UID mismatch"},
           {"fewer turns are fine", [](History& h) { h.turns = History::Measure({h.turns.ids[0]}); },
            "(nothing was thrown)"},
           {"no records", [](History& h) { h.turns.attributes["num_records"] = 0; }, "\"num_records\" is 0"},
           {"a narrow table",
            [](History& h) {
              // Two hours, but with a single value each, which is too few for the turns listed.
              h.turns.rows = {{1}, {2}};
            },
            "has 1 columns"},
           {"steps without length", [](History& h) { h.turns.attributes["timestep"] = 0; }, "\"timestep\" of"},
           {"a start before the day", [](History& h) { h.links.attributes["start_time"] = -1; }, "\"start_time\" of"},
           {"rows that would fill the memory", [](History& h) { h.turns.claimed_rows = 1 << 30; }, "1073741824 steps"},
           {"a run that was killed", [](History& h) { h.turns.rows.clear(); },
            "the run that wrote the file needs \"output_turn_movement_moe_for_assignment_interval\""},
           {"a missing attribute", [](History& h) { h.turns.attributes.erase("timestep"); }, "timestep"},
       }) {
    const support::Temporary_Folder folder;
    History history = whole;
    change(history);
    const City city = city_with(history, folder);
    // The files are read while Roads is being built, so the error has to come from the
    // constructor.
    EXPECT_FATAL(Roads{city}, message) << why;
  }
}

}  // namespace
}  // namespace velmora
