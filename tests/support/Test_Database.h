#pragma once

#include <filesystem>
#include <string>

#include "io/Database.h"
#include "io/Statement.h"
#include "support/Temporary_Folder.h"

// For tests that link the library io.
namespace support {

// A new database file that holds one schema unit.
struct Test_Database {
  explicit Test_Database(const std::string& unit) : handle(velmora::io::create_sqlite_database(file, unit)) {}

  const Temporary_Folder folder;
  const std::filesystem::path file = folder / "test.sqlite";
  const velmora::io::Database handle;
};

// Runs one statement, in the current transaction if there is one. Returns its rows, a line each, with "|" between
// the values and nothing for NULL.
inline std::string run_sql(const velmora::io::Database& database, const std::string& sql) {
  const odb::connection_ptr connection = velmora::io::connection_of(*database);
  velmora::io::Statement statement(*connection, sql);
  std::string rows;
  for (const char* separator = ""; statement.step(); separator = "\n")
    for (int column = 0; column < statement.column_count(); ++column)
      rows += (column == 0 ? separator : "|") + statement.text(column);
  return rows;
}

}  // namespace support
