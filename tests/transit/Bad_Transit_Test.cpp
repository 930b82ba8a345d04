/*
 * Spoils a transit city with one SQL statement at a time and checks that loading it fails with a
 * message that leads to the bad data. The tests are tables of statements and messages, most of
 * them run by one helper that makes a new city for each row, so the damage of one row can't reach
 * the next. Link ids that can't be used are the exception: there the load has to throw, and the
 * table is looked for in the captured log.
 */
#include "Transit_City.h"

namespace city {
namespace {

// The message is the part of the text that matters for the row, often just the table, the id and
// the column.
struct Case {
  const char* sql;
  const char* message;
};

void expect_refused(std::initializer_list<Case> cases) {
  for (const auto& [sql, message] : cases) {
    // Foreign keys are checked at the commit, and can only be switched off between transactions.
    City city = transit_city({"COMMIT", "PRAGMA foreign_keys = OFF", "BEGIN", sql});
    city.scenario["multimodal_trip_interruption_scenario"] = "true";
    city.routing_model["real_time_load_estimation"] = "true";
    // The city has been made before this check, so an error in making it can't pass for the
    // refusal. What has to fail is the load.
    EXPECT_FATAL(Loaded_City{city}, message) << sql;
  }
}

// clang-format off
TEST(Bad_Transit, AnUnknownIdIsNamedWithItsTableAndColumn) {
  // An id has to be compared in all its 64 bits: 4294967297 is 2^32 + 1 and would turn into the
  // existing route 1 if it were cut to 32. Deleting a trip tests the same rule from the other end,
  // as its stop times then refer to nothing.
  expect_refused({
      {"UPDATE Transit_Zones SET agency_id = 9", R"(Transit_Zones 1, column "agency_id": the Transit_Agencies table doesn't have 9)"},
      {"UPDATE Transit_Routes SET agency_id = 9", R"(Transit_Routes 1, column "agency_id")"},
      {"UPDATE Transit_Fare_Attributes SET agency_id = 9", R"(Transit_Fare_Attributes 1, column "agency_id")"},
      {"UPDATE Transit_Fare_Rules SET fare_id = 9", R"(Transit_Fare_Rules of fare 9, column "fare_id")"},
      {"UPDATE Transit_Fare_Rules SET origin = 9", R"(Transit_Fare_Rules of fare 4, column "origin")"},
      {"UPDATE Transit_Stops SET zone = 9", R"(Transit_Stops 1000003, column "zone")"},
      {"UPDATE Micromobility_Docks SET zone = 9", R"(Micromobility_Docks 3000001, column "zone")"},
      {"UPDATE Transit_Patterns SET route_id = 4294967297", R"(Transit_Patterns 2, column "route_id")"},
      {"UPDATE Transit_Trips SET pattern_id = 1", R"(Transit_Trips 200000, column "pattern_id")"},
      {"DELETE FROM Transit_Trips WHERE trip_id = 200003", R"(Transit_Trips_Schedule of trip 200003, column "trip_id")"},
      {"INSERT INTO Transit_Trip_Mods VALUES (7, 9, 0, 1)", R"(Transit_Trip_Mods 7, column "trip_id")"},
      {"UPDATE Transit_Links SET to_node = 1", R"(Transit_Links 5002000, column "to_node")"},
      {"UPDATE Transit_Walk SET from_node = NULL", R"(column "from_node": Walk link to node A maps to nothing)"},
      {"UPDATE Transit_Bike SET to_node = 99", R"(Transit_Bike 2000001, column "to_node": Walk link to node B maps to nothing)"},
      {"UPDATE Transit_Pattern_Links SET transit_link = 999", "Link and direction does not exist!: 999,0"},
  });
}

TEST(Bad_Transit, FaresHaveToAddUp) {
  // An agency's fares have to start at transfer 0, go on without a gap and not get cheaper. With
  // one transfer, a price of 2 is below the 2.5 of a ride without any. Moving fare 3 from transfer
  // 2 to 3 leaves a gap, and moving fare 1 from 0 to 1 leaves no fare to start with.
  expect_refused({
      {"UPDATE Transit_Fare_Attributes SET price = 2 WHERE fare_id = 2", "fare logic for agency: 1 and transfer number: 1"},
      {"UPDATE Transit_Fare_Attributes SET transfer_duration = -1", "fare logic for agency: 1 and transfer number: 2"},
      {"UPDATE Transit_Fare_Attributes SET transfer = 3 WHERE fare_id = 3", "fare logic for agency: 1 and transfer number: 3"},
      {"UPDATE Transit_Fare_Attributes SET transfer = -1 WHERE fare_id = 3", "fare logic for agency: 1 and transfer number: -1"},
      {"UPDATE Transit_Fare_Attributes SET transfer = 1 WHERE fare_id = 1", "fare logic for agency: 1 and transfer number: 0"},
      {"UPDATE Transit_Fare_Attributes SET price = NULL WHERE fare_id = 4", R"(Transit_Fare_Attributes 4, column "price")"},
      {"UPDATE Transit_Fare_Rules SET fare_id = 1", "fare zone 1 belongs to agency 2, the fare to agency 1"},
  });
}

TEST(Bad_Transit, LinksAndServicesHaveToMakeSense) {
  // Stops share their ids with the road nodes as far as walk links are concerned, and walk links
  // share theirs with the streets, so stop 2 and walk link 1 are each ambiguous. Pattern 2 has six
  // stops and thus five links, counted from 0 to 4, which makes a seq_num of 5 the first one too
  // many, as 24 is for the hours of a day.
  expect_refused({
      {"INSERT INTO Transit_Stops VALUES (2, 1, 0, 0, 0, 0, 0, 0)", "Walk link's node B maps to multiple node tables"},
      {"UPDATE Transit_Walk SET walk_link = 1 WHERE walk_link = 1000001", "Duplicate link added: 1, 0"},
      {"UPDATE Transit_Bike SET length = -1", R"(Transit_Bike 2000001, column "length")"},
      {"UPDATE Transit_Links SET type = 8", "Unknown GTFS type ID: 8"},
      {"UPDATE Transit_Patterns SET seated_capacity = 31, total_capacity = 30", "total_capacity < seated_capacity for pattern 2"},
      {"UPDATE Transit_Trips SET total_capacity = 39", "Total capacity must be greater than seated capacity!"},
      {"UPDATE Transit_Routes SET seated_capacity = -2147483648", R"(Transit_Routes 1, column "seated_capacity")"},
      {"UPDATE Transit_Pattern_Links SET transit_link = 1", "link 1 is no transit link"},
      {"UPDATE Transit_Links SET pattern_id = 3", "The pattern link on link table:3 does not match the pattern on the pattern links table: 2"},
      {"DELETE FROM Transit_Pattern_Links WHERE \"index\" = 1", "The pattern 2 has an index inconsistency: 2 (they count from 0,"},
      {"INSERT INTO Transit_Priors VALUES (2, 24, 0, 0, 0, 1, 1)", R"(Transit_Priors of pattern 2, column "arrival_hour")"},
      {"INSERT INTO Transit_Priors VALUES (2, 8, 0, 5, 0, 1, 1)", R"(Transit_Priors of pattern 2, column "seq_num")"},
  });
}

TEST(Bad_Transit, ALinkIdThatCannotBeUsedIsTracedToItsTable) {
  // The row is named by the id that it has after the statement, so the message has 1 or -7 and not
  // the old id.
  for (const auto& [sql, message] : std::initializer_list<Case>{
      {"UPDATE Transit_Walk SET walk_link = 1 WHERE walk_link = 1000001", R"(Transit_Walk 1, column "walk_link")"},
      {"UPDATE Transit_Bike SET bike_link = -7 WHERE bike_link = 2000001", R"(Transit_Bike -7, column "bike_link")"},
      {"INSERT INTO Transit_Links SELECT 1, from_node, to_node, pattern_id, length, type FROM Transit_Links LIMIT 1", R"(Transit_Links 1, column "transit_link")"},
  }) {
    // Each row has its own capture, so the message of an earlier row can't satisfy a later one.
    const support::Log_Capture log;
    EXPECT_THROW(Loaded_City{transit_city({sql})}, std::runtime_error) << sql;
    EXPECT_TRUE(log.contains(message)) << sql;
  }
}

TEST(Bad_Transit, StopTimesHaveToBeCompleteAndRise) {
  // The indices of a trip have to count from 0 without a gap. If the last one is missing there is
  // no gap, and just the comparison with the six stops of the pattern finds it. Some messages
  // number the trips from 0, so that trip 200001 is trip 1 there. A departure of 3e9 doesn't fit
  // into a signed 32-bit number.
  expect_refused({
      {"DELETE FROM Transit_Trips_Schedule WHERE \"index\" = 1", "The trip 0 has an index inconsistency: 2"},
      {"INSERT INTO Transit_Trips_Schedule VALUES (200001, 3, 0, 0)", "The trip 1 has an index inconsistency: 3"},
      {"DELETE FROM Transit_Trips_Schedule WHERE \"index\" = 5", "the trip has 5 stops, its pattern 2 has 6"},
      {"DELETE FROM Transit_Trips_Schedule", "the trip has 0 stops"},
      {"UPDATE Transit_Trips_Schedule SET arrival = NULL", R"(Transit_Trips_Schedule of trip 200000, column "arrival")"},
      {"UPDATE Transit_Trips_Schedule SET departure = 3e9", R"(Transit_Trips_Schedule of trip 200000, column "departure")"},
      {"UPDATE Transit_Trips_Schedule SET arrival = departure + 1 WHERE \"index\" = 5", "Departure before arrival error! At index 5"},
      {"UPDATE Transit_Trips_Schedule SET arrival = 18000 WHERE \"index\" = 1", "Arrival sequence timing error!"},
      {"UPDATE Transit_Trips_Schedule SET departure = arrival + 30 WHERE \"index\" = 0", "Departure sequence timing error!"},
  });
}
// clang-format on

}  // namespace
}  // namespace city
