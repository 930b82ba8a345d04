/*
 * Checks the settings kept as key and value in the About_Model table. Reading a missing key stores
 * the given default, so that later readers get the same value whatever default they bring. If the
 * default can't be stored because the file is read-only or busy, the reader still gets it, with a
 * warning; other failures are errors.
 */
#include "io/About_Model.h"

#include <gmock/gmock.h>

#include <odb/sqlite/exceptions.hxx>

#include "support/Log_Capture.h"
#include "support/Test_Database.h"

namespace velmora::io {
namespace {

using support::run_sql;

class Settings : public testing::Test {
 protected:
  std::string rows() const { return run_sql(db, "SELECT * FROM About_Model"); }

  const support::Test_Database test{"Demand"};
  // Refers into test, which therefore has to be declared first.
  const Database& db = test.handle;
};

// The second default is ignored because the first is stored by then. The apostrophe would break a
// statement that pasted the key in unescaped, and the last line shows that case matters.
TEST_F(Settings, TheFirstDefaultIsStoredAndHolds) {
  EXPECT_EQ(read_about_model_tx(db, "driver's side", "RIGHT"), "RIGHT");
  EXPECT_EQ(read_about_model_tx(db, "driver's side", "LEFT"), "RIGHT");
  EXPECT_EQ(rows(), "driver's side|RIGHT");
  EXPECT_EQ(read_about_model_tx(db, "Driver's side", "LEFT"), "LEFT");
}

TEST_F(Settings, WritingReplacesTheValueWithOrWithoutAKey) {
  for (const char* unit : {"Demand", "Freight"}) {
    create_sqlite_database(test.file, unit);
    // A plain insert for the second write would fail where the table has a key and leave two rows
    // where it has none.
    write_about_model_tx(db, "name", "first");
    write_about_model_tx(db, "name", "it's second");
    EXPECT_EQ(rows(), "name|it's second") << unit;
  }
}

TEST_F(Settings, AFileThatCannotBeWrittenGivesAWarningAndTheDefault) {
  const support::Log_Capture log;
  run_sql(db, "PRAGMA query_only = ON");
  EXPECT_EQ(read_about_model_tx(db, "name", "default"), "default");
  EXPECT_TRUE(log.contains("WARN Using a default")) << log.text();
  EXPECT_EQ(rows(), "");
}

TEST_F(Settings, AFileThatAnotherReaderHoldsGivesAWarningAndTheDefault) {
  const support::Log_Capture log;
  const odb::connection_ptr reader = db->connection();
  reader->execute("BEGIN");
  // BEGIN alone takes no lock; the SELECT does, and the open transaction keeps it, so another
  // connection can't commit.
  reader->execute("SELECT * FROM About_Model");
  // Makes the write fail at once instead of waiting for the reader.
  run_sql(db, "PRAGMA busy_timeout = 0");
  EXPECT_EQ(read_about_model_tx(db, "name", "default"), "default");
  EXPECT_TRUE(log.contains("WARN Using a default")) << log.text();
  EXPECT_EQ(rows(), "");
}

// SQLite can't insert into a view without a trigger, but this must not stop the reader.
TEST_F(Settings, OfAViewKeepTheirDefaults) {
  run_sql(db, "ALTER TABLE About_Model RENAME TO Kept");
  run_sql(db, "CREATE VIEW About_Model AS SELECT * FROM Kept");
  EXPECT_EQ(read_about_model_tx(db, "name", "default"), "default");
}

TEST_F(Settings, OtherFailuresAreErrors) {
  run_sql(db, "CREATE TRIGGER refuse BEFORE INSERT ON About_Model BEGIN SELECT RAISE(ABORT, 'no'); END");
  EXPECT_FATAL(read_about_model_tx(db, "name", "default"), "About_Model key name - default");
  // Dropping the table drops its trigger, too. Now the read itself fails, and its exception comes
  // through as it is.
  run_sql(db, "DROP TABLE About_Model");
  EXPECT_THROW(read_about_model_tx(db, "name", "default"), odb::sqlite::database_exception);
}

}  // namespace
}  // namespace velmora::io
