/*
 * Compares the network's route search with a plain A* over the simulator's own links and turns, on
 * small made-up cities. Random link times, tolls and turn penalties go both into the routing graph
 * and to the plain search, and the two must then agree. Other tests bound the number of links
 * expanded, or check entry delays, exclusions, tolls by vehicle class and the sharing of graphs
 * among workers.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <random>
#include <set>
#include <string>

#include "loaded_city/Roads.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Turn_Movement.h"

namespace velmora {
namespace {

using city::City;
using city::codes_of;
using city::Roads;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

using Turn_Penalties = std::map<const Turn_Movement*, float>;

// A* as a textbook has it, on the network's own objects, with a sorted container as its open set.
class Plain_Search {
 public:
  // Agent, query and penalties are kept by reference and must outlive the object. One object
  // serves one run, since labels and closed links are not reset.
  Plain_Search(const Routable_Agent& agent, const Road_Query& query, Turn_Penalties& penalties,
               float feet_per_second = 89)
      : agent_(agent), query_(query), penalties_(penalties), feet_per_second_(feet_per_second) {}

  Road_Path run() {
    Road_Path path;
    for (Link* origin : query_.origins)
      relax(origin, nullptr, money_seconds(*origin) + origin->travel_time + stopping(*origin), origin->travel_time);
    while (!open_.empty()) {
      Link* const from = open_.begin()->second;
      // The search ends when a destination is taken from the queue, not when it is first reached,
      // since until then a cheaper way in can still replace its label.
      if (std::ranges::count(query_.destinations, from)) {
        for (Link* link = from; link; link = labels_[link].parent)
          path.steps.insert(path.steps.begin(), {link, labels_[link].time});
        break;
      }
      // From here on the place in this link's label is invalid, so the link has to be in closed_
      // before relax() can meet it again.
      open_.erase(open_.begin());
      closed_.insert(from);
      for (const Turn_Movement* turn : from->outbound_turn_movements) {
        Link* const to = turn->outbound_link;
        // A turn without an entry gets one of 0 here, which is why the map isn't const.
        const float time = to->travel_time + penalties_[turn];
        relax(to, from, money_seconds(*to) + labels_[from].cost + time + stopping(*to), labels_[from].time + time);
      }
    }
    return path;
  }

 private:
  using Open = std::multimap<float, Link*>;
  struct Label {
    float cost;
    float time;
    Link* parent;
    Open::iterator place;
  };

  // Turns money into seconds. 125 / 201168 is 1 / 1609.344, from metres to miles: a mile at 0.18
  // without toll, at a value of time of 60, gives 0.18 / 60 * 3600 = 10.8 s. Routes are compared
  // link for link, so even the rounding of these steps can decide a tie.
  float money_seconds(const Link& link) const {
    return (agent_.cost_per_mile * link.length * 125 / 201168 + link.toll_auto) / agent_.value_of_time * 3600;
  }

  // A stop sign outranks a signal: with a weight of 30 they add 30 and 15 s, and a link with
  // neither adds 3 s.
  float stopping(const Link& link) const {
    return agent_.stopping_penalty_weight * (link.has_stop_sign ? 1.0f : link.downstream_signalized ? 0.5f : 0.1f);
  }

  // The running mean of the straight lines to the destinations, in feet, over a speed: 300 and 600
  // feet give 300, then 300 + 300 / 2 = 450, or about 5.1 s at 89 feet per second. A mean can
  // exceed the way to the nearest destination, so with several of them the route found can depend
  // on it.
  float heuristic(const Link& link) const {
    float mean = 0, count = 0;
    for (const Link* destination : query_.destinations) {
      const Intersection &a = *link.downstream_intersection, &b = *destination->downstream_intersection;
      const float dx = a.x * 1250 / 381 - b.x * 1250 / 381, dy = a.y * 1250 / 381 - b.y * 1250 / 381;
      mean += (std::sqrt(dx * dx + dy * dy) - mean) / ++count;
    }
    return mean / feet_per_second_;
  }

  void relax(Link* link, Link* parent, float cost, float time) {
    if (closed_.contains(link)) return;
    if (const auto old = labels_.find(link); old != labels_.end()) {
      // On equal cost the earlier label and its place in the queue stay, which settles ties
      // between routes.
      if (old->second.cost <= cost) return;
      open_.erase(old->second.place);
    }
    labels_[link] = {cost, time, parent, open_.emplace(cost + heuristic(*link), link)};
  }

  const Routable_Agent& agent_;
  const Road_Query& query_;
  Turn_Penalties& penalties_;
  float feet_per_second_;
  std::map<Link*, Label> labels_;
  std::set<Link*> closed_;
  Open open_;
};

// Gives links and turns random costs, in the graph and for the plain search alike.
Turn_Penalties congest(const Roads& roads, unsigned fastest, std::mt19937& random) {
  Turn_Penalties penalties;
  for (Link* link : roads.network()._links_container) {
    link->travel_time = static_cast<float>(fastest + random() % 20);
    link->toll_auto = random() % 10 == 0 ? 4 : 0;
    for (std::uint32_t i = 0; i < link->outbound_turn_movements.size(); ++i) {
      const float penalty = penalties[link->outbound_turn_movements[i]] = static_cast<float>(random() % 8);
      roads.routable()._update_edge_turn_cost(*link, link->travel_time, i, penalty, {link->toll_auto});
    }
  }
  return penalties;
}

// Draws without replacement, so the links of one draw differ. Two draws can still share a link, so
// a request may start on its destination.
std::vector<Link*> some_links(const Roads& roads, std::size_t count, std::mt19937& random) {
  std::vector<Link*> links;
  std::ranges::sample(roads.network()._links_container, std::back_inserter(links), count, random);
  return links;
}

TEST(Road_Search, AnswersLikeAPlainSearchLinkForLink) {
  struct Case {
    const char* why;
    bool uneven;
    bool congested;
    Routable_Agent agent;
    std::size_t ends;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"an even grid is full of ties", false, false, {.cost_per_mile = 0.18f}, 1},
           {"more so in whole seconds, and between the ends", false, false, {}, 3},
           {"winding streets and stops", true, false, {.cost_per_mile = 0.18f, .stopping_penalty_weight = 30}, 1},
           {"tolls, turns, and links that have become faster", true, true, {}, 1},
           {"a price between two tables", true, false, {.cost_per_mile = 0.1f}, 1},
           {"several origins and destinations", false, true, {.value_of_time = 60, .cost_per_mile = 1}, 3},
           {"a price beyond all tables, and trips beyond their precision", true, true, {0.1f, 1}, 2},
       }) {
    const Roads roads(City({.size = 20, .uneven = c.uneven}));
    std::mt19937 random(7);
    Turn_Penalties penalties;
    for (int request = 0; request < 200; ++request) {
      // The first ten requests run at the initial times. The costs change again at request 100,
      // after count_on_turn_costs(), and the answers must stay right although the costs have moved
      // on.
      if (c.congested && (request == 10 || request == 100)) penalties = congest(roads, 8, random);
      if (c.congested && request == 50) roads.routable().count_on_turn_costs();
      const std::vector<Link*> origins = some_links(roads, c.ends, random);
      const std::vector<Link*> destinations = some_links(roads, c.ends, random);
      const Road_Query query = {origins, destinations};

      const Road_Path expected = Plain_Search(c.agent, query, penalties).run();
      const Road_Path& path = roads.routable()._compute_static_network_path(c.agent, query);
      ASSERT_TRUE(path.found()) << c.why;
      ASSERT_EQ(codes_of(path), codes_of(expected)) << c.why;
      ASSERT_EQ(path.steps.back().time, expected.steps.back().time) << c.why;
    }
  }
}

TEST(Road_Search, FindsTheCheapestRouteWhereTheStraightLineOverestimates) {
  const Roads roads(City({.size = 20}));
  std::mt19937 random(7);
  // Links of 1 to 20 s can be quicker than the straight line at 89 feet per second allows, so the
  // plain search below divides by no_route instead.
  Turn_Penalties penalties = congest(roads, 1, random);
  const Routable_Agent agent = {.value_of_time = 1e30f};  // cost is time
  for (int request = 0; request < 200; ++request) {
    const std::vector<Link*> origin = some_links(roads, 1, random), destination = some_links(roads, 1, random);
    const Road_Query query = {origin, destination};
    // Only the times are compared, as several routes can share the least time.
    ASSERT_EQ(roads.routable()._compute_static_network_path(agent, query).steps.back().time,
              Plain_Search(agent, query, penalties, no_route).run().steps.back().time);
  }
}

TEST(Road_Search, LooksAtLittleMoreThanTheRouteAndAtNothingWithoutOne) {
  City city({.size = 40, .uneven = true});
  const int cut_off = city.grid.eastward(20, 20);
  // A directed link's code is twice its number plus its direction, so 73 would be link 36 in
  // direction 1. Deleting the turns into cut_off leaves the link in the city but out of reach.
  city.sql.push_back("DELETE FROM Connection WHERE 2 * to_link + to_dir = " + std::to_string(cut_off));
  const Roads roads(city);
  const auto search_to = [&](int destination) {
    return roads.routable()._compute_static_network_path(
        host_agent(18), {roads.links({city.grid.eastward(3, 2)}), roads.links({destination})});
  };
  const Road_Path far = search_to(city.grid.eastward(36, 30));
  EXPECT_LT(far.expanded_links, 10 * far.steps.size());
  EXPECT_FALSE(search_to(cut_off).found());
  // The search has to find out that no way leads there without expanding a single link.
  EXPECT_EQ(search_to(cut_off).expanded_links, 0u);
}

TEST(Road_Search, LooksAtLittleWhereEveryTurnCostsTime) {
  const Roads roads(City({.size = 40, .uneven = true}));
  for (Link* link : roads.network()._links_container)
    for (std::uint32_t i = 0; i < link->outbound_turn_movements.size(); ++i)
      roads.routable()._update_edge_turn_cost(*link, link->travel_time, i, 10, {});
  roads.routable().count_on_turn_costs();
  const Road_Path& path = roads.routable()._compute_static_network_path(
      host_agent(18), {roads.links({city::Grid{40}.eastward(3, 2)}), roads.links({city::Grid{40}.eastward(36, 30)})});
  EXPECT_LT(path.expanded_links, 10 * path.steps.size());
}

TEST(Road_Search, IsLedByTheCostsOfTheMomentOnceManySearch) {
  const Roads roads(City({.size = 20, .uneven = true}));
  std::mt19937 random(7);
  const Routable_Agent agent = host_agent(18);
  std::vector<std::size_t> links_looked_at;
  // Traffic eases each time, so that what led the searches before would now lead them astray.
  for (const unsigned fastest : {100, 40, 10}) {
    Turn_Penalties penalties = congest(roads, fastest, random);
    for (int request = 0; request < 600; ++request) {
      const std::vector<Link*> origin = some_links(roads, 1, random), destination = some_links(roads, 1, random);
      const Road_Query query = {origin, destination};
      const Road_Path& path = roads.routable()._compute_static_network_path(agent, query);
      // Starts a sum for each hundred requests. Sums 0 to 5 belong to the first round, so the
      // check at the end sets that round's last hundred against its first.
      if (request % 100 == 0) links_looked_at.push_back(0);
      links_looked_at.back() += path.expanded_links;
      ASSERT_EQ(codes_of(path), codes_of(Plain_Search(agent, query, penalties).run())) << request;
    }
  }
  EXPECT_LT(3 * links_looked_at[5], links_looked_at[0]);
}

// The southern edge of the city: local streets of 22 s each at the speed limit.
constexpr city::Grid grid;
constexpr int first = grid.eastward(0, 0), second = grid.eastward(1, 0), third = grid.eastward(2, 0);

// The last link's own time is left out unless it is the only link. From first, delayed by 5, to
// third: 5 + 22 + 22 + 3 for the turn = 52 s. With second as another origin, 22 + 3 = 25 s wins;
// delayed by 30 it would take 55 s, so the 47 s from first win.
TEST(Road_Search, TimesTheTripUntilItsLastLinkIsEntered) {
  const Roads roads(City{});
  roads.set_turn_penalty(second, third, 3);
  struct Case {
    const char* why;
    std::vector<int> origins;
    std::vector<float> delays;
    int destination;
    std::vector<int> excluded;
    std::size_t links;
    float travel_time;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"a single link counts whole", {first}, {5}, first, {}, 1, 27},
           {"the turn into the last link counts", {first}, {5}, third, {}, 3, 52},
           {"the nearer origin", {first, second}, {}, third, {}, 2, 25},
           {"unless it is entered too late", {first, second}, {0, 30}, third, {}, 3, 47},
           {"around an excluded link", {first}, {}, third, {second}, 5, 77},
           {"an excluded origin is still left", {first}, {}, second, {first}, 2, 22},
           {"an excluded destination", {first}, {}, third, {third}, 0, no_route},
           {"no origin", {}, {}, third, {}, 0, no_route},
       }) {
    const Road_Path& path = roads.routable()._compute_static_network_path(
        {}, {roads.links(c.origins), roads.links({c.destination}), {}, c.delays, roads.links(c.excluded)});
    EXPECT_EQ(path.steps.size(), c.links) << c.why;
    EXPECT_EQ(path.travel_time, c.travel_time) << c.why;
  }
  const std::vector<float> two_delays(2);
  EXPECT_FATAL(
      roads.routable()._compute_static_network_path({}, {roads.links({first}), roads.links({third}), {}, two_delays}),
      "Start IDs and entry delays size mismatch!");
}

TEST(Road_Search, EachClassOfVehiclePaysItsOwnToll) {
  const Roads roads(City{});
  // A turn that the link doesn't have changes nothing but the link.
  roads.routable()._update_edge_turn_cost(*roads.link(second), 20, 99, 1000, {0.01f, 0.02f, 5});
  // The three tolls above go by class, here to BUS, MD_TRUCK and HD_TRUCK in turn. A toll of 5 is
  // enough to send the last one round the link.
  const auto route = [&](Vehicle_Type_Keys mode) {
    return roads.routable()._compute_static_network_path({}, {roads.links({first}), roads.links({third}), mode});
  };
  EXPECT_EQ(route(Vehicle_Type_Keys::BUS).money, 0.01f);
  EXPECT_EQ(route(Vehicle_Type_Keys::MD_TRUCK).money, 0.02f);
  EXPECT_THAT(codes_of(route(Vehicle_Type_Keys::MD_TRUCK)), ElementsAre(first, second, third));
  EXPECT_THAT(codes_of(route(Vehicle_Type_Keys::HD_TRUCK)), Not(Contains(second)));
}

TEST(Road_Search, PaysTheTollsOfTheScenariosStart) {
  City city;
  city.scenario["starting_time_hh_mm"] = R"("06:00")";
  // 06:00 is 21600 s, where the first row ends and the second begins. The second must hold: free
  // for the car, 1000 for the heavy truck.
  city.rows<io::Toll_Pricing>() = {{second / 2, 0, 0, 21600, 1000}, {second / 2, 0, 21600, 86400, 0, 0.0, 1000.0}};
  const Roads roads(city);
  EXPECT_THAT(city::ask(compute_route, first, third, 0, QUENDAR_SOV).links, Contains(second));
  EXPECT_THAT(city::ask(compute_route, first, third, 0, QUENDAR_HD_TRUCK).links, Not(Contains(second)));
}

TEST(Routable_Networks, EachWorkerHasOneAndAllShareTheGraphs) {
  City city;
  city.scenario["enroute_switching_use_cv_info"] = "true";
  quendar::Start_Settings settings;
  settings.world.num_threads = 3;
  const Roads roads(city, settings);
  const auto& networks = roads.network()._routable_networks;
  EXPECT_EQ(std::set(networks.begin(), networks.end()).size(), 3u);
  EXPECT_EQ(roads.network()._realtime_routable_networks.size(), 3u);

  roads.set_turn_penalty(first, second, 4);
  // 22 s on first plus 4 s for the turn, seen through the last worker's network although the
  // penalty was set just once.
  EXPECT_EQ(networks.back()->compute_road_path({}, {roads.links({first}), roads.links({second})}, 0).travel_time, 26);
}

}  // namespace
}  // namespace velmora
