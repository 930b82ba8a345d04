/*
 * Checks the open set against a std::multimap that gets the same pushes and pops, and then the
 * search state, which holds labels and a queue of edges. A multimap keeps equal keys in the order
 * of their insertion, so it tells which of several tied edges must come out first. The search
 * state is checked for outdated queue entries and for being wiped when an exception ends its
 * scope.
 */
#include "routing/Open_Set.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <map>
#include <random>

#include "routing/Search_State.h"

namespace velmora {
namespace {

struct Key_Case {
  const char* why;
  float (*key)(float last_popped, float draw);  // `draw` lies in [0, 1)
};

TEST(Open_Set, LeavesByKeyThenByOrderOfEntry) {
  Open_Set open;  // one for all: what a case leaves in it must not reach the next
  for (const auto& [why, key] : std::initializer_list<Key_Case>{
           {"keys that creep upwards", [](float last, float draw) { return last + 60 * draw; }},
           {"ties", [](float last, float draw) { return last + std::floor(3 * draw); }},
           {"many keys in one bucket", [](float, float draw) { return std::floor(9 * draw) / 10000; }},
           {"keys that fall", [](float last, float draw) { return last + 100 * (draw - 0.7f); }},
           {"ties far beyond the window", [](float last, float draw) { return last + 300 * std::floor(9 * draw); }},
           {"huge and infinite keys",
            [](float, float draw) { return draw < 0.5f ? draw : std::floor(4 * draw) * unreached; }},
       }) {
    std::mt19937 random(1);
    std::multimap<float, Edge> expected;
    float last = 1000;
    for (const Edge edge : indexes(Edge{0}, Edge{20000})) {
      // 4096 steps are exact in a float, and few enough that draws recur among the 20000 edges.
      const float next = key(last, static_cast<float>(random() % 4096) / 4096);
      open.push({next, edge, 0});
      expected.emplace(next, edge);
      // Each push is followed by 0.49 / 0.51, or about 0.96, pops on average, so the queue grows
      // slowly while both are mixed.
      while (!expected.empty() && random() % 100 < 49) {
        ASSERT_EQ(open.pop().edge, expected.begin()->second) << why;
        last = expected.begin()->first;
        expected.erase(expected.begin());
      }
      ASSERT_EQ(open.empty(), expected.empty()) << why;
    }
    open.clear();
  }
}

TEST(Search_State, ALoweredLabelQueuesAnewEvenAtTheSameEstimate) {
  Search_State state(2);
  state.reach(Edge{0}, {.cost = 5}, 100);
  state.reach(Edge{1}, {.cost = 5}, 100);
  // Queues edge 0 again, now behind edge 1. Its first entry is outdated and must be passed over,
  // so that edge 1 comes first and edge 0 is settled just once.
  state.reach(Edge{0}, {.cost = 4}, 100);
  EXPECT_EQ(state.settle_next()->edge, Edge{1});
  EXPECT_EQ(state.settle_next()->cost, 4);
  EXPECT_FALSE(state.settle_next());
}

TEST(Search_State, IsAsNewAfterAnException) {
  Search_State state(3);
  try {
    const Search_State::Scope scope(state);
    state.reach(Edge{0}, {.cost = 1}, 1);
    state.reach(Edge{1}, {.cost = 2, .parent = Edge{0}}, 2);
    state.close(Edge{2});
    // Settles edge 0, so the scope ends with one edge settled, one still queued and one closed.
    state.settle_next();
    throw 0;
  } catch (int) {
  }
  for (const Edge edge : indexes(Edge{0}, Edge{3})) EXPECT_EQ(state.open_cost(edge), unreached);
  EXPECT_EQ(state.parent(Edge{1}), no_edge);
  EXPECT_FALSE(state.settle_next());
}

}  // namespace
}  // namespace velmora
