/*
 * Calls the three routing functions as a host would and checks the links, times, costs and
 * warnings they give. Each test loads a grid city of its own, which stays loaded for as long as
 * the local object lives. Most calls go through ask, which returns a Route; the last test calls
 * the functions directly so that it controls the buffers and the count.
 */
#include <gmock/gmock.h>

#include <cfloat>
#include <climits>
#include <csignal>

#include "loaded_city/Loaded_City.h"
#include "support/No_More_Threads.h"

using namespace city;
using testing::ElementsAre;
using testing::FloatNear;
using testing::IsEmpty;
using testing::Pointwise;

namespace {

constexpr Grid grid;

TEST(Entry_Points, ALinkRouteCostsTheTimeUntilItsLastLink) {
  const Loaded_City loaded{City()};
  const Route route = ask(compute_route, grid.eastward(0, 0), grid.eastward(2, 0));
  EXPECT_THAT(route.links, ElementsAre(grid.eastward(0, 0), grid.eastward(1, 0), grid.eastward(2, 0)));
  ASSERT_EQ(route.times.size(), 3U);
  // The first time serves as the yardstick for the others. Times accumulate along the route, so
  // with a block of about 20 they are about 20, 40 and 60.
  const float block = route.times[0];
  EXPECT_NEAR(block, 20, 3);
  EXPECT_THAT(route.times, Pointwise(FloatNear(0.01F), {block, 2 * block, 3 * block}));
  // The cost excludes the last link: about 40 for three links, not 60. A route of a single link is
  // the exception and costs the whole of that link.
  EXPECT_FLOAT_EQ(route.cost, 2 * block);
  EXPECT_FLOAT_EQ(ask(compute_route, grid.eastward(0, 0), grid.eastward(0, 0)).cost, block);
}

TEST(Entry_Points, ARouteByModeGivesTheTimeOnEachLinkWhereALocationRouteGivesElapsedTimes) {
  const Loaded_City loaded{City()};
  const Route elapsed = ask(compute_location_route, grid.location(0, 0), grid.location(3, 0));
  ASSERT_THAT(elapsed.links, testing::SizeIs(4));
  // Without "multimodal_routing" a bus trip is driven too.
  for (const int mode : {QUENDAR_SOV, QUENDAR_TAXI, QUENDAR_BUS}) {
    const Route spent = ask(compute_multimodal_route, grid.location(0, 0), grid.location(3, 0), -5, mode);
    EXPECT_EQ(spent.links, elapsed.links) << mode;
    EXPECT_EQ(spent.cost, elapsed.cost) << mode;
    // The first elapsed time covers just the first link, so it is the time of one block, which
    // each entry here must match without adding up.
    EXPECT_THAT(spent.times, testing::Each(FloatNear(elapsed.times[0], 0.01F))) << mode;
  }
}

TEST(Entry_Points, NeedNoThreadBesideTheHosts) {
  // Declared before the city, so that the limit covers the loading as well as the query.
  const support::No_More_Threads limit;
  const Loaded_City loaded{City()};
  EXPECT_THAT(ask(compute_route, grid.eastward(0, 0), grid.eastward(2, 0)).links, testing::SizeIs(3));
}

TEST(Entry_Points, SayWhenThereIsNoRoute) {
  const int island = grid.location(4, 5);
  const int roadless = grid.location(0, 5);
  City city;
  // With each turn into it removed, this street still exists but cannot be entered, which makes it
  // unreachable rather than unknown.
  std::erase_if(city.rows<io::Connect>(), [](const io::Connect& turn) {
    return turn.to_link == static_cast<unsigned>(grid.street_of_location(4, 5));
  });
  std::erase_if(city.rows<io::Location_Links>(), [&](const auto& row) { return row.location == roadless; });
  const Loaded_City loaded(city);

  // The three functions share one signature, so a row can name whichever it needs. Without a
  // route, compute_route and compute_location_route cost FLT_MAX, compute_multimodal_route costs
  // -1, and the links stay empty.
  struct Case {
    const char* why;
    decltype(&compute_route) function;
    int origin, destination;
    float cost;
    const char* warning;
  };
  for (const auto& [why, function, origin, destination, cost, warning] : std::initializer_list<Case>{
           {"unknown origin", compute_route, -1, 2, FLT_MAX, "WARN Origin link not found\n"},
           {"unknown destination", compute_route, 2, INT_MAX, FLT_MAX, "WARN Destination link not found \n"},
           {"unreachable link", compute_route, 2, grid.eastward(4, 5), FLT_MAX, ""},
           {"unknown locations", compute_location_route, 0, 999, FLT_MAX,
            "Origin location not found\nWARN Destination location not found \n"},
           {"no road from the location", compute_location_route, roadless, 1, FLT_MAX, ""},
           {"no road to the location", compute_multimodal_route, 1, roadless, -1, ""},
           {"unreachable by mode", compute_multimodal_route, 1, island, -1, ""},
       }) {
    const support::Log_Capture log;
    const Route route = ask(function, origin, destination);
    EXPECT_EQ(route.cost, cost) << why;
    EXPECT_THAT(route.links, IsEmpty()) << why;
    EXPECT_THAT(log.text(), testing::HasSubstr(warning)) << why;
  }
  const auto own_handler = [](int) {};
  const auto handler_before = std::signal(SIGTERM, own_handler);
  EXPECT_FATAL(ask(compute_multimodal_route, 1, 999),
               "An exception occurred, check your logs: Location 999 does not exist");
  // std::signal returns the handler it replaces, so this one call both restores the old handler
  // and shows which one was in place after the fatal error.
  EXPECT_EQ(std::signal(SIGTERM, handler_before), +own_handler) << "the host's handlers stay";
  EXPECT_THAT(ask(compute_multimodal_route, 1, 2).links, testing::Not(IsEmpty()));
}

TEST(Entry_Points, WriteNoMoreThanThereIsRoomFor) {
  const Loaded_City loaded{City()};
  for (const auto function : {compute_location_route, compute_multimodal_route}) {
    float cost = 0;
    std::uint32_t count = 0;
    // With the flag set and no buffers, the call just reports how many links there are.
    function(1, 4, 0, QUENDAR_SOV, true, &cost, &count, nullptr, nullptr);
    EXPECT_EQ(count, 4U);

    std::uint32_t links[3] = {};
    // The count goes in as the room available, 2, and comes back as the full length, 4. The array
    // has a third element, whose 0 shows that writing stopped after two.
    count = 2;
    function(1, 4, 0, QUENDAR_SOV, false, &cost, &count, links, nullptr);
    EXPECT_EQ(count, 4U);
    EXPECT_THAT(links, ElementsAre(grid.eastward(0, 0), grid.eastward(1, 0), 0));
  }
  // One warning for each of the two functions; the calls that just count add none.
  EXPECT_EQ(loaded.log.count("Route has 4 links, but only space in trajectory container to return the first 2"), 2U);
}

}  // namespace
