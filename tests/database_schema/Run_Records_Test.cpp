// How records of the units "Demand", "Freight" and "Result" are stored and read, where they differ from the supply's.

#include <gmock/gmock.h>

#include <cmath>
#include <memory>

#include <odb/sqlite/exceptions.hxx>

#include "Records_Fixture.h"
#include "database_schema/demand/Activities.h"
#include "database_schema/demand/Shared_Mobility.h"
#include "database_schema/demand/Station_Visits.h"
#include "database_schema/demand/Trips-odb.hxx"
#include "database_schema/freight/Ports.h"
#include "database_schema/result/Zone_Accessibility.h"
#include "database_schema/result/Zone_Statistics-odb.hxx"

namespace velmora::io {
namespace {

using testing::ElementsAre;
using testing::Field;
using Key = odb::nullable<std::int64_t>;

class Demand_Records : public Records_Fixture {
 protected:
  Demand_Records() : Records_Fixture("Demand") {}

  // Returns the record with its key, ready to be referred to by another record.
  template <class Record>
  std::shared_ptr<Record> shared(const Record& record) const {
    return std::make_shared<Record>(stored(record));
  }

  template <class Record>
  void expect_optional_key(Record record, Key Record::*key) const {
    // `stored` works on a copy, so `record` itself stays without a key and can be used again
    // below.
    EXPECT_EQ(*(stored(record).*key), 1);
    Record given = record;
    given.*key = 5'000'000'000;
    // The key exceeds 32 bits and must come back whole.
    EXPECT_EQ(*(stored(given).*key), 5'000'000'000);
    // The same key a second time is refused. The next assigned key follows the largest, and three
    // rows are left: 1, 5'000'000'000 and 5'000'000'001.
    EXPECT_ANY_THROW(stored(given));
    EXPECT_EQ(*(stored(record).*key), 5'000'000'001);
    EXPECT_EQ(all<Record>().size(), 3u);

    given.income = 7;
    db.update(given);
    EXPECT_EQ(db.load<Record>(given.*key)->income, 7);
    // An empty key belongs to no row: a search finds nothing, while an update or an erase throws.
    EXPECT_FALSE(db.find<Record>(odb::nullable<std::int64_t>()));
    EXPECT_THROW(db.update(record), odb::object_not_persistent);
    EXPECT_THROW(db.erase<Record>(odb::nullable<std::int64_t>()), odb::object_not_persistent);
  }
};

TEST_F(Demand_Records, AnOptionalKeyIsKeptIfGivenAndElseAssigned) {
  expect_optional_key(Household{}, &Household::household);
  expect_optional_key(Person{.household = shared(Household{})}, &Person::person);
}

TEST_F(Demand_Records, APersonNeedsAStoredHouseholdAndATripNeedsNobody) {
  EXPECT_THROW(stored(Person{}), odb::null_pointer);
  EXPECT_THROW(stored(Planned_Activity{}), odb::null_pointer);
  // This household exists only in memory and has no key that the person's row could hold.
  EXPECT_ANY_THROW(stored(Person{.household = std::make_shared<Household>()}));
  EXPECT_EQ(sql("SELECT * FROM Person"), "");

  // A trip may refer to a person that isn't stored; the column then stays empty, as the last field
  // of the expected row shows.
  stored(Trip{.person = std::make_shared<Person>()});
  EXPECT_EQ(sql("SELECT path, path_multimodal, trip, vehicle, person FROM Trip"), "-1|-1|-1||");
}

TEST_F(Demand_Records, ATripLoadsItsPersonAndHouseholdOnceASession) {
  const auto home = shared(Household{.hhold = 12});
  const auto first = shared(Person{.household = home});
  // The first and third trip have the same person, the second has another of the same household.
  for (const auto& person : {first, shared(Person{.household = home}), first}) stored(Trip{.person = person});

  // A session keeps one object for each key. Without it, each trip would load a person of its own
  // and the comparisons of pointers would fail.
  const odb::session session;
  const auto trips = all<Trip>();
  EXPECT_EQ(trips.at(0).person, trips.at(2).person);
  EXPECT_NE(trips.at(0).person, trips.at(1).person);
  EXPECT_EQ(trips.at(0).person->household, trips.at(1).person->household);
  EXPECT_EQ(trips.at(1).person->household->hhold, 12);
}

TEST_F(Demand_Records, AMissingRowIsNoticedAtLoadAndAtCommit) {
  // Vehicle 9 is never stored. The insert still succeeds, because the foreign key is checked only
  // at the commit.
  stored(MM_Trip{.vehicle = std::make_shared<Vehicle>(Vehicle{.vehicle_id = 9})});
  EXPECT_THROW(all<MM_Trip>(), odb::object_not_persistent);
  EXPECT_THROW(transaction.commit(), odb::sqlite::database_exception);
}

TEST_F(Demand_Records, APlannedActivityHasATableOfItsOwn) {
  // The inner braces fill the inherited part; 2 and 600 are the status and the plan time.
  stored(Planned_Activity{{.type = "WORK", .person = shared(Person{.household = shared(Household{})})}, 2, 600});
  EXPECT_EQ(sql("SELECT id, type, person, status, plan_time FROM Planned_Activity"), "1|WORK|1|2|600");
  EXPECT_EQ(all<Planned_Activity>().at(0).type, "WORK");
  EXPECT_EQ(sql("SELECT * FROM Activity"), "");
}

TEST_F(Demand_Records, ARowWithoutAKeyLoadsItsReferences) {
  const EV_Charging visit{.Station_ID = 3, .vehicle = shared(Vehicle{.hhold = 12})};
  stored(visit);
  stored(visit);
  // The table has no key, so the second of the equal rows is addressed by its rowid. Its nulls
  // must load as 0 and no vehicle, although the row before had both.
  sql("UPDATE EV_Charging SET Station_ID = NULL, vehicle = NULL WHERE rowid = 2");
  const auto visits = all<EV_Charging>();
  EXPECT_EQ(visits.at(0).vehicle->hhold, 12);
  EXPECT_EQ(visits.at(1).Station_ID, 0);
  EXPECT_FALSE(visits.at(1).vehicle);
}

TEST_F(Demand_Records, ATransitTripKeepsItsLinksInOrderAndTakesThemAlong) {
  stored(Transit_Vehicle{.transit_vehicle_trip = 8, .links = {{.link = 10}, {.link = 20}, {.link = 30}}});
  // The links are stored with the indexes 0, 1 and 2. Moving link 10 from 0 to 7 puts it behind
  // the others, which leaves a gap at the front that must not matter.
  sql(R"(UPDATE Transit_Vehicle_links SET "index" = 7 WHERE value_link = 10)");
  const auto link = [](int id) { return Field(&Transit_Vehicle_Links::link, id); };
  EXPECT_THAT(db.load<Transit_Vehicle>(8)->links, ElementsAre(link(20), link(30), link(10)));
  // The count is of vehicles only; their links are deleted from a table of their own.
  EXPECT_EQ(db.erase_query<Transit_Vehicle>(), 1u);
  EXPECT_EQ(sql("SELECT * FROM Transit_Vehicle_links"), "");
}

class Freight_Records : public Records_Fixture {
 protected:
  Freight_Records() : Records_Fixture("Freight") {}
};

TEST_F(Freight_Records, EqualRowsStayAndANewRecordIsNotTheDefaultRow) {
  stored(freight::International_Port_DB{});
  stored(freight::International_Port_DB{});
  // This row names no county and gets the column's default of 0, while a new record stores -1. The
  // 2 shows that any number but 0 reads as true.
  sql("INSERT INTO International_Port (is_rail, is_air) VALUES (0, 2)");
  EXPECT_EQ(sql("SELECT county, is_rail, is_air FROM International_Port"), "-1|1|1\n-1|1|1\n0|0|2");
  EXPECT_TRUE(all<freight::International_Port_DB>().at(2).is_air);
}

class Result_Records : public Records_Fixture {
 protected:
  Result_Records() : Records_Fixture("Result") {}
};

TEST_F(Result_Records, OnlyTheFirstAccessibilityMayNotBeNan) {
  // NaN is stored as NULL, which this column refuses. The failed insert leaves no row, so zone 2
  // is alone below.
  EXPECT_ANY_THROW(stored(ZoneAccessibility{.zone = 1, .accessibility_employment_government = NAN}));
  stored(ZoneAccessibility{.zone = 2, .avg_distance = NAN, .transit_accessibility_employment_services = 1.1f});
  const auto zones = all<ZoneAccessibility>();
  ASSERT_EQ(zones.size(), 1u);
  EXPECT_TRUE(std::isnan(zones[0].avg_distance));
  // A float is stored as a double and must come back as exactly the same float.
  EXPECT_EQ(zones[0].transit_accessibility_employment_services, 1.1f);
}

TEST_F(Result_Records, AnOccupancyLoadsIntoTheCallersRecord) {
  Parking_Occupancy loaded(0, 0, 0, 0);
  // The constructor takes no id, so the one to search for is taken from the stored copy. This
  // `find` fills the given record and tells whether there was a row.
  ASSERT_TRUE(db.find(stored(Parking_Occupancy(4, 60, 120, 0.5f)).id, loaded));
  EXPECT_EQ(std::tuple(loaded.id, loaded.parking_id, loaded.end, loaded.occupancy), std::tuple(1, 4, 120, 0.5f));
}

}  // namespace
}  // namespace velmora::io
