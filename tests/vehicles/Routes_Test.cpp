// The routes that only a running day asks for: a traveller's, and those between links.
#include "Drives.h"
#include "multimodal/Transit_City.h"
#include "traveler_simulator/Routing_Request.h"

namespace city {
namespace {

// Leaves the outcome in the plan itself, so callers read links, mode and times from it afterwards.
// The departure time is copied before the search, so plan.departed_time has to be set before this
// call.
void route(Movement_Plan& plan, void (Routing_Request::*compute)() = &Routing_Request::_Compute_Route) {
  Routing_Request request;
  request._departure_time = plan.departed_time;
  request._use_first_routable_network = true;
  request._movement_plan = &plan;
  (request.*compute)();
}

// Sets no traveller, locations or departure time; a test that needs one of them adds it before
// routing.
Movement_Plan between_links(const Roads& roads, Mode mode, int origin, int destination) {
  Movement_Plan plan;
  plan.mode(mode);
  plan.origin_link = roads.link(origin);
  plan.destination_link = roads.link(destination);
  return plan;
}

// Gives the ends as locations, two columns apart, rather than as links. A null traveller makes the
// trip nobody's.
Movement_Plan along_row_1(const Roads& roads, Mode mode, Traveller* traveller) {
  Movement_Plan plan;
  plan.traveller = traveller;
  plan.mode(mode);
  plan._Update_Locations(roads.network().get_location_by_uuid(grid.location(0, 1)),
                         roads.network().get_location_by_uuid(grid.location(2, 1)));
  return plan;
}

TEST(Link_Route, EndsOnAnyLinkIntoTheDestinationsNodeUnlessTheLinkItselfIsAskedFor) {
  const Roads roads(City{});
  Movement_Plan plan = between_links(roads, Mode::SOV, grid.eastward(0, 0), grid.southward(3, 1));
  // Copied before the first search because routing rewrites the plan: its destination_link moves
  // from the southward street to eastward(2, 0), where the route really ends.
  Movement_Plan exact = plan;
  route(plan);
  EXPECT_EQ(codes_of(plan), southern_streets(3));
  EXPECT_EQ(plan.destination_link->uuid, grid.eastward(2, 0));
  // Three streets are joined by two turns, and 2 * 22 = 44; the last street adds no time of its
  // own.
  EXPECT_EQ(plan.routed_travel_time, 44);

  roads.scenario().quendar_use_link_for_od = true;
  // Driving a few streets can't take this long, so a routed time above 1000 shows that the loading
  // delay of the origin link is counted.
  exact.origin_link->loading_delay = 1000;
  exact.destination_location = roads.network().get_location_by_uuid(grid.location(2, 2));
  route(exact, &Routing_Request::_Compute_LinkBased_Route);
  EXPECT_EQ(codes_of(exact).back(), grid.southward(3, 1));
  EXPECT_GT(exact.routed_travel_time, 1000);
}

TEST(Link_Route, NamesAMultimodalTripByWhatItUses) {
  const Roads roads(city_with_transit());
  const int from = 2 * walkway(grid.east_street(0, 0)), to = 2 * walkway(grid.east_street(2, 0));
  for (const Mode asked : {Mode::WALK, Mode::BUS}) {
    Movement_Plan plan = between_links(roads, asked, from, to);
    route(plan);
    EXPECT_EQ(plan.mode(), Mode::WALK);
    EXPECT_TRUE(plan.valid_trajectory);
    // Halving maps the codes 2n and 2n + 1 to the same n, so the walk may start on either of the
    // pair.
    EXPECT_EQ(codes_of(plan).front() / 2, from / 2);
    plan._validate_multimodal_trajectory();
  }

  Movement_Plan unserved = between_links(roads, Mode::TNC_AND_RIDE, grid.eastward(0, 0), to);
  route(unserved);
  EXPECT_THAT(unserved.mode_history, ElementsAre(Mode::TNC_AND_RIDE)) << "without a link to start on it is untouched";
  Movement_Plan cycling = between_links(roads, Mode::BIKE, from, grid.eastward(2, 0));
  roads.scenario().quendar_use_link_for_od = true;
  route(cycling);
  EXPECT_EQ(cycling.mode(), Mode::FAIL_ROUTE_ACTIVE);
}

TEST(Link_Route, NamesARideWithTransitByWhatIsLeftOfIt) {
  constexpr Grid large = {.size = 30};
  const Roads roads(
      city_with_transit(large, {.bus = {}, .rail = {}, .lines = {{{{0, 0}, {28, 0}}, Service::subway()}}}));
  // Nothing calls the fleet, but it has to exist while the plans are routed, since a taxi trip
  // without an operator ends in FAIL_ROUTE_TNC.
  const Ride_Hailing fleet(roads);
  roads.scenario().quendar_use_link_for_od = true;
  const auto on_foot = [&](int x, int y) { return 2 * walkway(large.east_street(x, y)); };
  struct Case {
    const char* why;
    int origin, destination;
    Mode mode;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"only the ride", large.eastward(0, 9), large.eastward(4, 9), Mode::TAXI},
           {"only a walk", on_foot(0, 9), on_foot(1, 9), Mode::WALK},
           {"only the train", on_foot(0, 0), on_foot(28, 0), Mode::RAIL},
           {"the ride, then a walk", large.eastward(0, 9), on_foot(11, 9), Mode::TNC_AND_RIDE},
           {"the train, then a ride", on_foot(0, 0), large.eastward(28, 20), Mode::TNC_AND_RIDE},
       }) {
    Movement_Plan plan = between_links(roads, Mode::TNC_AND_RIDE, c.origin, c.destination);
    plan.departed_time = eight;
    route(plan);
    EXPECT_EQ(plan.mode(), c.mode) << c.why;
    // An assertion, because the next line reads the first element of the trajectory. A failure
    // here also skips the remaining cases.
    ASSERT_TRUE(plan.valid_trajectory) << c.why;
    EXPECT_EQ(static_cast<bool>(plan.trajectory_container.front().multimodal), c.mode != Mode::TAXI) << c.why;
  }
}

