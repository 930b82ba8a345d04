/*
 * Moves the current row of a query into the mapper's bound buffers, and words the faults met on
 * the way. `fetch_row` sends each column down a path for text or for numbers. A number whose
 * SQLite type already matches its buffer is copied directly; others go through `read_value`, which
 * converts or refuses them.
 */
#include "database_schema/Results.h"

#include <cstring>
#include <string>

namespace velmora::io {
namespace {

using Column = odb::sqlite::bind;

// For what isn't stored as such a number. False if it is none.
template <class Number>
[[gnu::noinline]] bool store_converted(sqlite3_stmt* statement, int index, const Column& column) {
  const auto [number, is_null, is_refused] = read_value<Number>(statement, index);
  *static_cast<Number*>(column.buffer) = number;
  *column.is_null = is_null;
  return !is_refused;
}

bool store_number(sqlite3_value* value, sqlite3_stmt* statement, int index, const Column& column) {
  const int type = sqlite3_value_type(value);
  *column.is_null = type == SQLITE_NULL;
  if (type == SQLITE_NULL) return true;
  if (column.type == Column::integer) {
    // A text '12' in an integer column takes this way and is stored as 12.
    if (type != SQLITE_INTEGER) return store_converted<long long>(statement, index, column);
    *static_cast<long long*>(column.buffer) = sqlite3_value_int64(value);
  } else {
    if (type != SQLITE_FLOAT) return store_converted<double>(statement, index, column);
    *static_cast<double*>(column.buffer) = sqlite3_value_double(value);
  }
  return true;
}

// False if the text is too long for its buffer.
bool store_text(sqlite3_value* value, const Column& column) {
  // The text is asked for before its byte count, since the first call may convert the value, and
  // the second then counts the result.
  const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
  *column.is_null = text == nullptr;
  *column.size = text ? without_padding({text, static_cast<std::size_t>(sqlite3_value_bytes(value))}).size() : 0;
  *column.truncated = *column.size > column.capacity;
  if (text && !*column.truncated) std::memcpy(column.buffer, text, *column.size);
  return !*column.truncated;
}

}  // namespace

// The values are "unprotected" in SQLite's terms, which is safe because only one thread at a time has a connection.
bool fetch_row(sqlite3_stmt* statement, const odb::sqlite::binding& columns) {
  bool has_room = true;
  int refused = -1;
  // The loop goes on past a refused value, so that the key is in place when the error has to name
  // the row. Of several refused columns, the last is reported.
  for (int index = 0; index < static_cast<int>(columns.count); ++index) {
    const Column& column = columns.bind[index];
    sqlite3_value* const value = sqlite3_column_value(statement, index);
    if (column.type == Column::text)
      has_room &= store_text(value, column);
    else if (!store_number(value, statement, index, column))
      refused = index;
  }
  if (refused >= 0) throw fault_of(statement, refused);
  return has_room;
}

void refuse_wide_value(const char* column, long long value) {
  throw Value_Fault{column, std::to_string(value) + " doesn't fit 32 bits"};
}

void refuse_missing_row(const char* column, const char* statement, const std::string& key) {
  throw Value_Fault{column, "the " + table_of(statement) + " table doesn't have " + key, /*is_missing_row=*/true};
}

std::string name_of_element(sqlite3_stmt* select, const odb::sqlite::binding& owner) {
  // Takes the owner's key to be a 64-bit integer in the first bound buffer, and the element's
  // index to be the first selected column.
  const long long key = *static_cast<const long long*>(owner.bind->buffer);
  return "(object_id " + std::to_string(key) + ", index " + std::to_string(sqlite3_column_int64(select, 0)) + ')';
}

}  // namespace velmora::io
