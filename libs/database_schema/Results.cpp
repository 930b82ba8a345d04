#include "database_schema/Results.h"

#include <cstring>
#include <string>

#include <odb/sqlite/exceptions.hxx>

namespace velmora::io {
namespace {

using Column = odb::sqlite::bind;

// NULL reads as 0, so only a 0 needs a second look.
template <class Number>
void store_number(Number number, sqlite3_value* value, const Column& column) {
  *static_cast<Number*>(column.buffer) = number;
  *column.is_null = number == 0 && sqlite3_value_type(value) == SQLITE_NULL;
}

bool store_text(sqlite3_value* value, const Column& column) {
  const unsigned char* text = sqlite3_value_text(value);
  *column.is_null = text == nullptr;
  if (!text) return sqlite3_value_type(value) == SQLITE_NULL;
  *column.size = sqlite3_value_bytes(value);
  if (*column.size > column.capacity) return false;
  std::memcpy(column.buffer, text, *column.size);
  return true;
}

}  // namespace

// The values are "unprotected" in SQLite's terms, which is safe because only one thread at a time has a connection.
bool fetch_row(sqlite3_stmt* statement, const odb::sqlite::binding& columns) {
  for (std::size_t index = 0; index < columns.count; ++index) {
    const Column& column = columns.bind[index];
    if (!column.buffer) return false;
    sqlite3_value* value = sqlite3_column_value(statement, static_cast<int>(index));
    if (column.type == Column::integer)
      store_number<long long>(sqlite3_value_int64(value), value, column);
    else if (column.type == Column::real)
      store_number(sqlite3_value_double(value), value, column);
    else if (column.type != Column::text || !store_text(value, column))
      return false;
  }
  return true;
}

void refuse_wide_value(const char* column, long long value) {
  throw odb::sqlite::database_exception(
      SQLITE_MISMATCH, SQLITE_MISMATCH,
      std::string("column \"") + column + "\" holds " + std::to_string(value) + ", which doesn't fit 32 bits");
}

}  // namespace velmora::io
