/*
 * Checks the functions that look into a database without knowing its tables beforehand: whether a
 * table exists, how many rows and which columns it has, and its content as columns of floats. The
 * fixture's table has a quote in its name and a column with a blank, so each function must quote
 * what it puts into SQL.
 */
#include "io/Inspection.h"

#include <gmock/gmock.h>

#include "support/Log_Capture.h"
#include "support/Test_Database.h"

namespace velmora::io {
namespace {

using support::run_sql;
using Frame = std::map<std::string, std::vector<float>>;

class Inspection : public testing::Test {
 protected:
  Inspection() {
    run_sql(db,
            R"(CREATE TABLE "Odd ""Name" (location INTEGER PRIMARY KEY, share REAL NOT NULL DEFAULT 0, "a label"))");
    // 16777217 is 2^24 + 1, the first whole number that a float can't hold, so it is read back as
    // 16777216.
    run_sql(db, R"(INSERT INTO "Odd ""Name" VALUES (16777217, 0.5, 'twelve'), (3, 0.25, NULL))");
  }

  const std::string table = "Odd \"Name";
  const support::Test_Database test{"Network_Event"};
  const Database& db = test.handle;
};

TEST_F(Inspection, FindsTablesByLikeAndCountsTheirRows) {
  // LIKE ignores case, and each underscore matches one character: here the blank and the quote.
  EXPECT_TRUE(table_exists(db, "odd__name"));
  EXPECT_FALSE(table_exists(db, "Odd"));
  EXPECT_EQ(count_table(db, table), 2);
  // The whole text is taken as one table name, and a table that doesn't exist counts 0 rows.
  EXPECT_EQ(count_table(db, "Affected_Link; DROP TABLE Affected_Link"), 0);
}

TEST_F(Inspection, DescribesColumns) {
  const auto columns = get_column_info(db, table);
  EXPECT_THAT(columns.at("location"), testing::FieldsAre(0, "location", "INTEGER", false, "", true));
  EXPECT_THAT(columns.at("share"), testing::FieldsAre(1, "share", "REAL", true, "0", false));
  EXPECT_TRUE(get_column_info(db, "None").empty());
}

TEST_F(Inspection, ReadsNumbersAsSortedColumnsInsideATransaction) {
  const support::Log_Capture log;
  const odb::transaction transaction(db->begin());
  // This row isn't committed yet, so the function sees it only if it reads through the connection
  // of the open transaction.
  run_sql(db, R"(INSERT INTO "Odd ""Name" VALUES (1, 0.75, 7))");
  // The rows are sorted by share. Both 'twelve' and NULL become 0, but only the text is worth a
  // message.
  EXPECT_EQ(read_table_as_df(db, table, "share"),
            (Frame{{"location", {3, 16777216, 1}}, {"share", {0.25, 0.5, 0.75}}, {"a label", {0, 0, 7}}}));
  EXPECT_EQ(log.count(R"(, column "a label": 'twelve' is no number and counts as 0)"), 1);
  // Sorted as texts, '10' would come before '9'. The result shows that texts are sorted and read
  // as numbers, with an exponent or a leading blank, too.
  run_sql(db, "CREATE TABLE Texts AS SELECT '10' AS id, '1e1' AS share UNION SELECT '9', ' 0.5'");
  EXPECT_EQ(read_table_as_df(db, "Texts", "id"), (Frame{{"id", {9, 10}}, {"share", {0.5, 10}}}));
  EXPECT_EQ(read_table_as_df(db, "Affected_Link", "id"), Frame());
  EXPECT_FATAL(read_table_as_df(db, table, "none"), "Failed to prepare statement for table: " + table);
}

TEST_F(Inspection, AnErrorHalfWayIsNotData) {
  // The smallest 64-bit integer has no positive counterpart, so abs() fails on the second row,
  // after the first was read. The rows read so far must not be returned as if they were the whole
  // table.
  run_sql(db, "INSERT INTO Affected_Link (link) VALUES (1), (-9223372036854775808)");
  run_sql(db, "CREATE VIEW Overflowing AS SELECT id, abs(link) FROM Affected_Link");
  EXPECT_FATAL(read_table_as_df(db, "Overflowing", "id"), "error while reading 'Overflowing'");
}

}  // namespace
}  // namespace velmora::io
