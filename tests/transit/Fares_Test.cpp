/*
 * Checks how fare tables turn into what an agency charges. An agency has either boarding fares,
 * held as the amount and the time limit of each transfer, or fares from zone to zone, which are
 * looked up by a pair of zones. Each test changes the tables by SQL, loads the city and then asks
 * the agency or reads the log for warnings.
 */
#include "Transit_City.h"
#include "transit_agencies_operations/Transit_Agency.h"

namespace city {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Fares, BoardingFaresAreWhatEachTransferAddsWhateverTheOrderOfTheRows) {
  // The new id puts the fare without a transfer behind the others. The totals of 2.5, 3 and 3
  // still have to become steps of 2.5, 0.5 and 0.
  const Loaded_Transit loaded(
      transit_city({"UPDATE Transit_Fare_Attributes SET fare_id = 9, transfer_duration = NULL "
                    "WHERE fare_id = 1"}));
  const Transit_Agency& bus = loaded.agency(bus_agency);
  EXPECT_FALSE(bus._has_zone_fares);
  EXPECT_THAT(bus._fare_amounts, ElementsAre(2.5f, 0.5f, 0));
  EXPECT_THAT(bus._fare_durations, ElementsAre(0, 5400, 5400));
  EXPECT_FALSE(loaded.log.contains("have no time for it"));
}

TEST(Fares, ATransferWithoutTimeIsNamedIfItIsCheaperThanANewRide) {
  const auto log_has = [](const char* sql, const char* warning) {
    return Loaded_Transit(transit_city({sql})).log.contains(warning);
  };
  EXPECT_TRUE(log_has("UPDATE Transit_Fare_Attributes SET transfer_duration = NULL WHERE transfer = 2",
                      "1 fares with a transfer have no time for it, fare 3 for one"));
  // Prices of 2.1, 4.2 and 6.3 make each transfer as dear as a new ride, so nobody loses by having
  // no time for it. Their differences needn't be exactly 2.1 in binary, so the comparison has to
  // bear rounding.
  EXPECT_FALSE(log_has(
      "UPDATE Transit_Fare_Attributes SET transfer_duration = 0, price = 2.1 * (transfer + 1) WHERE agency_id = 1",
      "have no time for it"));
}

TEST(Fares, AZoneFareHoldsOneWayAndOnlyBetweenTheAgencysOwnZones) {
  const Loaded_Transit loaded(transit_city({"INSERT INTO Transit_Zones VALUES (8589934593, 1)",
                                            "INSERT INTO Transit_Fare_Attributes VALUES (6, 2, 7, 'USD', 0, 0, 0)",
                                            "INSERT INTO Transit_Fare_Rules VALUES (6, 3, 2, 1, 1)"}));
  const auto zone = [&](long long id) { return loaded.maps().transit_zone_id_to_ptr_map.find(id); };
  const Transit_Agency& rail = loaded.agency(rail_agency);
  EXPECT_THAT(rail._fare_amounts, IsEmpty());
  EXPECT_EQ(rail.zone_fare(zone(2), zone(2)), 2);
  EXPECT_EQ(rail.zone_fare(zone(1), zone(2)), 3.5);
  EXPECT_EQ(rail.zone_fare(zone(2), zone(1)), 7) << "the later rule holds";
  EXPECT_TRUE(loaded.log.contains("1 rows of Transit_Fare_Rules have no effect"));
  EXPECT_EQ(rail.zone_fare(zone(1), nullptr), 0);
  EXPECT_EQ(zone(8589934593)->_internal_id, 0) << "each agency counts its own";
  // The internal ids of two agencies overlap, so a zone's agency has to be checked before its id
  // is used for a lookup.
  EXPECT_EQ(rail.zone_fare(zone(8589934593), zone(2)), 0);
}

TEST(Fares, ARuleWithoutBothZonesLeavesTheAgencyWithBoardingFares) {
  // The table is made anew without types or constraints so that it takes NULL. A zone of 0 counts
  // as missing too, and both rules stay with their fare although neither sets a zone fare.
  const Loaded_Transit loaded(
      transit_city({"DELETE FROM Transit_Fare_Attributes WHERE fare_id = 5", "DROP TABLE Transit_Fare_Rules",
                    "CREATE TABLE Transit_Fare_Rules (fare_id, route_id, origin, destination, contains)",
                    "INSERT INTO Transit_Fare_Rules VALUES (4, 3, NULL, NULL, NULL), (4, 0, 1, 0, 0)"}));
  const Transit_Agency& rail = loaded.agency(rail_agency);
  EXPECT_FALSE(rail._has_zone_fares);
  EXPECT_THAT(rail._fare_amounts, ElementsAre(2));
  EXPECT_EQ(rail._fares.at(0)->_fare_rules.size(), 2);
}

}  // namespace
}  // namespace city
