#include <gmock/gmock.h>

#include <limits>

#include "Ids.h"
#include "city/Transit.h"
#include "loaded_city/Loaded_City.h"
#include "traffic_simulator/Network.h"
#include "traffic_simulator/places/Activity_Location.h"

namespace {

using namespace testing;
using city::City;
using city::Loaded_City;
using Network_Components::Implementations::XYZone;
namespace io = velmora::io;

TEST(Location, ListsItsRoadsNearestFirstAndEachOnce) {
  City city;
  city.rows<io::Location_Links>() = {{30, 1, 1}, {20, 1, 4}, {20, 1, 2}, {5, 1, 1}, {1, 2, 4}};
  const Loaded_City loaded(city);
  const Network& network = loaded.network();

  EXPECT_THAT(ids(network.get_location_by_uuid(1)->_origin_links()), ElementsAre(2, 3, 4, 5, 8, 9));
  EXPECT_THAT(network.get_location_by_uuid(3)->_destination_links(), IsEmpty());
  EXPECT_THAT(ids(network.get_link_ptr({4, 1})->activity_locations), ElementsAre(2, 1));
  EXPECT_THAT(ids(network.get_link_ptr({1, 0})->activity_locations), ElementsAre(1));
}

TEST(Location, KnowsHowFarItIsAlongWalkwaysAndBikeways) {
  City city;
  add_transit(city);
  io::Location& first = city.rows<io::Location>()[0];
  first.walk_offset = 30;
  first.walk_setback = 5;
  first.bike_setback = 0;
  city.rows<io::Location>()[1].walk_link = 0;
  const int walkway = 2 * city::walkway(1);
  {
    const Loaded_City loaded(city);
    const Activity_Location& location = *loaded.network().get_location_by_uuid(1);
    EXPECT_THAT(ids(location._origin_walk_links()), ElementsAre(walkway, walkway + 1));
    EXPECT_THAT(location._origin_walk_link_distances(), ElementsAre(175, 35));
    EXPECT_THAT(location._destination_walk_link_distances(), ElementsAre(35, 175));
    EXPECT_THAT(location._destination_bike_link_distances(), ElementsAre(1, 200)) << "never less than a metre";
    EXPECT_THAT(ids(location._origin_bike_links()[1]->activity_locations), ElementsAre(1));
    EXPECT_THAT(loaded.network().get_location_by_uuid(2)->_origin_walk_links(), IsEmpty());
  }
  city.scenario["use_link_based_routing"] = "true";
  EXPECT_THAT(ids(Loaded_City(city).network().get_location_by_uuid(1)->_origin_walk_links()), ElementsAre(walkway));
}

TEST(Location, IsFoundByPosition) {
  const City city;
  const Loaded_City loaded(city);
  const auto nearest = [&](const XYZone& position) { return loaded.network().get_nearest_location(&position)->_uuid; };

  for (int y = 0; y < city.grid.size; ++y)
    for (int x = 0; x < city.grid.size; ++x)
      EXPECT_EQ(nearest({200.0f * x + 99, 200.0f * y - 99}), city.grid.location(x, y));
  EXPECT_FATAL(nearest({0, std::numeric_limits<float>::infinity()}), "should have geo-location information");

  const XYZone anywhere;
  EXPECT_EQ(Network().get_nearest_location(&anywhere), nullptr);
}

}  // namespace
