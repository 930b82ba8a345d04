// Creating, dropping and migrating each schema unit. golden/UNIT.sql is the unit as other tools see it: the statements
// that sqlite_master holds after creation, in order.

#include <gtest/gtest.h>

#include <odb/schema-catalog.hxx>
#include <odb/sqlite/exceptions.hxx>

#include "support/Test_Database.h"

namespace velmora::io {
namespace {

using support::run_sql;

// The parameter serves at once as the unit's name in ODB, the name of its golden file and the name
// given to the test database. The members depend on their order: `name` has to exist before `test`
// is built from it, and `db` refers to the handle inside `test`.
class Unit : public testing::TestWithParam<std::string> {
 protected:
  std::string golden() const { return support::read_file(TEST_SOURCE_DIR "/golden/" + name + ".sql"); }

  // Names that begin with "sqlite" are SQLite's own, such as automatic indexes, whose sql is null.
  // The version table belongs to ODB and not to the unit. With no table left, the result is the
  // closing newline alone.
  std::string schema() const {
    return run_sql(db,
                   "SELECT sql || ';' FROM sqlite_master WHERE name NOT LIKE 'sqlite%' AND name != 'schema_version' "
                   "ORDER BY rowid") +
           "\n";
  }

  std::string versions() const { return run_sql(db, "SELECT * FROM schema_version ORDER BY rowid"); }

  const std::string name = GetParam();
  const support::Test_Database test{name};
  const Database& db = test.handle;
};

INSTANTIATE_TEST_SUITE_P(Schema, Unit,
                         testing::Values("Supply", "Supply_ITS", "Network_Event", "Demand", "Freight", "Result"),
                         [](const auto& info) { return info.param; });

TEST_P(Unit, IsCreatedWithItsTablesAndVersion) {
  EXPECT_EQ(schema(), golden());
  EXPECT_EQ(versions(), name + "|2|0");

  // With false, ODB doesn't drop the old tables first, so SQLite refuses to create them again. The
  // transaction ends without a commit and is rolled back.
  odb::transaction transaction(db->begin());
  EXPECT_THROW(odb::schema_catalog::create_schema(*db, name, false), odb::sqlite::database_exception);
}

TEST_P(Unit, IsDroppedWholeAndMigratedFromTheEmptyFirstVersion) {
  odb::transaction transaction(db->begin());
  odb::schema_catalog::drop_schema(*db, name);
  EXPECT_EQ(schema(), "\n");
  EXPECT_EQ(versions(), "");

  // Dropping removed the version row too, so version 1 is entered by hand as the start of the
  // migration. The last number is 1 between the two halves of a migration and 0 after it.
  run_sql(db, "INSERT INTO schema_version VALUES ('" + name + "', 1, 0)");
  odb::schema_catalog::migrate_schema_pre(*db, 2, name);
  EXPECT_EQ(schema(), golden());
  EXPECT_EQ(versions(), name + "|2|1");
  odb::schema_catalog::migrate_schema_post(*db, 2, name);
  EXPECT_EQ(versions(), name + "|2|0");
}

TEST(Units, ShareAFileAndAreRecreatedOneByOne) {
  const support::Test_Database test("Supply");
  create_sqlite_database(test.file, "Network_Event");
  run_sql(test.handle, "INSERT INTO Signal (signal) VALUES (1)");
  run_sql(test.handle, "INSERT INTO Timing (signal) VALUES (1)");
  run_sql(test.handle, "INSERT INTO Affected_Link (link) VALUES (7)");

  const Database db = create_sqlite_database(test.file, "Supply");
  EXPECT_EQ(run_sql(db, "SELECT * FROM Signal"), "");
  EXPECT_EQ(run_sql(db, "SELECT link FROM Affected_Link"), "7");
  // Recreating a unit enters its version row anew, so sorting by name keeps the result independent
  // of the order of entry.
  EXPECT_EQ(run_sql(db, "SELECT * FROM schema_version ORDER BY name"), "Network_Event|2|0\nSupply|2|0");
}

}  // namespace
}  // namespace velmora::io
