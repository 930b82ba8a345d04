/*
 * Gives the tests of stored records a database of their own and short ways to write, read and
 * query it.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "database_schema/Rows.h"
#include "support/Test_Database.h"

namespace velmora::io {

// A new database with one unit, and an open transaction on it.
class Records_Fixture : public testing::Test {
 protected:
  explicit Records_Fixture(const std::string& unit) : test(unit) {}

  std::string sql(const std::string& statement) const { return support::run_sql(test.handle, statement); }

  // Returns the copy that was inserted, since it holds the key if the database assigned one.
  template <class Record>
  Record stored(Record record) const {
    insert_row(db, record);
    return record;
  }

  template <class Record>
  std::vector<Record> all() const {
    std::vector<Record> rows;
    read_rows<Record>(db, "", [&](const Record& row) { rows.push_back(row); });
    return rows;
  }

  // Each of these members is built from the one before. They go in reverse order, so an unfinished
  // transaction is rolled back while the database still exists.
  const support::Test_Database test;
  odb::database& db = *test.handle;
  odb::transaction transaction{db.begin()};
};

}  // namespace velmora::io
