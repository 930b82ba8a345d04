/*
 * Checks shortest-path trees over the roads in two ways: a tree asked for directly, against times,
 * tolls and distances worked out by hand, and the link-to-link tables of a run, against single
 * routes between the same links. The direct query needs neither turn() nor workers, whereas the
 * tables are read after turn(). There each origin has a row keyed by link code, and its times and
 * parents must fit together.
 */
#include <gmock/gmock.h>

#include <tuple>
#include <vector>

#include "trees/Tree_City.h"

using namespace city;
using testing::IsEmpty;

namespace {

TEST(Road_Tree, ReportsTimeTollAndDistanceOfWhatItReaches) {
  const Tree_City city(City(), 0);
  const auto east = [](int x) { return grid.eastward(x, 2); };
  // Five links in a line take 10 s each, and the second also has a toll of 500. The expected sums
  // below follow from this.
  for (int x = 0; x < 5; ++x)
    city.routable()._update_edge_turn_cost(*city.link(east(x)), 10, 0, 0, {x == 1 ? 500.0f : 0.0f, 0, 0});

  using Entry = std::tuple<int, float, float, float>;
  struct Case {
    const char* why;
    std::vector<int> origins;
    std::vector<int> targets;
    float limit;
    std::vector<Entry> entries;
  };
  // Sums include the origin link: east(3) from east(0) takes 4 * 10 s over 4 * 200 m. With two
  // origins, east(4) is reached from the nearer east(3), so it has 20 s and no toll. The limit is
  // in metres: at 200, east(2) ends exactly there and is expanded, but east(3) ends at 400 and is
  // not, so east(4) is missing. Neither 0 nor -1 limits the tree here.
  for (const auto& [why, origin_codes, target_codes, limit, entries] : std::initializer_list<Case>{
           {"a toll is counted, but not avoided",
            {east(0)},
            {east(3), east(0)},
            0,
            {{east(0), 10, 0, 200}, {east(3), 40, 500, 800}}},
           {"each origin starts with its own values",
            {east(1), east(3)},
            {east(1), east(4)},
            -1,
            {{east(1), 10, 500, 200}, {east(4), 20, 0, 400}}},
           {"a link that ends at the limit is expanded", {east(2)}, {east(3), east(4)}, 200, {{east(3), 20, 0, 400}}},
           {"one that ends beyond it is not", {east(2)}, {east(2), east(3)}, 199, {{east(2), 10, 0, 200}}},
           {"no origin", {}, {east(0)}, 0, {}},
       }) {
    const std::vector<Link*> origins = city.links(origin_codes);
    const std::vector<Link*> targets = city.links(target_codes);
    const velmora::Road_Tree tree =
        city.routable()._compute_static_network_tree({.origins = origins, .targets = &targets, .limit = limit});
    std::vector<Entry> found;
    for (const auto& [link, time, money, distance] : tree.entries)
      found.emplace_back(link->uuid, time, money, distance);
    EXPECT_EQ(found, entries) << why;
  }
}

TEST(Link_To_Link_Trees, AgreeWithTheRouteBetweenEveryTwoRoads) {
  const Tree_City city(city_with_trees());
  city.turn();
  const velmora::Tree_Results& results = city.results();
  for (Link* from : city.network()._links_container) {
    const auto& times = results._link_to_link_times.at(from->uuid);
    const auto& parents = results._link_to_link_parents.at(from->uuid);
    // Links that are no roads have rows too, but empty ones.
    if (!from->is_road()) {
      EXPECT_THAT(times, IsEmpty());
      EXPECT_THAT(parents, IsEmpty());
      continue;
    }
    ASSERT_EQ(times.size(), 120U);
    // The origin has a time but no parent, hence one entry fewer.
    ASSERT_EQ(parents.size(), 119U);
    for (const auto& [code, time] : times) {
      Link* const to = city.link(code);
      const velmora::Road_Path& path =
          city.routable()._compute_static_network_path({}, {.origins = {&from, 1}, .destinations = {&to, 1}});
      // A path counts its first link, whereas the table counts from the end of the origin, so that
      // link's time is taken off.
      ASSERT_EQ(time, path.steps.back().time - from->travel_time) << from->uuid << " to " << code;
    }
    for (const auto& [code, parent] : parents) {
      ASSERT_TRUE(Network::find_turn_movement(*city.link(parent), *city.link(code)));
      ASSERT_EQ(times.at(code), times.at(parent) + city.link(code)->travel_time);
    }
  }
}

TEST(Link_To_Link_Trees, LeaveOutWhatTheyDoNotReach) {
  City plan;
  plan.scenario["build_link_to_link_trees"] = "true";
  const int cut_off = grid.eastward(0, 0);
  // A code is twice the link, plus one against its direction. Halving it gives the link and to_dir
  // 0 the direction, so all turns into cut_off go and it stays reachable from itself alone.
  std::erase_if(plan.rows<io::Connect>(), [&](const io::Connect& turn) {
    return static_cast<int>(turn.to_link) == cut_off / 2 && turn.to_dir == 0;
  });
  const Tree_City city(plan);
  city.turn();
  for (const auto& [origin, times] : city.results()._link_to_link_times)
    EXPECT_EQ(times.contains(cut_off), origin == cut_off) << origin;
  // The loop says nothing about missing rows, so their number is checked too.
  EXPECT_EQ(city.results()._link_to_link_times.size(), 120U);
}

}  // namespace