TEST(Routes, OnlyATripOfNobodysEndsTheRunWhenThereIsNone) {
  City city;
  city.scenario["quendar_use_link_for_od"] = "true";
  // Drops the turns into the destination street and leaves the rest of the grid whole, so that no
  // way leads there. It has to happen before Roads is built from the city.
  std::erase_if(city.rows<io::Connect>(),
                [](const auto& turn) { return turn.to_link == static_cast<unsigned>(grid.east_street(2, 1)); });
  const Roads roads(city);
  Driver driver;
  Movement_Plan of_person = along_row_1(roads, Mode::SOV, &driver);
  route(of_person);
  EXPECT_FALSE(of_person.valid_trajectory);

  Movement_Plan taxi = between_links(roads, Mode::TAXI, grid.eastward(0, 0), grid.eastward(2, 1));
  route(taxi);
  EXPECT_EQ(taxi.mode(), Mode::FAIL_ROUTE_TNC);

  Movement_Plan truck = between_links(roads, Mode::TRUCK, grid.eastward(0, 0), grid.eastward(2, 1));
  EXPECT_FATAL(route(truck), "Routing failed in an unexpected way:2 -> 34(mode: 3)");
  truck.origin_link = nullptr;
  EXPECT_FATAL(route(truck), "Origin link is undefined.");
}

TEST(Routes, ATravellerMayWeighMoneyByAValueOfTimeOfTheirOwn) {
  const Roads roads(City{});
  const int tolled = grid.eastward(1, 1);
  // The toll lies on the middle street of the straight way along row 1, so a route either pays it
  // or goes round.
  roads.routable()._update_edge_turn_cost(*roads.link(tolled), 22, 0, 0, {0.3f});
  for (const bool own_value : {false, true}) {
    Movement_Plan plan = along_row_1(roads, Mode::SOV, nullptr);
    if (own_value) plan.value_of_time = 100;
    route(plan);
    // The flag compares as a number: the tolled street occurs 0 times by default, and exactly once
    // when the plan has its own value of time.
    EXPECT_EQ(std::ranges::count(codes_of(plan), tolled), own_value);
  }
}

TEST(Routes, ATravellersTaxiNeedsAnOperatorAndStartsAtTheLocation) {
  const Roads roads(City{});
  Driver passenger;
  const auto ride = [&](Traveller* traveller, Link* origin) {
    Movement_Plan plan = along_row_1(roads, Mode::TAXI, traveller);
    plan.origin_link = origin;
    route(plan);
    return plan;
  };
  // Far from row 1 on purpose: the same 44 with this origin link and with none shows that the ride
  // starts at the location and the link given is ignored.
  Link* const elsewhere = roads.link(grid.eastward(4, 4));
  EXPECT_EQ(ride(&passenger, elsewhere).mode(), Mode::FAIL_ROUTE_TNC);
  EXPECT_EQ(ride(nullptr, nullptr).mode(), Mode::FAIL_ROUTE_TNC) << "as it is planned";

  const Ride_Hailing fleet(roads);
  EXPECT_EQ(ride(&passenger, elsewhere).routed_travel_time, 44);
  EXPECT_EQ(ride(nullptr, nullptr).routed_travel_time, 44);
}

TEST(Routes, ATravellersEscooterStartsOnTheBikewayAtTheLocation) {
  const Roads roads(city_with_transit());
  Driver rider;
  Movement_Plan plan = along_row_1(roads, Mode::MICROM_NODOCK, &rider);
  route(plan);
  EXPECT_EQ(plan.mode(), Mode::MICROM_NODOCK);
  EXPECT_EQ(plan.origin_link->link_type, Link_Components::Types::BIKEWAY);
}

}  // namespace
}  // namespace city
