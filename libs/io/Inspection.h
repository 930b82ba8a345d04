#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "io/Database.h"

// Tables that have no record class. These functions work inside the caller's transaction or without one. An error
// while reading, such as a damaged file, is fatal: it never passes for a missing table or for zeros.
namespace velmora::io {

struct ColumnInfo {
  std::int32_t cid = 0;  // position in the table, from 0
  std::string name;
  std::string type;  // as declared
  bool notnull = false;
  std::string dflt_value;  // as SQL text; empty if there is none
  bool pk = false;
};

// Whether the main database has a table whose name is LIKE `name`.
bool table_exists(const Database& database, const std::string& name);

// The number of rows; 0 if there is no such table.
std::int64_t count_table(const Database& database, const std::string& table);

// The columns by name; empty if there is no such table.
std::map<std::string, ColumnInfo> get_column_info(const Database& database, const std::string& table);

// Every column by name, its rows sorted by `order_column`. What is no number, nor a text that is one, reads as 0, with
// a warning for each column that has such values. A missing or empty table gives no columns. Throws
// `std::runtime_error` if the table has no column of exactly that name.
std::map<std::string, std::vector<float>> read_table_as_df(const Database& database, const std::string& table,
                                                           const std::string& order_column);

}  // namespace velmora::io
