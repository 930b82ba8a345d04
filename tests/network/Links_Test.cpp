/*
 * Checks what the network holds after reading: links and their nodes, speeds, capacities and
 * lengths, overrides, restricted lanes, tolls and roadside equipment. Each test changes a default
 * city in a callback, lets Read_City read it, and inspects the resulting objects or the captured
 * log. Most changes concern the spur, link 900, whose two directions become two Link objects. A
 * link is identified by a code, twice its id plus the direction, so 1800 and 1801 here. Where a
 * warning matters, the Log_Capture has to exist before the read.
 */
#include <gmock/gmock.h>

#include <sstream>

#include "Read_City.h"
#include "traffic_simulator/Intersection.h"
#include "traffic_simulator/Link.h"
#include "traffic_simulator/Road_Side_Unit.h"
#include "traffic_simulator/Toll_Schedule.h"

namespace network_test {
namespace {

using namespace Link_Components::Types;
using namespace testing;
using Network_Components::Types::Link_ID_Dir;
using velmora::Link_Override;

TEST(Links, JoinTheirNodesInBothDirections) {
  const Read_City read([](City& city) {
    spur(city).bearing_a = 10;
    spur(city).bearing_b = 20;
    spur(city).area_type = 7;
  });
  const Link& out = read.spur(0);
  const Link& back = read.spur(1);
  // Direction 0 takes the bearing of the b end and direction 1 that of the a end.
  EXPECT_THAT(std::tuple(out.uuid, out.dbid, out.bearing, out.zone), FieldsAre(1800, 900, 20, 1));
  EXPECT_THAT(std::tuple(back.uuid, back.dbid, back.bearing, back.zone), FieldsAre(1801, 900, 10, 2));
  EXPECT_EQ(read.network()._links_container[back.internal_id], &back);
  EXPECT_EQ(out.downstream_intersection, back.upstream_intersection);
  EXPECT_EQ(out.downstream_intersection->area_type, 7);

  const auto links = read.node(0, 0).outbound_links;
  EXPECT_THAT(std::vector(links.begin(), links.end()),
              ElementsAre(&read.link(grid.eastward(0, 0)), &read.link(grid.northward(0, 0)), &out));
  EXPECT_EQ(read.node(2, 2).road_inbound_links.size(), 4u);
  EXPECT_NEAR(read.network()._max_free_flow_speed_mph, 44.74, 0.01);
  // The mean is taken over link directions: 102 at 10 m/s (22.369 mph) and 20 at twice that speed,
  // 122 in all.
  EXPECT_NEAR(read.network()._average_arterial_free_flow_speed_mph, 22.369 * (102 + 2 * 20) / 122, 0.01);
  // Without a highway the average is 0 rather than the result of a division by zero.
  EXPECT_EQ(read.network()._average_highway_free_flow_speed_mph, 0);
}

TEST(Links, ThatAllTurnOutLongerNameTheKeyAtFault) {
  struct Case {
    const char* key;
    const char* value;
    std::string_view warning;
  };
  // Of several causes, the warning names the setting that stretches most. With a least length of
  // 300 m, the 122 directions of 200 m grow from 24.4 km to 122 * 300 m = 36.6 km. An interval of
  // 30 s does it through speed, as 10 m/s covers 300 m in that time.
  for (const auto& [key, value, warning] : std::initializer_list<Case>{
           {"minimum_link_length_meters", "200", ""},
           {"minimum_link_length_meters", "300",
            "stretched to 36.6 km, most of all by \"minimum_link_length_meters\". Drives take longer"},
           {"simulation_interval_length_in_second", "30", "most of all by \"simulation_interval_length_in_second\""},
           {"traffic_scale_factor", "0.05", "The roads, 24.4 km in all directions, are stretched to 61.5 km"},
       }) {
    const support::Log_Capture log;
    const Read_City read([&](City& city) { city.scenario[key] = value; });
    // The warning comes once for the whole network, not per link. The count also settles rows with
    // an empty text, which any log would contain.
    EXPECT_EQ(log.count("stretched"), warning.empty() ? 0 : 1) << value;
    EXPECT_THAT(log.text(), HasSubstr(warning));
  }
}

TEST(Links, GetLimitCapacityAndLengthFromTheirRow) {
  struct Case {
    const char* why;
    const char* type;
    double length, speed;
    int lanes, capacity;
    float speed_limit, lane_capacity, adjusted_length;
  };
  // Speeds are in m/s and limits in mph. Up to 44.7 mph these rows are cut to a multiple of five;
  // from 50 mph they end up a further step lower, so 51.4 becomes 45. A capacity of 0 leaves the
  // value of the class, and a given one is divided by the lanes: 3000 / 2 = 1500. In the last row,
  // 20 m/s over an interval of 6 s needs 120 m, more than the least length of 80.
  for (const Case& row : std::initializer_list<Case>{
           {"65 mph is posted as 60", "FREEWAY", 500, 29.06, 2, 0, 60, 1900, 500},
           {"50 mph is posted as 45", "MAJOR", 500, 22.36, 2, 0, 45, 1600, 500},
           {"20 mph is posted as 20, not as 15", "MAJOR", 500, 8.9408, 2, 0, 20, 1600, 500},
           {"40 mph is posted as 40, not as 35", "MAJOR", 500, 17.8816, 2, 0, 40, 1600, 500},
           {"a capacity above that of the class holds", "COLLECTOR", 500, 13.42, 2, 3000, 30, 1500, 500},
           {"a fast ramp carries what a freeway does", "RAMP", 500, 23, 1, 0, 45, 1900, 500},
           {"a ramp at exactly 50 mph carries less", "RAMP", 500, 22.352, 1, 0, 45, 1800, 500},
           {"a slow ramp is an arterial", "RAMP", 500, 8, 1, 0, 15, 1600, 500},
           {"no link is below the least length", "LOCAL", 10, 10, 1, 0, 20, 1400, 80},
           {"no link is crossed within an interval", "LOCAL", 10, 20, 1, 0, 40, 1400, 120},
       }) {
    const Read_City read([&](City& city) {
      io::Link& street = spur(city);
      street.type = row.type;
      street.length = row.length;
      street.fspd_ab = row.speed;
      street.lanes_ab = row.lanes;
      street.cap_ab = row.capacity;
    });
    EXPECT_EQ(read.spur().speed_limit, row.speed_limit) << row.why;
    EXPECT_FLOAT_EQ(read.spur().maximum_flow_rate, row.lane_capacity) << row.why;
    EXPECT_EQ(read.spur().length, row.adjusted_length) << row.why;
  }
}

TEST(Links, HoldAVehicleOfASampledPopulation) {
  const Read_City read([](City& city) { city.scenario["traffic_scale_factor"] = "0.1"; });
  // A lane capacity of 1400 vehicles per hour, sampled at 0.1, leaves 140. At 10 m/s they follow
  // each other 10 * 3600 / 140 = 257 m apart, and the link must be at least that long.
  EXPECT_NEAR(read.spur().length, 10 * 3600 / 140.0, 0.01);
}

TEST(Links, FollowTheFundamentalDiagram) {
  for (const auto& [piecewise, stretch] : {std::pair{"false", 1.0}, {"true", 1.5}}) {
    const Read_City read([&](City& city) {
      city.scenario["piecewise_linear_fd"] = piecewise;
      spur(city).type = "FREEWAY";
      spur(city).fspd_ab = 26.8224;  // 60 mph
    });
    // With 220 vehicles per mile as jam density, this gives 114000 / 11300 = 10.1 mph. The
    // piecewise form counts the capacity 1.5 times in the denominator and gives 114000 / 10350 =
    // 11.0 mph.
    EXPECT_NEAR(read.spur().backward_wave_speed, 1900 * 60 / (220 * 60 - stretch * 1900), 1e-3) << piecewise;
  }
}

TEST(Links, AreFoundByKeyOnlyWhereTheyHaveLanes) {
  const Read_City read([](City& city) { spur(city).lanes_ba = 0; });
  const Network& network = read.network();
  EXPECT_EQ(network.get_link_ptr({spur_id, 0}), &read.spur());
  // The key {899, 2} has the code 2 * 899 + 2 = 1800, the same as {900, 0}, and must still not
  // find that link. 0x7FFFFFFF would overflow when doubled. Passing true asks for null instead of
  // an error.
  for (const Link_ID_Dir key : {Link_ID_Dir{spur_id, 1}, {spur_id - 1, 2}, {0x7FFFFFFF, 0}, Link_ID_Dir::from_code(-1)})
    EXPECT_EQ(network.get_link_ptr(key, true), nullptr) << key;
  EXPECT_FATAL(network.get_link_ptr({spur_id, 1}), "Link and direction does not exist!: 900,1");
  // The id is shown as unsigned, so -1 appears as 4294967295.
  EXPECT_FATAL(network.get_intersection_by_uuid(-1), "Intersection does not exist!: 4294967295");
  EXPECT_FATAL(network.get_location_by_uuid(-1), "Location -1 does not exist");
  EXPECT_FATAL(network.get_parking_by_uuid(77), "Parking 77 does not exist");
  EXPECT_EQ((std::ostringstream() << Link_ID_Dir::from_code(25)).str(), "Link(12,1)");
}

TEST(Links, NodesWithoutRoadsLeaveTheListButAreStillFound) {
  for (const bool multimodal_input : {false, true}) {
    const Read_City read([&](City& city) {
      city.scenario["multimodal_network_input"] = multimodal_input ? "true" : "false";
      city.rows<io::Node>().push_back({.node = 500, .zone = 1});
    });
    const auto& nodes = read.network()._intersections_container;
    const Intersection* const lonely = read.network().get_intersection_by_uuid(500);
    EXPECT_EQ(std::ranges::count(nodes, lonely), multimodal_input);
    // Left out of the list, the node is numbered behind the listed ones, so their internal ids
    // stay equal to their positions without a gap.
    EXPECT_EQ(lonely->internal_id, multimodal_input ? 36 : 37);
    for (int i = 0; i < std::ssize(nodes); ++i) EXPECT_EQ(nodes[i]->internal_id, i);
  }
}

TEST(Links, OfOtherModesAreReadOnlyOnRequest) {
  const Change ferry = [](City& city) { spur(city).type = "FERRY"; };
  EXPECT_EQ(Read_City(ferry).network().get_link_ptr({spur_id, 0}, true), nullptr);

  const Read_City read([&](City& city) {
    ferry(city);
    city.scenario["multimodal_network_input"] = "true";
    // The row asks for a turn off the ferry link, yet no turn movement is made from it.
    city.rows<io::Connect>().push_back({.link = spur_id, .dir = 1, .to_link = 1, .type = "THRU"});
  });
  EXPECT_EQ(read.spur(1).link_type, FERRY);
  EXPECT_TRUE(read.spur(1).outbound_turn_movements.empty());
}

TEST(Links, QueueTheirOverridesByDirectionAndTime) {
  const Read_City read([](City& city) {
    city.rows<io::Link_Overrides>() = {
        {1, spur_id, "lanes_ab", 2, 600}, {2, spur_id, "speed", 15, 900}, {3, spur_id, "speed_ab", 35, 300}};
  });
  // The rows come in the order 600, 300, but the queue is sorted by time.
  EXPECT_THAT(read.spur(0).extras->overrides,
              ElementsAre(FieldsAre(Link_Override::speed, 35, 300), FieldsAre(Link_Override::lanes, 2, 600)));
  // A field without _ab or _ba, like "speed" in row 2, applies to direction 1 alone.
  EXPECT_THAT(read.spur(1).extras->overrides, ElementsAre(FieldsAre(Link_Override::speed, 15, 900)));
}

TEST(Links, OverridesThatDoLessThanTheirWriterMayThinkAreWarnedOf) {
  const support::Log_Capture log;
  const Read_City read([](City& city) {
    // Row 1 names no direction and row 2 an unknown link. Row 3 is sound and must not be counted
    // in either warning.
    city.rows<io::Link_Overrides>() = {
        {1, spur_id, "lanes", 0, 600}, {2, 901, "lanes_ab", 0, 600}, {3, spur_id, "lanes_ab", 0, 600}};
  });
  EXPECT_TRUE(log.contains("1 rows of Link_Overrides name no direction, row 1 for one"));
  EXPECT_TRUE(log.contains("1 rows of Link_Overrides are skipped, row 2 for one"));
}

TEST(Links, RowsForADirectionWithoutLanesAreSkippedWithAWarning) {
  const support::Log_Capture log;
  const Read_City read([](City& city) {
    spur(city).lanes_ba = 0;
    city.rows<io::Link_Overrides>() = {{1, spur_id, "speed_ba", 15, 900}};
    // The first row is for a direction that does not exist, and the second has no lanes to offer,
    // so both count as skipped.
    city.rows<io::Restricted_Lanes>() = {{spur_id, 1, "", 1, 30, 2000}, {spur_id, 0, "", 0, 30, 2000}};
  });
  EXPECT_TRUE(log.contains("1 rows of Link_Overrides are skipped, row 1 for one"));
  EXPECT_TRUE(log.contains("2 rows of Restricted_Lanes are skipped, that of link 900 for one"));
  // The spur is still the last link, so no restricted lanes were appended after it.
  EXPECT_EQ(read.network()._links_container.back(), &read.spur());
}

TEST(Links, RestrictedLanesRunBesideTheirRoad) {
  const Read_City read([](City& city) { city.rows<io::Restricted_Lanes>() = {{spur_id, 1, "", 2, 30, 4400}}; });
  const Link& lanes = *read.network().get_link_ptr({10000000 + spur_id, 1});
  EXPECT_EQ(lanes.general_purpose_link, &read.spur(1));
  EXPECT_EQ(lanes.downstream_intersection, &read.node(0, 0));
  EXPECT_THAT(std::tuple(lanes.link_type, lanes.use_code, lanes.num_lanes, lanes.length),
              FieldsAre(FREEWAY, 1u, 2, 200));
  // The capacity in the row is for all lanes: 4400 / 2 = 2200 per lane.
  EXPECT_FLOAT_EQ(lanes.maximum_flow_rate, 2200);
  EXPECT_EQ(read.spur(1).use_code, 128u);
}

// A counterpart is looked up while links are being read, so it must come earlier. The spur finds
// link 1, whose code in direction 0 is 2, but link 1 cannot find the spur yet and is reported
// without a managed toll.
TEST(Links, FindATollCounterpartThatWasReadBefore) {
  const support::Log_Capture log;
  const Read_City read([](City& city) {
    city.scenario["managed_lanes"] = "true";
    spur(city).toll_counterpart = 1;
    city.street(1).toll_counterpart = spur_id;
  });
  EXPECT_EQ(read.spur(1).managed_lane_reference, &read.link(2));
  EXPECT_EQ(read.link(2).managed_lane_reference, nullptr);
  EXPECT_TRUE(log.contains("1 roads have no managed toll, link 1 for one"));
}

TEST(Tolls, AreSortedAndScaledForTrucks) {
  const support::Log_Capture log;
  const Read_City read([](City& city) {
    // The later period comes first to show the sorting. A price left out for trucks follows from
    // that of cars, 1.5 times for medium and twice for heavy duty, so 2.5 gives 3.75, while the
    // given 9 stands.
    city.rows<io::Toll_Pricing>() = {{spur_id, 0, 25200, 86400, 2.5, {}, 9.0}, {spur_id, 0, 0, 25200, 1.0}};
  });
  const auto tolls_at = [&extras = *read.spur().extras](float seconds) {
    const velmora::Seconds time(seconds);
    return std::tuple(extras.toll_by_time_auto.get_value(time).value(),
                      extras.toll_by_time_medium_duty.get_value(time).value(),
                      extras.toll_by_time_heavy_duty.get_value(time).value());
  };
  EXPECT_THAT(tolls_at(25199), FieldsAre(1, 1.5, 2));
  // A period excludes its end: at 25200 the second price already holds.
  EXPECT_THAT(tolls_at(25200), FieldsAre(2.5, 3.75, 9));
  EXPECT_FALSE(log.contains("Toll_Pricing entries"));
}

TEST(Tolls, AreStoredAsReadAlsoPastMidnight) {
  const support::Log_Capture log;
  // The period runs from 22:00 to 03:00 of the next day, as 97200 = 86400 + 10800.
  const Read_City read([](City& city) { city.rows<io::Toll_Pricing>() = {{spur_id, 0, 79200, 97200, 1}}; });
  EXPECT_EQ(read.spur().extras->toll_by_time_auto.entries().front().end.value(), 97200);
  EXPECT_EQ(velmora::scheduled_tolls(read.spur(), 82800)[0], 1);
  // The hours past midnight are not folded back to the start of the day, so at 01:00 no toll is
  // due.
  EXPECT_EQ(velmora::scheduled_tolls(read.spur(), 3600)[0], 0);
  EXPECT_TRUE(log.contains("inconsistencies in their tolling schedules:[(900,0)]"));
}

TEST(Tolls, ThatLeaveAGapInTheDayAreLogged) {
  const support::Log_Capture log;
  const Read_City read([](City& city) {
    // One schedule stops at noon and the other starts an hour late. The log lists them by link,
    // not in the order of the rows.
    city.rows<io::Toll_Pricing>() = {{spur_id, 1, 0, 43200, 1}, {1, 0, 3600, 86400, 1}};
  });
  EXPECT_THAT(log.text(), HasSubstr("inconsistencies in their tolling schedules:[(1,0), (900,1)]"));
}

TEST(Roadside, IsReadOnlyForConnectedVehicles) {
  const Change equip = [](City& city) {
    city.rows<io::Traffic_Incident>() = {{spur_id, 1, 600, 1200, 0.5}};
    city.rows<io::RoadSideUnit>() = {{.link = spur_id, .dir = 1, .position = 10},
                                     {.link = spur_id, .dir = 1, .position = 5}};
  };
  // Without the setting neither incidents nor units are read, and extras stays null, so users of
  // extras must expect that.
  EXPECT_EQ(Read_City(equip).spur(1).extras, nullptr);

  const Read_City read([&](City& city) {
    equip(city);
    city.scenario["fix_connectivity_penetration_rate_cv"] = "true";
  });
  EXPECT_TRUE(read.spur(1).has_road_side_unit);
  EXPECT_THAT(read.spur(1).extras->traffic_incidents, ElementsAre(FieldsAre(600, 1200, spur_id, 1, 0.5)));
  // Units keep the order of their rows and are not sorted by position.
  EXPECT_THAT(read.spur(1).extras->roadside_units,
              ElementsAre(Field(&Road_Side_Unit::position, 10), Field(&Road_Side_Unit::position, 5)));
}

TEST(Link_Types, FollowTheRouteTypesOfTimetables) {
  struct Case {
    int route_type;
    Link_Type_Keys key;
    bool is_urban_rail;
  };
  // Ordinary rail, type 2, does not count as urban rail, whereas trams, funiculars and monorails
  // do.
  for (const auto& [route_type, key, is_rail] : {Case{0, TRAM, true},
                                                 {2, RAIL, false},
                                                 {3, BUS, false},
                                                 {7, FUNICULAR, true},
                                                 {11, TROLLEYBUS, false},
                                                 {12, MONORAIL, true}}) {
    EXPECT_EQ(linkTypeFromGtfsId(route_type), key);
    EXPECT_EQ(is_urban_rail(key), is_rail) << route_type;
  }
  EXPECT_FATAL(linkTypeFromGtfsId(8), "Unknown GTFS type ID: 8");
  // Type names are matched by case: "LOCAL" is known, "local" is not.
  EXPECT_FATAL(linkTypeFromString("local"), "Unknown link type: local");
}

}  // namespace
}  // namespace network_test
