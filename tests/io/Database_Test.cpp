/*
 * Checks how database files are created, opened and joined, and how locks are dealt with. A prefix
 * stands for a group of files: Supply is opened as the main database, and the siblings that exist
 * are attached to it, so one query can reach them all. Errors must name the file at fault, and a
 * failed opening must not leave a new file behind. Short locks are waited for, and recoverable
 * errors are retried up to a limit.
 */
#include "io/Database.h"

#include <gmock/gmock.h>

#include <chrono>
#include <thread>

#include <odb/sqlite/exceptions.hxx>

#include "support/Log_Capture.h"
#include "support/Test_Database.h"

namespace velmora::io {
namespace {

using support::run_sql;

class Opening : public testing::Test {
 protected:
  // A file whose table "Origin" says which one it is.
  static void create(const std::filesystem::path& file, const std::string& origin) {
    run_sql(create_sqlite_database(file, "Network_Event"), "CREATE TABLE Origin AS SELECT '" + origin + "'");
  }

  const support::Log_Capture log;
  const support::Temporary_Folder folder;
  // The apostrophe has to be escaped when a sibling is attached by SQL, and the dot must not be
  // taken for the start of an extension.
  const std::string prefix = folder / "St. John's";
};

TEST_F(Opening, EveryConnectionHasTheSiblingsThatExistInOrder) {
  create_sqlite_database(prefix + "-Supply.sqlite", "Supply");
  create(prefix + "-Network_Event.sqlite", "events");
  create(prefix + "-Demand.sqlite", "demand");
  const Database db = open_sqlite_database(prefix);

  // While this connection is held, the queries below must use another one. They show that the
  // attached files and the settings aren't limited to the first connection.
  const odb::connection_ptr first_is_taken = db->connection();
  // Demand comes first although its file was created last.
  EXPECT_EQ(run_sql(db, "SELECT name FROM pragma_database_list"), "main\nDemand\nNetwork_Event");
  // Both siblings have this table. SQLite searches attached databases in their order for a name
  // without a prefix, so Demand answers.
  EXPECT_EQ(run_sql(db, "SELECT * FROM Origin"), "demand");
  EXPECT_EQ(run_sql(db, "PRAGMA synchronous"), "0");
  EXPECT_EQ(run_sql(db, "PRAGMA foreign_keys"), "1");
}

TEST_F(Opening, AFileFoundElsewhereReplacesTheSibling) {
  create_sqlite_database(prefix + "-Supply.sqlite", "Supply");
  create(prefix + "-Demand.sqlite", "sibling");
  create(folder / "other.sqlite", "found");
  EXPECT_EQ(run_sql(open_sqlite_database(prefix, {{"Demand", folder / "other.sqlite"}}), "SELECT * FROM Origin"),
            "found");
}

// SQLite by default creates a file that it can't find, so the empty folder at the end is the real
// check.
TEST_F(Opening, FailsForAMissingFileAndCreatesNone) {
  EXPECT_THROW(open_sqlite_database(prefix), odb::sqlite::database_exception);
  EXPECT_FATAL(open_sqlite_database_single(folder / "none.sqlite"), "/none.sqlite)");
  EXPECT_FATAL(create_sqlite_database(folder / "none/new.sqlite", "Supply"), "while creating database: \"");
  EXPECT_TRUE(std::filesystem::is_empty(folder.path()));
}

TEST_F(Opening, FailsForWhatIsNoDatabase) {
  // Opens once more to get the text of the error, as EXPECT_THROW checks no more than its type.
  const auto error = [&] { return support::error_of([&] { open_sqlite_database(prefix); }); };
  folder.write(prefix + "-Supply.sqlite", std::string(4096, 'x'));
  EXPECT_THROW(open_sqlite_database(prefix), odb::sqlite::database_exception);
  EXPECT_THAT(error(), testing::HasSubstr("St. John's-Supply.sqlite"));

  std::filesystem::remove(prefix + "-Supply.sqlite");
  create_sqlite_database(prefix + "-Supply.sqlite", "Supply");
  // A directory of this name exists but can't be opened. It must be reported and not passed over
  // like a missing sibling.
  std::filesystem::create_directory(prefix + "-Result.sqlite");
  EXPECT_THROW(open_sqlite_database(prefix), odb::sqlite::database_exception);
  EXPECT_THAT(error(), testing::HasSubstr("St. John's-Result.sqlite"));
}

TEST_F(Opening, FailsForAFileThatAnotherProgramHasLocked) {
  const support::Test_Database test("Network_Event");
  // The transaction stays open on the pooled connection after run_sql returns, until the ROLLBACK.
  run_sql(test.handle, "BEGIN EXCLUSIVE");
  EXPECT_FATAL(open_sqlite_database_single(test.file), "another program has locked " + test.file.string());
  run_sql(test.handle, "ROLLBACK");
}

// The file is still created and set up like the others, but it has no tables.
TEST_F(Opening, AnUnknownUnitGivesAWarningAndAnEmptyDatabase) {
  const Database db = create_sqlite_database(folder / "new.sqlite", "Popsyn");
  EXPECT_TRUE(log.contains("WARN unknown database schema 'Popsyn'")) << log.text();
  EXPECT_EQ(run_sql(db, "SELECT * FROM sqlite_master"), "");
  EXPECT_EQ(run_sql(db, "PRAGMA foreign_keys"), "1");
}

TEST(Locks, AShortOneIsOutlasted) {
  const support::Test_Database test("Network_Event");
  const odb::connection_ptr other = test.handle->connection();
  other->execute("BEGIN EXCLUSIVE");
  // Ends the lock from a second thread while the insert below is waiting. The thread is declared
  // after the connection, so it is joined before the connection goes away.
  const std::jthread release([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    other->execute("COMMIT");
  });
  EXPECT_NO_THROW(run_sql(test.handle, "INSERT INTO Affected_Link (link) VALUES (1)"));
}

TEST(Locks, OnlyRecoverableErrorsAreRetriedAndOnlyUpToTheLimit) {
  int runs = 0;
  // Makes an action that throws on its first calls, as many as told, and then succeeds. It also
  // sets the count of runs back to 0.
  const auto failing = [&](int times, auto error) {
    runs = 0;
    return [&runs, times, error] {
      if (++runs <= times) throw error;
    };
  };
  // The limit counts retries, not runs: two failures and two retries make three runs.
  retry_recoverable(failing(2, odb::timeout()), 2);
  EXPECT_EQ(runs, 3);
  // 65535 is the largest 16-bit number. A counter of that size would wrap to 0 and never pass the
  // limit.
  EXPECT_FATAL(retry_recoverable(failing(100'000, odb::timeout()), 65535), "' after 65535 attempts.");
  EXPECT_EQ(runs, 65536);
  // This error isn't recoverable, so it comes through from the first run although retries are
  // left.
  EXPECT_THROW(retry_recoverable(failing(1, odb::null_pointer()), 2), odb::null_pointer);
}

}  // namespace
}  // namespace velmora::io
