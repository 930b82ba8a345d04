/*
 * Spoils one thing at a time in a small valid city and expects reading it to fail with a message
 * that leads to the faulty row. The change is made through raw SQL, typed rows or scenario
 * settings before Read_City reads the result, so every case starts from a new city. Most messages
 * are expected in the error itself; where the error names no table, the log is searched instead.
 * SQL is used for values such as 1e999 or ids above 32 bits, which must reach the reader through
 * the database.
 */
#include <gmock/gmock.h>

#include "Read_City.h"

namespace network_test {
namespace {

// The message is a fragment, looked for in the error by the first test and in the log by the
// second.
struct Case {
  const char* sql;
  const char* message;
};

// Several ids are chosen to look valid once cut to 32 bits: 4294968196 is 2^32 + 900 and
// 4294967299 is 2^32 + 3, so they would pass for link 900 and connection 3. Link 1073741824 is
// 2^30; its code, twice the id plus the direction, would be 2^31 and overflow a signed 32-bit
// number. Likewise 1e300 is finite as a double but not as a float.
TEST(Bad_Roads, AreRefusedWithTableIdAndColumn) {
  // A free-flow speed of 1 m/s is positive, yet 220 vehicles per mile times 2.24 mph is about 492
  // per hour, below a lane capacity such as 1400, which turns the backward wave speed negative.
  // Toll periods may neither overlap, as 0 to 36000 and 30000 to 86400 do, nor be empty, as 600 to
  // 600 is.
  for (
      const Case& row : std::initializer_list<Case>{
          {"UPDATE Node SET x = 1e300 WHERE node = 7", R"(Node 7, column "x": a finite number is needed)"},
          {"UPDATE Link SET node_b = 99 WHERE link = 900",
           R"(Link 900, column "node_b": Intersection does not exist!: 99)"},
          {"UPDATE Link SET fspd_ba = 0 WHERE link = 900",
           R"(Link 900, column "fspd_ba": Speed cannot be 0 or negative (0 mps))"},
          {"UPDATE Link SET fspd_ab = 1e30 WHERE link = 900", R"(Link 900, column "fspd_ab": a number from)"},
          {"UPDATE Link SET fspd_ab = 1 WHERE link = 900", "Backward wave speed is negative or zero at link 900"},
          {"UPDATE Link SET length = 1e999 WHERE link = 900", R"(Link 900, column "length")"},
          {"UPDATE Link SET length = -1 WHERE link = 900", R"(Link 900, column "length": a number from 0 to)"},
          {"UPDATE Link SET lanes_ab = 2000000000 WHERE link = 900", R"(Link 900, column "lanes_ab")"},
          {"UPDATE Link SET type = 'LANE' WHERE link = 900", R"(Link 900, column "type": Unknown link type: LANE)"},
          {"UPDATE Link SET link = 1073741824 WHERE link = 900", R"(Link 1073741824, column "link": the link id)"},
          {"UPDATE Link SET link = 4294968196 WHERE link = 900", R"(column "link": 4294968196)"},
          {"INSERT INTO Link_Overrides VALUES (5, 900, 'grade', 1, 0)",
           R"(Link_Overrides 5, column "field": Link override field does not match either 'speed' or 'lanes' changes. Field 'grade')"},
          {"INSERT INTO Link_Overrides VALUES (5, 900, 'lanes_ab', -1, 0)", R"(Link_Overrides 5, column "data_value")"},
          {"INSERT INTO Restricted_Lanes VALUES (901, 0, '', 1, 30, 2000)",
           "Restricted lanes must use existing links, couldn't find: 901 dir: 0"},
          {"INSERT INTO Restricted_Lanes VALUES (900, 1, '', 1, 30, 2000), (900, 1, '', 1, 30, 2000)",
           "Duplicate link added: 10000900, 1"},
          {"UPDATE Connection SET to_link = 901, to_dir = 0 WHERE conn = 3",
           R"(Connection 3, column "to_link": Link and direction does not exist!: 901,0)"},
          {"UPDATE Connection SET to_link = 900, to_dir = 1 WHERE conn = 3",
           "Connection 3 has inconsistent turns: link"},
          {"UPDATE Connection SET type = 'Thru' WHERE conn = 3",
           R"(Connection 3, column "type": Unknown connect_type: Thru)"},
          {"UPDATE Connection SET conn = 4294967299 WHERE conn = 3", R"(Connection 4294967299, column "conn")"},
          {"UPDATE Pocket SET type = 'BAY'", R"(Pocket 1, column "type": Unknown pocket type: BAY)"},
          {"UPDATE Pocket SET lanes = -1", R"(Pocket 1, column "lanes")"},
          {"UPDATE Pocket SET length = -1", R"(Pocket 1, column "length")"},
          {"INSERT INTO Toll_Pricing VALUES (901, 0, 0, 86400, 1, NULL, NULL)", R"(Toll_Pricing 901, column "link")"},
          {"INSERT INTO Toll_Pricing VALUES (900, 0, 0, 36000, 1, NULL, NULL), (900, 0, 30000, 86400, 1, NULL, NULL)",
           "Fatal inconsistencies found in link dynamic tolls: the periods of a link and direction may not overlap"},
          {"INSERT INTO Toll_Pricing VALUES (900, 0, 0, 86400, -1, NULL, NULL)", R"(Toll_Pricing 900, column "price")"},
          {"INSERT INTO Toll_Pricing VALUES (900, 0, 600, 600, 1, NULL, NULL)",
           "Fatal inconsistencies found in link dynamic tolls"},
          {"DROP TABLE Link_Overrides", "Link_Overrides"},
      })
    EXPECT_FATAL(Read_City([&](City& city) { city.sql.push_back(row.sql); }), row.message) << row.sql;
}

TEST(Bad_Roads, AreFoundInTheLogWhereTheErrorItselfKnowsNoTable) {
  for (const Case& row : std::initializer_list<Case>{
           {"UPDATE Link SET fspd_ba = 1 WHERE link = 900", R"(Link 900, column "fspd_ba")"},
           {"INSERT INTO Restricted_Lanes VALUES (900, 1, '', 1, 30, 2000), (900, 1, '', 1, 30, 2000)",
            R"(Restricted_Lanes 900, column "link")"},
       }) {
    // Capturing starts before the read and anew for each row, so a message left by an earlier row
    // cannot satisfy a later one.
    const support::Log_Capture log;
    EXPECT_THROW(Read_City([&](City& city) { city.sql.push_back(row.sql); }), std::runtime_error) << row.sql;
    EXPECT_TRUE(log.contains(row.message)) << row.sql;
  }
}

TEST(Bad_Roads, AnIncidentCannotTakeMoreThanAllCapacity) {
  const Change incident = [](City& city) {
    // Incidents are read only with this setting on; without it the bad row would go unnoticed.
    city.scenario["fix_connectivity_penetration_rate_cv"] = "true";
    city.rows<io::Traffic_Incident>() = {{spur_id, 0, 0, 600, -0.5}};
  };
  EXPECT_FATAL(Read_City{incident}, R"(Traffic_Incident 900, column "capacity_scale")");
}

TEST(Bad_Roads, OnlyTheSpeedOfARoadCanSetAToll) {
  const Change ferry = [](City& city) {
    // Without this setting the ferry link would be left out and its counterpart never checked.
    city.scenario["multimodal_network_input"] = "true";
    spur(city).type = "FERRY";
    spur(city).toll_counterpart = spur_id;
  };
  EXPECT_FATAL(Read_City{ferry}, R"(Link 900, column "toll_counterpart": link 900 is no road.)");
}

// Links are stretched in inverse proportion to the traffic scale. A factor of 0.1 already takes a
// 200 m street to 257 m, so 1e-30 asks for a length beyond all use.
TEST(Bad_Roads, TheScenarioCannotMakeALinkEndless) {
  const Change no_traffic = [](City& city) { city.scenario["traffic_scale_factor"] = "1e-30"; };
  EXPECT_FATAL(Read_City{no_traffic}, "stretches the link to");
}

// Restricted lanes get the id of their road plus 10000000 and copy its turns. The copy of the turn
// from link 900 then meets the one given for link 10000900. The message shows codes: 2 * 10000900
// + 1 = 20001801 for the lanes, and 2 for link 1 in direction 0.
TEST(Bad_Roads, ATurnFromRestrictedLanesCannotBeGivenAsWellAsCopied) {
  const Change both = [](City& city) {
    city.rows<io::Restricted_Lanes>() = {{spur_id, 1, "", 1, 30, 2000}};
    for (const unsigned from : {spur_id, 10000000 + spur_id})
      city.rows<io::Connect>().push_back({.link = from, .dir = 1, .to_link = 1, .type = "THRU"});
  };
  EXPECT_FATAL(Read_City{both}, "ERROR, turn movement already exists!: 20001801\t2");
}

}  // namespace
}  // namespace network_test
