/*
 * Checks what initialize() derives after a city has been read: travel times for each kind of link,
 * and which links have parking at the curb. Each case alters the city in the callback, reads it
 * and only then initializes it.
 */
#include <gmock/gmock.h>

#include "Read_City.h"
#include "traffic_simulator/Link.h"

namespace network_test {
namespace {

using namespace testing;

TEST(Initialization, GivesLinksTheirTimes) {
  struct Case {
    const char* type;
    float free_flow_time, routing_time;
  };
  // 200 m at 10 m/s are posted as 20 mph, which is 8.9 m/s.
  for (const Case& row : {Case{"LOCAL", 20, 22}, {"WALK", 160, 160}, {"BIKEWAY", 40, 40}, {"FERRY", 1, 1}}) {
    // Free flow uses the speed of the row, 200 / 10 = 20 s, while routing uses the posted limit,
    // 200 / 8.94, kept as 22 s. Walking and cycling links ignore the row's speed: 160 s and 40 s
    // mean 1.25 and 5 m/s.
    Read_City read([&](City& city) {
      city.scenario["multimodal_network_input"] = "true";
      spur(city).type = row.type;
    });
    read.initialize();
    EXPECT_EQ(read.spur().link_fftt, row.free_flow_time) << row.type;
    EXPECT_EQ(read.spur().travel_time, row.routing_time) << row.type;
    EXPECT_EQ(read.network()._max_speed_limit_mph, 40);
  }
}

TEST(Initialization, FindsStreetParking) {
  struct Case {
    const char* type;
    const char* forbidden;
    bool at_the_curb;
  };
  // The last row has parking on the street itself, but the scenario setting overrules it.
  for (const Case& row : {Case{"garage", "false", false}, {"meter", "false", true}, {"street", "true", false}}) {
    Read_City read([&](City& city) {
      city.rows<io::Parking>().front().type = row.type;
      city.scenario["force_no_street_parking_in_all_links"] = row.forbidden;
    });
    read.initialize();
    EXPECT_EQ(read.link(grid.eastward(0, 0)).has_street_parking, row.at_the_curb) << row.type;
  }
}

}  // namespace
}  // namespace network_test
