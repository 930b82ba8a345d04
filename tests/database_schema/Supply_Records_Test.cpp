// How records of the supply-side units are stored and read: one example for each kind of key, value and reference.

#include <gmock/gmock.h>

#include <cmath>
#include <vector>

#include <odb/sqlite/exceptions.hxx>

#include "Records_Fixture.h"
#include "database_schema/its/Devices-odb.hxx"
#include "database_schema/supply/Charging-odb.hxx"
#include "database_schema/supply/Lanes-odb.hxx"
#include "database_schema/supply/Link_Attributes.h"
#include "database_schema/supply/Locations-odb.hxx"
#include "database_schema/supply/Micromobility-odb.hxx"
#include "database_schema/supply/Parking-odb.hxx"
#include "database_schema/supply/Signals-odb.hxx"
#include "database_schema/supply/Transit_Fares.h"
#include "database_schema/supply/Transit_Network.h"
#include "support/Log_Capture.h"

namespace velmora::io {
namespace {

using testing::ElementsAre;
using testing::Field;

class Records : public Records_Fixture {
 protected:
  Records() : Records_Fixture("Supply") {}

  // Files made by other tools declare no key on these tables and repeat its values.
  template <class Record>
  void expect_repeated_keys_to_arrive(const std::string& table, int Record::*value, const std::string& rows) const {
    // CREATE TABLE AS copies columns and rows but no keys, so afterwards the table accepts rows
    // that repeat a key.
    sql("ALTER TABLE " + table + " RENAME TO Keyed");
    sql("CREATE TABLE " + table + " AS SELECT * FROM Keyed");
    sql("DROP TABLE Keyed");
    sql("INSERT INTO " + table + " VALUES " + rows);
    // A session hands out one object for each key, which is where a second row with the same key
    // could be lost. Both ways of reading must still give 1 and 2.
    const odb::session session;
    std::vector<int> values;
    for (const Record& row : db.query<Record>()) values.push_back(row.*value);
    EXPECT_THAT(values, ElementsAre(1, 2)) << table;
    EXPECT_THAT(all<Record>(), ElementsAre(Field(value, 1), Field(value, 2))) << table;
  }
};

TEST_F(Records, AGivenKeyFindsUpdatesAndErasesItsRow) {
  // The long code and the long notes below show that neither a key nor a value is cut.
  const std::string code(1000, 'x');
  Land_Use use = stored(Land_Use{.land_use = code, .is_home = true});
  EXPECT_THROW(stored(Land_Use{.land_use = code}), odb::object_already_persistent);
  use.notes = std::string(5000, 'y');
  db.update(use);
  EXPECT_TRUE(db.load<Land_Use>(code)->is_home);
  EXPECT_EQ(all<Land_Use>().at(0).notes, use.notes);

  db.erase<Land_Use>(code);
  EXPECT_FALSE(db.find<Land_Use>(code));
  // The row is gone, so the record in memory can't be written back.
  EXPECT_THROW(db.update(use), odb::object_not_persistent);
}

TEST_F(Records, AnAssignedKeyReplacesWhatTheRecordHeld) {
  // The 7 is ignored: the database numbers the rows 1 and 2, and the returned copies hold those
  // numbers.
  EXPECT_EQ(stored(Connect{.conn = 7}).conn, 1u);
  EXPECT_EQ(stored(Connect{.conn = 7}).conn, 2u);
}

TEST_F(Records, ATableWithoutAKeyKeepsEqualRows) {
  stored(Location_Links{.link = 3});
  stored(Location_Links{.link = 3});
  // Without a condition this deletes all rows and returns their number, so both equal rows were
  // there.
  EXPECT_EQ(db.erase_query<Location_Links>(), 2u);
}

TEST_F(Records, NoRowVanishesWhereKeysRepeat) {
  // Both rows begin with 5, and the named field tells them apart.
  expect_repeated_keys_to_arrive("Parking_Pricing", &Parking_Pricing::parking_rule, "(5,1,0,0,0), (5,2,0,0,0)");
  expect_repeated_keys_to_arrive("EV_Charging_Station_Pricing", &EV_Charging_Station_Pricing::time_hour,
                                 "(5,1,0), (5,2,0)");
  expect_repeated_keys_to_arrive("EV_Charging_Station_Plugs", &EV_Charging_Station_Plugs::Station_ID,
                                 "(5,1,0), (5,2,0)");
}

TEST_F(Records, NullIsNanZeroOrAbsentAndNothingStaysFromTheRowBefore) {
  // This link exceeds the largest signed 32-bit number, 2147483647, and must not turn negative.
  stored(Toll_Pricing{.link = 3'000'000'000, .price = 1, .md_price = 0.0, .hd_price = 2.5});
  // NaN and the prices that aren't set are all stored as NULL. The row comes second on purpose:
  // anything kept from the first row would show up in it.
  stored(Toll_Pricing{.price = NAN});
  EXPECT_EQ(sql("SELECT link, price, md_price, hd_price FROM Toll_Pricing"), "3000000000|1.0|0.0|2.5\n0|||");
  const auto tolls = all<Toll_Pricing>();
  EXPECT_FALSE(tolls.at(0).md_price.null());
  EXPECT_TRUE(std::isnan(tolls.at(1).price));
  EXPECT_TRUE(tolls.at(1).hd_price.null());

  sql("INSERT INTO Transit_Walk (from_node, to_node) VALUES (4, 5), (NULL, 5)");
  EXPECT_THAT(all<Transit_Walk>(), ElementsAre(Field(&Transit_Walk::from_node, 4), Field(&Transit_Walk::from_node, 0)));
}

TEST_F(Records, ANumberMayBeATextButNoTextIsANumberByItsBeginning) {
  // `real` is expected in column x and `whole` in column zone. Without an `error` both columns
  // accept the value.
  struct Case {
    const char* value;
    double real;
    int whole;
    const char* error = nullptr;  // of the column of whole numbers, if it has one of its own
  };
  constexpr const char* fails = " is no number";
  sql("DROP TABLE Node");
  // Columns without a type keep each value as it was given. With a numeric type, SQLite would
  // itself turn '12' into a number.
  sql("CREATE TABLE Node (zone, z, y, x, node)");
  sql("INSERT INTO Node VALUES (0, 0, 0, 0, '7')");
  // Whole numbers are cut towards zero, so -12.9 gives -12. 9e999 overflows to infinity, which a
  // real column accepts and a whole one refuses.
  for (const auto& [value, real, whole, error] : std::initializer_list<Case>{
           {"'12'", 12, 12},
           {"' +12.0 '", 12, 12},
           {"'1e3'", 1000, 1000},
           {"-12.9", -12.9, -12},
           {"''", NAN, 0},
           {"NULL", NAN, 0},
           {"9e999", INFINITY, 0, "'Inf'"},
           {"'08:00'", 0, 0, fails},
           {"'12 m'", 0, 0, fails},
           {"'nan'", 0, 0, fails},
           {"x'0c00000000000000'", 0, 0, "a blob"},
       }) {
    const auto read = [&](const std::string& column) {
      // Clears both columns, because reading a record reads them both, and a bad value left in one
      // would spoil the test of the other.
      sql("UPDATE Node SET x = 0, zone = 0");
      sql("UPDATE Node SET " + column + " = " + value);
      return all<Node>().at(0);
    };
    SCOPED_TRACE(value);
    if (!error) {
      EXPECT_EQ(read("zone").zone, whole);
    } else {
      const std::string message = support::error_of([&] { read("zone"); });
      EXPECT_THAT(message, testing::StartsWith("Node 7, column \"zone\": "));
      EXPECT_THAT(message, testing::HasSubstr(error));
    }
    // An error with a `real` of 0 marks a value that the real column refuses too. This leaves out
    // 9e999, whose `real` is infinity.
    if (error && real == 0)
      EXPECT_THAT(support::error_of([&] { read("x"); }), testing::StartsWith("Node 7, column \"x\": "));
    else if (std::isnan(real))
      EXPECT_TRUE(std::isnan(read("x").x));
    else
      EXPECT_EQ(read("x").x, real);
  }
}

TEST_F(Records, AnErrorNamesARowWithoutAKeyByItsValuesAndOneThatIsReferredToByItsKey) {
  // The table has no key, so the message lists the other columns of the row to identify it.
  sql("INSERT INTO Location_Links VALUES (3.5, 12, 'none')");
  EXPECT_THAT(support::error_of([&] { all<Location_Links>(); }),
              testing::StartsWith("Location_Links (distance 3.5, location 12), column \"link\": 'none' is no number"));
  sql("INSERT INTO Signal (signal, nodes) VALUES (4, 'many')");
  // The plan itself is sound. Loading it loads signal 4, and the message must name that row and
  // not the plan.
  sql("INSERT INTO Timing (signal) VALUES (4)");
  EXPECT_THAT(support::error_of([&] { all<Timing>(); }), testing::StartsWith("Signal 4, column \"nodes\": 'many'"));
}

TEST_F(Records, AnErrorInAnElementNamesItsOwnRowHoweverTheRecordIsLoaded) {
  stored(Signal{.signal = 4});
  // 5000000000 doesn't fit the 32-bit field. The message calls the column "timing", without the
  // prefix that it has in the table.
  sql("INSERT INTO Signal_nested_records (object_id, \"index\", value_timing) VALUES (4, 2, 5000000000)");
  const auto names_row =
      testing::StartsWith("Signal_nested_records (object_id 4, index 2), column \"timing\": 5000000000");
  EXPECT_THAT(support::error_of([&] { all<Signal>(); }), names_row);
  EXPECT_THAT(support::error_of([&] { db.load<Signal>(4); }), names_row);
}

TEST_F(Records, NullIsAnEmptyReferenceAlsoWhereNoneCanBeStored) {
  sql("DROP TABLE Transit_Fare_Rules");
  // The new table has no constraints, so that a row of nothing but nulls can be stored.
  sql("CREATE TABLE Transit_Fare_Rules (fare_id, route_id, origin, destination, contains)");
  sql("INSERT INTO Transit_Fare_Rules (origin) VALUES (NULL)");
  const Transit_Fare_Rules rule = all<Transit_Fare_Rules>().at(0);
  EXPECT_FALSE(rule.fare_id || rule.route_id || rule.origin || rule.destination || rule.contains);
}

TEST_F(Records, AStopNamesItsFareZoneWithAllBits) {
  // The number needs more than 32 bits, so a narrower field would change it.
  stored(Transit_Stops{.stop_id = 1, .transit_zone_id = 10'010'000'001});
  EXPECT_EQ(all<Transit_Stops>().at(0).transit_zone_id, 10'010'000'001);
}

TEST_F(Records, AMissingReferenceFailsAtLoadAndAtCommitButNotInTheView) {
  EXPECT_THROW(stored(Micromobility_Docks{.dock_id = 1}), odb::null_pointer);
  // Agency 9 is never stored, yet the insert passes, because the foreign key is checked at the
  // commit.
  stored(Micromobility_Docks{.dock_id = 1,
                             .agency_id = std::make_shared<Micromobility_Agencies>(Micromobility_Agencies{9})});
  EXPECT_THROW(db.load<Micromobility_Docks>(1), odb::object_not_persistent);
  // The view reads the column as a number and loads no agency, so it shows the 9 where `load`
  // throws.
  const Micromobility_Docks_Row row = all<Micromobility_Docks_Row>().at(0);
  EXPECT_EQ(row.agency_id, 9);
  EXPECT_TRUE(row.zone.null());
  EXPECT_THROW(transaction.commit(), odb::sqlite::database_exception);
}

TEST_F(Records, ElementsComeInIndexOrderWhateverTheGaps) {
  stored(Signal{.signal = 4});
  // The indexes 5, 2 and 9 are out of order and have gaps; sorted, they give the timings 20, 50
  // and 90.
  sql("INSERT INTO Signal_nested_records (object_id, \"index\", value_timing) VALUES (4, 5, 50), (4, 2, 20), (4, 9, "
      "90)");
  const auto timing = [](int number) { return Field(&signal_time::timing, number); };
  const auto signal = db.load<Signal>(4);
  EXPECT_THAT(signal->nested_records, ElementsAre(timing(20), timing(50), timing(90)));

  // Keeps only the element that had index 2. The update numbers elements from 0, so it is found at
  // 0 afterwards and the other two rows are gone.
  signal->nested_records.resize(1);
  db.update(signal);
  const auto elements = all<Signal_Element_Row>();
  ASSERT_EQ(elements.size(), 1u);
  EXPECT_EQ(std::tuple(elements[0].object_id, elements[0].index, elements[0].value.timing), std::tuple(4, 0, 20));
}

TEST_F(Records, PlansShareTheirSignalWithinASessionOnly) {
  const auto signal = std::make_shared<Signal>(stored(Signal{.signal = 4, .nodes = 17}));
  stored(Timing{.signal = signal});
  stored(Timing{.signal = signal});
  stored(Timing{});
  auto plans = all<Timing>();
  // No session is open yet, so each plan has loaded a signal object of its own from the same row.
  EXPECT_NE(plans.at(0).signal, plans.at(1).signal);
  EXPECT_EQ(plans.at(1).signal->nodes, 17);
  EXPECT_FALSE(plans.at(2).signal);

  const odb::session session;
  // The plans are read again, because a session only affects what is loaded while it is open.
  plans = all<Timing>();
  EXPECT_EQ(plans.at(0).signal, plans.at(1).signal);
  // The condition reaches through the reference into the signal's row. The third plan has no
  // signal and doesn't count.
  auto at_node = db.query<Timing>(odb::query<Timing>::signal->nodes == 17);
  EXPECT_EQ(std::distance(at_node.begin(), at_node.end()), 2);
}

class Device_Records : public Records_Fixture {
 protected:
  Device_Records() : Records_Fixture("Supply_ITS") {}
};

TEST_F(Device_Records, AComponentLoadsItsActionsWithinASession) {
  const auto component = std::make_shared<Component>(stored(Component{.id = 3}));
  const auto key = std::make_shared<Action_Key>(stored(Action_Key{.key = "speed"}));
  // The empty first key must keep its place in the list, as the check of `keys` below shows.
  stored(Action{.component = component, .keys = {nullptr, key}});
  {
    // Component and action refer to each other. The session lets the action find the component
    // that is being loaded, and without one ODB refuses the load, as the last line expects.
    const odb::session session;
    const auto loaded = db.load<Component>(3);
    // A component holds its actions by weak pointers; the session keeps the loaded action alive
    // until it is locked here.
    const auto action = loaded->actions.at(0).lock();
    EXPECT_EQ(action->component, loaded);
    EXPECT_THAT(action->keys, ElementsAre(nullptr, testing::Pointee(Field(&Action_Key::key, "speed"))));
  }
  EXPECT_THROW(db.load<Component>(3), odb::session_required);
}

}  // namespace
}  // namespace velmora::io
